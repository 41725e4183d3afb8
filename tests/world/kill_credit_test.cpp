/*
 * Books damage and removals on a small mission and checks who is credited for them. Each test
 * starts its mission anew, writes damage or counters straight into the shared world, calls a
 * scoring or counting routine and reads the player records, mission totals and group counters.
 * Damage must be booked before credit is awarded, since the shares decide it.
 */
#include "world/scoring/kill_credit.h"

#include "support/battle.h"
#include "world/message_numbers.h"
#include "world/mission/mission_codes.h"
#include "world/scoring/group_events.h"
#include "world/scoring/points.h"

namespace {

constexpr const char* kFight = R"(
[group Tench]
craft Hackle
team 0
player 1
order patrol
[group Dace]
craft Hackle
team 0
player 2
order patrol
[group Perch]
craft Quoin 2
side kelmarin
team 1
order patrol
goal bonus destroyed each points 4 for 0
goal bonus attacked each points -4 for 0)";

// One index serves for player and group, which fits kFight, where player 0 flies in group 0 and
// player 1 in group 1. The total is given apart, so part of it can belong to nobody.
void BookDamage(int victim, std::initializer_list<int> by_player, int total)
{
    CraftRecord& craft = world.craft[victim];
    craft.damage_total = total;
    int player = 0;
    for (int damage : by_player) {
        craft.damage_by_player[player] = damage;
        craft.damage_by_group[player] = damage;
        ++player;
    }
}

// Credit follows the share of the total: 43690 of 65536, about two thirds, is a full kill and
// 43689 a shared one; 3276, about a twentieth, is an assist and 3275 nothing. The team adds its
// players up, so 43689 and 3276 make a full kill.
TEST_F(Battle, CreditFollowsTheDamage)
{
    enum { kNone, kAssist, kShared, kFull };
    const struct {
        int first, second, total;
        int credit[2];
        int team;
    } cases[] = {
        {1000, 0, 1000, {kFull, kNone}, kFull},   {500, 500, 1000, {kShared, kShared}, kFull},
        {43690, 0, 65536, {kFull, kNone}, kFull}, {43689, 3276, 65536, {kShared, kAssist}, kFull},
        {3275, 0, 65536, {kNone, kNone}, kNone},
    };
    for (const auto& [first, second, total, credit, team] : cases) {
        Start(kFight, 2);
        const int victim = FindCraft("Perch");
        BookDamage(victim, {first, second}, total);
        const int value = GetObjectValue(victim);
        AwardKillCredit(FindCraft("Tench"), victim);
        // Both arrays are indexed by the credit: a shared kill of a craft worth 800 brings 800 / 2
        // + 500 = 900.
        const int bonus[] = {0, 100, 500, 1000}, part[] = {0, value / 10, value / 2, value};
        for (int i : {0, 1}) {
            const PlayerRecord& player = world.players[i];
            EXPECT_EQ(player.full_kills[2], credit[i] == kFull) << first << ' ' << i;
            EXPECT_EQ(player.shared_kills[2], credit[i] == kShared) << first << ' ' << i;
            EXPECT_EQ(player.assists[2], credit[i] == kAssist) << first << ' ' << i;
            EXPECT_EQ(player.score, part[credit[i]] + bonus[credit[i]]) << first << ' ' << i;
        }
        EXPECT_EQ(world.mission.full_kills[0], team == kFull);
        EXPECT_EQ(world.mission.kill_points[0], part[team] + bonus[team]) << first;
    }
}

