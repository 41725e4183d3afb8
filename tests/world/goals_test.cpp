/*
 * These tests judge mission conditions and goals without flying: they write event counters, craft
 * fields and the clock straight into the world and then ask for the verdict. The trigger tests
 * call EvaluateTrigger, its pair form or the matching functions, which read the current state. The
 * goal tests go through LookAtGoals, which forces a full pass that turns triggers into outcomes,
 * points and messages. Since outcomes are kept from pass to pass, the order of changes and passes
 * in the goal tests is part of what they check.
 */
#include "world/scoring/goals.h"

#include <gtest/gtest.h>

#include "base/text_lines.h"
#include "missions/names.h"
#include "support/simulation_reports.h"
#include "support/test_mission.h"
#include "world/combat/ship_systems.h"
#include "world/message_numbers.h"
#include "world/mission/mission_codes.h"
#include "world/scoring/triggers.h"
#include "world/world.h"

namespace {

// Perch has four craft, of which the second is the special one. Late never arrives, so there are
// five Quoin in the mission but only four on the scene, and team 1 still has a craft to come.
// Tests also append lines to this text; a line without a heading of its own belongs to Late, the
// last group.
constexpr const char* kMission = R"(
[group Tench]
craft Hackle
team 0
player 1
order patrol
[group Perch]
craft Quoin 4
side kelmarin
team 1
special 2 "coins"
order patrol
[group Late]
craft Quoin
team 1
arrive none
order patrol)";

void SetTime(int seconds)
{
    world.clock = {};
    // The clock is split as the game keeps it: 61 seconds become 1 minute and 1 second.
    world.clock.minutes = seconds / 60;
    world.clock.seconds = seconds % 60;
}

void LookAtGoals()
{
    // Both countdowns are cleared so that goals and messages are looked at in this very call. Each
    // call then counts as one full pass, which also moves the delays of messages on.
    world.countdowns[kGoalPassCountdown] = world.countdowns[kMessageCountdown] = 0;
    UpdateGoalsAndMessages();
}

TEST(Trigger, CountsCraftAndKnowsWhenItIsTooLate)
{
    StartMission(kMission, 1);
    FlightGroupStats& stats = world.group_stats[FindGroup("Perch")];
    const auto perch = static_cast<std::uint8_t>(FindGroup("Perch"));
    // Of four craft, `destroyed` have been destroyed and `left` have jumped out.
    const struct {
        // A condition fails as soon as the craft that are left cannot make up the number. Three
        // quarters of four is 3: with two destroyed and two gone it is lost. Half is 2: with one
        // destroyed, two gone and one still flying it is open, and once that one leaves too it has
        // failed. Two thirds of four is rounded up to 3, so two destroyed are not enough.
        int destroyed, left, amount, result;
    } cases[] = {
        {3, 0, Amount::All, kTriggerPending},
        {4, 0, Amount::All, kTriggerMet},
        {3, 1, Amount::All, kTriggerFailed},
        {3, 1, Amount::ThreeQuarters, kTriggerMet},
        {2, 2, Amount::ThreeQuarters, kTriggerFailed},
        {1, 2, Amount::Half, kTriggerPending},
        {1, 3, Amount::Half, kTriggerFailed},
        {0, 3, Amount::Any, kTriggerPending},
        {0, 4, Amount::Any, kTriggerFailed},
        {3, 1, Amount::AllButOne, kTriggerMet},
        {1, 2, Amount::AllButOne, kTriggerFailed},
        {3, 0, Amount::Special, kTriggerPending},
        {3, 0, Amount::AllButSpecial, kTriggerMet},
        {2, 2, Amount::TwoThirds, kTriggerFailed},
        {2, 0, Amount::Third, kTriggerMet},
        {4, 0, Amount::Each, kTriggerPending},
    };
    for (const auto& [destroyed, left, amount, result] : cases) {
        stats.counters[kEventDestroyed] = destroyed;
        stats.counters[kEventLeftByHyperspace] = left;
        const Trigger trigger = {Condition::Destroyed, TargetKind::Group, perch,
                                 static_cast<std::uint8_t>(amount)};
        EXPECT_EQ(EvaluateTrigger(trigger).result, result)
            << destroyed << " and " << left << " of amount " << amount;
    }
    stats.counters[kEventDestroyed] = 1;
    stats.counters[kEventLeftByHyperspace] = 3;
    // The team has five craft, counting Late. Three have jumped out, so not all can be destroyed
    // any more. If departures count as destroyed, four of five are done and the condition stays
    // open.
    const Trigger all = {Condition::Destroyed, TargetKind::Team, 1, Amount::All};
    EXPECT_EQ(EvaluateTrigger(all).result, kTriggerFailed);
    EXPECT_EQ(EvaluateTrigger(all, Departed::CountAsDestroyed).result,
              kTriggerPending);  // one is still to come
    // Special craft are counted apart. Three destroyed were not enough in the table above because
    // this counter was still zero.
    stats.special[kEventDestroyed] = 1;
    EXPECT_EQ(
        EvaluateTrigger({Condition::Destroyed, TargetKind::Group, perch, Amount::Special}).result,
        kTriggerMet);
}

