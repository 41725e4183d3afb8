// Models as players may bring them, sound or damaged, drawn in software and on the device.
#include <algorithm>
#include <gtest/gtest.h>
#include <random>

#include "model/opt_file.h"
#include "profile/engine_options.h"
#include "render/draw_target.h"
#include "render/flight_display.h"
#include "render/hardware/hardware.h"
#include "render/model_shadow.h"
#include "support/model_files.h"

namespace {

constexpr int kSide = 256;  // of the view, in which a unit at the depth kNatural is a pixel
constexpr float kNatural = 256;
constexpr std::uint16_t kRed = 0xf800, kBlue = 0x001f;

// Seen from both sides.
constexpr char kQuad[] = " IndexedFaceSet { coordIndex [ 0 1 2 3 -1 3 2 1 0 -1 ] } ";
constexpr char kSquare[] =
    " Coordinate3 { point [ -100 -100 0, 100 -100 0, 100 100 0, -100 100 0 ] } ";
constexpr char kWholeTexture[] = " TextureCoordinate2 { point [ 0 0, 1 0, 1 1, 0 1 ] } ";

// The nodes go into one Separator, which becomes the model's first node. Paint takes that node's
// first child for the texture, so a source that is to be painted has to begin with its Texture2.
std::unique_ptr<Model> Import(const std::string& nodes)
{
    return BuildModelFromInventor(
        ParseInventorFile("#Inventor V2.1 ascii\nSeparator { " + nodes + " }"));
}

// The model's first node becomes red on the left and blue on the right, in all shades alike.
Texture& Paint(Model& model, int width = 8, int height = 8)
{
    Texture& texture = *model.nodes[0]->children[0]->GetTexture();
    texture.width = width;
    texture.height = height;
    texture.pixels.clear();
    // Texel 0 is red and 1 is blue, as the parity of an entry's place decides below; a width of 10
    // gives five columns of each.
    for (int i = 0; i < width * height; ++i) texture.pixels.push_back(i % width >= width / 2);
    for (std::size_t i = 0; i < kShadeEntries; ++i)
        texture.shades->colors[i] = i & 1 ? kBlue : kRed;
    return texture;
}

class OwnModels : public testing::TestWithParam<bool> {
protected:
    // Members are built before this body runs, so target_ has already set the draw_target on which
    // the device starts.
    OwnModels()
    {
        engine_options.bilinear_on = false;
        texture_options.bits = 16;
        AllocSceneBuffers();
        flight_display.hardware_3d = IsOnDevice() && StartHardware3D(draw_target);
    }
    // The device stops while pixels_ and target_ still exist, as members go after this body. The
    // options are global and would otherwise reach the next test.
    ~OwnModels() override
    {
        StopHardware3D();
        flight_display.hardware_3d = false;
        engine_options = {};
        texture_options = {};
    }
    static bool IsOnDevice() { return GetParam(); }

    static ModelInView Before(float depth)
    {
        ModelInView view;
        view.origin = {0, 0, depth};
        view.glows = true;
        return view;
    }

    // Returns how many pixels it covers.
    std::ptrdiff_t Draw(const Model& model, ModelInView view = Before(kNatural))
    {
        // A test may have changed a texture's size or texels since the last call, so they are
        // fitted anew before the frame begins.
        ForEachNode(model.nodes, [](const ModelNode& node) {
            if (node.GetTexture()) FitTextureToDisplay(*node.GetTexture());
        });
        std::ranges::fill(pixels_, kEmpty);
        view.model = &model;
        // A shift of 8 scales by 256, so a unit is one pixel at depth 256 and a sixteenth of one
        // at depth 4096.
        BeginSceneFrame({{.width = kSide, .height = kSide, .projection_shift = 8}, {}});
        DrawModel(view);
        DrawSceneSpans();
        EndSceneFrame();
        return std::ssize(pixels_) - std::ranges::count(pixels_, kEmpty);
    }

    // From afar, and with the eye inside of it, turned at random.
    bool DrawAnyhow(const Model& model, std::mt19937& random)
    {
        ModelInView view = Before(100);
        view.glows = false;
        view.to_camera = AxisAngleMatrix({.6f, .64f, .48f}, float(random() % 628) / 100);
        const std::uint8_t angles[] = {40, 40, 40};
        view.angles = angles;
        view.markings = random() % 2;
        view.detail = 1 + int(random() % 2);
        const bool shows = Draw(model, view) > 0;
        view.origin = RotateVec3({-4, -.5f, -4}, Transpose(view.to_camera));
        // Draw stands before shows in the condition, so the second picture is drawn even if the
        // first one already showed something.
        return Draw(model, view) > 0 || shows;
    }

