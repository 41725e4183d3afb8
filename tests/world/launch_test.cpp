// What the launch screen and the options change in a mission, and how craft change hands.
#include <gtest/gtest.h>
#include <set>

#include "ai/pilots.h"
#include "missions/compiler.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "support/test_mission.h"
#include "world/mission/arrivals.h"
#include "world/mission/mission_setup.h"
#include "world/mission/player_craft.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

// Tests set the pilot's choices and the settings directly, while the mission options wait in the
// fields below until Start copies them into the world between its two setups. Whatever a setup
// should see has to be filled in before Start is called.
class Launch : public testing::Test {
protected:
    // The pilot and the settings are global, so they are cleared before and after each test. A
    // choice of 0 already picks something, hence -1 for none.
    Launch()
    {
        pilot = {};
        settings = {};
        for (LaunchSlot& slot : pilot.slots)
            slot.craft_choice = slot.warhead_choice = slot.beam_choice =
                slot.countermeasure_choice = -1;
    }
    ~Launch() override
    {
        pilot = {};
        settings = {};
    }

    // Writes the mission, sits the pilot down in the group, and sets everything up again.
    void Start(std::string_view source, int group, int players = 1)
    {
        StartMission(source, players);
        world.mission.difficulty = difficulty;
        world.mission.random_setup = random_setup;
        world.mission.ai_opponents = ai_opponents;
        world.random.state = seed;
        // The slot is tied to a player by the id, here the first of those noted below. Id 18 has a
        // seat only in a test that fills slot 1 as well.
        pilot.slots[0].player_id = 17;
        pilot.slots[0].flight_group = group;
        const std::int32_t ids[] = {17, 18};
        NoteNetworkPlayers(ids);
        // An empty text means that the setup found no fault. If this assertion fails, it leaves
        // only this function, not the test that called it.
        ASSERT_EQ(SetupMission("test.zun"), "");
    }

    // At difficulty 1 the ranks stay as the mission gives them.
    std::uint8_t difficulty = 1, random_setup = 0, ai_opponents = 1;
    std::uint16_t seed = 0x1234;
};

constexpr const char* kBattle = R"(
[mission]
type combat
[group Tench]
craft Hackle
team 0
player 1
rank trained
warhead missile
warheads torpedo siege
alt Dredge 2 1
[group Friend]
craft Barb
team 0
rank trained
[group Mallet]
craft Quoin
team 1
rank expert
player 2
start 1 2
start1 3 4
start2 5 6)";

TEST_F(Launch, GivesThePilotHisChoices)
{
    pilot.slots[0].craft_choice = 0;
    pilot.slots[0].warhead_choice = 1;
    Start(kBattle, 0);
    const FlightGroupRecord& own = world.groups[0];
    EXPECT_EQ(own.player_slot, 0);
    EXPECT_EQ(own.craft_code, kDredge);
    EXPECT_EQ(own.wave_size, 2);
    EXPECT_EQ(own.player_member, 1);  // the computer leads them
    EXPECT_EQ(own.warhead_code, 2);
    EXPECT_EQ(world.groups[2].player_slot, -1);
    EXPECT_EQ(world.groups[2].craft_code, kQuoin);
    // The flags follow what is flown after the choice: no other group has a Hackle, so that type
    // isn't needed any more.
    EXPECT_TRUE(object_types[kDredge].type_flags & kNeededByMission);
    EXPECT_FALSE(object_types[kHackle].type_flags & kNeededByMission);

    // A choice that the group does not offer, and a group that the mission does not have.
    pilot.slots[0].craft_choice = 7;
    Start(kBattle, 0);
    EXPECT_EQ(world.groups[0].craft_code, kHackle);
    Start(kBattle, 40);
    EXPECT_EQ(world.groups[0].player_slot, -1);
}

TEST_F(Launch, MakesEnemiesBetterAndFriendsWorseWithTheDifficulty)
{
    // Trained is 1 and expert 3. Level 0 gives friends 1 + 2 = 3 and enemies 3 - 1 = 2; level 2
    // turns it round, with 1 - 1 = 0 and 3 + 2 = 5.
    struct {
        int difficulty, friends, enemies;
    } cases[] = {{0, 3, 2}, {1, 1, 3}, {2, 0, 5}};
    for (const auto& [level, friends, enemies] : cases) {
        difficulty = static_cast<std::uint8_t>(level);
        Start(kBattle, 0);
        EXPECT_EQ(world.groups[1].ai_rank, friends) << level;
        EXPECT_EQ(world.groups[2].ai_rank, enemies) << level;
    }
}

