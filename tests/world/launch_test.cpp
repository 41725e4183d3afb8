// What the launch screen and the options change in a mission, and how craft change hands.
#include <algorithm>
#include <gtest/gtest.h>

#include "ai/pilots.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "support/test_mission.h"
#include "world/mission/arrivals.h"
#include "world/mission/mission_setup.h"
#include "world/mission/player_craft.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

class Launch : public testing::Test {
protected:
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
        pilot.slots[0].player_id = 17;
        pilot.slots[0].flight_group = group;
        const std::int32_t ids[] = {17, 18};
        MapNetworkPlayers(ids);
        ASSERT_EQ(SetupMission("test.zun"), "");
    }

    std::uint8_t difficulty = 1, random_setup = 0;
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
    EXPECT_EQ(own.craft_code, 2);
    EXPECT_EQ(own.wave_size, 2);
    EXPECT_EQ(own.player_member, 1);  // the computer leads them
    EXPECT_EQ(own.warhead_code, 2);
    EXPECT_EQ(world.groups[2].player_slot, -1);
    EXPECT_EQ(world.groups[2].craft_code, 6);
    EXPECT_TRUE(object_types[2].type_flags & kNeededByMission);
    EXPECT_FALSE(object_types[1].type_flags & kNeededByMission);

    // A choice that the group does not offer, and a group that the mission does not have.
    pilot.slots[0].craft_choice = 7;
    Start(kBattle, 0);
    EXPECT_EQ(world.groups[0].craft_code, 1);
    Start(kBattle, 40);
    EXPECT_EQ(world.groups[0].player_slot, -1);
}

TEST_F(Launch, MakesEnemiesBetterAndFriendsWorseWithTheDifficulty)
{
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
        world.random.state = static_cast<std::uint16_t>(i * 77 + 1);
        ASSERT_EQ(SetupMission("test.zun"), "");
        chosen[world.group_stats[2].start_point - kStartPointWord] = true;
    }
    EXPECT_TRUE(chosen[0] && chosen[1] && chosen[2]);
}

TEST_F(Launch, LetsTheTeamsOfAMeleeFlyAlike)
{
    const std::string melee = std::string(kBattle).replace(16, 6, "melee ");
    pilot.slots[0].explicit_craft = 3;
    Start(melee, 0);
    EXPECT_EQ(world.groups[2].craft_code, 3);  // alone everybody flies what he flies
    EXPECT_EQ(world.groups[1].craft_code, 3);  // no seat: it only happens to be a Barb

    world.mission.ai_opponents = 0;
    settings.game.craft_selection = 1;
    Start(melee, 0, 2);
    EXPECT_EQ(world.groups[2].craft_code, 3);
}

constexpr const char* kTwoCraft =
    "[group Tench]\ncraft Hackle 3\nplayer 1\norder patrol\nwaves 1\nway1 0 -900";

TEST(CraftOfPlayers, GoFromHandToHand)
{
    StartMission(kTwoCraft, {.players = 1, .whole = true});
    PlayerRecord& player = world.players[0];
    const int first = player.craft_row;
    CraftRecord& craft = world.craft[first];
    craft.laser_mode = 4;
    craft.shield_b = 100;
    const int shields = craft.shield_a + craft.shield_b;

    EXPECT_TRUE(ReleasePlayerCraft(0, true, true));
    EXPECT_EQ(player.craft_row, -1);
    EXPECT_EQ(world.objects[first].player, -1);
    EXPECT_EQ(craft.shield_a, shields);
    EXPECT_EQ(GetBuiltinPlan(craft.plan), GetLeaderPlan(2));

    ASSERT_TRUE(TakeOverFlightGroupCraft(0, first, 0, true));
    const int second = player.craft_row;
    EXPECT_NE(second, first);
    EXPECT_EQ(world.objects[second].player, 0);
    EXPECT_EQ(world.craft[second].laser_mode, 4);
    EXPECT_EQ(world.craft[second].shield_a, world.craft[second].shield_b);

    // His old one again, by its serial.
    ASSERT_TRUE(ReleasePlayerCraft(0, false, false));
    ASSERT_TRUE(TakeOverFlightGroupCraft(0, -1, world.objects[first].serial, false));
    EXPECT_EQ(player.craft_row, first);

    // The last one can't be left, and with none left there is nothing to take.
    for (int row = 0; row < kCraftRows; ++row)
        if (row != first) world.objects[row].type = 0;
    EXPECT_FALSE(ReleasePlayerCraft(0, true, true));
    world.objects[first].type = 0;
    EXPECT_FALSE(TakeOverFlightGroupCraft(0, -1, 0, true));
    CheckFlightGroupWaves(0);
    EXPECT_TRUE(TakeOverFlightGroupCraft(0, -1, 0, true));
}

TEST(CraftOfPlayers, GoAfterTheTargetThatTheOrdersNameToo)
{
    StartMission(
        "[group Tench]\ncraft Hackle 2\nplayer 1\norder attack\ntarget Dray\n"
        "[group Dray]\ncraft Dray\nteam 1\nstart 0 -200\n"
        "[group Buoy]\ncraft \"Lane buoy\"\nstart 0 -50",
        {.players = 1, .whole = true});
    PlayerRecord& player = world.players[0];
    for (const int target : {FindCraft("Dray"), kGunnerBase}) {
        const int row = player.craft_row;
        player.target = static_cast<std::uint16_t>(target);
        ASSERT_TRUE(ReleasePlayerCraft(0, true, true));
        ASSERT_TRUE(TakeOverFlightGroupCraft(0, row, 0, false));
        EXPECT_NE(player.craft_row, row);
        EXPECT_EQ(player.target, target == kGunnerBase ? kNoRow : target);
    }
}

}  // namespace
