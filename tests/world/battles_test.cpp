// Whole fights, from the first shot to the pilot's record.
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "support/battle.h"
#include "world/combat/weapons.h"
#include "world/mission/player_craft.h"
#include "world/objects/objects.h"
#include "world/scoring/points.h"
#include "world/scoring/scoring.h"
#include "world/world_step.h"

namespace {

// Both wings start with their backs to each other: Tench heads south from the origin, Perch north
// from 160 places further up. They have to turn and find each other before a shot can fall.
TEST_F(Battle, TwoHostileWingsFightToAnEnd)
{
    Start(R"(
[group Tench]
craft Hackle 4
side tovan
team 0
rank expert
start 0 0 0
way1 0 200
order attack
target team 1
[group Perch]
craft Quoin 4
side kelmarin
team 1
rank expert
start 0 -160 0
way1 0 -200
order attack
target team 0
[goal 0 primary]
when Perch destroyed all
[goal 1 primary]
when Tench destroyed all)");
    // Group and team numbers agree in this mission, 0 for Tench and 1 for Perch, so one index
    // serves for both below.
    const auto lost = [](int group) { return world.group_stats[group].counters[kEventDestroyed]; };
    int minutes = 0;
    // The limit of ten minutes turns a fight without end into a failed check instead of a test
    // that never returns.
    while (lost(0) < 4 && lost(1) < 4 && minutes < 10) {
        FlySeconds(60);
        ++minutes;
    }
    EXPECT_LT(minutes, 10);
    const int winner = lost(0) < 4 ? 0 : 1;
    EXPECT_EQ(world.mission.outcome[winner][kPrimaryGoals], GoalOutcome::Complete);
    // A kill may be shared between pilots, so only both kinds together must equal the four craft
    // lost by the other side.
    EXPECT_EQ(world.mission.full_kills[winner] + world.mission.shared_kills[winner], 4);
    EXPECT_EQ(world.mission.losses[1 - winner], 4);
}

// A player's craft that nobody steers: the test holds it where its next gun bears on a part.
class Gunner {
public:
    // Keeps rows and no references; a gunner is of use only for the mission in which the rows were
    // looked up.
    Gunner(int row, int target, int component) : row_(row), target_(target), component_(component)
    {
    }

    // Works out anew for each shot where the part is and which gun is next. The craft is turned
    // first, because the gun's offset in the world depends on its angles, and then shifted so that
    // the gun and not the craft's centre is at `place`.
    void Fire()
    {
        const SpaceObject& ship = world.objects[target_];
        const ModelPoint centre = GetComponentCentre(ship.type, component_);
        const Vector32 offset = ModelToWorld(target_, {centre.x, centre.y, centre.z});
        const Vector32 part = ship.position + offset;
        // The gunner fires from the side that the part faces, so that nothing stands between.
        const Vector32 place = {part.x, part.y, part.z + (offset.z < 0 ? -6000 : 6000)};
        Aim(place, part - place);
        const CraftRecord& craft = world.craft[row_];
        const Vector32 gun = GetCraftType(craft).guns[craft.bank_first_gun[0]].position;
        world.objects[row_].position = place - ObjectLocalToWorld(row_, gun.x, gun.y, gun.z);
        // Fires for player 0, so `row_` must be that player's craft.
        FirePrimaryForPlayer(0);
    }

private:
    // The angles are written directly, so the extension is told of the turn before Fire uses them
    // to convert the gun's offset. Speed and throttle go to zero to keep the craft from drifting
    // off in the world step between shots.
    void Aim(const Vector32& place, const Vector32& way) const
    {
        const Direction direction = VectorToAngles(way);
        SpaceObject& object = world.objects[row_];
        ObjectExtension& extension = world.extensions[row_];
        object.position = place;
        object.heading = direction.heading;
        object.pitch = direction.pitch;
        extension.speed = 0;
        extension.MarkTurned();
        world.craft[row_].throttle = 0;
    }
    int row_, target_, component_;
};

TEST_F(Battle, AFreighterUnderFireLosesItsShieldThenATurretThenItself)
{
    Start(R"(
[group Tench]
craft Hackle
team 0
player 1
status endless invulnerable
start 0 0 0
order patrol
[group Roach]
craft Lugger
side kelmarin
team 1
status mute-turrets
start 0 100 0
order hold
goal bonus destroyed each points 2 for 0
[goal 0 primary]
when Roach destroyed all)",
          1);
    const int player = FindCraft("Tench"), ship = FindCraft("Roach");
    CraftRecord& craft = world.craft[ship];
    const int type = world.objects[ship].type;
    // Finds the first gun turret. The search has no other end, so the ship's type must have one.
    int turret = 0;
    while (GetComponentType(type, turret) != kGunTurret) ++turret;
    craft.component_state[turret] = 0;  // the mission took the turrets away; this one is back
    craft.component_strength[turret] = 24;
    // Taken while the ship is whole, because at the end its row no longer holds a craft.
    const int value = GetObjectValue(ship);

