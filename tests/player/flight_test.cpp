// Whole flights of a player, by his own hands.
#include <algorithm>
#include <iterator>
#include <random>

#include "player/camera.h"
#include "player/keys.h"
#include "player/views.h"
#include "profile/pilot_record.h"
#include "support/battle.h"
#include "support/pilot.h"
#include "world/objects/objects.h"
#include "world/rollback/snapshot.h"
#include "world/rollback/timed_inputs.h"
#include "world/scoring/scoring.h"
#include "world/world_step.h"

namespace {

// The pilot's record is global and this flight writes into it, so it is cleared for the tests that
// follow.
class PlayersFlight : public Battle {
protected:
    ~PlayersFlight() override { pilot = {}; }
};

TEST_F(PlayersFlight, GoesFromTheFirstTargetToTheWayHome)
{
    // Says under which training mission the flight is scored; the record is read back from index 3
    // at the end.
    pilot.selection.mission_id[GameType::Training] = 3;
    Start(R"(
[group Mallet]
craft Plinth 3
side kelmarin
team 0
rank ace
player 1
warhead torpedo
start 0 0 0
way1 0 -200
order attack
target Wasp
order patrol count 255
[group Wasp]
craft Barb
side tovan
team 1
rank novice
start 0 400 0
way1 0 0
order attack
target Mallet
[group Keep]
craft Bartizan
status invulnerable
team 1
start 90 -500 0
way1 0 0
order hold
target team 0
[group Lugger]
craft Lugger
side tovan
team 1
status weak-shields
start 0 -200 -20
way1 0 -400 -20
order hold
[goal 0 primary]
when Lugger destroyed)",
          1);
    pilot.slots[0].player_id = world.players[0].net_player_id = 7;
    const PlayerRecord& player = world.players[0];
    // If the player sits in row 0, the comparison gives 1 and finds the second Mallet, otherwise 0
    // finds the first. Either way the wingman is not the player's own craft.
    const int own = player.craft_row, wingman = FindCraft("Mallet", own == 0);
    const int ship = FindCraft("Lugger"), type = world.objects[ship].type;
    const CraftRecord& hull = world.craft[ship];
    Pilot hands;

    hands.Press('r');
    hands.Press('A');
    const int wasp = FindCraft("Wasp");
    EXPECT_EQ(player.target, wasp);
    EXPECT_EQ(world.craft[wingman].ordered_target, wasp);
    EXPECT_TRUE(WasReported("group event"));

    hands.Press(kBackspaceKey);
    hands.Fly(3);
    EXPECT_GT(world.extensions[own].speed, 150);
    for (int i = 0; player.target != ship && i < 8; ++i) hands.Press('t');
    ASSERT_EQ(player.target, ship);
    // Steps through the parts of the ship until a gun turret is chosen. The chosen part is kept,
    // because the guns are aimed at it later.
    for (int i = 0; GetComponentType(type, player.target_component) != kGunTurret && i < 20; ++i)
        hands.Press(',');
    const int turret = player.target_component;

    // Two torpedoes, once they are locked on.
    hands.Type("wwx");
    EXPECT_EQ(player.weapon_mode, 1);
    const int shield = hull.front_shield;
    // A lock needs the ship held in sight for a while, so this keeps steering at it in half second
    // steps until the state is 2, for at most 20 of them.
    const auto lock_on = [&] {
        for (int i = 0; player.warhead_lock_state != 2 && i < 20; ++i) hands.FlyToward(ship, 0.5);
    };
    lock_on();
    // Turning away must lose the lock completely, and it has to be won again before the shot.
    hands.Steer(120, 0);
    hands.Fly(1.5);
    EXPECT_EQ(player.warhead_lock_state, 0) << "the ship has left the sight";
    lock_on();
    hands.Hold(kFireHeld);
    hands.Fly(0.2);
    EXPECT_EQ(player.warheads.fired, 2);

    // Guns, at the turret.
    hands.Hold(0);
    hands.Type("wxx\\");
    EXPECT_EQ(player.weapon_mode, 0);
    hands.Hold(kFireHeld);
    for (int i = 0; hull.component_strength[turret] != 0 && i < 40; ++i)
        hands.FlyToward(ship, 0.5, turret);
    EXPECT_LT(hull.front_shield, shield / 2);
    EXPECT_EQ(hull.component_strength[turret], 0);
    EXPECT_EQ(hull.state, CraftState::Flying);

