// Single decisions, in worlds that are set up to the moment in question.
#include <gmock/gmock.h>

#include "ai/manoeuvre_handlers.h"
#include "ai/orders.h"
#include "ai/steering.h"
#include "ai/warheads.h"
#include "support/computer_pilots.h"
#include "support/simulation_reports.h"
#include "world/combat/damage.h"
#include "world/combat/ship_systems.h"
#include "world/combat/weapons.h"
#include "world/objects/type_tables.h"

namespace {

// Sets the world's rows by hand, so that a test can call a single order function at the moment in
// question instead of flying until it comes about.
class Decisions : public ComputerPilots {
protected:
    // Puts a row at a distance along the y axis from another, whichever way that one is heading.
    // The previous position is set too; otherwise the jump to the new place would look like
    // motion.
    static void PlaceAhead(int row, int other, int distance)
    {
        const Vector32 place = world.objects[other].position + Vector32{0, distance, 0};
        world.objects[row].position = place;
        world.extensions[row].previous = place;
    }
    // A warhead on its way to the craft.
    static int AimWarhead(int type, int row, int distance)
    {
        // The same row is used at each call, so a second warhead replaces the first.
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

// The limits are exclusive: a torpedo is noticed below 0x800 and a missile below 0x1800, so each
// type is tried one unit inside its limit and exactly on it.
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
        // Each case needs a fresh plan, a ready countermeasure and the full count, because a case
        // that notices its warhead leaves the pilot dodging and spends a jammer.
        StartCraftPlan(pilot);
        world.craft[pilot].countermeasure_timer = 0;
        world.craft[pilot].countermeasure_count = static_cast<std::uint8_t>(jammers);
        const int warhead = AimWarhead(type, pilot, distance);
        AiContext ai(pilot);
        UnderAttackOrder(ai);
        EXPECT_EQ(ai.craft.attacker_row, noticed ? warhead : int{kNoRow}) << type;
        EXPECT_EQ(ai.FliesPlanManoeuvre(), !noticed);
        // `noticed` counts as 1 or 0, so a jammer is spent only on a warhead that was seen.
        EXPECT_EQ(ai.craft.countermeasure_count, jammers - noticed);

        // The dodge is over as soon as the warhead is gone.
        EXPECT_FALSE(StillAttackOrder(ai));
        // A type of 0 frees the row. StillAttackOrder answers true when the dodge is over, so a
        // pilot who never began one gets false here.
        world.objects[warhead].type = 0;
        EXPECT_EQ(StillAttackOrder(ai), noticed);
    }
}

// A dead attacker must both end the present dodge and start no new one, although his wreck still
// fills the row for a while.
TEST_F(Decisions, ToDodgeEndWithTheAttackersDeath)
{
    StartPilots(std::string(kLonePilot) + "\n[group Rudd]\ncraft Quoin\nteam 1\norder hold");
    const int pilot = FindCraft("Tench"), enemy = FindCraft("Rudd");
    Place(enemy, world.objects[pilot].position + Vector32{0, 0x1000, 0}, kHalfTurn);
    AiContext ai(pilot);
    UnderAttackOrder(ai);
    ASSERT_FALSE(ai.FliesPlanManoeuvre());
    EXPECT_FALSE(StillAttackOrder(ai));

    // The damage is set to the full strength by hand, and ApplyDamage then carries out the death.
    world.craft[enemy].hull_damage = world.craft[enemy].hull_strength;
    ApplyDamage(enemy, kHitAsWhole, kNoSource, kFrontShield);
    ASSERT_TRUE(IsCraft(enemy));  // his wreck still points at the pilot
    EXPECT_TRUE(StillAttackOrder(ai));
    // From a fresh plan the pilot looks for attackers again and must pass over the wreck.
    StartCraftPlan(pilot);
    UnderAttackOrder(ai);
    EXPECT_TRUE(ai.FliesPlanManoeuvre());
}

// Each case hurts the craft in just the way that its condition names. The order must refuse before
// the harm and agree on both calls after it, while the group's counter goes up only once.
TEST_F(Decisions, ToGoHomeHurtAreCountedOnce)
{
    const struct {
        Abort::Code condition;
        void (*hurt)(CraftRecord&);
    } cases[] = {
        {Abort::ShieldsOut, [](CraftRecord& craft) { craft.systems_working &= ~kShieldBit; }},
        {Abort::LasersOut, [](CraftRecord& craft) { craft.systems_working &= ~kLaserBit; }},
        {Abort::WarheadsOut, [](CraftRecord& craft) { craft.systems_working &= ~kLauncherBit; }},
        {Abort::HullHalf, [](CraftRecord& craft) { craft.hull_damage = craft.hull_strength / 2; }},
        {Abort::Attacked, [](CraftRecord& craft) { craft.team_hit[7] = 1; }},
        {Abort::ShieldsHalf, [](CraftRecord& craft) { craft.front_shield /= 2; }},
        {Abort::ShieldsQuarter, [](CraftRecord& craft) { craft.front_shield /= 4; }},
        {Abort::HullQuarter,
         [](CraftRecord& craft) { craft.hull_damage = craft.hull_strength / 4; }},
        {Abort::HullThreeQuarters,
         [](CraftRecord& craft) { craft.hull_damage = craft.hull_strength * 3 / 4; }},
    };
    for (const auto& [condition, hurt] : cases) {
        StartPilots("[group Tench]\ncraft Hackle\nwarhead missile\nstart 0 0\norder hold");
        // The only group of this mission is number 0. Its condition is written straight into the
        // record, so one mission text serves all cases.
        world.groups[0].abort_condition = condition;
        AiContext ai(FindCraft("Tench"));
        EXPECT_FALSE(AbortAtkOrder(ai)) << condition;
        hurt(ai.craft);
        EXPECT_TRUE(AbortAtkOrder(ai)) << condition;
        EXPECT_TRUE(AbortAtkOrder(ai)) << condition;
        EXPECT_EQ(world.group_stats[0].counters[kEventOrderedHome], 1) << condition;
    }
}

// The harm is done to the computer's wingman, yet the player must hear of it, and just once in ten
// seconds of repeated decisions.
TEST_F(Decisions, ToGoHomeHurtAreToldToThePlayerOfTheGroup)
{
    StartMission("[group Tench]\ncraft Hackle 2\nplayer 1\nabort hull-half\norder patrol count 9",
                 {.players = 1, .whole = true});
    CraftRecord& wingman = world.craft[FindCraft("Tench", 0)];  // the player flies the second
    wingman.hull_damage = wingman.hull_strength / 2;
    FlySeconds(10);
    EXPECT_THAT(simulation_reports, testing::Contains("message 387 for 0: 1 392").Times(1));
}

// A player's craft has no recorded target. So pilots answer him only under an order that goes by
// the hits on the craft that they guard.
TEST_F(Decisions, ToAnswerAPlayerWhoAttacksTheChargeDependOnTheOrder)
{
    const struct {
        std::string order;
        bool answers;
    } cases[] = {{"protect", true}, {"escort", false}};
    for (const auto& [order, answers] : cases) {
        StartMission(
            "[group Tench]\ncraft Hackle\nplayer 1\nstart 0 40\nway1 0 0\norder hold\n"
            "[group Lugger]\ncraft Lugger\nteam 1\nstatus no-turrets\norder hold\n"
            "[group Guard]\ncraft Quoin\nteam 1\nrank ace\nstart -90 0\nway1 -400 0\norder " +
                order + "\ntarget Lugger",
            {.players = 1, .whole = true});
        // Throttle and speed are both cleared, since a craft with its throttle closed could still
        // drift on with the speed it has.
        world.craft[FindCraft("Tench")].throttle = 0;
        world.extensions[FindCraft("Tench")].speed = 0;
        FlightStory story;
        FirePrimaryForPlayer(0);
        ASSERT_EQ(story.Follow({"Lugger attacked"}, 5), "");
        story.Fly(40);
        // The bool is compared with a count, so the guard must attack exactly once under `protect`
        // and not at all under `escort`.
        EXPECT_EQ(story.Count("Tench attacked"), answers) << order << '\n' << story.Tell();
    }
}

// A trader whose craft gets the row of a dead enemy is not taken for him, even if the enemy's last
// bolts landed after his death.
TEST_F(Decisions, ToDefendAFriendForgetTheDead)
{
    // Whether late bolts land after the death depends on how the fight goes, so it is flown with
    // thirty seeds.
    for (int seed = 0; seed < 30; ++seed) {
        StartPilots(R"(
[group Keep]
craft Lugger
status no-turrets
order hold
[group Rudd]
craft Barb
team 1
rank expert
start 0 -80
way1 0 0
order attack
target Keep
[group Tench]
craft Hackle 2
rank ace
start 0 100
way1 0 0
order protect
target Keep
[group Loach]
craft Coble
team 2
arrive Rudd destroyed
after 0:15
start 100 60
way1 0 60
order patrol count 255)",
                    seed);
        const int enemy = FindCraft("Rudd");
        FlightStory story;
        ASSERT_EQ(story.Follow({"Keep attacked", "Rudd destroyed", "Loach arrived"}, 200), "");
        // Without the same row the last check would prove nothing, because there would be no old
        // enemy to mistake the trader for.
        ASSERT_EQ(FindCraft("Loach"), enemy);
        story.Fly(60);
        EXPECT_EQ(story.Count("Loach attacked"), 0) << seed << '\n' << story.Tell();
    }
}

