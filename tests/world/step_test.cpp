// The world in motion: time, craft, inputs, and the saved world.

#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>
#include <memory>

#include "support/simulation_reports.h"
#include "support/test_mission.h"
#include "world/countdowns.h"
#include "world/objects/craft_motion.h"
#include "world/objects/type_tables.h"
#include "world/rollback/snapshot.h"
#include "world/rollback/timed_inputs.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

constexpr const char* kPatrol =
    "[group Tench]\ncraft Hackle 2\nplayer 1\nstart 0 0\nway1 0 -4000\norder patrol count 1";

// The result is a copy, so an image can be compared after the world has been saved again.
std::vector<std::uint8_t> GetImage()
{
    SaveWorld();
    return {GetSavedWorld().begin(), GetSavedWorld().end()};
}

TEST(WorldStep, BringsAStraightCraftAsFarWithShortFramesAsWithLongOnes)
{
    for (const int speed : {25, 225}) {  // a slow ship and a fighter
        const auto fly = [&](int frame_ticks) {
            StartMission(kPatrol);
            world.objects[0].heading = 0x1234;
            // The heading is written directly, so the forward vector made from the old one must be
            // marked as out of date, or the craft would fly along it.
            world.extensions[0].forward_is_stale = 1;
            world.craft[0].state = CraftState::JumpingIn;
            world.extensions[0].speed = static_cast<std::uint16_t>(speed);
            FlySeconds(60, frame_ticks);
            return world.objects[0].position;
        };
        const Vector32 fine = fly(8), coarse = fly(29);
        // Speed 1 covers about 18.2 units a second, so 1092 in a minute. The heading 0x1234 is
        // about 25.6 degrees off the y axis, which leaves some 985 along y. The bound of 900 shows
        // that the craft really flew.
        EXPECT_GT(fine.y, speed * 900);
        EXPECT_NEAR(fine.x, coarse.x, 2);
        EXPECT_NEAR(fine.y, coarse.y, 2);
    }
}

TEST(WorldStep, ReachesATargetBeyondSixteenBits)
{
    StartMission(kPatrol);
    // 65546 is 65536 + 10. A target cut to 16 bits would be 10.
    WorldStep(65546);
    EXPECT_EQ(flight_clock.last_sim_tick, 65546);
}

TEST(WorldStep, ChangesSpeedByTheSecondAndKeepsItInBounds)
{
    StartMission(kPatrol);
    SetStepTicks(15);
    ObjectExtension& extension = world.extensions[0];
    extension.speed = 100;
    extension.speed_fraction = 0;
    // The rate is per second of 236 ticks, so a step of 15 ticks adds exactly 15.
    Accelerate(0, 236);
    EXPECT_EQ(extension.speed, 115);
    Accelerate(0, 1);
    // A rate of 1 adds only 15 / 236 of a unit. It is kept as a fraction in 65536ths, here 4165,
    // so that slow changes are not lost between steps.
    EXPECT_EQ(extension.speed_fraction, 65536 * 15 / 236);
    // The step would take away some 635, far more than the 115 there are; the speed stops at 0 and
    // does not wrap.
    Decelerate(0, 10000);
    EXPECT_EQ(extension.speed, 0);
    extension.speed = 3599;
    // Uncapped, this would add about 31 and pass the upper bound of 3600.
    Accelerate(0, 500);
    EXPECT_EQ(extension.speed, 3600);
}

TEST(WorldStep, TurnsACraftOverTheTopOfALoop)
{
    StartMission(kPatrol);
    CraftRecord& craft = world.craft[0];
    craft.pitch_mode = 1;
    craft.pitch_mode_hold = 1;
    craft.pitch_effort = 0xffff;
    craft.pitch_command = 10;
    const std::uint16_t heading = world.objects[0].heading;
    SetStepTicks(29);
    UpdateCraftMotion();
    // Past the top the craft faces the other way and hangs upside down, so heading and roll both
    // change by half a turn, 0x8000. The cast lets the expected heading wrap at 16 bits.
    EXPECT_EQ(world.objects[0].heading, static_cast<std::uint16_t>(heading + 0x8000));
    EXPECT_EQ(world.objects[0].roll, 0x8000);
    EXPECT_EQ(craft.pitch_mode, 2);
    EXPECT_GT(craft.pitch_command, 0);
}

TEST(Countdowns, StopAtZeroExceptThePilotsTimer)
{
    StartMission(kPatrol);
    struct {
        int start, ticks, left, plan_left;
    } cases[] = {{5, 8, 0, -3}, {8, 8, 0, 0}, {240, 29, 211, 211}, {0, 8, 0, 0}};
    // An ordinary countdown stops at zero, while the craft's decision countdown keeps what the
    // step overshot: 5 - 8 = -3. One that is already at zero does not go on falling.
    for (const auto& [start, ticks, left, plan_left] : cases) {
        world.countdowns[kGoalPassCountdown] = static_cast<std::int16_t>(start);
        world.craft[0].decision_countdown = start;
        SetStepTicks(ticks);
        CountdownTimers();
        EXPECT_EQ(world.countdowns[kGoalPassCountdown], left);
        EXPECT_EQ(world.craft[0].decision_countdown, plan_left);
    }
}