    hands.Hold(0);
    hands.Type("ww");
    for (int i = 0; hull.state == CraftState::Flying && i < 40; ++i) {
        // The comparison gives 1 or 0, so the trigger is held only while a lock is complete and
        // torpedoes are not wasted without one.
        hands.Hold(player.warhead_lock_state == 2);
        hands.FlyToward(ship, 1);
    }
    hands.Hold(0);
    EXPECT_EQ(hull.state, CraftState::Dying);
    const int group = FindGroup("Lugger");
    EXPECT_EQ(player.full_kills[group], 1);

    EXPECT_GT(player.score, 0);
    EXPECT_LE(player.score, world.mission.kill_points[0]);  // his wingmen's points count too

    // He is shot down and flies the next craft.
    const int keep = FindCraft("Keep");
    hands.Press(kBackspaceKey);
    // Flies at the fortress without firing until it shoots him down. It is invulnerable, so it
    // cannot be lost on the way.
    for (int i = 0; !player.dead && i < 100; ++i) hands.FlyToward(keep, 1);
    EXPECT_TRUE(WasReported("message 398 for 0: 'object"));
    EXPECT_EQ(player.view_mode, PlayerView::Outside);
    EXPECT_EQ(player.view_object, kNoRow) << "the camera stays where the craft was hit";
    for (int i = 0; player.dead && i < 30; ++i) hands.Fly(1);
    ASSERT_NE(player.craft_row, own);
    EXPECT_EQ(world.objects[player.craft_row].player, 0);
    EXPECT_EQ(player.losses, 1);

    const int next = player.craft_row;
    // Ends when the player is no longer in this craft, which means it has jumped. The key is
    // pressed again only while no jump is under way, as a jump can be broken off.
    for (int i = 0; player.craft_row == next && !world.mission.over && i < 60; ++i) {
        if (!player.hyperspace_stage) hands.Press('h');  // once more if something lay ahead
        hands.Fly(1);
    }
    EXPECT_EQ(world.group_stats[0].counters[kEventLeftByHyperspace], 1);
    hands.Type("q ");
    EXPECT_TRUE(world.mission.over);
    EXPECT_EQ(player.state, PlayerState::Out);

    // The mission must be over before it is scored. It counts as won because the primary goal was
    // the Lugger, and the best score adds the team's goal points to the player's own.
    ScoreMission();
    const SoloMissionRecord& record = pilot.Career().solo_training[3];
    EXPECT_EQ(record.flown, 1);
    EXPECT_EQ(record.won, 1);
    EXPECT_EQ(record.best_score, player.score + world.mission.goal_points[0]);
}

// ---- Ahead of the host

constexpr int kFrame = 29;
// Both sides have more craft than players, so the computer flies some of them and a player who
// loses his craft has another to go on with.
constexpr const char* kTwoPlayers = R"(
[group Mallet]
craft Plinth 3
side kelmarin
team 0
player 1
warhead missile
start 0 0 0
way1 0 -200
order attack
target team 1
[group Tench]
craft Hackle 2
side tovan
team 1
rank expert
player 2
start 0 -250 0
way1 0 0
order attack
target team 0)";

using Input = FlightInput (*)(int player, int frame);

// Keys at their frames, and what is held between them.
FlightInput FlyByPlan(int player, int frame)
{
    constexpr struct {
        int frame;
        std::uint8_t key;
    } kKeys[] = {{2, kBackspaceKey}, {6, 'r'},   {9, 'W'},   {12, 's'},       {15, 'w'}, {20, '\''},
                 {30, F(9)},         {34, 'z'},  {44, 'z'},  {60, 'w'},       {70, 'A'}, {80, 'j'},
                 {100, 'M'},         {110, ' '}, {130, 'm'}, {150, Alt('E')}, {190, 'h'}};
    // Shifts the second player 25 frames ahead in the plan so that the two never do the same thing
    // together. He misses the keys before frame 25 and presses F9 at his frame 5.
    frame += 25 * player;
    FlightInput input{0, 0, 0, 0};
    for (const auto& [at, key] : kKeys)
        if (at == frame) input.key = key;
    // Steers 20 frames to one side and 20 to the other, and 15 each way in height.
    input.x = static_cast<std::int8_t>(frame % 40 < 20 ? 60 : -60);
    input.y = static_cast<std::int8_t>(frame % 30 < 15 ? 30 : -30);
    if (frame % 16 < 6) input.buttons = 1;
    if (frame % 50 > 46) input.buttons = 2;  // a tap picks a target
    return input;
}