// Goes through the choice in three stages: no known attacker, an attacker together with a warhead,
// and the attacker alone.
TEST_F(Decisions, OfALargeShipSendMissilesAgainstWarheadsBeforeAttackers)
{
    StartPilots(
        "[group Ship]\ncraft Buttress\nwarhead missile\norder hold\n"
        "[group Rudd]\ncraft Barb\nteam 1\nstart 0 -300\norder hold");
    AiContext ai(FindCraft("Ship"));
    // Counts the shots that home on the target and were launched by this ship, so the torpedo
    // placed by hand does not count as one of its missiles.
    const auto count_missiles_at = [&](int target) {
        int count = 0;
        for (int row = kShotBase; row < kShotEnd; ++row)
            count += IsHomingOn(row, target) && world.extensions[row].launcher == ai.row;
        return count;
    };
    const int attacker = FindCraft("Rudd");
    MissileDefenseOrder(ai);
    EXPECT_EQ(count_missiles_at(attacker), 0);

    ai.craft.attacker_row = static_cast<std::uint16_t>(attacker);
    const int torpedo = AimWarhead(kTorpedo, ai.row, 0x10000);
    MissileDefenseOrder(ai);
    EXPECT_GT(count_missiles_at(torpedo), 0);

    // Empties all shot rows, the torpedo among them, which leaves the attacker as the only thing
    // to fire at.
    for (int row = kShotBase; row < kShotEnd; ++row) world.objects[row].type = 0;
    MissileDefenseOrder(ai);
    EXPECT_EQ(count_missiles_at(attacker), 0);  // the launchers reload
    // No world step runs between these calls, so the decisions themselves must use up the wait.
    for (int decision = 0; decision < 20; ++decision) MissileDefenseOrder(ai);
    EXPECT_GT(count_missiles_at(attacker), 0);
}

