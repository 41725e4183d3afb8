/*
 * Tests the layer that drives a 3-D device: how it picks a device and texture formats, the stream
 * of states and triangles it builds, and its texture cache. The first tests call plain functions
 * on made-up descriptions and need no open device. The later ones use two fixtures that start the
 * layer, open device 0 on a small frame and close it again. The layer keeps its state between
 * calls, so results there depend on the order of calls and on what earlier batches left set.
 */
#include "render/std3d/std3d.h"

#include <cstring>
#include <gtest/gtest.h>
#include <sstream>

#include "render/std3d/texture_format.h"

namespace {

using namespace platform;

DeviceDescription Describe(std::uint32_t colors, std::uint32_t textures, std::uint32_t depths)
{
    return {.color_model = colors, .texture_caps = textures, .z_depths = depths};
}

TEST(Devices, AreChosenByWhatTheyCanDo)
{
    constexpr std::uint32_t kPerspective = texture_cap::kPerspective, kRgb = color_model::kRgb;
    // The first description in the braces is the hardware's, the second the emulation's. The last
    // three devices lack one thing each: flat has no depth buffer, grey no RGB colour, crooked no
    // perspective.
    const DeviceCaps whole = DeriveDeviceCaps({"", Describe(kRgb, kPerspective, kDepth16), {}}),
                     emulated = DeriveDeviceCaps({"", {}, Describe(kRgb, kPerspective, kDepth16)}),
                     flat = DeriveDeviceCaps({"", Describe(kRgb, kPerspective, 0), {}}),
                     grey = DeriveDeviceCaps(
                         {"", Describe(color_model::kMono, kPerspective, kDepth16), {}}),
                     crooked = DeriveDeviceCaps({"", Describe(kRgb, 0, kDepth16), {}});
    EXPECT_TRUE(whole.hardware);
    EXPECT_FALSE(emulated.hardware);
    // The rows rank what is missing: emulation with a depth buffer beats hardware without one, and
    // grey beats both crooked and flat. Among equals the first wins. An empty list gives 0 too, so
    // the index alone does not prove that there is a device.
    const struct {
        std::vector<DeviceCaps> devices;
        int chosen;
    } cases[] = {{{}, 0},
                 {{emulated, whole, whole}, 1},
                 {{flat, emulated}, 1},
                 {{emulated, flat}, 0},
                 {{crooked, flat, grey}, 2},
                 {{crooked, crooked}, 0}};
    for (const auto& [devices, chosen] : cases) EXPECT_EQ(FindDevice(devices, whole), chosen);
}

TEST(Devices, TellWhetherTheyBlendAndHowDeepTheyDraw)
{
    const auto derive = [](std::uint32_t blends, std::uint32_t shades) {
        return DeriveDeviceCaps(
            {"", {}, {.texture_blend_caps = blends, .shade_caps = shades, .render_depths = 0x501}});
    };
    // Stippling is enough by itself; alpha modulation counts with Gouraud blending but not with
    // flat blending.
    EXPECT_TRUE(derive(0, shade_cap::kFlatStippled).translucency);
    EXPECT_TRUE(derive(texture_blend_cap::kModulateAlpha, shade_cap::kGouraudBlend).translucency);
    EXPECT_FALSE(derive(texture_blend_cap::kModulateAlpha, shade_cap::kFlatBlend).translucency);
    EXPECT_EQ(derive(0, 0).render_depths, 0x50u);
}

TEST(TextureFormats, TakeWhatComesNearestAndKeepTheColours)
{
    constexpr TexelMasks k565 = {0xf800, 0x7e0, 0x1f}, k555 = {0x7c00, 0x3e0, 0x1f},
                         k1555 = {0x7c00, 0x3e0, 0x1f, 0x8000}, k4444 = {0xf00, 0xf0, 0xf, 0xf000};
    // If no alpha is wanted, k555 beats k1555 although their colours are alike; if it is wanted,
    // k4444 beats k565 although it has fewer colours. An empty offer gives index 0.
    const struct {
        TexelMasks wanted;
        std::vector<TexelMasks> offered;
        std::size_t chosen;
    } cases[] = {{k565, {k555, k565}, 1},    {k565, {k1555, k555, k555}, 1},
                 {k565, {k4444, k1555}, 0},  {k1555, {k565, k4444}, 1},
                 {k1555, {k4444, k1555}, 1}, {k565, {}, 0}};
    for (const auto& [wanted, offered, chosen] : cases)
        EXPECT_EQ(std3D_FindTextureFormat(DescribeTextureFormat(wanted), offered), chosen);

    // Colours come in as 5-6-5. Red 0xf800 becomes 0x7c00 plus the alpha bit 0x8000, thus 0xfc00,
    // while 0x0020 is the lowest of six green bits and is lost in five. In 0x801f red is 16, whose
    // upper four bits are 8, hence 0xf80f.
    const struct {
        std::uint16_t color;
        TexelMasks format;
        std::uint16_t texel;
    } colors[] = {{0xffff, k565, 0xffff},  {0xffff, k1555, 0xffff}, {0x0000, k1555, 0x8000},
                  {0xf800, k1555, 0xfc00}, {0x0020, k1555, 0x8000}, {0x07e0, k555, 0x03e0},
                  {0x801f, k4444, 0xf80f}};
    for (const auto& [color, format, texel] : colors)
        EXPECT_EQ(ConvertTexel(color, DescribeTextureFormat(format)), texel) << std::hex << color;
}

TEST(DeviceResults, HaveTheirPublishedNames)
{
    EXPECT_EQ(D3DResultName(DeviceResult::Ok), "D3D_OK");
    EXPECT_EQ(D3DResultName(DeviceResult::OutOfVideoMemory), "DDERR_OUTOFVIDEOMEMORY");
    EXPECT_EQ(D3DResultName(DeviceResult::InvalidParams), "DDERR_INVALIDPARAMS");
    EXPECT_EQ(D3DResultName(DeviceResult{0x887602f8}),
              "Unknown Error");  // a scene begun in a scene
}

class OpenDevice : public testing::Test {
protected:
    OpenDevice()
    {
        std3D_Startup();
        // The pitch is in bytes, 64 pixels of 2 bytes. As a member, frame_ exists before this call
        // and is freed after the destructor body has closed the device.
        EXPECT_TRUE(std3D_Open(0, {frame_.data(), 64, 48, 128}));
    }
    ~OpenDevice() override { std3D_Close(); }