    std::uint16_t At(int x, int y) const  // from the middle
    {
        return pixels_[std::size_t((y + kSide / 2) * kSide + x + kSide / 2)];
    }
    // 'r' for red alone, 'b' for blue alone, 'm' for a mixture.
    char Hue(int x, int y) const
    {
        const bool red = At(x, y) & kRed, blue = At(x, y) & kBlue;
        return red && blue ? 'm' : red ? 'r' : blue ? 'b' : '.';
    }

private:
    // Only green bits are set, so Hue answers '.' where nothing was drawn. Draw counts a pixel
    // that holds this colour as not covered.
    static constexpr std::uint16_t kEmpty = 0x0420;
    std::vector<std::uint16_t> pixels_ = std::vector<std::uint16_t>(kSide * kSide);
    DrawTargetScope target_{
        {reinterpret_cast<std::uint8_t*>(pixels_.data()), kSide, kSide, kSide * 2, 2}};
};
INSTANTIATE_TEST_SUITE_P(, OwnModels, testing::Bool(),
                         [](const auto& way) { return way.param ? "OnDevice" : "InSoftware"; });

// ---------------------------------------------------------------- sound ones

TEST_P(OwnModels, MayHaveAWarpedQuadAroundTheEye)
{
    // With the eye at 0, two opposite corners lie 90 in front and the other two 90 behind. No
    // plane holds all four, and the quad has to be cut before it can be projected.
    const auto model = Import(
        std::string(
            "Coordinate3 { point [ -300 -300 90, 300 -300 -90, 300 300 90, -300 300 -90 ] }") +
        kQuad);
    EXPECT_GT(Draw(*model, Before(0)), 0);
}

TEST_P(OwnModels, LoseTheFacesThatLieNowhere)
{
    // 500 times 1e37 is 5e39, past the largest float of about 3.4e38, and so is the square of
    // 1e30; a scale of 0 puts the corners into one point. The models are still built without an
    // error, but may cover no pixel.
    for (const std::string node :
         {"Scale { scaleFactor 1e37 1 1 }", "Scale { scaleFactor 0 0 0 }",
          "Translation { translation 3e38 3e38 0 }", "Rotation { rotation 1e30 1e30 0 1 }"}) {
        const auto model =
            Import(node + "Coordinate3 { point [ 0 0 0, 500 0 0, 500 0 500, 0 0 500 ] }" + kQuad);
        std::mt19937 random(1);
        for (int turn = 0; turn < 20; ++turn) EXPECT_FALSE(DrawAnyhow(*model, random)) << node;
    }
}

TEST_P(OwnModels, MayHaveTexturesOfAnySize)
{
    // None of these has a power of two for both sides, and 3000 texels fall on 200 pixels. The
    // inner samples keep 10 and 30 pixels away from the seam at 0.
    for (const auto& [width, height] : {std::pair(96, 64), {10, 3}, {3000, 2}}) {
        const auto model = Import(std::string("Texture2 { }") + kSquare + kWholeTexture + kQuad);
        Paint(*model, width, height);
        Draw(*model);
        for (const int y : {-90, -10, 50})
            EXPECT_EQ((std::string{Hue(-90, y), Hue(-10, y), Hue(30, y), Hue(90, y)}), "rrbb")
                << width;
    }
}

TEST_P(OwnModels, MayGiveEachPaintItsOwnTexturePoints)
{
    const auto model =
        Import(std::string("Texture2 { }") + kSquare + "CamoSwitch {" + kWholeTexture +
               "TextureCoordinate2 { point [ .5 0, 1.5 0, 1.5 1, .5 1 ] } }" + kQuad);
    Paint(*model);
    ModelInView view = Before(kNatural);
    // At x -50 the first set of points gives .25 of the texture's width, in the red half, and the
    // second .75, in the blue one. The markings pick the child of the switch, so raising them by
    // one changes the points.
    for (const char left : {'r', 'b'}) {
        Draw(*model, view);
        EXPECT_EQ(Hue(-50, 0), left);
        ++view.markings;
    }
}

// Spans go by the first three corners, a device by all four.
TEST_P(OwnModels, StretchTheirTextureOverATaperingQuadOnADevice)
{
    const auto model = Import(
        std::string(
            "Texture2 { } Coordinate3 { point [ -100 -100 0, 100 -100 0, 100 100 0, 60 100 0 ] }") +
        kWholeTexture + "IndexedFaceSet { coordIndex [ 0 1 2 3 -1 ] }");
    Paint(*model);
    ASSERT_GT(Draw(*model), 0);
    // By the first three corners x 66 lies .83 across, which is blue. By all four, the left edge
    // has come in to about x 55 at this height, so the point is only about a quarter across, which
    // is red.
    EXPECT_EQ(Hue(66, 94), IsOnDevice() ? 'r' : 'b');
}

// A floor from behind the eye into the distance, whose colours change at x -20 or at depth 200.
TEST_P(OwnModels, KeepTheirTextureInPlaceWhereTheViewCutsThem)
{
    constexpr int kTexels = 64;
    for (const bool lengthwise : {true, false}) {
        const auto model = Import(std::string("Texture2 { } Coordinate3 { point [") +
                                  "-340 50 -200, 300 50 -200, 300 50 600, -340 50 600 ] }" +
                                  kWholeTexture + kQuad);
        std::vector<std::uint8_t>& texels = Paint(*model, kTexels, kTexels).pixels;
        // Sorting puts the zeros first, so the first half of the rows is red and the seam runs
        // across the floor instead of along it.
        if (!lengthwise) std::ranges::sort(texels);
        Draw(*model, Before(0));
        // The floor is 50 below the eye, so depth 200 shows at y 50 * 256 / 200 = 64. There the
        // seam at x -20 appears near -26, between the samples -32 and -20. For the seam across, y
        // 68 is depth 188 and y 60 depth 213.
        EXPECT_EQ(lengthwise ? Hue(-32, 64) : Hue(0, 68), 'r') << lengthwise;
        EXPECT_EQ(lengthwise ? Hue(-20, 64) : Hue(0, 60), 'b') << lengthwise;
    }
}

TEST_P(OwnModels, ShowASmallerLevelOfTheirTextureFromAfar)
{
    engine_options.mipmaps_on = true;
    const auto model = Import(std::string("Texture2 { }") + kSquare + kWholeTexture + kQuad);
    Texture& texture = Paint(*model, 64, 64);
    texture.has_levels = true;
    texture.pixels.assign(64 * 64, 0);
    // resize fills only what it adds: the 4096 texels of the full size stay red, and the 1365 of
    // the smaller levels (1024 + 256 + 64 + 16 + 4 + 1) become blue.
    texture.pixels.resize(64 * 64 * 4 / 3, 1);
    Draw(*model);
    EXPECT_EQ(Hue(0, 0), 'r');
    Draw(*model, Before(16 * kNatural));
    EXPECT_EQ(Hue(0, 0), 'b');
}

TEST_P(OwnModels, AreSmoothedOnADeviceUnlessTheyMustStaySharp)
{
    engine_options.bilinear_on = true;
    const auto model = Import(std::string("Texture2 { }") + kSquare + kWholeTexture + kQuad);
    Paint(*model);
    ModelInView view = Before(kNatural);
    for (const bool filters : {true, false}) {
        view.filters = filters;
        Draw(*model, view);
        // A texel is 25 pixels wide here and x -3 is within half a texel of the seam, so smoothing
        // mixes in the blue neighbour.
        EXPECT_EQ(Hue(-3, 0), filters && IsOnDevice() ? 'm' : 'r');
    }
}

TEST_P(OwnModels, HaveLampsOnADeviceUnlessTheTexturesNameForbidsIt)
{
    engine_options.lamps_on = true;
    for (const std::string name : {"window", "_wall"}) {
        const auto model =
            Import("DEF " + name + " Texture2 { }" + kSquare + kWholeTexture + kQuad);
        Paint(*model);
        ModelInView unlit = Before(kNatural);
        unlit.glows = false;
        Draw(*model, unlit);
        // Red has the top five bits, so above 15 means its brighter half. In software the painted
        // shades are all alike and red stays full without a lamp; on the device a name that begins
        // with an underscore leaves it dark.
        EXPECT_EQ(At(-50, 0) >> 11 > 15, !IsOnDevice() || name == "window") << name;
    }
}

TEST_P(OwnModels, ThrowShadowsOnThemselvesOnceThatIsSwitchedOn)
{
    engine_options.specular_on = false;
    const auto model = Import(std::string("Separator {") + kSquare +
                              "IndexedFaceSet { coordIndex [ 0 1 2 3 -1 ] } }"
                              "Translation { translation 0 0 -400 } Scale { scaleFactor 2 2 1 }" +
                              kSquare + kQuad);  // behind the eye
    // The eye is 256 before the first square and the larger one 400 before it. So the larger one
    // is out of sight, yet stands between the first square and a sun that shines from behind the
    // eye.
    ModelInView view = Before(kNatural);
    view.glows = false;
    view.sun = {0, 0, -1};
    Draw(*model, view);
    const int lit = At(0, 0) >> 11;
    // This flips a global switch, and the second call puts it back for later tests, so nothing
    // between the two may leave the test early.
    ToggleModelShadowTest();
    Draw(*model, view);
    ToggleModelShadowTest();
    EXPECT_LT(At(0, 0) >> 11, lit - 4);
}

// ---------------------------------------------------------------- damaged ones

// Puts wild values, wrong places and wrong ends into a file.
std::string Damage(std::string file, std::mt19937& random)
{
    // Read as signed whole numbers, 0x7fffffff and 0x80000000 are the extremes and 0xffffffff is
    // -1; read as a float, 0x7fc00000 is not a number.
    constexpr std::uint32_t kWild[] = {0,          1,          2,          7,         14,
                                       0x7fffffff, 0x80000000, 0xffffffff, 0x7fc00000};
    // A cut at place 0 empties the file. The loop must end then, as the next remainder by its size
    // would divide by zero.
    for (std::uint32_t hits = 1 + random() % 4; hits > 0 && !file.empty(); --hits) {
        const std::size_t place = random() % file.size();
        switch (random() % 5) {
            case 0:
                file.resize(place);
                break;
            case 1:
                file[place] = static_cast<char>(random());
                break;
            case 2:
                file.insert(place, file.substr(random() % file.size(), random() % 64));
                break;
            default:
                // Two kinds of hit in five come here, and do nothing where four bytes no longer
                // fit. About half of the values are wild; the others stay below twice the file's
                // size, so that, taken as a place, some point into the file and some past its end.
                if (place + 4 <= file.size())
                    file.replace(place, 4,
                                 Pack(random() % 2 ? kWild[random() % std::size(kWild)]
                                                   : random() % static_cast<std::uint32_t>(
                                                                    2 * file.size())));
        }
    }
    return file;
}

TEST_P(OwnModels, AreDrawnOrRefusedWhenTheirFileIsDamaged)
{
    const std::vector<std::uint8_t> written = WriteOptModel(*MakeOneOfEverything());
    const std::vector<std::uint8_t> bare =
        WriteOptModel(*Import(std::string("Pivot { } Transform { } Scale { } CamoSwitch {") +
                              kSquare + kSquare + "}" + kWholeTexture + kQuad));
    const std::string sound[] = {
        {written.begin(), written.end()}, {bare.begin(), bare.end()}, MakeFile(0, MakeOldCraft())};
    int refused = 0, shown = 0;
    for (unsigned seed = 0; seed < 3000; ++seed) {
        // Software takes the even seeds and the device the odd ones, so the two runs see different
        // damage and a failing seed gives the same file again.
        std::mt19937 random(2 * seed + IsOnDevice());
        const std::string file = Damage(sound[seed % std::size(sound)], random);
        try {
            OptModel read =
                ReadOptModel({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()});
            FinishModel(*read.model);
            if (read.layout != OptLayout::Current) UpgradeModel(*read.model);
            shown += DrawAnyhow(*read.model, random);
        } catch (const ModelError&) {
            // Only a ModelError counts as a refusal; another exception ends the test as a failure.
            ++refused;
        }
    }
    // These floors keep the test from passing when nearly all files are refused, or when the
    // damage hardly ever matters.
    EXPECT_GT(refused, 1000);
    EXPECT_GT(shown, 100);
}

TEST_P(OwnModels, AreDrawnOrRefusedWhenTheirSourceIsDamaged)
{
    const std::string sound = R"(#Inventor V2.1 ascii
        DEF hull Separator { Coordinate3 { point [ 0 0 0, 9 2 0, 9 0 9, 0 2 9 ] }
            LevelOfDetail { screenArea [ 2 1 ] Group { USE hull2 } Scale { scaleFactor 1 2 3 } }
            IndexedFaceSet { coordIndex [ 0 1 2 3 -1 ] textureCoordIndex [ 0 1 2 3 -1 ] }
            DEF hull2 QuadMesh { startIndex 0 verticesPerRow 2 verticesPerColumn 2 }
            Material { diffuseColor [ 1 0 0 0 1 0 ] } ComponentInfo { type COMPTYPE_WING } })";
    int refused = 0, shown = 0;
    for (unsigned seed = 0; seed < 1000; ++seed) {
        std::mt19937 random(2 * seed + IsOnDevice());
        try {
            // The damage falls on text here, so words, braces and numbers break, and both the
            // parser and the builder may refuse the result.
            const auto model = BuildModelFromInventor(ParseInventorFile(Damage(sound, random)));
            shown += DrawAnyhow(*model, random);
        } catch (const ModelError&) {
            ++refused;
        }
    }
    EXPECT_GT(refused, 300);
    EXPECT_GT(shown, 20);
}

}  // namespace