// The two targets lie on opposite sides, 150 above and 200 below. If all turrets chose the nearer
// one, the other would never be attacked.
TEST_F(Decisions, OfTheFlagshipShareItsTurretsOut)
{
    StartPilots(
        "[group Ship]\ncraft Minster\nrank ace\norder hold\ntarget team 1\n"
        "[group Above]\ncraft Lugger\nteam 1\nstatus no-turrets\nstart 0 0 150\norder hold\n"
        "[group Below]\nlike Above\nstart 0 0 -200");
    FlightStory story;
    story.Fly(5);
    EXPECT_EQ(story.Count("Above attacked"), 1) << story.Tell();
    EXPECT_EQ(story.Count("Below attacked"), 1) << story.Tell();
}

// At its speed the craft would circle about a point beside it for ever.
TEST_F(Decisions, ToSlowDownComeWhereTheDockLiesInsideTheTurn)
{
    StartPilots(
        "[group Hoy]\ncraft Hoy\norder board-give times 1\ntarget Buoy\n"
        "[group Buoy]\ncraft \"Lane buoy\"\nstart 10 0 -8");
    AiContext ai(FindCraft("Hoy"));
    // The scan comes first because the manoeuvre needs the buoy as its target.
    ASSERT_TRUE(LookForDisableOrder(ai));
    StartManoeuvre(ai, Manoeuvre::Board);
    // Only the speed differs between the two rounds. At 1 the turn is tight enough and the
    // throttle stays open; at 150 it must be closed.
    for (const int speed : {1, 150}) {
        ai.extension.speed = static_cast<std::uint16_t>(speed);
        UpdateCourseOrder(ai);
        EXPECT_EQ(ai.craft.throttle == 0, speed == 150) << speed;
    }
}

