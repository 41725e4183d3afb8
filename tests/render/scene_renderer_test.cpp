// The scene's renderer against a picture that is worked out pixel by pixel.
#include "render/scene_renderer.h"

#include <cmath>
#include <gtest/gtest.h>
#include <optional>

#include "model/model.h"
#include "profile/engine_options.h"
#include "render/draw_target.h"
#include "render/flight_display.h"
#include "render/hardware/hardware.h"
#include "render/hardware/polygons.h"
#include "render/sprites.h"
#include "render/window_mask.h"
#include "support/box_model.h"

namespace {

// Keeps pointers to the box and to its model, so the BoxModel has to outlive every drawing and
// every FindHit.
struct PlacedBox {
    const BoxModel* box;
    ModelInView view;

    PlacedBox(const BoxModel& shown, const Vec3& axis, float angle, const Vec3& origin)
        : box(&shown)
    {
        view.model = &shown.model;
        // The axis may have any length but zero, as it is divided by its length here.
        view.to_camera = AxisAngleMatrix(axis / std::sqrt(Dot3(axis, axis)), angle);
        view.origin = origin;
        view.glows = true;
    }

    // Where a line of sight enters the box: the depth, and the side's colour.
    struct Hit {
        double depth;
        int color;
    };
    // The line of sight runs from the eye through (x, y, 1). Because its z is 1, the distance
    // along it is the depth itself. The line enters the box at the farthest of its three entries
    // and leaves it at the nearest of its three exits.
    std::optional<Hit> FindHit(double x, double y) const
    {
        // Multiplies by the columns of to_camera. For a rotation that is the inverse, so it turns
        // a direction of the camera into one along the box's own axes.
        const auto into = [this](double a, double b, double c, int axis) {
            const Mat3& m = view.to_camera;
            return a * m.rows[0][axis] + b * m.rows[1][axis] + c * m.rows[2][axis];
        };
        Hit hit{0, 0};
        double leaves = 1e9;
        for (int axis = 0; axis < 3; ++axis) {
            const double way = into(x, y, 1, axis);
            const double eye = -into(view.origin.x, view.origin.y, view.origin.z, axis);
            const double side = way > 0 ? -box->half[axis] : box->half[axis];
            const double enters = (side - eye) / way;
            // A side counts only if it is entered in front of the eye, as the depth starts at 0.
            // Colours go by axis, with the side towards the positive end one higher: a box from
            // colour 1 on, seen straight along its third axis, shows 1 + 2 * 2 + 0 = 5.
            if (enters > hit.depth) hit = {enters, box->first_color + 2 * axis + (way < 0)};
            leaves = std::min(leaves, (-side - eye) / way);
        }
        // Colour 0 means that no side was entered in front of the eye, so the boxes' colours have
        // to start at 1 or higher.
        if (hit.color == 0 || hit.depth >= leaves) return {};
        return hit;
    }
};

constexpr int kSpriteColor = 99, kSpriteSide = 40;

struct TestScene {
    Viewport viewport;
    std::vector<PlacedBox> boxes;
    SpritePlace sprite;
    bool on_device = false;

    // The open part has a left edge that moves right by a column every four rows, and from row 100
    // on a closed bar over columns 150 to 169.
    bool IsOpen(int x, int y) const { return x >= y / 4 && (y < 100 || x < 150 || x >= 170); }
    std::vector<std::uint8_t> MakeMask() const
    {
        ByteWriter mask;
        for (int y = 0; y < viewport.height; ++y) {
            // The sign tells whether the row starts open; after it come just lengths, open and
            // closed in turn. Row 100 of a view 320 wide starts closed, with runs of 25, 125, 20
            // and 150, which add up to the width.
            mask.Write(static_cast<std::int8_t>(IsOpen(0, y) ? 1 : -1));
            for (int x = 0, end; x < viewport.width; x = end) {
                for (end = x; end < viewport.width && IsOpen(end, y) == IsOpen(x, y);) ++end;
                WriteMaskRun(end - x, MaskForm::Memory, mask);
            }
        }
        return mask.Bytes();
    }

    int FindColor(int x, int y) const
    {
        if (!IsOpen(x, y)) return 0;
        const double focal = viewport.ProjectionScale();
        double nearest = 1e9;
        int color = 0;
        // The hot spot is in the middle, so the square covers the columns from sprite.x - 20 to
        // sprite.x + 19. At equal depths the sprite wins, since a box has to be strictly nearer.
        const int right = x - sprite.x + kSpriteSide / 2, down = y - sprite.y + kSpriteSide / 2;
        if (right >= 0 && right < kSpriteSide && down >= 0 && down < kSpriteSide)
            nearest = sprite.depth, color = kSpriteColor;
        for (const PlacedBox& box : boxes)
            if (const auto hit =
                    box.FindHit((x - viewport.CentreX()) / focal,
                                (y - viewport.CentreY() - viewport.vertical_offset) / focal);
                hit && hit->depth < nearest)
                nearest = hit->depth, color = hit->color;
        return color;
    }