    std::vector<std::uint16_t> frame_ = std::vector<std::uint16_t>(64 * 48);
};

// "state=value" for states, "xN" for N triangles, "|" after each instruction.
std::string ReadInstructions()
{
    std::ostringstream text;
    for (auto code = std3D_GetInstructions(); !code.empty();) {
        // Headers and records are copied out with memcpy, as their place in the byte stream need
        // not be aligned for their types.
        Instruction instruction{};
        std::memcpy(&instruction, code.data(), sizeof instruction);
        code = code.subspan(sizeof instruction);
        if (instruction.code == Opcode::Triangles) text << 'x' << instruction.count << " |";
        // Stepping by record_size instead of the size of StateRecord lets this loop pass over
        // triangle records too, whose copied content is ignored.
        for (int i = 0; i < instruction.count; ++i, code = code.subspan(instruction.record_size)) {
            StateRecord record{};
            std::memcpy(&record, code.data(), sizeof record);
            if (instruction.code == Opcode::States)
                text << std::uint32_t(record.state) << '=' << record.value << ' ';
        }
        if (instruction.code == Opcode::States) text << '|';
    }
    return text.str();
}

TEST_F(OpenDevice, IsToldAllStatesOnceAndThenOnlyWhatChanges)
{
    EXPECT_EQ(ReadInstructions(),
              "4=1 31=1 32=1 5=0 6=0 15=1 25=6 33=0 9=2 29=0 28=0 8=3 26=1 2=0 7=1 22=1 "
              "11=1 19=2 20=1 21=2 27=0 23=5 14=1 17=2 18=2 |");

    TextureCacheEntry hull, lamp;
    hull.handle = 7;
    lamp.handle = 8;
    const auto triangle = [](std::uint32_t flags, const TextureCacheEntry* texture) {
        return Std3DTriangle{{0, 1, 2}, flags, texture};
    };
    // Each batch goes on with the states of the one before, but not with its texture.
    const struct {
        // The rows run on one open device, so moving a row changes what the ones after it must
        // expect. Equal neighbours share an instruction, hence x2 for the two hull triangles.
        // 0x00d2 and 0x0092 differ in one bit, which sets four more states when it turns 28 on,
        // but none when it turns 28 off.
        std::vector<Std3DTriangle> triangles;
        const char* instructions;
    } cases[] = {
        {{}, ""},
        {{triangle(0x19b3, nullptr)}, "1=0 |x1 |"},
        {{triangle(0x1990, &hull), triangle(0x1990, &hull)}, "1=7 |x2 |"},
        {{triangle(0x9813, &hull)}, "11=0 |17=1 18=1 |1=7 |x1 |"},
        {{triangle(0x9813, &hull), triangle(0x9813, &lamp), triangle(0x9813, &hull)},
         "1=7 |x1 |1=8 |x1 |1=7 |x1 |"},
        {{triangle(0x9a13, &lamp), triangle(0x9813, &lamp)},
         "19=5 20=6 21=2 27=1 |1=8 |x1 |19=2 20=1 21=2 27=0 |x1 |"},
        {{triangle(0x9c13, &lamp)}, "19=5 20=6 21=4 27=1 |1=8 |x1 |"},
        {{triangle(0x0812, &lamp)}, "11=1 |19=2 20=1 21=2 27=0 |23=5 14=0 |1=8 |x1 |"},
        {{triangle(0x0092, &lamp)}, "23=8 14=0 |17=2 18=1 |1=8 |x1 |"},
        {{triangle(0x00d2, &lamp), triangle(0x0092, &lamp)},
         "28=1 34=0 35=3 36=0 37=0 |1=8 |x1 |28=0 |x1 |"},
    };
    const std::array<Vertex3D, 3> corners{};
    for (const auto& [triangles, instructions] : cases) {
        std3D_StartBatch();
        std3D_AddVertices(corners);
        std3D_StartTriangles();
        EXPECT_TRUE(std3D_AddTriangles(triangles));
        EXPECT_EQ(ReadInstructions(), instructions);
        EXPECT_TRUE(std3D_FlushBatch());
    }
}

TEST_F(OpenDevice, TakesNoMoreThanABatchHolds)
{
    const auto [vertices, triangles] = std3D_GetBatchLimits();
    std3D_StartBatch();
    EXPECT_TRUE(std3D_AddVertices(std::vector<Vertex3D>(vertices)));
    EXPECT_FALSE(std3D_AddVertices(std::vector<Vertex3D>(1)));
    std3D_StartTriangles();
    // Neighbours differ in their texture and in sixteen flag bits, so no two can share an
    // instruction and the stream gets long.
    std::vector<Std3DTriangle> worst(triangles);
    TextureCacheEntry textures[2];
    textures[1].handle = 1;
    for (std::size_t i = 0; i < triangles; ++i)
        worst[i] = {{0, 1, 2}, i % 2 ? 0xffffu : 0, &textures[i % 2]};
    EXPECT_TRUE(std3D_AddTriangles(worst));
    // A triangle takes more than one byte, so the stream's size in bytes is a count well above the
    // limit. The refusal must leave a batch that can still be flushed.
    worst.resize(std3D_GetInstructions().size());
    EXPECT_FALSE(std3D_AddTriangles(worst));
    EXPECT_TRUE(std3D_FlushBatch());
}

// A device with room for four textures of 32 x 32.
class SmallMemory : public testing::Test {
protected:
    SmallMemory() : memory_(GetDevices3D()[0].texture_memory)
    {
        // 8192 bytes, at 2 bytes per texel. The device list is shared, so the old value is put
        // back once the device is closed.
        GetDevices3D()[0].texture_memory = 4 * 32 * 32 * 2;
        std3D_Startup();
        std3D_Open(0, {frame_.data(), 8, 1, 16});
    }
    ~SmallMemory() override
    {
        std3D_Close();
        GetDevices3D()[0].texture_memory = memory_;
    }
    bool Add(int number, int side = 32)
    {
        const TextureImage image{side, side, std::span(texels_).first(std::size_t(side * side))};
        return std3D_AddToTextureCache(image, entries_[std::size_t(number)], false);
    }
    // The cache writes into the entries it is given: a loaded texture has a handle other than 0,
    // and one that is thrown out loses it.
    std::string Loaded() const
    {
        std::string loaded;
        for (const TextureCacheEntry& entry : entries_) loaded += entry.handle ? 'x' : '.';
        return loaded;
    }