// Ninety seconds are enough to reach the home point, after which the craft must stand still near
// it rather than circle or fly past.
TEST_F(Decisions, ToWaitAtTheWayHomeStopTheCraft)
{
    StartPilots("[group Perch]\ncraft Fid\nhome 0 -100\norder go-home");
    FlySeconds(90);
    const int row = FindCraft("Perch");
    EXPECT_EQ(world.extensions[row].speed, 0);
    // Waypoints are addressed by words that begin at kStartPointWord, so the home point is an
    // offset from there.
    const Vector32 home = GetPointPosition(kStartPointWord + kHomePoint, 0);
    EXPECT_LT(ApproxDistance(world.objects[row].position - home), 0x2000);
}

// Three craft are set down one after another by the Ox. After 90 more seconds on a course with
// turns, both wingmen must still be within 0x2000 of their leader.
TEST_F(Decisions, OfADeliveredWingAreItsLeaders)
{
    StartPilots(
        "[group Ox]\ncraft Ox\norder drop-off deliver Tench\n"
        "[group Tench]\ncraft Hackle 3\narrive none\nstart 10 -80\nway1 10 -200\n"
        "way2 200 -200\nway3 200 100\norder patrol count 9");
    FlightStory story;
    ASSERT_EQ(story.Follow({"Tench arrived", "Tench arrived", "Tench arrived"}, 200), "");
    story.Fly(90);
    const Vector32 leader = world.objects[FindCraft("Tench")].position;
    for (const int member : {1, 2})
        EXPECT_LT(ApproxDistance(world.objects[FindCraft("Tench", member)].position - leader),
                  0x2000)
            << member;
}

// The fighter could leave the Lugger far behind within the two minutes, so a small distance at the
// end shows that it holds itself back to the ship's pace.
TEST_F(Decisions, ToEscortKeepAFastCraftBesideASlowShip)
{
    StartPilots(
        "[group Lugger]\ncraft Lugger\nway1 0 -900\norder patrol count 9\n"
        "[group Tench]\ncraft Hackle\nstart -200 0\nway1 -200 -900\n"
        "order escort place level-beside-left\ntarget Lugger");
    FlySeconds(120);
    const Vector32 ship = world.objects[FindCraft("Lugger")].position;
    EXPECT_LT(ApproxDistance(world.objects[FindCraft("Tench")].position - ship), 0xd000);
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
    // The leader's choice is written by hand. The wingmen should then take the following rows:
    // with the prey at row n, member 1 gets n + 1 and member 2 gets n + 2. Four Barbs leave enough
    // for all three.
    world.craft[leader].target_word = static_cast<std::uint16_t>(prey);
    world.craft[leader].manoeuvre = Manoeuvre::Attack;
    for (int member : {1, 2}) {
        AiContext ai(FindCraft("Tench", member));
        EXPECT_TRUE(FollowLeadAtkOrder(ai));
        EXPECT_EQ(ai.craft.target_word, prey + member);
        EXPECT_FALSE(BreakOffOrder(ai));
        // A new serial makes the row look as if another craft had moved in, while type and place
        // stay the same. The target must be dropped for that alone.
        ++world.objects[prey + member].serial;
        EXPECT_TRUE(BreakOffOrder(ai));
        EXPECT_EQ(ai.craft.target_word, kNoRow);
    }
}

// A craft that arrives by hyperspace has braked by the time that it reaches its start point.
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
    // Stops as soon as the craft exists, so that the first distance is measured while it is still
    // far out.
    for (int second = 0; tench == kNoRow && second < 9; ++second) {
        FlySeconds(1);
        tench = FindCraft("Tench");
    }
    ASSERT_NE(tench, kNoRow);
    const Vector32 start = GetPointPosition(kStartPointWord, 0);
    EXPECT_GT(ApproxDistance(world.objects[tench].position - start), 0x40000);
    // The second distance is taken within a second of the end of the arrival plan, before the
    // patrol can carry the craft away from its start point.
    while (GetBuiltinPlan(world.craft[tench].plan) == BuiltinPlan::outofhyperspacepln)
        FlySeconds(1);
    EXPECT_LT(ApproxDistance(world.objects[tench].position - start), 0x2000);
}

