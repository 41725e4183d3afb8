/*
 * Starts small missions and checks which craft, mines and rocks appear, where and when.
 * StartMission fills the global `world`, FlySeconds lets time pass, and the tests then read object
 * rows and the counters of the groups. Each test starts its own mission before it reads the world,
 * and a row from FindCraft is good only for that mission. Some tests change the world by hand
 * between these steps to bring about a rare state.
 */
#include "world/mission/arrivals.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <set>

#include "profile/settings.h"
#include "support/test_mission.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

// Goes by type alone, so a wreck still counts for as long as its row keeps its type.
int CountObjects(int type)
{
    return static_cast<int>(std::count_if(world.objects.begin(), world.objects.end(),
                                          [&](const SpaceObject& o) { return o.type == type; }));
}

TEST(FlightGroups, StandInFormationAtTheStart)
{
    // Fixed sizes make the expected spacing independent of the type tables: a width of 100 gives
    // 150 to the side. They must be set before StartMission, which places the craft.
    craft_types[0].formation_size[0] = 100;
    craft_types[0].formation_size[2] = 200;
    StartMission("[group Tench]\ncraft Hackle 3\nstart 10 -20 1\nway1 10 -300\norder patrol");
    const Vector32 leader = world.objects[FindCraft("Tench", 0)].position;
    // The source's y points the other way from the world's: `start 10 -20 1` stands at y = +20.
    // The waypoint at -300 therefore lies to the north.
    EXPECT_EQ(leader, (Vector32{10, 20, 1} * kUnitsPerPlace));

    // It faces north, so +x is to its right; the closest spacing is one and a half widths.
    const Vector32 second = world.objects[FindCraft("Tench", 1)].position - leader;
    const Vector32 third = world.objects[FindCraft("Tench", 2)].position - leader;
    EXPECT_NEAR(second.x, 150, 1);
    EXPECT_NEAR(second.y, -250, 1);
    EXPECT_NEAR(third.x, -150, 1);
    EXPECT_EQ(world.craft[FindCraft("Tench", 1)].leader, FindCraft("Tench", 0));
    // Craft are numbered from 1 within their wave, while FindCraft counts from 0.
    EXPECT_EQ(world.craft[FindCraft("Tench", 2)].number, 3u);
    // The type tables are global, so the changed sizes would reach later tests. The checks above
    // are all EXPECT, so a failed one still gets here.
    ResetTypeTables();
}

TEST(FlightGroups, HaveMinesAndRocksWhereTheSourceSays)
{
    StartMission(R"(
[mission]
seed 7
[group Mines]
craft "Gun mine" 3
start 100 200
[group Rocks]
craft "Rock field" 20
start -500 0
[group Buoy]
craft "Lane buoy"
angles 16 64 0
start 1 2 3)");
    // Collects the mines' places without regard to the order of their rows. Two mines at one place
    // would merge and leave the set too small.
    std::set<std::pair<int, int>> cells;
    int rocks = 0;
    for (int row = kExtraBase; row < kObjectRows; ++row) {
        const SpaceObject& object = world.objects[row];
        const Vector32 place = object.position;
        // A row is in use only with a type other than 0; its class alone does not tell.
        if (object.object_class == kMineClass && object.type)
            cells.emplace(place.x / kUnitsPerPlace, place.y / kUnitsPerPlace);
        if (object.object_class != kFieldClass || !object.type) continue;
        ++rocks;
        // The field is centred on its start, x = -500, and reaches at most 256 places from it.
        EXPECT_LE(std::abs(place.x / kUnitsPerPlace + 500), 256);
        EXPECT_LE(std::abs(place.z / kUnitsPerPlace), 256);
    }
    EXPECT_EQ(rocks, 20);
    // For mines the 3 is the side of a square, giving nine of them 64 places apart around (100,
    // -200). For rocks the 20 above is the plain number.
    EXPECT_EQ(cells, (std::set<std::pair<int, int>>{{36, -264},
                                                    {36, -200},
                                                    {36, -136},
                                                    {100, -264},
                                                    {100, -200},
                                                    {100, -136},
                                                    {164, -264},
                                                    {164, -200},
                                                    {164, -136}}));
    ASSERT_EQ(CountObjects(kLaneBuoy), 1);
    // The count asserted above guarantees that the search finds a buoy, so the iterator may be
    // dereferenced.
    const auto buoy = std::find_if(world.objects.begin(), world.objects.end(),
                                   [](const SpaceObject& o) { return o.type == kLaneBuoy; });
    EXPECT_EQ(buoy->position, (Vector32{1, -2, 3} * kUnitsPerPlace));
    // The source gives angles in 1/256 of a turn, the object in 1/65536: 16 * 256 = 0x1000.
    EXPECT_EQ(buoy->heading, 0x1000);
}