    std::size_t memory_;
    std::vector<std::uint16_t> frame_ = std::vector<std::uint16_t>(8),
                               texels_ = std::vector<std::uint16_t>(64 * 64);
    std::array<TextureCacheEntry, 8> entries_;
};

TEST_F(SmallMemory, KeepsWhatWasUsedLastAndWhatTheNextBatchNeeds)
{
    for (int i = 0; i < 4; ++i) EXPECT_TRUE(Add(i));
    EXPECT_FALSE(Add(4)) << "all are needed";
    EXPECT_EQ(Loaded(), "xxxx....");
    // A new batch allows earlier textures to be thrown out. Touching 0 makes it needed again,
    // which leaves 1 as the one unused for longest, and 4 takes its place.
    std3D_StartBatch();
    std3D_TouchTexture(entries_[0]);
    EXPECT_TRUE(Add(4));
    EXPECT_EQ(Loaded(), "x.xxx...");
    // 64 x 64 x 2 bytes are the whole 8192. 2 and 3 are thrown out on the way, but 0 and 4 belong
    // to this batch and stay, so the call fails with half the room empty.
    EXPECT_FALSE(Add(5, 64)) << "that takes all the room";
    EXPECT_EQ(Loaded(), "x...x...");
    std3D_StartBatch();
    EXPECT_TRUE(Add(5, 64));
    EXPECT_EQ(Loaded(), ".....x..");
}

}  // namespace