    template <class Pixel>
    std::vector<Pixel> Draw() const
    {
        std::vector<Pixel> pixels(std::size_t(viewport.width * viewport.height));
        const int size = sizeof(Pixel);
        const DrawTargetScope target({reinterpret_cast<std::uint8_t*>(pixels.data()),
                                      viewport.width, viewport.height, viewport.width * size,
                                      size});
        // StartHardware3D takes the global draw_target, so the scope above has to come first.
        flight_display.hardware_3d = on_device && StartHardware3D(draw_target);
        const auto mask = MakeMask();
        BeginSceneFrame({viewport, mask});
        for (const PlacedBox& box : boxes) DrawModel(box.view);
        // The boxes' spans come before the sprite, which has to disappear wherever a box is
        // nearer.
        DrawSceneSpans();
        const SpriteImage image{kSpriteSide,
                                kSpriteSide,
                                kSpriteSide / 2,
                                kSpriteSide / 2,
                                std::vector<std::uint16_t>(kSpriteSide * kSpriteSide, 1),
                                {kSpriteColor}};
        DrawSprite(image, sprite);
        EndSceneFrame();
        // The flag is global and would otherwise carry over to the next picture.
        flight_display.hardware_3d = false;
        return pixels;
    }

    // Where two surfaces meet, rounding may move the border by a column. The coarser depths of a
    // device leave a few pixels more to whoever comes first.
    template <class Pixel>
    void Compare() const
    {
        const std::vector<Pixel> picture = Draw<Pixel>();
        int moved = 0, wrong = 0, drawn = 0;
        for (int y = 0; y < viewport.height; ++y)
            for (int x = 0; x < viewport.width; ++x) {
                const int color = picture[std::size_t(y * viewport.width + x)];
                drawn += color != 0;
                if (color == FindColor(x, y)) continue;
                ++moved;
                // A neighbour's colour is accepted as a moved border. At the picture's sides this
                // asks for column -1 or one past the last, which FindColor can answer as well.
                if (color == FindColor(x - 1, y) || color == FindColor(x + 1, y)) continue;
                ASSERT_LE(++wrong, on_device ? 8 : 0)
                    << "at " << x << ' ' << y << ": " << color << " for " << FindColor(x, y);
            }
        // Keeps an empty picture from passing, and limits the moved pixels of the whole picture:
        // at 320 by 240, more than 6400 must be drawn and fewer than 30 may differ.
        EXPECT_GT(drawn, viewport.width * viewport.height / 12);
        EXPECT_LT(moved, viewport.height / 8);
    }
};

class SceneRenderer : public testing::Test {
protected:
    SceneRenderer() { engine_options.bilinear_on = false; }
    // The options are global. Setting them all back here also covers a test that an assertion ends
    // while skip_odd_lines is still on.
    ~SceneRenderer() override { engine_options = {}; }
};

TEST_F(SceneRenderer, ShowsOfEveryPixelWhatIsNearest)
{
    const BoxModel wide({300, 40, 60}, 1), tall({50, 300, 45}, 7), middle({90, 80, 70}, 13);
    const Viewport viewports[] = {{.width = 320, .height = 240, .projection_shift = 8},
                                  {.width = 480, .height = 360, .vertical_offset = -30},
                                  {.width = 640, .height = 480}};
    for (const Viewport& viewport : viewports)
        for (int frame = 0; frame < 8; ++frame) {
            SCOPED_TRACE(testing::Message() << viewport.width << " wide, frame " << frame);
            const float angle = .4f + .7f * static_cast<float>(frame);
            // The boxes' middles lie within a few units of each other, so the boxes run through
            // one another and the nearest one changes from pixel to pixel. None reaches farther
            // than 309 from its middle, so all stay well in front of the eye.
            TestScene scene{viewport,
                            {{wide, {.2f, 1, .3f}, angle, {20, 10, 800}},
                             {tall, {1, .1f, .4f}, angle * 1.3f, {-20, 0, 800}},
                             {middle, {.5f, .4f, 1}, angle * .8f, {0, 30, 790}}},
                            {viewport.CentreX() + 20, viewport.CentreY() - 10, 740}};
            scene.Compare<std::uint8_t>();
            scene.Compare<std::uint16_t>();
            scene.on_device = true;
            scene.Compare<std::uint16_t>();
        }
}

TEST_F(SceneRenderer, CutsWhatReachesBehindTheEye)
{
    // The turn of 1.5 lays the long side almost along the line of sight. From its middle at depth
    // 500 it reaches nearly 3000 each way, so about 2500 behind the eye.
    const BoxModel tunnel({200, 3000, 30}, 1);
    TestScene scene{{}, {{tunnel, {1, .1f, .05f}, 1.5f, {100, 90, 500}}}, {-999, 0, 1}};
    scene.Compare<std::uint16_t>();
    scene.on_device = true;
    scene.Compare<std::uint16_t>();
}

TEST_F(SceneRenderer, LeavesOutOddRowsAndWhatIsTooMuch)
{
    const BoxModel box({100, 100, 100}, 1);
    // The sprite at -999 is out of view. Its colour 99 would otherwise pass the check for 50 or
    // more below.
    TestScene scene{{}, {{box, {1, 1, 1}, 1, {0, 0, 600}}}, {-999, 0, 1}};
    const auto full = scene.Draw<std::uint8_t>();
    engine_options.skip_odd_lines = true;
    const auto half = scene.Draw<std::uint8_t>();
    for (int i = 0; i < 640 * 480; ++i)
        ASSERT_EQ(half[std::size_t(i)], i / 640 % 2 ? 0 : full[std::size_t(i)]);
    engine_options.skip_odd_lines = false;

    // Every box has six parts, three of which show. The last one stands in front.
    for (const auto& [boxes, shows] :
         std::vector<std::pair<std::size_t, bool>>{{165, true}, {167, false}}) {
        scene.boxes.assign(boxes, {box, {1, 1, 1}, 1, {0, 0, 600}});
        // With the last one, 165 boxes make 996 parts, 498 of them showing. 167 boxes alone
        // already make 1002 and 501, so there is no room left for the last one, although it is the
        // nearest.
        const BoxModel last({100, 100, 100}, 50);
        scene.boxes.push_back({last, {1, 1, 1}, 1, {0, 0, 500}});
        EXPECT_EQ(scene.Draw<std::uint8_t>()[320 + 240 * 640] >= 50, shows) << boxes;
    }
}

TEST_F(SceneRenderer, KeepsWhatIsThereUntilItIsCleared)
{
    constexpr int kWidth = 640, kMiddle = 320 + 240 * kWidth, kWritten = 77;
    std::vector<std::uint8_t> pixels(kWidth * 480);
    const DrawTargetScope target({pixels.data(), kWidth, 480, kWidth, 1});
    const BoxModel near({100, 100, 100}, 1), far({300, 300, 100}, 11);
    // Without clear, the depths of the earlier drawing stay in force, and a box gets only the
    // pixels where it is nearer.
    const auto draw = [](const BoxModel& box, float depth, bool clear) {
        if (clear) BeginSceneFrame({});
        DrawModel(PlacedBox(box, {1, 0, 0}, 0, {0, 0, depth}).view);
        DrawSceneSpans();
    };
    draw(near, 500, true);
    EXPECT_EQ(pixels[kMiddle], 1 + 4);
    pixels[kMiddle] = kWritten;  // a label, for example
    draw(far, 900, false);
    EXPECT_EQ(pixels[kMiddle], kWritten);
    // The near box's front is at depth 400, so with a focal length of 512 its edge lies 100 / 400
    // * 512 = 128 columns right of the middle. The far box reaches 300 / 800 * 512 = 192 and shows
    // beyond that edge. The checks keep a little away from it because of rounding.
    EXPECT_EQ(pixels[kMiddle + 128 - 2], 1 + 4);
    EXPECT_EQ(pixels[kMiddle + 128 + 1], 11 + 4);
    draw(far, 900, true);
    EXPECT_EQ(pixels[kMiddle], 11 + 4);
}

// If a polygon ended even slightly inside, the first column could stay empty.
TEST(Polygon, EndsExactlyOnTheEdgeOfTheViewThatCutsIt)
{
    scene.viewport = {.width = 320, .height = 200};
    for (float beyond = 1; beyond < 100; beyond += 0.7f) {
        // Only the first corner lies outside, so both edges that meet there are cut at x = 0. In
        // floats, a point worked out along such an edge need not come out as exactly 0, so many
        // distances are tried.
        const Corner corners[] = {
            {-beyond, 10, 1, 1, 0, 0}, {301, 20, 1, 1, 0, 0}, {99, 90, 1, 1, 0, 0}};
        const Polygon polygon(corners);
        EXPECT_EQ(std::ranges::min(polygon.Corners(), {}, &Corner::x).x, 0) << beyond;
    }
}

}  // namespace