// Two equal craft that turn after each other, each with the other beside him.
TEST_F(Decisions, ToLetGoEndACircleThatNobodyWins)
{
    // The text ends in an open team number, and each side adds the number of the other.
    const std::string order = "craft Quoin\nrank master\norder attack\ntarget team ";
    StartPilots("[group Left]\n" + order + "1\nstart 0 0\nway1 0 -100\n[group Right]\nteam 1\n" +
                order + "0\nstart 30 0\nway1 30 100");
    // Letting go shows as phase 1 of an attack run, and it is enough that one of the two does it.
    const auto has_let_go = [] {
        return std::ranges::any_of(std::array{FindCraft("Left"), FindCraft("Right")}, [](int row) {
            return IsAttackRun(world.craft[row].manoeuvre) && world.craft[row].manoeuvre_phase == 1;
        });
    };
    int seconds = 0;
    // The loop runs on past the allowed 30 seconds, so a failure tells how long the circle really
    // lasted.
    for (; seconds < 60 && !has_let_go(); ++seconds) FlySeconds(1);
    EXPECT_LT(seconds, 30);
}

// At a target that is nearly destroyed, a pilot would otherwise fly run after run and fire nothing.
TEST_F(Decisions, ToUseWarheadsLeaveTheLastShotsToTheGuns)
{
    StartPilots(
        "[group Dace]\ncraft Dredge\nwarhead torpedo\nstart 0 0\norder attack\n"
        "target team 1\n[group Corner]\ncraft Crenel\nteam 1\nstart 0 -300");
    AiContext ai(FindCraft("Dace"));
    SetTarget(ai, FindCraft("Corner"));
    // The same question is asked twice. With the target whole the answer must be yes; with no
    // front shield and 100 points of hull left it must be no.
    EXPECT_TRUE(RocketsOnBoardOrder(ai));
    CraftRecord& target = world.craft[FindCraft("Corner")];
    target.front_shield = 0;
    target.hull_damage = target.hull_strength - 100;
    EXPECT_FALSE(RocketsOnBoardOrder(ai));
}

// The drone is by far the nearest at 50, so the cases that name another class show that the class
// goes before the distance.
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
        // The brackets are needed: they join `target` to a std::string first, as two plain
        // character pointers cannot be added.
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
    // The prey flies straight away from the pilot, and its previous position lies 50000 behind it,
    // so that both its speed and its last move are those of a jump.
    world.objects[prey].heading = world.objects[FindCraft("Tench")].heading;
    world.extensions[prey].speed = 3600;
    world.extensions[prey].previous = world.objects[prey].position - Vector32{0, 50000, 0};
    AiContext ai(FindCraft("Tench"));
    SetTarget(ai, prey);
    PursueTarget(ai);
    // With no point where a shot could meet the target, the aim falls on the target itself,
    // without any lead.
    EXPECT_EQ(ApproxDistance(ai.craft.target_point - world.objects[prey].position), 0);
}

// Slow pilots too leave themselves room to turn away, and they turn away from the hull.
TEST_F(Decisions, ToBreakOffComeInTimeBeforeAHull)
{
    // Two hulls and four seeds vary the approach, since a single run could miss the hull by luck.
    for (const std::string hull : {"craft Lugger\nstart 10 -200", "craft Quay\nstart 10 -300 -100"})
        for (int seed = 0; seed < 4; ++seed) {
            StartPilots(
                "[group Tench]\ncraft Barb 2\nrank novice\nway1 0 -200\norder attack\n"
                "target Hull\n[group Hull]\nteam 1\nstatus no-turrets\norder hold\n" +
                    hull,
                seed);
            FlightStory story;
            story.Fly(240);
            EXPECT_EQ(story.Count("Tench destroyed"), 0) << hull << '\n' << story.Tell();
            // A pilot who never came near would also survive, so the attack itself has to be seen.
            EXPECT_EQ(story.Count("Hull attacked"), 1);
        }
}

}  // namespace