TEST(Trigger, SeesWhoFliesAndInWhatState)
{
    StartMission(kMission, 1);
    // The casts are needed because a braced list does not allow an int to be narrowed to a byte.
    const auto evaluate = [](int condition, int kind, int target) {
        return EvaluateTrigger({static_cast<std::uint8_t>(condition),
                                static_cast<std::uint8_t>(kind), static_cast<std::uint8_t>(target),
                                Amount::All})
            .result;
    };
    EXPECT_EQ(evaluate(Condition::Flown, TargetKind::Player, 0), kTriggerMet);
    EXPECT_EQ(evaluate(Condition::Unflown, TargetKind::Player, 0), kTriggerFailed);
    EXPECT_EQ(evaluate(Condition::Flown, TargetKind::Team, 0), kTriggerMet);
    EXPECT_EQ(evaluate(Condition::Won, TargetKind::Team, 0), kTriggerPending);
    // A victory also settles the opposite question, so Lost becomes failed. The bonus goals have
    // an outcome of their own and stay open.
    world.mission.outcome[0][kPrimaryGoals] = GoalOutcome::Complete;
    EXPECT_EQ(evaluate(Condition::Won, TargetKind::Team, 0), kTriggerMet);
    EXPECT_EQ(evaluate(Condition::Lost, TargetKind::Team, 0), kTriggerFailed);
    EXPECT_EQ(evaluate(Condition::BonusLost, TargetKind::Team, 0), kTriggerPending);

    const int row = FindCraft("Tench"), group = FindGroup("Tench");
    // Failed is not final here: the same condition is met as soon as both shields are gone. A
    // condition on the present state has to be asked again, unlike one that counts losses.
    EXPECT_EQ(evaluate(Condition::ShieldsOut, TargetKind::Group, group), kTriggerFailed);
    world.craft[row].front_shield = world.craft[row].rear_shield = 0;
    EXPECT_EQ(evaluate(Condition::ShieldsOut, TargetKind::Group, group), kTriggerMet);

    // A captured craft belongs to its captors, its group still to the old side.
    const int prize = FindCraft("Perch");
    // Only the craft's own team changes. Matching an object reads this value, while matching a
    // group goes by the team the group was given, so the two answers differ from here on.
    world.extensions[prize].team = 0;
    EXPECT_TRUE(ObjectMatchesTarget(prize, TargetKind::Team, 0));
    EXPECT_TRUE(ObjectMatchesTarget(prize, TargetKind::NotTeam, 1));
    EXPECT_TRUE(FlightGroupMatchesTarget(FindGroup("Perch"), TargetKind::Team, 1));
    EXPECT_TRUE(ObjectMatchesTarget(row, TargetKind::State, ObjectState::PlayerFlown));
    EXPECT_TRUE(ObjectMatchesTarget(row, TargetKind::Class, 0));  // a fighter
}

CraftRecord& Perch(int member = 0)
{
    // The row is looked up at each call because every case starts a new mission. Members count
    // from 0, so Perch(1) is the special craft.
    return world.craft[FindCraft("Perch", member)];
}

