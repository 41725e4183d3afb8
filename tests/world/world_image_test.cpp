/*
 * Tests CanBeFlown, which judges the world given first beside a sound one given second. Worlds
 * that come from play must be accepted, however odd, so missions, jumps, long moves and a craft's
 * end are flown and checked on the way. Worlds spoiled in one field must be refused, and saved
 * worlds with random bytes changed must be refused or fly on without a crash. Tests share the
 * global world and flight_clock, so each begins by starting a mission.
 */
#include "world/rollback/world_image.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <random>

#include "support/damage.h"
#include "support/pilot.h"
#include "support/test_mission.h"
#include "world/jump_stage.h"
#include "world/objects/type_tables.h"
#include "world/rollback/snapshot.h"
#include "world/rollback/timed_inputs.h"
#include "world/rollback/world_check.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

TEST(WorldImage, EveryMissionsWorldsAreSound)
{
    for (const auto& entry : std::filesystem::recursive_directory_iterator("data/missions")) {
        if (entry.path().extension() != ".msn") continue;
        const std::string name = std::filesystem::relative(entry, "data/missions");
        StartMissionFile(name, {.players = 2, .whole = true});
        // The first check comes before the mission has moved; then one follows every 10 seconds,
        // 60 in all.
        for (int second = 0; second < 600; second += 10) {
            ASSERT_TRUE(CanBeFlown(world, world)) << name << ", second " << second;
            FlySeconds(10);
        }
    }
}

TEST(WorldImage, AWaitWithoutEndIsSoundAndAJumpBeforeItsBeginIsNot)
{
    StartMission(R"(
[group Crenel]
craft Crenel
team 1
order attack
target Burro
[group Burro]
craft Burro
start 100 0)",
                 {.whole = true});
    FlySeconds(5);
    EXPECT_TRUE(CanBeFlown(world, world)) << "a platform cannot turn toward its target";
    // The world has just passed, so a refusal now can come from this field alone.
    world.players[0].hyperspace_ticks = -kTicksPerSecond;
    EXPECT_FALSE(CanBeFlown(world, world));
}

TEST(WorldImage, WhatPlayersDoIsSound)
{
    for (const int frame : {29, 39, 59}) {  // of 8, 6 and 4 server frames a second
        StartMissionFile("combat/8eelground.msn", {.players = 1, .whole = true});
        flight_clock.server_frame_step = frame;
        Pilot player(0, frame);
        player.Type("mEm");  // he lets his own craft's target go while he watches the map
        EXPECT_TRUE(CanBeFlown(world, world));
        player.Press('h');
        for (int i = 0; i < 100; ++i) {
            player.Fly(0.2);
            ASSERT_TRUE(CanBeFlown(world, world)) << "frame " << frame << ", jump " << i;
        }
    }
}

// Containers have no engines: all at once they are in their places beside a ship. And a machine
// that stands still for a while has one long input.
TEST(WorldImage, MovesMayBeLong)
{
    StartMission(
        "[group Ship]\ncraft Longliner\nway1 0 400\norder patrol\n"
        "[group Crates]\ncraft Crate 3\nstart 0 420\norder escort place above-behind-left\n"
        "target Ship",
        {.whole = true});
    // Checked after each server frame for one second, since the crates cover the whole way to
    // their places in a single move.
    while (flight_clock.last_sim_tick < kTicksPerSecond) {
        WorldStep(flight_clock.last_sim_tick + flight_clock.server_frame_step);
        ASSERT_TRUE(CanBeFlown(world, world));
    }

    StartMissionFile("combat/8eelground.msn", {.players = 1, .whole = true});
    Pilot player;
    player.Press('h');
    while (world.players[0].hyperspace_stage != kJumping) player.Fly(0.2);
    // A second pilot for the same player sends one input of four seconds without a key. The
    // assertion after it makes sure that the jump was still going on.
    Pilot(0, 4 * kTicksPerSecond).Press(0);
    ASSERT_EQ(world.players[0].hyperspace_stage, kJumping);
    EXPECT_TRUE(CanBeFlown(world, world));
}

