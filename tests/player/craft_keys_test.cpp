// The keys that act on a player's own craft.
#include <gtest/gtest.h>

#include "player/keys.h"
#include "player/pages.h"
#include "player/prompts.h"
#include "player/views.h"
#include "support/battle.h"
#include "support/pilot.h"
#include "world/combat/ship_systems.h"
#include "world/combat/shots.h"
#include "world/combat/weapons.h"
#include "world/mission/mission_codes.h"

namespace {

// Flies one player in the group Tench, whose craft each test chooses. The text in more follows
// directly after Tench's own lines, so it can add to Tench before it opens further groups. The row
// is noted when the mission begins and does not follow the player into a later craft, which lets
// tests compare the old craft with the new.
class CraftKeys : public Battle {
protected:
    void Begin(std::string_view craft, std::string_view more = "")
    {
        Start("[group Tench]\ncraft " + std::string(craft) +
                  "\nplayer 1\nstart 0 0\nway1 0 -200\n" + std::string(more),
              1);
        row = world.players[0].craft_row;
    }
    CraftRecord& Craft() { return world.craft[row]; }
    // Guns occupy the first gun_count hardpoints; whatever lies behind them is left out. SetCharge
    // gives each gun the same charge, so four guns at 100 add up to 400 here.
    int SumCharge()
    {
        int charge = 0;
        for (int i = 0; i < Craft().gun_count; ++i) charge += Craft().hardpoint[i].charge;
        return charge;
    }
    void SetCharge(int charge)
    {
        for (int i = 0; i < Craft().gun_count; ++i) Craft().hardpoint[i].charge = charge;
    }

