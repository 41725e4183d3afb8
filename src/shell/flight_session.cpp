/*
 * Runs a mission from the reset of the world to the saved score. RunFlightSession clears the state
 * of the last flight, loads palette, graphics and mission, and lets Fly start the network game and
 * run the main loop; scoring and saving follow only if that loop was reached. The world is reset
 * before the mission is set up in it, and the mission's graphics are loaded after the setup.
 * LoadedFlight gives everything back on each way out.
 */
#include "shell/flight_session.h"

#include <algorithm>
#include <iostream>
#include <string>

#include "ai/pilots.h"
#include "cockpit/cockpit.h"
#include "net/player_table.h"
#include "platform/clock.h"
#include "player/camera.h"
#include "player/controls.h"
#include "profile/engine_options.h"
#include "profile/pilot_files.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "render/flight_display.h"
#include "shell/boxes.h"
#include "shell/flight_graphics.h"
#include "shell/flight_window.h"
#include "shell/frame_loop.h"
#include "shell/frame_render.h"
#include "shell/netplay/network_start.h"
#include "sound/flight_sound.h"
#include "world/message_numbers.h"
#include "world/mission/arrivals.h"
#include "world/mission/mission_setup.h"
#include "world/mission/player_craft.h"
#include "world/mission/training_course.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/rollback/remote_smoothing.h"
#include "world/rollback/snapshot.h"
#include "world/rollback/timed_inputs.h"
#include "world/scoring/scoring.h"
#include "world/world.h"