TEST(Countdowns, EndTheMissionWhenItsTimeIsUp)
{
    StartMission("[mission]\nlimit 3\n[group Tench]\ncraft Quoin\nplayer 1", 1);
    const auto count = [](const char* message) {
        return std::count_if(simulation_reports.begin(), simulation_reports.end(),
                             [&](const std::string& line) { return line.starts_with(message); });
    };
    // The loop below ends with the mission, or at 200 seconds if it should never end. The limit of
    // 3 minutes must stop the clock at 180.
    SetStepTicks(29);
    while (!world.mission.over && GetMissionClock() < 200) CountdownTimers();
    EXPECT_EQ(GetMissionClock(), 180);
    EXPECT_EQ(world.players[0].state, PlayerState::Out);
    for (const char* message : {"message 201", "message 202", "message 203"})
        EXPECT_EQ(count(message), 1) << message;
    EXPECT_EQ(count("sound 92"), 3);  // at one minute, and twice at fifteen seconds

    // Without a time limit the mission goes on.
    StartMission(kPatrol, 1);
    for (int i = 0; i < 100; ++i) CountdownTimers();
    EXPECT_FALSE(world.mission.over);
}

TEST(Countdowns, BeginTheFinalPeriodOnceATeamGameIsDecided)
{
    // A melee is decided when only one team is left. Combat is decided by the first team's goals,
    // failed or complete, and an empty second team does not matter. Training has no final period
    // even with its goals complete.
    const struct {
        std::string type;
        bool second_team_left;
        GoalOutcome first_team;
        bool begins;
    } cases[] = {{"melee", false, GoalOutcome::Undecided, false},
                 {"melee", true, GoalOutcome::Undecided, true},
                 {"combat", true, GoalOutcome::Undecided, false},
                 {"combat", true, GoalOutcome::Failed, true},
                 {"combat", false, GoalOutcome::Complete, true},
                 {"training", true, GoalOutcome::Complete, false}};
    for (const auto& [type, second_team_left, first_team, begins] : cases) {
        StartMission("[mission]\ntype " + type +
                         "\n[group Tench]\ncraft Hackle\nplayer 1\n"
                         "[group Mallet]\ncraft Quoin\nteam 1\nplayer 2",
                     2);
        world.mission.most_players = 2;
        world.mission.final_minutes = 3;
        world.mission.outcome[0][kPrimaryGoals] = first_team;
        if (second_team_left) {
            // The second team is gone only when it has neither a craft nor a player in flight, so
            // both are taken away.
            world.objects[FindCraft("Mallet")].type = kNoObject;
            world.players[1].state = PlayerState::Out;
        }
        SetStepTicks(kTicksPerSecond);
        CountdownTimers();
        EXPECT_EQ(world.time_limit.minutes, begins ? 3 : 0) << type << second_team_left;
    }
}

TEST(Countdowns, RepairOneSystemAfterTheOther)
{
    StartMission(kPatrol, 1);
    CraftRecord& craft = world.craft[world.players[0].craft_row];
    const std::uint16_t all = craft.systems_working;
    craft.systems_working &= ~0x50;  // engine and lasers
    craft.repair_marker[0] = craft.repair_marker[3] = 0;
    craft.repair_countdown[0] = 2;
    craft.repair_order[0] = 3;
    craft.repair_order[3] = 0;
    SetStepTicks(kTicksPerSecond);
    CountdownTimers();
    // After the first second 0x10 works again while 0x40 is still out: the systems are mended one
    // at a time. Three more seconds bring back the other.
    EXPECT_EQ(craft.systems_working, all & ~0x40);
    EXPECT_TRUE(WasReported("message 86 for 0: 92 88"));
    for (int i = 0; i < 3; ++i) CountdownTimers();
    EXPECT_EQ(craft.systems_working, all);
}

TEST(SavedWorld, IsTheSameAfterTenMinutesFromTheSameSeed)
{
    const auto fly = [] {
        StartMissionFile("combat/8lampsout.msn", {.whole = true});
        FlySeconds(600);
        return GetImage();
    };
    const auto first = fly();
    EXPECT_TRUE(fly() == first);
}

TEST(SavedWorld, GoesOnFromARestoreAsItDidBefore)
{
    StartMissionFile("combat/8lampsout.msn", {.whole = true});
    // With a time limit set, the running timer is part of what must be restored.
    world.time_limit = {9, 0};
    FlySeconds(75);  // in the middle of the battle
    const int tick = flight_clock.last_sim_tick;
    const auto begin = GetImage();
    const auto saved = std::make_unique<World>(world);
    FlySeconds(20);
    const auto first = std::make_unique<World>(world);

    // Even a field that the battle leaves alone must come back.
    std::fill(reinterpret_cast<char*>(&world.clock), reinterpret_cast<char*>(&world + 1), 0);
    RestoreWorld();
    // The restore does not bring the dust back, so the present dust is copied into the expected
    // world to keep it out of the comparison.
    std::copy_n(&world.objects[kDustBase], kDustRows, &saved->objects[kDustBase]);
    EXPECT_EQ(std::memcmp(&world, saved.get(), sizeof world), 0) << "PassWorld lacks a field";
    // The tick lies outside the world and is not restored with it. It must be set back by hand for
    // the second run to start at the same time.
    flight_clock.last_sim_tick = tick;
    EXPECT_TRUE(GetImage() == begin);
    FlySeconds(20);
    const auto second_image = GetImage();
    EXPECT_EQ(world.time_limit.seconds, first->time_limit.seconds);
    // The first run was kept as a world and not as an image, so it is put back in place and saved
    // to be compared.
    world = *first;
    EXPECT_TRUE(GetImage() == second_image);
    // If the battle had stood still, the comparison above would prove nothing.
    EXPECT_TRUE(begin != second_image);
}

