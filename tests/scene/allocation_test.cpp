// Nothing allocates while a frame is drawn or heard.
#include <cstdlib>
#include <gtest/gtest.h>
#include <new>

#include "cockpit/pages/pages.h"
#include "player/pages.h"
#include "player/views.h"
#include "render/draw_target.h"
#include "render/flight_display.h"
#include "render/hardware/hardware.h"
#include "scene/hyperspace.h"
#include "shell/frame_render.h"
#include "sound/flight_sound.h"
#include "sound/sound_slots.h"
#include "support/flight_scene.h"
#include "support/test_mission.h"
#include "world/combat/ship_systems.h"
#include "world/jump_stage.h"
#include "world/message_numbers.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/world.h"

namespace {

// Counts calls of both forms of new below, wherever in the program they come from. It is never
// reset, so the tests compare it before and after.
int allocations = 0;

}  // namespace

// Replaces the global operator for the whole test program. The library's default new[] calls it,
// so arrays count as well, but direct calls of malloc and allocations of over-aligned types do
// not. As the memory comes from malloc, both forms of delete have to end in free.
void* operator new(std::size_t size)
{
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void* operator new(std::size_t size, const std::nothrow_t&) noexcept
{
    ++allocations;
    return std::malloc(size);
}
void operator delete(void* memory) noexcept
{
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept
{
    std::free(memory);
}

namespace {

TEST(Frame, AllocatesNothing)
{
    const FlightScene scene(R"(
[mission]
type training
[group Tench]
craft Hackle
player 1
[group Mallet]
craft Quoin 6
side kelmarin
start 0 -20
[group Abbot]
craft Cloister
side kelmarin
start 10 -200
[group Bell]
craft "Bell buoy"
start -5 -20
[group Lamps]
sky 4 north -2 2
)");
    // Ten explosions side by side, from x = -2000 to 1600 at the same distance.
    for (int i = 0; i < 10; ++i) FlightScene::Add(kSmallExplosion, {400 * i - 2000, 4000, 0}, 4);
    PlayerRecord& player = world.players[0];
    player.target = static_cast<std::uint16_t>(FindCraft("Mallet"));
    struct {
        const char* what;
        int view;
        std::uint8_t map_mode, hyperspace_stage;
        bool on_device = false;
    } cases[] = {{"cockpit", PlayerView::Cockpit, 0, 0},
                 {"reduced cockpit", PlayerView::ReducedCockpit, 0, 0},
                 {"target", PlayerView::Target, 0, 0},
                 {"map", PlayerView::Map, 1, 0},
                 {"jump", PlayerView::Cockpit, 0, kJumping},
                 {"cockpit on a 3-D device", PlayerView::Cockpit, 0, 0, true}};
    ArmHyperspaceEffect();
    StartRepair(world.craft[player.craft_row], 0);
    for (const auto& [what, view, map_mode, hyperspace_stage, on_device] : cases) {
        // The device is started for the last row alone, so the rows before it are drawn without
        // one.
        flight_display.hardware_3d =
            on_device && StartHardware3D(GetFlightTarget(FlightBuffer::Back));
        // View, pages, map mode and jump stage are set anew for each row, so none of them carries
        // over from the row before.
        SetPlayerView(view, 0);
        display_pages.state.fill(kPageOpen);
        display_pages.state[kDisplayPages - 1] = kPageClosed;  // there is none
        player.map_mode = map_mode;
        player.hyperspace_stage = hyperspace_stage;
        player.hyperspace_ticks = 300;
        RenderAllViews();  // the first one may make what the others use
        const int before = allocations;
        // The message and ForgetPages come inside the counted stretch, so an allocation in either
        // fails the test like one in the drawing.
        for (int frame = 0; frame < 3; ++frame) {
            ShowFlightMessage(kMessageNumberedCraft, 0, {"Quoin", "Mallet", 2, kMessageDisabled});
            ForgetPages();
            RenderAllViews();
        }
        EXPECT_EQ(allocations, before) << what;
    }
}

TEST(Sounds, AllocateNothing)
{
    const FlightScene scene("[mission]\n[group Tench]\ncraft Hackle\nplayer 1\n");
    LoadVoiceLists("test.zun");
    // Kept as a plain lambda: a std::function might allocate by itself.
    const auto make_sounds = [] {
        UpdateCockpitSounds();
        for (int slot = kEffectSlots; slot < kEffectSlots + 8; ++slot) {
            PlaySoundEffect(slot, kInCockpit, 0);
            FlushSoundQueue();
        }
        SayCommandLine(0);
        PlayNextVoiceMessage();
    };
    // The first round is not counted, as it may set up what later rounds use again. The voice
    // lists are loaded before it for the same reason.
    make_sounds();
    const int before = allocations;
    for (int step = 0; step < 3; ++step) make_sounds();
    EXPECT_EQ(allocations, before);
    StopAllSlotSounds();
}

}  // namespace