    PlayerRecord& player = world.players[0];
    int row = 0;
    Pilot hands;
};

TEST_F(CraftKeys, SetTheThrottle)
{
    Begin("Hackle");
    constexpr struct {
        // The cases build on each other, since each key acts on the throttle the last one left.
        // The minus key takes 0x800 from 0xffff and leaves 0xf7ff, but stops at 0. The brackets
        // set one and two thirds of 0xffff, and the row of throttle keys runs from 0x1000 to
        // 0xf000 with 0x8000 in the middle.
        int key, throttle;
    } kCases[] = {{kBackspaceKey, 0xffff},
                  {'+', 0xffff},
                  {'-', 0xf7ff},
                  {'[', 0x5555},
                  {']', 0xaaaa},
                  {'\\', 0},
                  {'-', 0},
                  {kKeypadPlus, 2048},
                  {kThrottleKeys, 0x1000},
                  {kThrottleKeys + 6, 0x8000},
                  {kThrottleKeys + 12, 0xf000}};
    for (const auto& [key, throttle] : kCases) {
        hands.Press(static_cast<std::uint8_t>(key));
        EXPECT_EQ(Craft().throttle, throttle) << key;
    }
    // The parenthesis keeps the present settings and 9 brings them back. In between the throttle
    // is cut and F9 changes the energy settings again, so neither value could be right by chance.
    hands.Type("]");
    hands.Press(F(9));
    hands.Type("(\\");
    hands.Press(F(9));
    hands.Type("9");
    EXPECT_EQ(Craft().throttle, 0xaaaa);
    EXPECT_EQ(Craft().gun_recharge, 3);
}

TEST_F(CraftKeys, MatchTheSpeedOfTheTarget)
{
    Begin("Hackle",
          "[group Perch]\ncraft Hoy\nteam 1\nstart 0 -60\nway1 0 -900\norder patrol count 255");
    hands.Type("t");
    // Set by hand so that the craft does not fly with its usual share of energy when it has to
    // match the other's speed.
    Craft().gun_recharge = 4;
    hands.Fly(10);
    hands.Press(kEnterKey);
    const int target_speed = world.extensions[player.target].speed;
    // With a target that hardly moves, a craft that stands still would pass as well.
    ASSERT_GT(target_speed, 50);
    hands.Fly(10);
    EXPECT_NEAR(world.extensions[row].speed, target_speed, 2);
}

TEST_F(CraftKeys, MoveEnergyWithoutMakingAny)
{
    Begin("Hackle");
    constexpr int kFull = 5000;
    // Each shield holds up to twice the value of the craft's type, so half of kFull here makes
    // 5000 the limit for front and rear.
    craft_types[object_types[kHackle].craft_row].shield = kFull / 2;
    // Mode 0 means the front shield, 2 the rear and 1 both. The charge before is per gun and the
    // one after is the sum of four guns. One unit of charge makes four of shield: a burst takes
    // 100 of 400 and adds 400. Everything at once gives 401 * 4 = 1604, or 802 for each side. With
    // 40 units of room, 10 units of charge are enough and 390 remain.
    constexpr struct {
        int mode, key, front, rear, charge;  // before
        int front_after, rear_after, charge_after;
    } kCases[] = {
        {0, '\'', 1000, 1000, 100, 1400, 1000, 300},  // a burst of 100 units
        {1, '\'', 1000, 1000, 100, 1200, 1200, 300},
        {2, '\'', 1000, 1000, 100, 1000, 1400, 300},
        {0, '\'', kFull, 1000, 100, kFull, 1400, 300},  // into the other when it is full
        {1, '\'', kFull, kFull, 100, kFull, kFull, 400},
        {1, '\'', 1000, 1000, 10, 1080, 1080, 0},
        {1, '"', 1000, 1000, 100, 1802, 1802, 0},  // and one unit more than the guns had
        {1, '"', 1000, 1000, 0, 1002, 1002, 0},
        {1, '"', kFull - 40, kFull, 100, kFull, kFull, 390},
        {0, ';', 1000, 1000, 100, 600, 1000, 500},
        {1, ';', 1000, 1000, 100, 800, 800, 500},
        {2, ';', 1000, 100, 100, 1000, 0, 425},
        {2, ';', 1000, 0, 100, 1000, 0, 400},
        {1, 's', 3000, 4000, 0, 2000, kFull, 0},  // to the rear
        {2, 's', 1000, 4500, 0, kFull, 500, 0},
        {0, 's', 4000, 1001, 0, 2501, 2500, 0},
    };
    for (const auto& c : kCases) {
        Craft().shield_mode = static_cast<std::uint8_t>(c.mode);
        Craft().front_shield = c.front;
        Craft().rear_shield = c.rear;
        SetCharge(c.charge);
        // Pressing a key also runs the world for a moment, and a recharge in that time would spoil
        // the exact sums.
        world.countdowns[kCraftSystemsCountdown] = 200;  // nothing recharges
        hands.Press(static_cast<std::uint8_t>(c.key));
        const std::string what = std::string(1, static_cast<char>(c.key)) + " in mode " +
                                 std::to_string(c.mode) + " from " + std::to_string(c.front);
        EXPECT_EQ(Craft().front_shield, c.front_after) << what;
        EXPECT_EQ(Craft().rear_shield, c.rear_after) << what;
        EXPECT_EQ(SumCharge(), c.charge_after) << what;
    }
}

TEST_F(CraftKeys, StepThroughTheWeapons)
{
    Begin("Plinth", "warhead missile");
    // Packs the choice into one number: 1 is the second gun bank, and 10 is the first bank of
    // warheads. The keys go round from 0 through 1 and 10 and back to 0.
    const auto weapon = [&] { return player.weapon_mode * 10 + player.selected_bank; };
    std::vector<int> seen;
    for (int i = 0; i < 4; ++i) {
        hands.Type("w");
        seen.push_back(weapon());
    }
    EXPECT_EQ(seen, (std::vector{1, 10, 0, 1}));

    // With every tube empty the step from bank 1 skips the warheads and lands on the first guns.
    for (Hardpoint& tube : Craft().hardpoint) tube.ammunition = 0;
    hands.Type("w");
    EXPECT_EQ(weapon(), 0);

    std::vector<int> modes;
    for (int i = 0; i < 3; ++i) {
        hands.Type("x");
        modes.push_back(Craft().fire_mode[0]);
    }
    EXPECT_EQ(modes, (std::vector{3, 1, 3}));  // two guns: one of them, or both
}

TEST_F(CraftKeys, LookAroundAndComeBack)
{
    Begin("Hackle", "[group Perch]\ncraft Hoy\nteam 1\nstart 0 -60\nway1 0 -900\norder hold");
    // The order matters, as the keys depend on the view before them. Raising a view adds 8 to its
    // number, so 6 becomes 14, and does nothing when looking straight up. Keypad 8 looks ahead
    // again in the place the player came from: view 0 from the cockpit, 19 after the dot key.
    // Without a target z changes nothing.
    constexpr struct {
        int key, view, pitch, yaw;
    } kCases[] = {{kKeypad0 + 6, 6, 0, 0x4000},
                  {kKeypad0, 14, 0x2000, 0x4000},  // raised
                  {kKeypad8, 8, 0x2000, 0},
                  {kKeypad0, 0, 0, 0},
                  {kKeypad0 + 5, 16, 0x4000, 0},
                  {kKeypad0, 16, 0x4000, 0},
                  {kKeypad8, 0, 0, 0},
                  {'.', 19, 0, 0},
                  {kKeypad0 + 4, 2, 0, -0x4000},
                  {kKeypad8, 19, 0, 0},
                  {'/', 18, 0, 0},
                  {'/', 19, 0, 0},
                  {'z', 19, 0, 0}};  // no target
    for (const auto& [key, view, pitch, yaw] : kCases) {
        hands.Press(static_cast<std::uint8_t>(key));
        EXPECT_EQ(player.view_mode, view) << key;
        EXPECT_EQ(player.look_pitch, pitch) << key;
        EXPECT_EQ(player.look_yaw, yaw) << key;
    }
    hands.Type("tz");
    EXPECT_EQ(player.view_mode, PlayerView::Target);
    EXPECT_EQ(player.view_object, player.target);
    // Once the watched object has turned into an explosion, the view must return to the player's
    // own craft and not stay with a row that may be used for something else.
    world.objects[player.target].object_class = kExplosionClass;
    hands.Fly(0.2);
    EXPECT_EQ(player.view_mode, PlayerView::Cockpit);
    EXPECT_EQ(player.view_object, row);
    EXPECT_TRUE(WasReported("message 224 for 0"));
}

TEST_F(CraftKeys, TakeTheCraftIntoTheHangar)
{
    Begin(
        "Quoin 2",
        "returns Cloister\n[group Cloister]\ncraft Cloister\nstart 0 -20\nway1 0 -900\norder hold");
    // The question is put in place by hand, which spares the test the flight to the hangar. Kind,
    // object and time left have to be set together for the space key to find something to answer.
    player.prompt_kind = static_cast<std::uint8_t>(Prompt::Leave);
    player.prompt_object = static_cast<std::uint16_t>(FindCraft("Cloister"));
    player.prompt_timer = 500;
    hands.Type(" ");
    EXPECT_EQ(world.group_stats[0].counters[kEventAboardHome], 1);
    // The craft taken aboard frees its row, and the player goes on in the second Quoin.
    EXPECT_NE(player.craft_row, row);
    EXPECT_FALSE(IsInUse(row));
    EXPECT_TRUE(WasReported("own craft 292"));

    // This gives up the second craft as well. The group has no third, so the player is out and the
    // mission ends.
    hands.Press(Alt('E'));
    hands.Fly(8);
    EXPECT_EQ(player.state, PlayerState::Out);
    EXPECT_TRUE(world.mission.over);
}

// A question that was open in the craft that the player has lost is gone.
TEST_F(CraftKeys, AnswerNoQuestionInTheNextCraft)
{
    Begin("Quoin 2", "returns Cloister\n[group Cloister]\ncraft Cloister\nstart 900 0\norder hold");
    player.prompt_kind = static_cast<std::uint8_t>(Prompt::Leave);
    player.prompt_object = static_cast<std::uint16_t>(FindCraft("Cloister"));
    // Long enough that the question cannot simply have run out before the player sits in his next
    // craft.
    player.prompt_timer = 9999;
    hands.Press(Alt('E'));
    // Waits until he is alive again and in another row; either condition alone could be met too
    // early.
    for (int i = 0; i < 40 && (player.dead || player.craft_row == row); ++i) hands.Fly(0.2);
    const int next = player.craft_row;
    // Had the question survived, this key would take the new craft into the hangar and the row
    // would change again.
    hands.Type(" ");
    EXPECT_EQ(player.craft_row, next);
    EXPECT_TRUE(IsCraft(next));
}

TEST_F(CraftKeys, OpenPagesThatShareTheirPlaces)
{
    Begin("Hackle");
    display_pages = {};
    // The two rosters share a place, so opening the enemy's sends the player's own away. Its state
    // is then kPageCloses, which is not yet kPageClosed. The goals lie elsewhere and stay open as
    // the previous page.
    hands.Type("gfF");
    EXPECT_EQ(display_pages.state[kOwnRosterPage], kPageCloses);
    EXPECT_EQ(display_pages.current, kEnemyRosterPage);
    EXPECT_EQ(display_pages.previous, kGoalsPage);
    hands.Press(kLeftKey);
    EXPECT_EQ(display_pages.current, kGoalsPage);

    hands.Type("d");  // nothing is damaged
    EXPECT_EQ(display_pages.state[kDamagePage], kPageClosed);
    // The damage page opens once there is something to repair, so a repair is started without any
    // fight.
    StartRepair(Craft(), kLaserSystemIndex);
    hands.Type("d");
    EXPECT_EQ(display_pages.current, kDamagePage);

    // Goals and scoreboard share a place too, so the scoreboard drives the goals out.
    hands.Type("mk");
    EXPECT_EQ(display_pages.state[kGoalsPage], kPageCloses);
    EXPECT_EQ(display_pages.current, kScoreboardPage);
    display_pages = {};
}

TEST_F(CraftKeys, SwitchEquipmentOn)
{
    const struct {
        const char *craft, *equipment;
        std::uint8_t key;
        // Asks about the craft as it is now. It is called before the key as well, because
        // equipment that was already on would make the second check worthless.
        bool (*is_on)(const CraftRecord&);
    } cases[] = {
        {"Plinth", "beam tow", 'b', [](const CraftRecord& own) { return own.beam_active != 0; }},
        {"Hackle", "countermeasure jammer", 'c',
         [](const CraftRecord& own) { return own.countermeasure_timer > 0; }},
        {"Barrow", "", 'n', [](const CraftRecord& own) { return own.IsBoosted(); }},
    };
    for (const auto& [craft, equipment, key, is_on] : cases) {
        Begin(craft, equipment);
        EXPECT_FALSE(is_on(Craft())) << key;
        hands.Press(key);
        EXPECT_TRUE(is_on(Craft())) << key;
    }
}

TEST_F(CraftKeys, JumpOnlyWithADriveThatNobodyHolds)
{
    // The three outcomes are a free jump, an enemy Barbican nearby that holds the craft, and a
    // craft without a drive. The third text begins with lines for Tench itself, which take the
    // drive away.
    const struct {
        const char* more;
        bool jumps;
        const char* said;
    } cases[] = {
        {"", true, "message 106"},
        {"[group Bar]\ncraft Barbican\nside kelmarin\nteam 1\nstart 900 0", false, "message 109"},
        {"status no-drive\nreturns Abbey\n[group Abbey]\ncraft Abbey\nstart 900 0", false,
         "message 110"},
    };
    for (const auto& [more, jumps, said] : cases) {
        Begin("Hackle", more);
        hands.Press('h');
        EXPECT_EQ(player.hyperspace_stage != 0, jumps) << said;
        EXPECT_TRUE(WasReported(said)) << said;
    }
}

TEST_F(CraftKeys, ChargeForSupportAndForLeavingAMelee)
{
    Begin("Hackle", "[group Help]\ncraft Hackle\nstart 90 0\narrive team 0 called-help");
    // The space key confirms the call, and the team pays for it in goal points. The group Help
    // waits for exactly this call to arrive.
    hands.Type("S ");
    EXPECT_EQ(world.mission.goal_points[0], -5000);

    // In a melee, leaving costs the player 2000 points and his team's kill points fall by the same
    // amount.
    world.header.style = MissionStyle::Melee;
    hands.Type("q ");
    EXPECT_EQ(player.score, -2000);
    EXPECT_EQ(world.mission.kill_points[0], -2000);
}

TEST_F(CraftKeys, PickTheWarheadThatComesAndMarkATargetToBeLeftAlone)
{
    Begin("Hackle",
          "[group Perch]\ncraft Corbel\nteam 1\nwarhead missile\nstart 0 -300\norder hold");
    // The foe is found first because the launch needs it. The warhead is sent at the player's own
    // row, which is what makes it an incoming one.
    const int foe = FindCraft("Perch"), warhead = LaunchFlightGroupWarhead(foe, row);
    hands.Press('i');
    EXPECT_EQ(player.target, warhead);

    player.target = static_cast<std::uint16_t>(foe);
    // The warhead is gone before the player answers the warning. His answer must then leave the
    // target alone and not select a row with nothing in it.
    world.objects[warhead].type = 0;
    hands.Press(' ');  // to the warning, too late
    EXPECT_EQ(player.target, foe);
    hands.Press('I');
    EXPECT_EQ(Craft().excluded_row, foe);
}

TEST_F(CraftKeys, CallTheBoatWithSupplies)
{
    Begin("Hackle",
          "warhead missile\norder patrol\n[group Hoy]\ncraft Hoy\nrank ace\nstart 0 60\n"
          "order board-give count 1 times 2\ntarget Tench");
    // The load is counted before the tubes are emptied, so the last check compares with what the
    // craft carried at the start.
    const int boat = FindCraft("Hoy"), load = CountWarheads(Craft(), 0);
    for (Hardpoint& hardpoint : Craft().hardpoint) hardpoint.ammunition = 0;
    // The craft stands still so that the boat can come alongside.
    hands.Press('\\');
    hands.Fly(30);
    // The call goes to the player's target, so the boat has to be selected before B is pressed.
    player.target = static_cast<std::uint16_t>(boat);
    hands.Press('B');
    EXPECT_TRUE(WasReported("group event " + std::to_string(boat) + " 258"));
    hands.Fly(120);
    EXPECT_EQ(CountWarheads(Craft(), 0), load);
}

// The computer can fight in a craft that was left in cruise trim, and the player gets it back with
// the computer's target.
TEST_F(CraftKeys, HandTheCraftOverAndTakeItBack)
{
    Begin("Hackle",
          "order attack\ntarget Dray\n[group Dray]\ncraft Dray\nteam 1\n"
          "status invulnerable no-turrets\nstart 0 -100\norder hold");
    // The first key trims the craft for cruising and the second hands it over. Dray cannot be
    // destroyed and does not shoot, so it is still there as a target when the craft comes back.
    // The player never picked it himself, so having it as his target shows that it was the
    // computer's.
    hands.Type("vM");
    hands.Fly(60);
    EXPECT_GT(world.group_stats[FindGroup("Dray")].counters[kEventAttacked], 0);
    hands.Type("M");
    EXPECT_EQ(player.craft_row, row);
    EXPECT_EQ(player.target, FindCraft("Dray"));
}

// The wing may attack the craft of later waves, even one in the same row.
TEST_F(CraftKeys, LetTheWingIgnoreOneCraftAlone)
{
    Begin("Hackle",
          "command 1\n[group Rudd]\ncraft Hackle\nrank ace\norders-from 9\nstart 20 0\n"
          "way1 0 -90\norder attack\ntarget Crate\n"
          "[group Crate]\ncraft Cask\nteam 1\nwaves 2\nstart 0 -60\norder hold");
    const int crate = FindCraft("Crate");
    const FlightGroupStats& crates = world.group_stats[FindGroup("Crate")];
    player.target = static_cast<std::uint16_t>(crate);
    // Only this one crate is excluded. After 20 seconds the wingman must not have attacked it,
    // although it is his ordered target.
    hands.Press('I');
    hands.Fly(20);
    EXPECT_EQ(crates.counters[kEventAttacked], 0);
    // Puts the player 4000 units short of the crate so that he can shoot it himself, which makes
    // way for the next wave.
    Place(row, world.objects[crate].position - Vector32{0, 4000, 0});
    hands.Hold(kFireHeld);
    for (int i = 0; i < 60 && crates.counters[kEventDestroyed] == 0; ++i)
        hands.FlyToward(crate, 0.5);
    hands.Hold(0);
    Place(row, {90000, 0, 0});  // out of the way
    hands.Fly(120);
    // Three in all: the crate that the player shot and two later ones. He is far away by then, so
    // those two were left to the wing.
    EXPECT_EQ(crates.counters[kEventDestroyed], 3);
}

}  // namespace