TEST_F(Launch, ChoosesStartPointsOnlyWithRandomSetup)
{
    Start(kBattle, 0);
    EXPECT_EQ(world.group_stats[2].start_point, kStartPointWord);
    random_setup = 1;
    bool chosen[3] = {};
    for (int i = 0; i < 40; ++i) {
        Start(kBattle, 0);
        // Start sets the state from the seed, so another state has to be put in after it, followed
        // by one more setup that draws with it. The 40 states are fixed, so the outcome is the
        // same on each run.
        world.random.state = static_cast<std::uint16_t>(i * 77 + 1);
        ASSERT_EQ(SetupMission("test.zun"), "");
        chosen[world.group_stats[2].start_point - kStartPointWord] = true;
    }
    EXPECT_TRUE(chosen[0] && chosen[1] && chosen[2]);
}

TEST_F(Launch, LetsTheTeamsOfAMeleeFlyAlike)
{
    // The text opens with a line break, [mission] and its line break fill 1 to 10, and the word
    // type with its space 11 to 15, so combat stands at 16 to 21. A change to the first lines of
    // kBattle would move it.
    const std::string melee = std::string(kBattle).replace(16, 6, "melee ");
    pilot.slots[0].explicit_craft = kBarb;
    Start(melee, 0);
    EXPECT_EQ(world.groups[2].craft_code, kBarb);  // all fly the choice of the only player
    EXPECT_EQ(world.groups[1].craft_code, kBarb);  // no seat: it only happens to be a Barb

    world.mission.ai_opponents = 0;
    settings.game.craft_selection = 1;
    Start(melee, 0, 2);
    EXPECT_EQ(world.groups[2].craft_code, kBarb);
}

TEST_F(Launch, KeepsThePlayerInsideAWaveThatHisChoiceMakesSmaller)
{
    pilot.slots[0].craft_choice = 0;
    // The seat is in the fourth of 4 craft, but a wave of 2 Dredges ends at index 1, so that is
    // where the player goes.
    Start("[group Tench]\ncraft Hackle 4\nplayer 1 4\nalt Dredge 2", 0);
    CreateInitialFlightGroups();
    EXPECT_EQ(world.players[0].craft_row, FindCraft("Tench", 1));

    MissionFile mission = CompileMission(kBattle).mission;
    // A wave of none must still leave the player a craft to sit in.
    mission.groups[0].wave_size = 0;
    StartMission(mission, {.players = 1});
    EXPECT_TRUE(IsCraft(world.players[0].craft_row));
}

TEST_F(Launch, BalancesACombatWithBetterPilots)
{
    // The rank rises by one for each player beyond the first: at balance 1 the pilots of team 0 go
    // from 1 to 2 with two players and to 3 with three. Balances 3 and 0 raise team 1 instead,
    // from 3 to 4 and to 5, and 2 raises nobody.
    const struct {
        int balance, players, team_0, team_1;
    } cases[] = {{1, 2, 2, 3}, {1, 3, 3, 3}, {3, 2, 1, 4},
                 {0, 3, 1, 5}, {2, 3, 1, 3}, {1, 1, 1, 3}};
    for (const auto& [balance, players, team_0, team_1] : cases) {
        settings.combat_balance = static_cast<std::uint8_t>(balance);
        Start(kBattle, 0, players);
        EXPECT_EQ(world.groups[1].ai_rank, team_0) << balance << ' ' << players;
        EXPECT_EQ(world.groups[2].ai_rank, team_1) << balance << ' ' << players;
    }
}

TEST_F(Launch, DrawsTheComputersCraftFromTheirListWithRandomSetup)
{
    // The loops count with the fixture's own fields, since Start takes its options from there.
    for (random_setup = 0; random_setup <= 1; ++random_setup) {
        std::set<int> flown;
        for (seed = 1; seed < 20; ++seed) {
            // The pilot sits in Mallet, so Tench is left to the computer and its craft is open to
            // the draw.
            Start(kBattle, 2);
            flown.insert(world.groups[0].craft_code);
        }
        EXPECT_EQ(flown, (random_setup ? std::set<int>{kHackle, kDredge} : std::set<int>{kHackle}));
    }
}