TEST(FlightGroups, HaveAllTheirRocksWhenRandomNumbersRepeat)
{
    // The delay keeps the rocks from being placed by StartMission, so that the next line can still
    // change the random state they are drawn from.
    StartMission("[group Rocks]\ncraft \"Rock field\" 20\nafter 0:05");
    world.field_random = 0;  // a host can send it, and nothing else ever follows it
    FlySeconds(10);
    EXPECT_EQ(world.group_stats[0].counters[kEventArrived], 20);
}

TEST(FlightGroups, GivePlayersTheirCraft)
{
    // Flown twice, with one player and with two, to show what `only-with-player` does to Rudd.
    constexpr const char* kMission = R"(
[group Tench]
craft Hackle 3
player 1
warhead torpedo
[group Rudd]
craft Hackle
player 2
only-with-player)";
    StartMission(kMission, 1);
    const PlayerRecord& player = world.players[0];
    EXPECT_EQ(player.craft_row, FindCraft("Tench", 1));  // the first leads them
    EXPECT_EQ(world.objects[player.craft_row].player, 0);
    // Nobody flies as player 2 in this run, so the group stays away altogether.
    EXPECT_EQ(FindCraft("Rudd"), kNoRow);

    const CraftRecord& own = world.craft[player.craft_row];
    const CraftRecord& leader = world.craft[FindCraft("Tench", 0)];
    // The player's craft has the type's shield once at the rear, while the leader, flown by the
    // computer, has it twice in front.
    EXPECT_EQ(own.rear_shield, craft_types[0].shield);
    EXPECT_EQ(leader.front_shield, 2 * craft_types[0].shield);
    EXPECT_EQ(own.hardpoint[4].ammunition, 3);  // three quarters of four
    EXPECT_EQ(own.systems_working & 0x18, 0x18);

    // The second start replaces the whole world, so rows are looked up again.
    StartMission(kMission, 2);
    EXPECT_EQ(world.players[1].craft_row, FindCraft("Rudd"));
}