TEST(WorldImage, APlayerMayLeaveWithTheInputInWhichHisCraftExplodes)
{
    StartMissionFile("combat/8eelground.msn", {.players = 2, .whole = true});
    // Adds an input for the next server frame and steps the world just that far, so that one key
    // is handled in one step.
    const auto press = [](std::uint8_t key) {
        const int tick = flight_clock.last_sim_tick + flight_clock.server_frame_step;
        InsertTimedInput(0, tick, {.key = key})->state = InputState::Authoritative;
        WorldStep(tick);
    };
    const int row = world.players[0].craft_row;
    press('q');
    // One tick is left to the craft, so it explodes in the step that takes the second key.
    world.extensions[row].lifetime = 1;
    press(' ');
    ASSERT_EQ(world.players[0].state, PlayerState::Out);
    ASSERT_EQ(world.objects[row].object_class, kExplosionClass);
    EXPECT_TRUE(CanBeFlown(world, world));
}

TEST(WorldImage, ABoatMaySetDownMoreCraftThanAGroupHasWaypoints)
{
    StartMission(
        "[group Ox]\ncraft Ox\norder drop-off deliver Mines\n"
        "[group Mines]\ncraft \"Gun mine\" 5\narrive none\nstart 0 20",
        {.whole = true});
    FlySeconds(1200);
    // Makes sure that the case has come about: more craft of the second group have arrived than a
    // group has waypoints.
    ASSERT_GT(world.group_stats[1].counters[kEventArrived], kWaypoints);
    EXPECT_TRUE(CanBeFlown(world, world));
}

// Each of these would crash, hang or mislead the machine that flies on from it.
TEST(WorldImage, TrapsOfAHostAreNotSound)
{
    StartMissionFile("combat/8eelground.msn", {.players = 3, .whole = true});
    FlySeconds(60);
    const int row = world.players[0].craft_row;
    ASSERT_TRUE(IsCraft(row));
    // Holds a copy of the sound world from the moment the lambda is made and puts it back after
    // each try, so that the spoils do not add up.
    const auto is_refused = [sound = world](const auto& spoil) {
        spoil();
        const bool can_be_flown = CanBeFlown(world, sound);
        world = sound;
        return !can_be_flown;
    };
    // With nothing spoiled the world passes, so the refusals below come from the spoils.
    ASSERT_FALSE(is_refused([] {}));
    // The world is global, so [=] copies just the row, and the change hits the world itself.
    EXPECT_TRUE(is_refused([=] { world.objects[row].object_class = kPlayerShotClass; }));
    EXPECT_TRUE(is_refused([=] { ++world.objects[row].serial; }));
    EXPECT_TRUE(is_refused([=] { world.objects[row].type = kTorpedo; }));
    EXPECT_TRUE(is_refused([=] { world.craft[row].hull_strength = -3; }));
    EXPECT_TRUE(is_refused([=] { world.craft[row].warhead_type[0] = 255; }));
    EXPECT_TRUE(is_refused([] { world.players[0].target = kDustBase; }));
    EXPECT_TRUE(is_refused([] { world.players[0].map_mode = 1; }));
    EXPECT_TRUE(is_refused([] { world.mission.course_on = 1; }));
}

// Whatever another machine sends for a world is refused, or can be flown without harm.
TEST(WorldImage, DamagedWorldsDoNoHarm)
{
    StartMissionFile("combat/8eelground.msn", {.players = 3, .whole = true});
    FlySeconds(60);
    SaveWorld();
    const WorldBytes saved = GetSavedWorld();
    const std::vector<std::uint8_t> sound(saved.begin(), saved.end());
    const int tick = flight_clock.last_sim_tick;
    std::mt19937 random(1);
    for (int run = 0; run < CountDamagedFiles(1000); ++run) {
        std::vector<std::uint8_t> damaged = sound;
        // One to eight bytes are drawn, though fewer may change when a place is drawn twice or
        // gets its old value.
        for (int i = 1 + static_cast<int>(random() % 8); i > 0; --i)
            damaged[random() % damaged.size()] = static_cast<std::uint8_t>(random());
        // The flight of an earlier run has moved the clock, so it is set back and the runs begin
        // at the same tick.
        flight_clock.last_sim_tick = tick;
        if (TakeSavedWorld(damaged)) FlySeconds(2);
        // Whatever the damaged world has left behind, the sound one must still be taken.
        ASSERT_TRUE(TakeSavedWorld(sound)) << run;
    }
}

}  // namespace