constexpr const char* kMelee =
    "[mission]\ntype melee\n[group Tench]\ncraft Hackle\nplayer 1\n"
    "[group Mallet]\ncraft Quoin\nteam 1\nplayer 2\n[group Rudd]\ncraft Quoin\nteam 2\nplayer 3";

TEST_F(Launch, KeepsTheChoicesOfATournamentsComputerTeams)
{
    constexpr auto kTovanChoice = static_cast<std::int32_t>(0x80000000);
    settings.game.craft_selection = 1;
    pilot.selection.sequence_flag = 1;
    pilot.slots[0].explicit_craft = kBarb;
    Start(kMelee, 0, 2);
    EXPECT_EQ(world.groups[1].craft_code, kBarb);
    EXPECT_EQ(pilot.tournament.entries[1].presence, kTovanChoice);  // of team 0

    // In the next round the player has left team 0: its followers keep to its faction.
    pilot.tournament.member_index = 1;
    // Start leaves the pilot's tournament alone, so what the first round stored there still
    // counts. The slot goes on asking for a Barb, and the mission gives Mallet a Quoin, yet it
    // gets a Hackle.
    Start(kMelee, 2, 2);
    EXPECT_EQ(world.groups[1].craft_code, kHackle);
}

TEST_F(Launch, LeavesTeamsWithoutPlayersAwayWhenNobodyWantsThem)
{
    pilot.slots[1].player_id = 18;
    pilot.slots[1].flight_group = 1;
    // Two players fill teams 0 and 1, so only the option decides whether Rudd comes.
    for (ai_opponents = 0; ai_opponents <= 1; ++ai_opponents) {
        Start(kMelee, 0, 2);
        CreateInitialFlightGroups();
        EXPECT_EQ(FindCraft("Rudd") != kNoRow, ai_opponents == 1);
    }
}

constexpr const char* kTwoCraft =
    "[group Tench]\ncraft Hackle 3\nplayer 1\norder patrol\nwaves 1\nway1 0 -900";

TEST(CraftOfPlayers, GoFromHandToHand)
{
    StartMission(kTwoCraft, {.players = 1, .whole = true});
    PlayerRecord& player = world.players[0];
    const int first = player.craft_row;
    CraftRecord& craft = world.craft[first];
    craft.gun_recharge = 4;
    // Unequal shields show that the sum moves to the front on release and is split evenly again
    // when a player takes a craft.
    craft.rear_shield = 100;
    const int shields = craft.front_shield + craft.rear_shield;

    EXPECT_TRUE(HasOtherCraft(0));
    EXPECT_TRUE(ReleasePlayerCraft(0));
    EXPECT_EQ(player.craft_row, -1);
    EXPECT_EQ(world.objects[first].player, -1);
    EXPECT_EQ(craft.front_shield, shields);
    EXPECT_EQ(GetBuiltinPlan(craft.plan), GetLeaderPlan(2));

    // The row names the craft to go on from, so another one of the group is chosen. The recharge
    // set on the first craft comes along to it.
    ASSERT_TRUE(TakeOverFlightGroupCraft(0, first, 0));
    const int second = player.craft_row;
    EXPECT_NE(second, first);
    EXPECT_EQ(world.objects[second].player, 0);
    EXPECT_EQ(world.craft[second].gun_recharge, 4);
    EXPECT_EQ(world.craft[second].front_shield, world.craft[second].rear_shield);

    // The player gets the old craft back by its serial.
    ASSERT_TRUE(ReleasePlayerCraft(0, Handover::Adrift));
    ASSERT_TRUE(TakeOverFlightGroupCraft(0, -1, world.objects[first].serial));
    EXPECT_EQ(player.craft_row, first);

    // The last craft can't be left, and once it is gone there is none to take.
    for (int row = 0; row < kCraftRows; ++row)
        if (row != first) world.objects[row].type = 0;
    EXPECT_FALSE(HasOtherCraft(0));
    world.objects[first].type = 0;
    EXPECT_FALSE(TakeOverFlightGroupCraft(0, -1, 0));
    // The group has one more wave, and it has to be sent before there is a craft to take.
    SendWaveForPlayer(0);
    EXPECT_TRUE(TakeOverFlightGroupCraft(0, -1, 0));
}