void CountLost(int count)
{
    // This sets the total and does not add to it. The craft themselves stay in the world; only the
    // statistics say that they are lost.
    world.group_stats[FindGroup("Perch")].counters[kEventDestroyed] = count;
}

// A condition in the words of a mission does not hold at the start, and holds after the change.
TEST(Trigger, HoldsOnceItsWordsComeTrue)
{
    // Cases often come in pairs, one just short of the limit and one that reaches it. A hull
    // condition needs more than its share: exactly a quarter of the hull strength is too early,
    // one point more is enough. Shields work the other way round, since halving them already meets
    // the half.
    const struct {
        const char* words;
        void (*change)();
        bool too_early = false;  // the change is not enough
    } cases[] = {
        {"Perch hull-quarter any", [] { Perch().hull_damage = Perch().hull_strength / 4; }, true},
        {"Perch hull-quarter any", [] { Perch().hull_damage = Perch().hull_strength / 4 + 1; }},
        {"Perch hull-half any", [] { Perch().hull_damage = Perch().hull_strength / 2; }, true},
        {"Perch hull-half any", [] { Perch().hull_damage = Perch().hull_strength / 2 + 1; }},
        {"Perch hull-three-quarters special", [] { Perch(0).hull_damage = 99999; }, true},
        {"Perch hull-three-quarters special", [] { Perch(1).hull_damage = 99999; }},
        {"Perch lasers-out any", [] { Perch().systems_working &= ~kLaserBit; }},
        {"Ship shields-half", [] { world.craft[FindCraft("Ship")].front_shield /= 2; }},
        {"Ship shields-quarter", [] { world.craft[FindCraft("Ship")].front_shield /= 2; }, true},
        {"Ship shields-quarter", [] { world.craft[FindCraft("Ship")].front_shield /= 4; }},
        {"Armed warheads-out",
         [] {
             for (Hardpoint& tube : world.craft[FindCraft("Armed")].hardpoint) tube.ammunition = 0;
         }},
        {"team 1 lost", [] { world.mission.outcome[1][kPrimaryGoals] = GoalOutcome::Failed; }},
        {"everything won", [] { world.mission.any_primary_done = 1; }},
        {"team 1 called-help", [] { world.mission.team_requests[0] = 1; }, true},
        {"team 1 called-help", [] { world.mission.team_requests[1] = 1; }},
        // Of five Quoin four have arrived, which are the whole kelmarin side.
        {"craft Quoin destroyed all", [] { CountLost(4); }, true},
        {"craft Quoin destroyed all-arrived", [] { CountLost(4); }},
        {"craft Quoin destroyed all-but-one-arrived", [] { CountLost(3); }},
        {"craft Quoin destroyed three-quarters-arrived", [] { CountLost(2); }, true},
        {"craft Quoin destroyed three-quarters-arrived", [] { CountLost(3); }},
        {"craft Quoin destroyed half-arrived", [] { CountLost(2); }},
        {"craft Quoin destroyed quarter-arrived", [] { CountLost(1); }},
        {"not-craft Quoin destroyed any", [] { CountLost(4); }, true},
        {"side kelmarin destroyed all", [] { CountLost(4); }},
        {"side tovan destroyed any", [] { CountLost(4); }, true},
        {"class fighter destroyed any", [] { CountLost(1); }},
        {"class capital destroyed any", [] { CountLost(1); }, true},
        {"class capital destroyed all",
         [] { world.group_stats[FindGroup("Ship")].counters[kEventDestroyed] = 1; }},
    };
    for (const auto& [words, change, too_early] : cases) {
        // The words are put into the leave line of the Ship group and read back as its finish
        // pair, so the reading of the mission language is tested together with the verdict. The
        // appended groups also provide a craft with warheads and a capital ship for the cases.
        StartMission(std::string(kMission) +
                     "\n[group Armed]\ncraft Barb\nwarhead missile"
                     "\n[group Ship]\ncraft Buttress\nleave " +
                     words);
        const TriggerPair pair = world.groups[FindGroup("Ship")].finish_pair;
        EXPECT_FALSE(EvaluateTriggerPair(pair) & kTriggerMet) << words;
        // Not holding yet must not be mistaken for never: the pair has to be still within reach at
        // the start.
        EXPECT_FALSE(IsOutOfReach(pair)) << words;
        change();
        // The masked value is compared with a bool, so this works only while kTriggerMet is the
        // bit of value 1.
        EXPECT_EQ(EvaluateTriggerPair(pair) & kTriggerMet, !too_early) << words;
    }
}