TEST(FlightGroups, ArriveAfterTheirTriggersAndDelays)
{
    StartMission(R"(
[group Quay]
craft Quay
start 0 -300
order hold
[group Late]
craft Hackle 2
waves 1
after 0:10
random 0:20
start 0 500
way1 0 0
[group Ward]
craft Hackle
arrive Late arrived any
from Quay
[group Never]
craft Hackle
arrive none
[group Nobody]
craft none)",
                 {.whole = true});
    EXPECT_EQ(FindCraft("Late"), kNoRow);
    FlySeconds(19);  // of ten, and half of the random twenty
    EXPECT_EQ(FindCraft("Late"), kNoRow);
    // Looks once a second and stops at the first sight of the craft, because the checks below need
    // it while it is still arriving.
    for (int i = 0; i < 5 && FindCraft("Late") == kNoRow; ++i) FlySeconds(1);
    const int late = FindCraft("Late");
    ASSERT_NE(late, kNoRow);
    // The group starts at world y = -500 places and flies north, so on its jump it is still well
    // to the south of that.
    EXPECT_LT(world.objects[late].position.y, -500 * kUnitsPerPlace - 100000);  // still on its jump
    EXPECT_GT(world.extensions[late].speed, 1000);

    // A carrier launches the next group from its hangar.
    FlySeconds(2);
    // Ward waits for the first of Late to arrive, so two more seconds are enough.
    const int ward = FindCraft("Ward");
    ASSERT_NE(ward, kNoRow);
    const Vector32 from_quay =
        world.objects[ward].position - world.objects[FindCraft("Quay")].position;
    EXPECT_LT(ApproxDistance(from_quay.x, from_quay.y, from_quay.z), 20000);

    // The second wave comes once the first is gone.
    FlySeconds(10);
    // Clearing the type takes a craft out of the world. Both must go, since the next wave waits
    // for the whole first one.
    for (int row : {late, FindCraft("Late", 1)}) world.objects[row].type = 0;
    FlySeconds(2);
    // `waves 1` means one wave after the first: two waves of two craft make 4.
    EXPECT_EQ(world.group_stats[FindGroup("Late")].counters[kEventArrived], 4);
    EXPECT_EQ(FindCraft("Never"), kNoRow);
}

TEST(FlightGroups, FollowTheDifficulty)
{
    StartMission(
        "[group Easy]\ncraft Hackle\ndifficulty easy\n"
        "[group Hard]\ncraft Hackle\ndifficulty medium-hard\nrank ace");
    EXPECT_EQ(FindCraft("Easy"), kNoRow);
    EXPECT_NE(FindCraft("Hard"), kNoRow);
}

TEST(FlightGroups, ThatDependOnWhoFliesAreSwitchedOffAtTheStart)
{
    // Foe needs player 2 to be flown. With one player that can never come true, so its craft are
    // left out of the total: 0. With two players the total is 1.
    for (const int players : {1, 2}) {
        StartMission(
            "[group Tench]\ncraft Hackle\nplayer 1\n[group Rudd]\ncraft Hackle\nplayer 2\n"
            "[group Foe]\ncraft Quoin\narrive player 2 flown and Tench arrived",
            players);
        EXPECT_EQ(world.group_stats[FindGroup("Foe")].counters[kEventInAll], players - 1);
    }
}

TEST(FlightGroups, MakeRoomAmongWrecksForAPlayersNextWave)
{
    // One Tench and 31 Quoins make 32 craft. The next wave is expected in the row of Tench's
    // wreck, with no Quoin giving way.
    StartMission("[group Tench]\ncraft Hackle\nplayer 1\nwaves 1\n[group Crowd]\ncraft Quoin 31",
                 1);
    // Takes the player out of the craft and turns it into a wreck, the state in which a player
    // waits for the next wave.
    world.objects[0].player = -1;
    world.craft[0].state = CraftState::Dying;
    SendWaveForPlayer(0);
    EXPECT_EQ(world.group_stats[0].counters[kEventArrived], 2);
    EXPECT_TRUE(IsCraftPresent(0));
    EXPECT_EQ(CountObjects(kQuoin), 31);
}

TEST(FlightGroups, OfPlayersNeverRunOutWithEndlessWaves)
{
    StartMission("[group Tench]\ncraft Hackle\nplayer 1\nwaves 99", 1);
    // Set after StartMission, which fills `world.mission`. The 300 waves below go past the 99 of
    // the source and past what eight bits can count.
    world.mission.craft_waves = CraftWaves::Endless;
    for (int wave = 0; wave < 300; ++wave) {
        world.objects[FindCraft("Tench")].type = kNoObject;
        SendWaveForPlayer(0);
        // Asserted because the next round uses the found row as an index.
        ASSERT_NE(FindCraft("Tench"), kNoRow) << wave;
    }
}

}  // namespace