// Random keys, as if a cat walked over each keyboard. Only 'q', which asks to leave, is left out.
int cat = 1;
FlightInput WalkOverKeys(int player, int frame)
{
    // The generator is seeded from the frame and the player and keeps nothing between calls. A
    // frame tried several times therefore gets the same input each time, without which the runs
    // could not be compared.
    std::mt19937 random(static_cast<unsigned>(cat * 100000 + frame * 2 + player));
    FlightInput input{0, 0, 0, 0};
    const auto key = static_cast<std::uint8_t>(random() % 2 ? random() % 234 : 0);
    if (key != 'q') input.key = key;
    // Dividing by 12 gives the same seed for 12 frames, so stick and buttons are held that long
    // while the keys change with each frame.
    std::mt19937 held(static_cast<unsigned>(cat * 100000 + frame / 12 * 2 + player));
    input.x = static_cast<std::int8_t>(held());
    input.y = static_cast<std::int8_t>(held());
    input.buttons = held() % 4;
    return input;
}

void FlyFrame(Input get_input, int frame, InputState state, bool predicting)
{
    // Frame 0 ends at tick 29. Both players' inputs are entered for that tick before the world
    // moves, and an input that finds no entry is passed over.
    const int tick = (frame + 1) * kFrame;
    for (int player : {0, 1})
        if (TimedInput* entry = InsertTimedInput(player, tick, get_input(player, frame)))
            entry->state = state;
    step.predicting = predicting;
    WorldStep(tick);
    step.predicting = false;
}

// Flies the mission frame by frame as a player's machine does: it runs ahead on inputs that are
// not decided, goes back and flies the frame for good. The number of frames tried in advance must
// leave no trace in the returned bytes. With ahead at 0 nothing is tried, which gives the plain
// run to compare with.
std::vector<std::uint8_t> FlyAhead(Input get_input, int frames, int ahead)
{
    constexpr int kUnlimited = 2;
    StartMission(kTwoPlayers, TestGame{.players = 2, .whole = true});
    world.mission.craft_jumping = 1;
    world.mission.craft_waves = kUnlimited;
    SaveWorld();
    for (int frame = 0; frame < frames; ++frame) {
        // At frame 10 with 4 ahead, this flies to ticks 319, 348, 377 and 406. The world and the
        // clock then go back to tick 290, and tick 319 is flown again with decided inputs.
        for (int i = 0; i < ahead; ++i) FlyFrame(get_input, frame + i, InputState::Real, true);
        RestoreWorld();
        flight_clock.last_sim_tick = frame * kFrame;
        FlyFrame(get_input, frame, InputState::Authoritative, false);
        for (int player : {1, 0}) PlaceCamera(player);
        // Saved after the real frame, so the next round of trying starts from decided state alone.
        SaveWorld();
    }
    // Each machine works a matrix out when it first needs it.
    for (int row = 0; row < kExtendedRows; ++row)
        if (IsInUse(row)) GetObjectBasis(row);
    SaveWorld();
    const auto saved = GetSavedWorld();
    return {saved.begin(), saved.end()};
}

// All but the sounds, which each machine picks for itself.
std::vector<std::string> GetWords()
{
    // Compared between runs, these show that a step flown on trial reports nothing and that a real
    // one reports the same as in the plain run.
    std::vector<std::string> words;
    std::ranges::copy_if(simulation_reports, std::back_inserter(words),
                         [](const std::string& line) { return !line.starts_with("sound"); });
    return words;
}

TEST_F(PlayersFlight, IsTheSameHoweverOftenItsInputsWereTriedBefore)
{
    const auto plain = FlyAhead(FlyByPlan, 250, 0);
    // Copied before the second run, which fills the same list of reports.
    const std::vector<std::string> reports = GetWords();
    EXPECT_TRUE(WasReported("own craft 289"));  // another craft, the map, the loss of one
    EXPECT_TRUE(WasReported("view 21 0"));
    EXPECT_TRUE(WasReported("own craft 290"));
    const auto ahead = FlyAhead(FlyByPlan, 250, 4);
    EXPECT_TRUE(plain == ahead);
    EXPECT_EQ(reports, GetWords());
}

TEST_F(PlayersFlight, SurvivesEveryKey)
{
    // Four different walks, each flown plainly and with 3 frames tried ahead. Each run starts its
    // own mission, so it does not matter which side of the comparison is flown first.
    for (cat = 1; cat <= 4; ++cat)
        EXPECT_TRUE(FlyAhead(WalkOverKeys, 800, 0) == FlyAhead(WalkOverKeys, 800, 3)) << cat;
}

}  // namespace
