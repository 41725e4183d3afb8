// Scenes as 3-D devices of all kinds draw them.
#include "render/hardware/hardware.h"

#include <algorithm>
#include <gmock/gmock.h>

#include "base/palette.h"
#include "platform/device3d.h"
#include "profile/engine_options.h"
#include "render/draw_target.h"
#include "render/flight_display.h"
#include "scene/map_view.h"
#include "scene/world_view.h"
#include "support/large_battle.h"
#include "support/test_mission.h"
#include "world/world.h"

namespace {

using namespace platform;

// Makes one device the whole list for as long as the object lives. The destructor stops the device
// before it puts the old list back, and turns hardware_3d off so that later pictures are drawn
// without it.
class OfferedDevice {
public:
    explicit OfferedDevice(const Device3DInfo& info) : before_(GetDevices3D())
    {
        // The braces copy info before the list is overwritten, so info may refer to an element of
        // that very list, as it does for the usual device.
        GetDevices3D() = {info};
    }
    ~OfferedDevice()
    {
        StopHardware3D();
        flight_display.hardware_3d = false;
        GetDevices3D() = before_;
    }
    OfferedDevice(const OfferedDevice&) = delete;
    OfferedDevice& operator=(const OfferedDevice&) = delete;

    // Apart from the constructor, so that a test can offer a device and call StartHardware3D
    // itself. Call it while an OfferedDevice exists, since its destructor undoes the start.
    static bool Start()
    {
        return flight_display.hardware_3d = StartHardware3D(GetFlightTarget(FlightBuffer::Back));
    }

private:
    std::vector<Device3DInfo> before_;
};

// Works on a copy of the first device, so the list stays as it is. description refers to the
// hardware part of that same copy, and a change may touch either.
Device3DInfo ChangeDevice(void (*change)(Device3DInfo& info, DeviceDescription& description))
{
    Device3DInfo info = GetDevices3D().front();
    change(info, info.hardware);
    return info;
}

TEST(Hardware, ShowsTheSameOnEveryDevice)
{
    LargeBattle battle;
    battle.AddMinesAndRocks();
    const auto draw = [&](const Device3DInfo& device, std::string_view name) {
        // Lives until the lambda returns, so the next picture begins with the old device list,
        // from which ChangeDevice takes its copy.
        const OfferedDevice offered(device);
        EXPECT_TRUE(OfferedDevice::Start());
        return battle.Draw(DrawWorldView, name);
    };
    const ScreenPicture usual = draw(GetDevices3D().front(), "device");
    // difference is the most by which a picture may depart from the usual one. Small batches
    // merely split the work and must give the same picture exactly; the other rows leave a little
    // room.
    const struct {
        const char* name;
        void (*change)(Device3DInfo&, DeviceDescription&);
        double difference;
    } cases[] = {
        {"room_for_one_texture",
         [](Device3DInfo& info, DeviceDescription&) { info.texture_memory = 256 * 256 * 2; },
         .0001},
        {"small_batches",
         [](Device3DInfo&, DeviceDescription& hardware) {
             hardware.largest_buffer = 4096;
             hardware.most_vertices = 30;
         },
         0},
        {"squares_only",
         [](Device3DInfo&, DeviceDescription& hardware) {
             hardware.texture_caps |= texture_cap::kSquareOnly;
         },
         .001},
        {"near_is_small",
         [](Device3DInfo&, DeviceDescription& hardware) {
             hardware.z_compare_caps = z_compare_cap::kLess;
         },
         .001},
        {"alpha_without_color_key",
         [](Device3DInfo& info, DeviceDescription& hardware) {
             // An assignment, not an added bit: the other texture capabilities are gone, and the
             // format with an alpha bit comes in addition to those already offered.
             hardware.texture_caps = texture_cap::kPerspective | texture_cap::kAlpha;
             info.texture_formats.push_back({0x7c00, 0x3e0, 0x1f, 0x8000});
         },
         .001},
    };
    for (const auto& [name, change, difference] : cases)
        EXPECT_LE(FindDifference(draw(ChangeDevice(change), name), usual), difference) << name;
}

// A device lights models in a way of its own. The sky, lines and texts stay as they are.
ScreenPicture PaintModelsWhite(ScreenPicture picture)
{
    // Entries 47 to 63 are kept along with the background, and other pixels turn white. What is
    // left to compare is where models cover the screen, not how they are lit.
    const auto line_colors = std::span(hicolor_table).subspan(47, 17);
    for (std::uint16_t& pixel : picture.pixels)
        if (pixel != hicolor_table[flight_display.background_index] &&
            std::ranges::count(line_colors, pixel) == 0)
            pixel = 0xffff;
    return picture;
}

// Objects that are drawn one by one, with lines, markers and names between them.
TEST(Hardware, ShowsTheMapAsItIsWithoutADevice)
{
    const FlightScene scene(R"(
[mission]
type training
[group Tench]
craft Hackle
player 1
[group Abbot]
craft Cloister
[group Mallet]
craft Quoin 4
side kelmarin
)");
    FlightScene::Place(FindCraft("Tench"), {-300, 900, 0});
    FlightScene::Place(FindCraft("Abbot"), {0, 12000, 0}, 0x3000);
    for (int i = 0; i < 4; ++i)
        FlightScene::Place(FindCraft("Mallet", i), {i * 900 - 1000, 4000 + i * 3500, 300});
    FlightScene::LookFrom({});
    world.players[0].map_mode = 1;
    engine_options.bilinear_on = false;
    // Has to be drawn before the device is offered and started, because hardware_3d then stays on
    // until the end of the test.
    const ScreenPicture without = PaintModelsWhite(scene.Draw(DrawMapView, "map_without_device"));
    const OfferedDevice device(GetDevices3D().front());
    ASSERT_TRUE(OfferedDevice::Start());
    const ScreenPicture with = PaintModelsWhite(scene.Draw(DrawMapView, "map_with_device"));
    EXPECT_LT(FindDifference(with, without), .005);
}

TEST(Hardware, IsLeftAloneWhenItLacksWhatTheGameNeeds)
{
    // The first three rows take away one need each, and its figure in the message must turn to 0.
    // Swapping hardware and emulation leaves depth and textures in place, so HW alone changes.
    const struct {
        void (*change)(Device3DInfo&, DeviceDescription&);
        const char* error;
    } cases[] = {
        {[](Device3DInfo&, DeviceDescription& hardware) { hardware.z_depths = 0; },
         "Z:0 Tex:1 HW:1"},
        {[](Device3DInfo&, DeviceDescription& hardware) { hardware.texture_caps = 0; },
         "Z:1 Tex:0 HW:1"},
        {[](Device3DInfo& info, DeviceDescription&) { std::swap(info.hardware, info.emulation); },
         "Z:1 Tex:1 HW:0"},
        {[](Device3DInfo& info, DeviceDescription&) { info.texture_formats.clear(); }, ""},
    };
    std::vector<std::uint16_t> frame(64);
    // 8 x 8 pixels of 2 bytes, with a pitch of 16 bytes, which the 64 values of frame just fill.
    const DrawTarget target{reinterpret_cast<std::uint8_t*>(frame.data()), 8, 8, 16, 2};
    for (const auto& [change, error] : cases) {
        const OfferedDevice device(ChangeDevice(change));
        testing::internal::CaptureStderr();
        // A check that lets the test go on: the capture begun above must be ended by the next line
        // before another one may begin.
        EXPECT_FALSE(StartHardware3D(target)) << error;
        EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr(error));
    }
}

}  // namespace