// Where everything has happened to all, no condition of the mission language is left open.
TEST(Trigger, JudgesEveryCondition)
{
    StartMission(kMission, 1);
    const int perch = FindGroup("Perch");
    FlightGroupStats& stats = world.group_stats[perch];
    // Four is the full size of the group, so every event has happened to all of its craft.
    for (int event = 0; event < kGroupEvents; ++event) stats.counters[event] = 4;
    stats.per_team[kTakenByTeam][0] = 4;
    world.mission.any_primary_done = world.mission.any_bonus_done = 1;
    for (std::string_view words = names::kCondition.names; !words.empty();) {
        // The list alternates between number and name. Both words are taken before any entry is
        // skipped; skipping in between would leave the name to be read as the next number.
        const int condition = ParseNumber(TakeWord(words)).value();
        const std::string_view name = TakeWord(words);
        if (condition == Condition::Counts) continue;  // is no trigger of its own
        const Trigger trigger = {static_cast<std::uint8_t>(condition), TargetKind::Group,
                                 static_cast<std::uint8_t>(perch), Amount::All};
        // Met or failed are equally good. A new condition that nothing evaluates would stay
        // pending and show up here by its name.
        EXPECT_NE(EvaluateTrigger(trigger).result, kTriggerPending) << name;
    }
}

TEST(Trigger, PicksOutCraftByTheirState)
{
    using S = ObjectState;
    // A state and its opposite, and what leads from the second to the first.
    const struct {
        // An opposite of -1 means that the state has none. It is still passed to the matching
        // function and must match nothing, both before and after the change.
        int state, opposite;
        void (*change)(CraftRecord&);
    } cases[] = {
        {S::Captured, S::NotCaptured, [](CraftRecord& craft) { craft.captured_by = 0x80; }},
        {S::Identified, S::NotIdentified, [](CraftRecord& craft) { craft.known_to_team[0] = 1; }},
        {S::Boarded, S::NotBoarded, [](CraftRecord& craft) { craft.times_boarded = 1; }},
        {S::HasBoarded, S::HasNotBoarded, [](CraftRecord& craft) { craft.boarded_count = 1; }},
        {S::Disabled, S::Working, [](CraftRecord& craft) { craft.systems_working = 0; }},
        {S::Attacked, S::NotAttacked, [](CraftRecord& craft) { craft.team_hit[0] = 1; }},
        {S::Special, S::NotSpecial, [](CraftRecord& craft) { craft.member = 1; }},
        {S::Damaged, -1, [](CraftRecord& craft) { craft.hull_damage = 1; }},
        {S::HullQuarter, -1,
         [](CraftRecord& craft) { craft.hull_damage = craft.hull_strength / 4; }},
        {S::HullHalf, -1, [](CraftRecord& craft) { craft.hull_damage = craft.hull_strength / 2; }},
        {S::HullThreeQuarters, -1,
         [](CraftRecord& craft) { craft.hull_damage = craft.hull_strength / 4 * 3; }},
    };
    for (const auto& [state, opposite, change] : cases) {
        // Each case needs a fresh mission, since the change of the one before would stay in the
        // craft and could make the next state true from the start.
        StartMission(kMission, 1);
        const int row = FindCraft("Perch");
        EXPECT_FALSE(ObjectMatchesTarget(row, TargetKind::State, state)) << state;
        EXPECT_EQ(ObjectMatchesTarget(row, TargetKind::State, opposite), opposite >= 0) << state;
        change(world.craft[row]);
        // Here exactly a quarter, half or three quarters of the hull strength is enough, while the
        // hull conditions of triggers ask for more than that.
        EXPECT_TRUE(ObjectMatchesTarget(row, TargetKind::State, state)) << state;
        EXPECT_FALSE(ObjectMatchesTarget(row, TargetKind::State, opposite)) << state;
    }
}