TEST(SavedWorld, HasChecksumsOfWhatMachinesMustAgreeOn)
{
    StartMission(kPatrol);
    SaveWorld();
    const WorldChecksum sums = ChecksumWorld();
    EXPECT_GT(sums.lengths[2], 0);

    world.extensions[0].matrix[4] ^= 1;  // a cache
    world.extensions[0].fought_at = 1;   // which some builds of this version lack
    SaveWorld();
    EXPECT_EQ(ChecksumWorld(), sums);
    // Damage is part of what the machines must agree on, so a single changed field must change the
    // sums.
    world.craft[1].hull_damage = 1;
    SaveWorld();
    EXPECT_NE(ChecksumWorld(), sums);
}

TEST(TimedInputs, StandInTheOrderOfTheirTicks)
{
    ClearInputQueues();
    for (int tick : {10, 30, 20}) InsertTimedInput(0, tick, {1, 0, 0, 0});
    // A second input for a tick replaces the first, so the queue keeps three entries.
    InsertTimedInput(0, 20, {2, 0, 0, 0});
    // Once an input is authoritative, a later one for its tick is refused and the entry keeps its
    // key of 0.
    InsertTimedInput(0, 30, {})->state = InputState::Authoritative;
    EXPECT_EQ(InsertTimedInput(0, 30, {3, 0, 0, 0}), nullptr);
    const auto queue = GetTimedInputs(0);
    ASSERT_EQ(queue.size(), 3u);
    EXPECT_EQ(queue[1].tick, 20);
    EXPECT_EQ(queue[1].input.key, 2);
    EXPECT_EQ(queue[2].input.key, 0);
    for (int tick = 100; GetTimedInputs(0).size() < kInputQueue; ++tick)
        ASSERT_TRUE(InsertTimedInput(0, tick, {}));
    // A full queue refuses a new tick, even one that would come before all the others.
    EXPECT_EQ(InsertTimedInput(0, 5, {}), nullptr);
    // Removing tick 20 moves the later entries up, so 30 takes its place.
    RemoveTimedInput(0, &GetTimedInputs(0)[1]);
    EXPECT_EQ(GetTimedInputs(0)[1].tick, 30);
}

TEST(TimedInputs, PredictThatOthersSteerOnButDoNothingElse)
{
    StartMission(kPatrol, 2);
    InsertTimedInput(1, 100, {5, 40, -20, 3});
    // The prediction stands 12 ticks after the last known input, at 112. It repeats the two
    // steering values, 40 and -20, and clears the key and the last value, so that nothing is set
    // off twice.
    PredictRemoteInputs(12);
    const auto queue = GetTimedInputs(1);
    ASSERT_EQ(queue.size(), 2u);
    EXPECT_EQ(queue[1].tick, 112);
    EXPECT_EQ(queue[1].input, (FlightInput{0, 40, -20, 0}));
    // Pruning takes away only the predicted entry; the input that really came stays.
    PruneAllPredictedInputs();
    EXPECT_EQ(GetTimedInputs(1).size(), 1u);
}

// A craft whose player's inputs come one by one gets as far as one that moves with the world.
TEST(TimedInputs, MoveTheirCraftWithoutMovingItTwice)
{
    StartMission(kPatrol, 1);
    const int row = world.players[0].craft_row;
    world.extensions[row].speed = 200;
    world.craft[row].state = CraftState::JumpingIn;
    const Vector32 start = world.objects[row].position;
    // Each step of 29 ticks has two inputs, one 17 ticks into it and one at its end. Moving 17 and
    // then 12 ticks must equal one move of 29; a further move with the world would carry the craft
    // too far.
    while (flight_clock.last_sim_tick < 10 * 29) {
        const int target = flight_clock.last_sim_tick + 29;
        InsertTimedInput(0, target - 12, {});
        InsertTimedInput(0, target, {});
        WorldStep(target);
    }
    // Twenty inputs have been put in, so the used ones must have been dropped.
    EXPECT_LE(GetTimedInputs(0).size(), 2u);
    EXPECT_EQ(world.players[0].last_input_tick, 290);
    // At speed 200 and 18.2 units a second for each unit of speed, 290 ticks give about 4473.
    EXPECT_NEAR(world.objects[row].position.y - start.y, 200 * 18.2 * 290 / 236, 5);
}

}  // namespace
