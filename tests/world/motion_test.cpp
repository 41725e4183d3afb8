// Objects that live for a while: shots, debris, explosions, and what animates them.

#include <algorithm>
#include <gtest/gtest.h>

#include "support/test_mission.h"
#include "world/combat/mine_guns.h"
#include "world/combat/shots.h"
#include "world/objects/animation.h"
#include "world/objects/effects.h"
#include "world/objects/object_motion.h"
#include "world/objects/type_tables.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

int CountObjects(int object_class)
{
    // A row whose type is 0 is free, and its old class may still stand in it, so both fields are
    // tested.
    return static_cast<int>(
        std::count_if(world.objects.begin(), world.objects.end(), [&](const SpaceObject& object) {
            return object.type && object.object_class == object_class;
        }));
}

TEST(Shots, FollowTheirTargetAndExplodeWhenItIsGone)
{
    StartMission("[group Tench]\ncraft Hackle\n[group Mallet]\ncraft Dray\nteam 1\nstart 200 -200",
                 {.whole = true});
    const int shot = LaunchProjectile(0, 4, kMissile);
    ASSERT_GE(shot, kShotBase);
    AimShot(shot, 1);
    GetShot(shot)->homing = 6;
    // Headings are 16-bit angles that wrap. Casting the difference to a signed 16-bit value gives
    // the turn with its sign: from 0xff00 to 0x0500 is +0x600.
    const std::uint16_t heading = world.objects[shot].heading;
    SetStepTicks(29);
    for (int i = 0; i < 10; ++i) MoveObjects();
    EXPECT_GT(static_cast<std::int16_t>(world.objects[shot].heading - heading), 0x400);

    ++world.objects[1].serial;  // another craft has taken the row
    // The row still holds a craft, so only the changed serial tells the shot that its target is
    // gone.
    MoveObjects();
    EXPECT_EQ(world.objects[shot].object_class, kExplosionClass);
    SetStepTicks(39);  // a slow network's: three of them last four pictures
    for (int i = 0; i < 9; ++i) {
        // With the countdown at zero AnimateObjects need not wait for its next turn. No WorldStep
        // runs here, so the clock is moved on by hand below.
        world.countdowns[kAnimationCountdown] = 0;
        AnimateObjects();
        flight_clock.last_sim_tick += step.ticks;
    }
    EXPECT_EQ(world.objects[shot].type, 0);  // its pictures are over
}

TEST(Debris, FliesOffADestroyedCraftPieceByPiece)
{
    StartMission("[group Tench]\ncraft Hackle", {.whole = true});
    // Each successful call must add exactly one piece of debris, so the count is compared after
    // every call and not just at the end.
    int pieces = 0;
    while (ShedComponent(0)) EXPECT_EQ(CountObjects(kDebrisClass), ++pieces);
    EXPECT_GT(pieces, 3);
    EXPECT_EQ(CountObjects(kDebrisClass), pieces);  // nothing is left to break off
    FlySeconds(12);
    EXPECT_EQ(CountObjects(kDebrisClass), 0);
}

TEST(Mines, FireAtWhatTheirOrderNames)
{
    StartMission(R"(
[group Mines]
craft "Gun mine"
team 1
side kelmarin
order hold
target team 0
[group Tench]
craft Dray
team 0
start 0 -60
order hold)",
                 {.whole = true});
    SetStepTicks(15);
    const int mine = kExtraBase;
    int steps = 0, shots = 0;
    for (; steps < 340; ++steps) {
        // The serial counter grows with each object made, so its difference counts launches even
        // when a shot's row is used again. Here 340 steps at one shot in 34 make 10.
        const int before = world.object_serial_counter;
        UpdateMineGun(mine);
        shots += world.object_serial_counter - before;
    }
    EXPECT_EQ(shots, 10);  // one in 34 steps
    const int shot = kComputerShotBase;
    EXPECT_EQ(world.objects[shot].type, 140);
    EXPECT_GT(world.objects[shot].position.y, 100);  // out of its northern side
    EXPECT_EQ(GetShot(shot)->target_row, 0);

    world.objects[mine].strength = 0;  // disabled
    // The gun's counter is at zero too, so lost strength alone must hold its fire.
    world.objects[mine].counter = 0;
    const int before = world.object_serial_counter;
    UpdateMineGun(mine);
    EXPECT_EQ(world.object_serial_counter, before);
}

}  // namespace