TEST(Goals, AreMetFailedAndPaid)
{
    // The first appended line continues the Late group, so that goal is about Late alone. Team 0
    // thus has two primary goals, its own about Perch and this one, and both must be met.
    StartMission(std::string(kMission) + R"(
goal primary destroyed all points 4 within 1:00 for 0
[goal 0 primary]
when Perch destroyed half
points 2
[goal 0 bonus]
when Perch destroyed any
[goal 0 prevent]
when Tench destroyed any
[goal 1 primary]
when Tench destroyed any and Tench arrived
[message]
for 0
when Perch destroyed half
delay 10
blue "Half of them")",
                 1);
    const int perch = FindGroup("Perch"), late = FindGroup("Late");
    MissionState& mission = world.mission;
    LookAtGoals();
    for (int set = 0; set < kGoalSets; ++set)
        EXPECT_EQ(mission.outcome[0][set], GoalOutcome::Undecided) << set;
    EXPECT_EQ(mission.players_present, 1);

    world.group_stats[perch].counters[kEventDestroyed] = 1;
    LookAtGoals();
    EXPECT_EQ(mission.outcome[0][kBonusGoals], GoalOutcome::Complete);
    // The bonus goal alone has paid so far. The progress below counts against all four craft,
    // although half of them would meet the primary goal.
    EXPECT_EQ(mission.goal_points[0], 2500);
    EXPECT_EQ(mission.progress_done[0][kPrimaryGoals][0], 1);
    EXPECT_EQ(mission.progress_total[0][kPrimaryGoals][0], 4);

    // The team's own goal is met, the one of the late group not yet.
    world.group_stats[perch].counters[kEventDestroyed] = 2;
    LookAtGoals();
    // The 2 points of the goal are worth 250 each, which adds 500.
    EXPECT_EQ(mission.goal_points[0], 3000);
    EXPECT_EQ(mission.outcome[0][kPrimaryGoals], GoalOutcome::Undecided);
    EXPECT_FALSE(WasShown(kMessageColouredMissionText));
    // The message became due in the pass before and has a delay of 10. One further pass does not
    // use it up, the second does.
    LookAtGoals();
    EXPECT_FALSE(WasShown(kMessageColouredMissionText));
    LookAtGoals();  // ten seconds later
    EXPECT_TRUE(WasReported("message 207 for 0: '2Half of them'"));

    // Exactly one minute is still within the limit of 1:00; the test below shows that 61 seconds
    // are not.
    SetTime(60);
    world.group_stats[late].counters[kEventDestroyed] = 1;
    LookAtGoals();
    EXPECT_EQ(mission.outcome[0][kPrimaryGoals], GoalOutcome::Complete);
    EXPECT_EQ(mission.primary_done_at[0], 60);
    // Late's goal pays 4 times 250, and the completed set of primary goals adds 10000 once.
    EXPECT_EQ(mission.goal_points[0], 3000 + 1000 + 10000);
    EXPECT_TRUE(WasShown(kMessageGoalsMet));

    // Nothing takes a victory back, but the other side may win as well.
    world.group_stats[FindGroup("Tench")].counters[kEventDestroyed] = 1;
    LookAtGoals();
    EXPECT_EQ(mission.outcome[0][kPrimaryGoals], GoalOutcome::Complete);
    // The condition to be prevented has come true and is recorded as such, yet the primary goals
    // stay complete. Had Tench been lost before the victory, this test would not say what happens.
    EXPECT_EQ(mission.outcome[0][kFailureConditions], GoalOutcome::Complete);
    EXPECT_EQ(mission.outcome[1][kPrimaryGoals], GoalOutcome::Complete);
}

TEST(Goals, OfAGroupCanComeTooLate)
{
    StartMission(std::string(kMission) + "\ngoal primary destroyed all within 1:00 for 0", 1);
    // The clock is moved past the limit before the craft is counted as destroyed, so the event
    // itself is complete and only its time makes the goal fail.
    SetTime(61);
    world.group_stats[FindGroup("Late")].counters[kEventDestroyed] = 1;
    LookAtGoals();
    EXPECT_EQ(world.mission.outcome[0][kPrimaryGoals], GoalOutcome::Failed);
    EXPECT_TRUE(WasShown(kMessageGoalsFailed));
}

}  // namespace