namespace {

// Applies the game's options to the mission.
void SetMissionOptions()
{
    const GameOptions& game = settings.game;
    const int game_type = pilot.selection.game_type;
    // The comparison rests on the order of the game types: Combat and those numbered after it
    // count as combat.
    const bool several = pilot.launch.player_count > 1, combat = game_type >= GameType::Combat;
    MissionState& mission = world.mission;
    // Difficulty::FreeCraft is flown as Easy.
    mission.difficulty = several && combat                    ? std::uint8_t{Difficulty::Medium}
                         : game.difficulty > Difficulty::Hard ? std::uint8_t{Difficulty::Easy}
                                                              : game.difficulty;
    mission.collisions = game.collisions;
    mission.craft_jumping = game.craft_jumping;
    // In a battle the setting chooses the order of the missions, and nothing in them.
    mission.random_setup = combat && pilot.selection.sequence_flag == 1
                               ? std::uint8_t{RandomSetup::Off}
                               : game.random_setup;
    mission.handicapping = game.handicapping;
    // A lone player gets 1 here and for ai_opponents, whatever the settings say; only a game of
    // several players follows them.
    mission.locate_players = several ? game.locate_players : 1;
    mission.ai_opponents = several ? settings.ai_opponents : 1;
    mission.craft_waves = game.craft_waves;
    mission.time_limit = several ? game.mission_time_limit : kPlannedTimeLimit;
    mission.final_minutes = several ? game.last_time_limit : 0;
    mission.warhead_knock = 1;  // always on
    mission.players_present = mission.most_players = GetNetPlayerCount();
    if (engine_options.training_course) {
        constexpr int kFirstLevel = 4;
        mission.course_craft = kDredge;
        mission.level = kFirstLevel;
    }
}

// The generator has short cycles of 1, 31 and 2,047 draws beside its long one.
bool ComesBackSoon(std::uint16_t seed)
{
    constexpr int kSoon = 2047;
    RandomRegister random{seed};
    // So many draws find every short cycle: a seed on the cycle of 31 is back after 31 draws, and
    // one that leads to itself after the first.
    for (int draw = 0; draw < kSoon; ++draw) {
        random.Next();
        if (random.state == seed) return true;
    }
    return false;
}

void SeedRandom()
{
    constexpr std::uint32_t kMix = 0xBEEF;
    const std::uint32_t now = platform::NowMs();
    // In a game of several players all machines need the same random numbers.
    auto seed =
        static_cast<std::uint16_t>(GetNetPlayerCount() > 1 ? settings.random_seed : now ^ kMix);
    while (ComesBackSoon(seed)) ++seed;
    // A seed that comes back soon has been raised by one until it lies on the long cycle, wrapping
    // at 16 bits. Machines that begin with the same number thus end with the same seed.
    world.random.state = seed;
    // The clock goes into this second generator, so its draws may differ from machine to machine
    // while those of the world stay alike.
    local_flight.random.state = static_cast<std::uint16_t>(world.random.state + now);
}

void ResetWorld()
{
    // RunFlightEngine sets this option before the session begins, and the reset of local_flight
    // would lose it.
    const bool space_dust = local_flight.space_dust_on;
    world = {};
    local_flight = {};
    step = {};
    flight_clock = {};
    ResetTypeTables();
    ClearInputQueues();
    ClearRemoteStates();

    world.fire_timing_flag = 1;  // always on
    world.session_player_count = local_flight.active_players = GetNetPlayerCount();
    local_flight.player = FindNetPlayer(GetLocalPlayerId());
    local_flight.space_dust_on = space_dust;
    local_flight.async_mode = settings.async_flag;
    for (int player = 0; player < GetNetPlayerCount(); ++player)
        world.players[player].state = PlayerState::Flying;
    SetMissionOptions();
    SeedRandom();
}

void SetViewport()
{
    // One more in the shift is a factor of two, 512 against 256, for the views that are not
    // narrow.
    camera.viewport = {.width = flight_display.view_width,
                       .height = flight_display.view_height,
                       .projection_shift = GetViewSize() == kNarrowView ? 8 : 9};
}

void AssignPlayerRecords()
{
    // Places without a player keep the id 0.
    std::array<std::int32_t, kPlayers> ids{};
    std::ranges::transform(GetNetPlayerTable(), ids.begin(), &NetPlayerEntry::id);
    NoteNetworkPlayers(ids);
}

// Returns what is wrong, or an empty text.
std::string LoadMission(std::string_view name)
{
    // The first fault ends the loading, so when the plans fail no mission is set up and no
    // graphics are read for it.
    if (std::string fault = LoadPlans("paiplan"); !fault.empty()) return fault;
    ResolveBuiltinPlans();
    if (std::string fault = SetupMission(name, engine_options.seats_by_number); !fault.empty())
        return fault;
    LoadVoiceLists(name);
    LoadMissionGraphics(name);
    FinishLoadingBar();
    CreateInitialFlightGroups();
    return {};
}

void StartTrainingCourse()
{
    constexpr int kLevelScore = 10000;
    MissionState& mission = world.mission;
    if (!mission.course_on) return;
    BuildTrainingCourse();
    SetCourseLevel(mission.level);
    // Asked again, as the two calls above work on the mission and may have changed it. At the
    // first level nothing has been skipped, so there is nothing to report or to credit.
    if (!mission.course_on || mission.level <= 1) return;
    // Level 4 gives three levels done: the message names 3 and the score starts at 3 * 10000 =
    // 30000.
    const int levels_done = mission.level - 1;  // Those before the first one flown count as done.
    ShowFlightMessage(kMessageCourseLevel, local_flight.player, {levels_done});
    mission.course_score = levels_done * kLevelScore;
}

bool Fly()
{
    if (!StartNetworkGame()) return false;
    // The world is saved and the first picture drawn before the network clock starts, so the time
    // they take does not fall into the flight.
    SaveWorld();
    RenderAllViews();
    if (!StartNetworkClock() || IsWindowClosed()) return false;
    RunMainLoop();
    return true;
}

// Gives back what a flight has loaded, whichever way it ends.
class LoadedFlight {
public:
    LoadedFlight() = default;
    ~LoadedFlight()
    {
        // The sounds stop first, because FreeFlightGraphics releases the samples they play from.
        StopAllSlotSounds();
        FreeFlightGraphics();
        StopFlightMusic();
    }
    LoadedFlight(const LoadedFlight&) = delete;
    LoadedFlight& operator=(const LoadedFlight&) = delete;
};

}  // namespace

bool RunFlightSession(std::string_view mission)
{
    ServiceMessages();
    ClearSoundSlots();
    ResetVoiceState();
    StartLoadingBar();
    ResetTicks();
    SetViewport();
    ResetWorld();
    if (!engine_options.seats_by_number) AssignPlayerRecords();

    // Stands before the first load, so that a mission that fails halfway is freed too. As it ends
    // with the function, the fonts are still there for the message box about the fault.
    const LoadedFlight loaded;
    LoadFlightPalette(mission);
    InitFlightGraphics();
    ResetCockpit();
    InitFlightInput();
    if (const std::string fault = LoadMission(mission); !fault.empty()) {
        std::cerr << "Dravolis: " << fault << '\n';
        ShowFlightMessageBox(fault);
        return false;
    }
    StartFlightMusic();
    StartTrainingCourse();
    if (!Fly()) return false;
    ScoreMission();
    SavePilot();
    return true;
}
