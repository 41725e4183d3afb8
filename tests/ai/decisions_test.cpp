// Single decisions, in worlds that are set up to the moment in question.
#include <gmock/gmock.h>

#include "ai/orders.h"
#include "ai/steering.h"
#include "support/computer_pilots.h"
#include "world/objects/type_tables.h"

namespace {

class Decisions : public PilotTest {
protected:
    static void PlaceAhead(int row, int other, int distance)
    {
        const Vector32 place = world.objects[other].position + Vector32{0, distance, 0};
        world.objects[row].position = place;
        world.extensions[row].previous = place;
    }
    // A warhead on its way to the craft.
    static int AimWarhead(int type, int row, int distance)
    {
        constexpr int kShot = kComputerShotBase;
        world.objects[kShot].type = static_cast<std::uint8_t>(type);
        world.objects[kShot].object_class = kShotClass;
        world.extensions[kShot].kind = ObjectKind::Shot;
        world.shots[kShot - kShotBase].homing = 3;
        world.shots[kShot - kShotBase].target_row = static_cast<std::int16_t>(row);
        PlaceAhead(kShot, row, distance);
        return kShot;
    }
};

constexpr const char* kLonePilot =
    "[group Tench]\ncraft Hackle\ncountermeasure jammer\n"
    "start 0 0\nway1 0 -200\norder patrol-evade count 9";

TEST_F(Decisions, ToDodgeDependOnHowSoonAWarheadIsNoticed)
{
    const struct {
        int type, distance;
        bool noticed;
    } cases[] = {{kTorpedo, 0x7ff, true},
                 {kTorpedo, 0x800, false},
                 {kMissile, 0x17ff, true},
                 {kMissile, 0x1800, false}};
    StartPilots(kLonePilot);
    const int pilot = FindCraft("Tench");
    const int jammers = world.craft[pilot].countermeasure_count;
    for (const auto& [type, distance, noticed] : cases) {
        StartCraftPlan(pilot, 0);
        world.craft[pilot].countermeasure_timer = 0;
        world.craft[pilot].countermeasure_count = static_cast<std::uint8_t>(jammers);
        const int warhead = AimWarhead(type, pilot, distance);
        AiContext ai(pilot);
        UnderAttackOrder(ai);
        EXPECT_EQ(ai.craft.attacker_row, noticed ? warhead : int{kNoRow}) << type;
        EXPECT_EQ(ai.FliesPlanManoeuvre(), !noticed);
        EXPECT_EQ(ai.craft.countermeasure_count, jammers - noticed);

        // The dodge is over as soon as the warhead is gone.
        EXPECT_FALSE(StillAttackOrder(ai));
        world.objects[warhead].type = 0;
        EXPECT_EQ(StillAttackOrder(ai), noticed);
    }
}

TEST_F(Decisions, ToGoHomeHurtAreCountedOnce)
{
    const struct {
        int condition;
        void (*hurt)(CraftRecord&);
    } cases[] = {
        {1, [](CraftRecord& craft) { craft.systems_working_b &= ~0x01; }},
        {2, [](CraftRecord& craft) { craft.systems_working_b &= ~0x10; }},
        {3, [](CraftRecord& craft) { craft.systems_working_b &= ~0x08; }},
        {4, [](CraftRecord& craft) { craft.hull_damage = craft.type_figure_b / 2; }},
        {5, [](CraftRecord& craft) { craft.team_hit[7] = 1; }},
        {6, [](CraftRecord& craft) { craft.shield_a /= 2; }},
        {7, [](CraftRecord& craft) { craft.shield_a /= 4; }},
        {8, [](CraftRecord& craft) { craft.hull_damage = craft.type_figure_b / 4; }},
        {9, [](CraftRecord& craft) { craft.hull_damage = craft.type_figure_b * 3 / 4; }},
    };
    for (const auto& [condition, hurt] : cases) {
        StartPilots("[group Tench]\ncraft Hackle\nwarhead missile\nstart 0 0\norder hold");
        world.groups[0].abort_condition = static_cast<std::uint8_t>(condition);
        AiContext ai(FindCraft("Tench"));
        EXPECT_FALSE(AbortAtkOrder(ai)) << condition;
        hurt(ai.craft);
        EXPECT_TRUE(AbortAtkOrder(ai)) << condition;
        EXPECT_TRUE(AbortAtkOrder(ai)) << condition;
        EXPECT_EQ(world.group_stats[0].counters[kEventOrderedHome], 1) << condition;
    }
}

// Two wingmen do not take the same prey, and nobody keeps a target whose row holds another craft
// now.
TEST_F(Decisions, OnTargetsSpreadAndEndWithTheirTarget)
{
    StartPilots(R"([group Tench]
craft Hackle 3
start 0 0
way1 0 -200
order attack
target Rudd
[group Rudd]
craft Barb 4
team 1
start 0 -100
way1 0 -200
order hold)");
    const int leader = FindCraft("Tench"), prey = FindCraft("Rudd");
    world.craft[leader].target_word = static_cast<std::uint16_t>(prey);
    world.craft[leader].manoeuvre = Manoeuvre::Attack;
    for (int member : {1, 2}) {
        AiContext ai(FindCraft("Tench", member));
        EXPECT_TRUE(FollowLeadAtkOrder(ai));
        EXPECT_EQ(ai.craft.target_word, prey + member);
        EXPECT_FALSE(BreakOffOrder(ai));
        ++world.objects[prey + member].serial;
        EXPECT_TRUE(BreakOffOrder(ai));
        EXPECT_EQ(ai.craft.target_word, kNoRow);
    }
}

// Whoever arrives by hyperspace has braked when he is where the mission wants him.
TEST_F(Decisions, ToEndAnArrivalComeAtTheStartPoint)
{
    StartPilots(R"([group Tench]
craft Hackle
arrive always
after 0:02
start 50 50
way1 50 -200
order patrol count 9)");
    int tench = kNoRow;
    for (int second = 0; tench == kNoRow && second < 9; ++second) {
        FlySeconds(1);
        tench = FindCraft("Tench");
    }
    ASSERT_NE(tench, kNoRow);
    const Vector32 start = GetPointPosition(kWaypointWord, 0);
    EXPECT_GT(ApproxDistance(world.objects[tench].position - start), 0x40000);
    while (GetBuiltinPlan(world.craft[tench].plan) == BuiltinPlan::outofhyperspacepln)
        FlySeconds(1);
    EXPECT_LT(ApproxDistance(world.objects[tench].position - start), 0x2000);
}

// Slow pilots too leave themselves room to turn away.
// Two equal craft that turn after each other, each with the other beside him.
TEST_F(Decisions, ToLetGoEndACircleThatNobodyWins)
{
    const std::string order = "craft Quoin\nrank master\norder attack\ntarget team ";
    StartPilots("[group Left]\n" + order + "1\nstart 0 0\nway1 0 -100\n[group Right]\nteam 1\n" +
                order + "0\nstart 30 0\nway1 30 100");
    const auto has_let_go = [] {
        return std::ranges::any_of(std::array{FindCraft("Left"), FindCraft("Right")}, [](int row) {
            return IsAttackRun(world.craft[row].manoeuvre) && world.craft[row].manoeuvre_phase == 1;
        });
    };
    int seconds = 0;
    for (; seconds < 60 && !has_let_go(); ++seconds) FlySeconds(1);
    EXPECT_LT(seconds, 30);
}

// With what is nearly destroyed he would otherwise make run after run and fire nothing.
TEST_F(Decisions, ToUseWarheadsLeaveTheLastShotsToTheGuns)
{
    StartPilots(
        "[group Dace]\ncraft Dredge\nwarhead torpedo\nstart 0 0\norder attack\n"
        "target team 1\n[group Corner]\ncraft Crenel\nteam 1\nstart 0 -300");
    AiContext ai(FindCraft("Dace"));
    SetTarget(ai, FindCraft("Corner"));
    EXPECT_TRUE(RocketsOnBoardOrder(ai));
    CraftRecord& target = world.craft[FindCraft("Corner")];
    target.shield_a = 0;
    target.hull_damage = target.type_figure_b - 100;
    EXPECT_FALSE(RocketsOnBoardOrder(ai));
}

TEST_F(Decisions, OnTargetsKeepToTheClassThatTheOrderNames)
{
    const std::string others =
        "\n[group Drone]\ncraft Shim\nteam 1\nstart 0 -50\n"
        "[group Carrier]\ncraft Buttress\nteam 1\nstart 0 -900\n"
        "[group Corner]\ncraft Crenel\nteam 1\nstart 900 0";
    const struct {
        const char *target, *prey;
    } cases[] = {{"class fighter", "Drone"},
                 {"class capital", "Carrier"},
                 {"class station", "Corner"},
                 {"not-class fighter and not-class station", "Carrier"}};
    for (const auto& [target, prey] : cases) {
        StartPilots("[group Tench]\ncraft Hackle\norder attack\ntarget " + (target + others));
        AiContext ai(FindCraft("Tench"));
        EXPECT_TRUE(ScanForTargetOrder(ai)) << target;
        EXPECT_EQ(ai.craft.target_word, FindCraft(prey)) << target;
    }
}

// A target that jumps outruns the shots.
TEST_F(Decisions, ToLeadTheAimEndWhereNoShotCatchesUp)
{
    StartPilots(
        "[group Tench]\ncraft Hackle\nrank ace\norder attack\ntarget Rudd\n"
        "[group Rudd]\ncraft Barb\nteam 1\nstart 0 -100");
    FlySeconds(1);
    const int prey = FindCraft("Rudd");
    world.objects[prey].heading = world.objects[FindCraft("Tench")].heading;
    world.extensions[prey].speed = 3600;
    world.extensions[prey].previous = world.objects[prey].position - Vector32{0, 50000, 0};
    AiContext ai(FindCraft("Tench"));
    SetTarget(ai, prey);
    PursueTarget(ai);
    EXPECT_EQ(ApproxDistance(ai.craft.target_point - world.objects[prey].position), 0);
}

TEST_F(Decisions, ToBreakOffComeInTimeBeforeAHull)
{
    for (int seed = 0; seed < 4; ++seed) {
        StartPilots(R"([group Tench]
craft Barb 2
rank novice
start 0 0
way1 0 -200
order attack
target Lugger
[group Lugger]
craft Lugger
team 1
status no-turrets
start 10 -200
order hold)",
                    seed);
        FlightStory story;
        story.Fly(240);
        EXPECT_EQ(story.Count("Tench destroyed"), 0) << story.Tell();
        EXPECT_EQ(story.Count("Lugger attacked"), 1);
    }
}

}  // namespace