TEST(CraftOfPlayers, NeverComeTwiceAtTheSamePointOfAMelee)
{
    for (const int second_team : {0, 1}) {
        StartMission(
            "[mission]\ntype melee\n[group Tench]\ncraft Hackle\nplayer 1\nwaves 3\n"
            "[group Rudd]\ncraft Quoin\nplayer 2\nteam " +
                std::to_string(second_team),
            {.players = 1, .whole = true});
        FlySeconds(2);
        // A place used twice would be kept once and leave fewer than three in the set.
        std::set<std::int32_t> places;
        for (int wave = 0; wave < 3; ++wave) {
            world.objects[world.players[0].craft_row].type = 0;
            SendWaveForPlayer(0);
            ASSERT_TRUE(TakeOverFlightGroupCraft(0, -1, 0));
            places.insert(world.objects[world.players[0].craft_row].position.x);
        }
        EXPECT_EQ(places.size(), 3u) << "with the second seat in team " << second_team;
    }
}

TEST(CraftOfPlayers, GoAfterTheTargetThatTheOrdersNameToo)
{
    StartMission(
        "[group Tench]\ncraft Hackle 2\nplayer 1\norder attack\ntarget Dray\n"
        "[group Dray]\ncraft Dray\nteam 1\nstart 0 -200\n"
        "[group Buoy]\ncraft \"Lane buoy\"\nstart 0 -50",
        {.players = 1, .whole = true});
    PlayerRecord& player = world.players[0];
    // The orders name the Dray but not the buoy in the first extra row. On release the computer
    // takes over only the target that the orders name, while the player's own choice goes along to
    // the next craft in both cases.
    for (const int target : {FindCraft("Dray"), kExtraBase}) {
        const int row = player.craft_row;
        player.target = static_cast<std::uint16_t>(target);
        ASSERT_TRUE(ReleasePlayerCraft(0));
        EXPECT_EQ(world.craft[row].ordered_target, target == kExtraBase ? kNoRow : target);
        ASSERT_TRUE(TakeOverFlightGroupCraft(0, row, 0));
        EXPECT_NE(player.craft_row, row);
        EXPECT_EQ(player.target, target);
    }
}

// A wing that covers its own side has gone on to its fourth order; each time that a player leaves a
// craft, it begins with the first one again.
TEST(CraftOfPlayers, NeverTurnAgainstTheirWing)
{
    StartMission(
        "[group Tench]\ncraft Hackle\nplayer 1\norder attack\ntarget team 1\n"
        "signal team 0 flown any\nsignal-order protect\ntarget team 0 and class fighter\n"
        "[group Dace]\ncraft Hackle\nstart 0 -40\norder hold\n"
        "[group Perch]\ncraft Quoin\nteam 1\nstart 0 900\norder hold",
        {.players = 1, .whole = true});
    const int row = world.players[0].craft_row;
    for (int times = 0; times < 2; ++times) {
        ASSERT_TRUE(ReleasePlayerCraft(0));
        FlySeconds(12);
        // By serial, so that the player returns to the very craft that flew on alone.
        ASSERT_TRUE(TakeOverFlightGroupCraft(0, -1, world.objects[row].serial));
    }
    EXPECT_EQ(world.group_stats[FindGroup("Dace")].counters[kEventAttacked], 0);
}

TEST(CraftOfPlayers, SpareTheFriendWhomTheyGuard)
{
    StartMission(
        "[group Tench]\ncraft Hackle\nplayer 1\norder protect\ntarget Float\n"
        "[group Float]\ncraft Gantry\nstart 0 -250\norder hold",
        {.players = 1, .whole = true});
    // The player has the guarded friend as target; on release this must not turn into a target to
    // attack.
    world.players[0].target = static_cast<std::uint16_t>(FindCraft("Float"));
    ASSERT_TRUE(ReleasePlayerCraft(0));
    FlySeconds(30);
    EXPECT_EQ(world.group_stats[FindGroup("Float")].counters[kEventAttacked], 0);
}

}  // namespace