    settings.voice_tactical_officer = 2;
    Gunner gunner(player, ship, turret);
    std::string story;
    // Adds each word once, when its event is first seen, so the story shows the order of events.
    // This works because no word is contained in another.
    const auto note = [&](const char* event, bool happened) {
        if (happened && story.find(event) == std::string::npos) story += std::string(event) + ' ';
    };
    // A ship that never falls ends the loop after 4000 frames, and the story then lacks its last
    // word. Events of the same frame are noted in the order of the calls below.
    for (int frame = 0; frame < 4000 && craft.state == CraftState::Flying; ++frame) {
        gunner.Fire();
        WorldStep(flight_clock.last_sim_tick + 29);
        note("shield", craft.front_shield <= 0);
        note("turret", craft.component_strength[turret] == 0);
        note("hull", craft.hull_damage > 0);
        note("ship", craft.state == CraftState::Dying);
    }
    EXPECT_EQ(story, "shield turret hull ship ");
    EXPECT_TRUE(WasReported("reaction 1 25 " + std::to_string(ship))) << "attacked by a fighter";
    EXPECT_TRUE(WasReported("craft message " + std::to_string(ship) + " 136"));
    // Every bit of damage must be the player's; a collision or a stray shot from elsewhere would
    // make the sums differ.
    EXPECT_EQ(craft.damage_by_player[0], craft.damage_total);

    FlySeconds(20);  // it burns out
    EXPECT_FALSE(IsCraft(ship));
    EXPECT_TRUE(WasReported("sound 21 " + std::to_string(ship)));  // the blast of a large ship
    const PlayerRecord& record = world.players[0];
    EXPECT_EQ(record.full_kills[1], 1);
    // The 500 is for the bonus goal of 2 points, at 250 each.
    EXPECT_EQ(record.score, value + 500);
    EXPECT_GT(record.better_rating_points + record.worse_rating_points, 0);
    EXPECT_GT(record.lasers.hits, 0);
    EXPECT_LE(record.lasers.hits, record.lasers.fired);
    EXPECT_EQ(world.mission.full_kills[0], 1);
    EXPECT_EQ(world.mission.kill_points[0], value + 500);
    EXPECT_EQ(world.mission.losses[1], 1);
    EXPECT_EQ(world.mission.outcome[0][kPrimaryGoals], GoalOutcome::Complete);
}

// The player's craft is in the hands of a computer pilot.
TEST_F(Battle, AFlownMissionGoesIntoThePilotsRecord)
{
    // The player in the world and the pilot's slot get the same id, which ties the results to this
    // pilot. The craft goes to the computer only after Start has created it.
    const auto start = [] {
        Start(R"(
[mission]
type training
[group Tench]
craft Hackle 2
team 0
player 1
rank ace
order attack
target team 1
[group Roach]
craft Cask 2
team 1
start 0 -200
order hold
goal primary destroyed for 0
goal bonus destroyed points 4 within 10:00 for 0)",
              1);
        world.players[0].net_player_id = pilot.slots[0].player_id = 1;
        ReleasePlayerCraft(0);
    };
    // `pilot` is global: cleared here so that the counts begin at zero, and again at the end so
    // that later tests do not see them.
    pilot = {};
    // A reference into the pilot's career, so each ScoreMission below shows through it.
    const SoloMissionRecord& record = pilot.Career().solo_training[0];
    start();
    FlySeconds(5);  // given up at once
    ScoreMission();
    EXPECT_EQ(record.award, 6);

    start();
    // Also a reference, so the loop sees the outcome change while the mission flies.
    const GoalOutcome& outcome = world.mission.outcome[0][kPrimaryGoals];
    for (int minutes = 0; minutes < 12 && outcome == GoalOutcome::Undecided; ++minutes)
        FlySeconds(60);
    ASSERT_EQ(outcome, GoalOutcome::Complete);
    ScoreMission();
    // The last 1000 is the bonus goal: 4 points at 250 each. The sum is 13,500.
    EXPECT_EQ(pilot.results.score, 10000 + 2500 + 1000);
    EXPECT_EQ(record.award, 4);  // good for a medium mission with less than 20,000 points
    // The attempt given up counts as flown but not as won.
    EXPECT_EQ(record.flown, 2);
    EXPECT_EQ(record.won, 1);
    EXPECT_EQ(record.best_time, world.mission.primary_done_at[0]);
    EXPECT_EQ(pilot.teams[0].won, 1);
    EXPECT_EQ(pilot.teams[0].kills, 2);
    pilot = {};
}

}  // namespace