TEST_F(Battle, BonusGoalsPayLessToThoseWhoComeLater)
{
    Start(kFight, 1);
    // Each level above 1 takes off 100: level 6 gives 1000 - 500 = 500, and a penalty grows alike,
    // from -1000 to -1500. Captured has no goal here.
    const struct {
        int condition, level, paid;
    } cases[] = {{Condition::Destroyed, 1, 1000},  {Condition::Destroyed, 6, 500},
                 {Condition::Destroyed, 10, 100},  {Condition::Attacked, 6, -1500},
                 {Condition::Attacked, 10, -1900}, {Condition::Captured, 1, 0}};
    for (const auto& [condition, level, paid] : cases)
        EXPECT_EQ(AwardGoalBonusPoints(condition, 2, 0, level, false, 0), paid);
    EXPECT_EQ(AwardGoalBonusPoints(Condition::Destroyed, 2, 0, 1, false, 1), 0);  // not its goal
    // The limit of 12 runs to one minute and includes its end: at 1:00 the goal still pays, at
    // 1:01 no longer.
    world.groups[2].group_goals[0].time_limit = 12;
    world.clock.minutes = 1;
    EXPECT_EQ(AwardGoalBonusPoints(Condition::Destroyed, 2, 0, 1, false, 0), 1000);
    world.clock.seconds = 1;
    EXPECT_EQ(AwardGoalBonusPoints(Condition::Destroyed, 2, 0, 1, false, 0), 0);
}

TEST_F(Battle, AFriendlyKillCosts)
{
    Start(kFight, 2);
    const int victim = FindCraft("Dace");
    BookDamage(victim, {100}, 100);
    const int value = GetObjectValue(victim);
    AwardKillCredit(FindCraft("Tench"), victim);
    EXPECT_EQ(world.players[0].score, -value);
    EXPECT_EQ(world.players[0].friendly_kills, 1);
    EXPECT_EQ(world.players[0].better_rating_points, -500);
    EXPECT_EQ(world.mission.kill_points[0], -value);
    EXPECT_TRUE(WasShown(kMessageFriendShotDown));
    EXPECT_TRUE(WasReported("message 200 for 0: " + std::to_string(value)));
}

TEST_F(Battle, ACraftLeavesTheCountsOnce)
{
    Start(kFight, 1);
    const int row = FindCraft("Perch");
    const auto& stats = world.group_stats[2];
    world.craft[row].captured_by = 0x80;
    // The capture is counted first, so that the destruction has one to take back.
    CountGroupEvent(row, kEventCaptured);
    // A removed row must not stay on as somebody's attacker.
    world.craft[FindCraft("Tench")].attacker_row = row;
    // The second removal of the same row must change no counter.
    for (int i = 0; i < 2; ++i) RecordCraftRemoved(row, kEventDestroyed);
    EXPECT_EQ(stats.counters[kEventDestroyed], 1);
    EXPECT_EQ(stats.counters[kEventCaptured], 0);
    for (GroupEvent event : {kEventNeverAttacked, kEventNeverBoarded, kEventNeverCaptured,
                             kEventNeverDisabled, kEventNeverIdentified})
        EXPECT_EQ(stats.counters[event], 1) << event;
    EXPECT_EQ(stats.per_team[kGoneUnidentified][0], 1);
    EXPECT_EQ(stats.per_team[kGoneUnidentified][1], 0);  // its own team knew it
    EXPECT_EQ(world.craft[FindCraft("Tench")].attacker_row, kNoRow);
}

TEST_F(Battle, ACarrierTakesItsCraftAlong)
{
    Start(R"(
[group Ark]
craft Cloister
order hold
[group Launched]
craft Hackle 2
waves 1
from Ark
arrive Ark arrived
after 1:00
order patrol
[group Landed]
craft Hackle 2
returns Ark
order patrol)");
    FlightGroupStats& landed = world.group_stats[FindGroup("Landed")];
    // Two craft are booked as home without flying there; the loss of Ark has to move both to the
    // lost ones.
    landed.counters[kEventAboardHome] = 2;
    const FlightGroupStats& launched = world.group_stats[FindGroup("Launched")];
    RecordCraftRemoved(FindCraft("Ark"), kEventDestroyed);
    EXPECT_EQ(landed.counters[kEventLostAboard], 2);
    EXPECT_EQ(landed.counters[kEventAboardHome], 0);
    // None of this group has left Ark yet: the first wave and one more, 2 craft each, make 4 lost.
    EXPECT_EQ(launched.counters[kEventLostAboard], 4);
    EXPECT_EQ(launched.counters[kEventNeverAttacked], 4);
    EXPECT_EQ(launched.waves_left, 0);
    EXPECT_EQ(launched.arrived, 1);
}

}  // namespace
