/*
 * Flies a craft with a simulated stick and keys in a small two-craft mission and checks how fast
 * it turns, about which axes, and where the camera stands and looks. The fixture starts the
 * mission while its members are initialised, so a test begins with the player already in a craft.
 * Tests then change the global records, let time pass and read the rates, angles or camera rows.
 * Angles are 65536ths of a turn, and the rows of a basis have length 32767.
 */
#include <cmath>
#include <gtest/gtest.h>

#include "player/camera.h"
#include "player/views.h"
#include "support/pilot.h"
#include "support/test_mission.h"
#include "world/combat/ship_systems.h"
#include "world/jump_stage.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

class Steering : public testing::Test {
protected:
    static PlayerRecord& Start()
    {
        StartMission(R"(
[group Tench]
craft Barb
side tovan
player 1
start 0 0 0
way1 0 -200
[group Perch]
craft Quoin
side kelmarin
team 1
start 0 -100 0
way1 0 -200)",
                     1);
        return world.players[0];
    }
    // Members are initialised in the order they stand here: the mission must have started before
    // the row is read, and the row must be known before the craft is looked up.
    PlayerRecord& player_ = Start();
    const int row_ = player_.craft_row;
    CraftRecord& craft_ = world.craft[row_];
    Pilot hands_;

    // Returns the final rate of the turn, in 65536ths of a full turn a second.
    int MeasureTurn(int x, int y)
    {
        hands_.Steer(x, y);
        hands_.Fly(3);
        return x ? player_.turn_rate_x : player_.turn_rate_y;
    }
};

TEST_F(Steering, FollowsThrottleEnergyAndSystems)
{
    const int standing = MeasureTurn(127, 0);
    // A call flies on for three seconds with the state as it is then, so it has to follow the
    // change it measures. A rate three times the first one gives 300.
    const auto share = [&] { return std::lround(100.0 * MeasureTurn(127, 0) / standing); };
    craft_.throttle = 0x5555;
    EXPECT_EQ(share(), 300);
    craft_.systems_working &= ~kEngineBit;
    EXPECT_EQ(share(), 100);
    craft_.systems_working |= kEngineBit;
    craft_.throttle = 0xffff;
    EXPECT_EQ(share(), 200);
    craft_.throttle = 0;
    // With the throttle closed, the two results differ by the recharge settings alone: 119 at 0
    // and 81 at 4.
    craft_.gun_recharge = craft_.shield_recharge = 0;
    EXPECT_EQ(share(), 119);
    craft_.gun_recharge = craft_.shield_recharge = 4;
    EXPECT_EQ(share(), 81);
    craft_.systems_working &= ~kControlsBit;
    EXPECT_EQ(share(), 0);
}

TEST_F(Steering, TurnsTheCraftAboutItsOwnAxes)
{
    craft_.throttle = 0x5555;
    SpaceObject& object = world.objects[row_];
    // A whole loop passes the vertical twice and keeps its plane.
    hands_.Steer(0, 127);
    bool was_upside_down = false;
    for (int i = 0; i < 40; ++i) {
        hands_.Fly(0.25);
        const Basis basis = GetObjectBasis(row_);
        EXPECT_LT(std::abs(basis.back.x), 400);
        was_upside_down |= basis.up.z < -30000;
    }
    EXPECT_TRUE(was_upside_down);

    // With the stick to the right, the craft turns right and banks into the turn.
    object.heading = object.roll = 0;
    object.pitch = 0x4000;
    craft_.pitch_command = 0x4000;
    world.extensions[row_].MarkTurned();
    hands_.Steer(0, 0);
    hands_.Fly(2);
    hands_.Steer(60, 0);
    hands_.Fly(0.5);
    // Angles wrap at 65536, so they are compared as signed numbers: a small turn to the left,
    // 65036, reads as -500 and fails here.
    EXPECT_GT(static_cast<std::int16_t>(object.heading), 500);
    EXPECT_LT(static_cast<std::int16_t>(object.roll), -500);

    // With the second button held, it rolls and keeps its course.
    hands_.Steer(0, 0);
    hands_.Hold(kSecondHeld);
    hands_.Fly(2);
    const Basis before = GetObjectBasis(row_);
    const std::uint16_t roll = object.roll;
    hands_.Steer(60, 0);
    hands_.Fly(1);
    const Basis after = GetObjectBasis(row_);
    // 32700 / 32767 is the cosine of under 4 degrees, which is how far the nose may stray.
    EXPECT_GT(DotSaturated(before.back, after.back), 32700);
    // The cast brings the difference back into 16 bits: from 65000 to 2000 it is -63000, which
    // becomes 2536.
    EXPECT_GT(std::abs(static_cast<std::int16_t>(object.roll - roll)), 3000);
}

TEST_F(Steering, LoopsEvenlyHoweverGentlyThePlayerPulls)
{
    constexpr int kFrame = 8;  // ticks
    Pilot hands{0, kFrame};
    hands.Steer(0, 30);
    hands.Fly(3);
    // The sine of the angle turned in one frame. It equals the new up vector's share along the old
    // back vector, because up and back stood at right angles before.
    const int turn = SinFloat(player_.turn_rate_y * kFrame / kTicksPerSecond);
    ASSERT_GT(turn, 100);
    // The loop has no count of its own. A craft that stops turning ends it through the assertion,
    // since the product would then be near 0 and the turn is over 100.
    for (Basis before = GetObjectBasis(row_); before.up.z > -30000;) {
        hands.Press(0);
        const Basis now = GetObjectBasis(row_);
        ASSERT_NEAR(DotSaturated(now.up, before.back), turn, 20);
        before = now;
    }
}

// ---- Cameras

TEST_F(Steering, ShowsAnObjectFromThePlayersSide)
{
    const int target = FindCraft("Perch");
    SpaceObject& own = world.objects[row_];
    player_.display_mode = k640Picture;
    constexpr Vector32 kPlaces[] = {
        {0, 20000, 0}, {20000, 3000, 15000}, {-9000, -20000, 12000}, {100, 50, -30000}};
    for (const Vector32& place : kPlaces) {
        world.objects[target].position = own.position + place;
        own.roll = static_cast<std::uint16_t>(place.x);
        own.heading = 0x1234;
        LookAtObject(target, 0);
        const Vector32 seen = ToCamera(world.objects[target].position - camera.eye);
        EXPECT_LT(std::abs(seen.x) + std::abs(seen.y), 6) << place.x;
        const double length = std::hypot(place.x, place.y, place.z);
        const double along =
            (place.x / length * camera.rows.depth.x + place.y / length * camera.rows.depth.y +
             place.z / length * camera.rows.depth.z) /
            32767;
        EXPECT_GT(along, 0.9995) << place.x;
        EXPECT_LT(DotSaturated(camera.rows.y, GetObjectBasis(row_).up), 200) << "on its head";
    }
}

TEST_F(Steering, LeavesThePilotsEyeBehindInAJump)
{
    const SpaceObject& craft = world.objects[row_];
    player_.eye_offset = {0, 90, 40};
    PlaceCamera(0);
    EXPECT_EQ(camera.eye, (craft.position + Vector32{0, 90, 40}));
    EXPECT_EQ(player_.view_mode, PlayerView::Cockpit);

    player_.hyperspace_stage = kJumping;
    // The second number is the ticks since the eye was left behind, which stop counting after a
    // second. The distance grows by their square: 100 ticks add 10000 to the craft's size.
    for (const auto& [ticks, way] :
         {std::pair{kLeftBehind, 0}, {kLeftBehind + 100, 100}, {900, kTicksPerSecond}}) {
        player_.hyperspace_ticks = ticks;
        PlaceCamera(0);
        EXPECT_EQ(player_.view_mode, PlayerView::Outside);
        EXPECT_EQ(craft.position.y - camera.eye.y, object_types[craft.type].size + way * way);
        EXPECT_GT(camera.rows.depth.y, 32700);
    }
    EXPECT_LT(camera.rows.x.x, 32000);  // it has begun to roll
}

TEST_F(Steering, TiltsTheMapBetweenAboveAndBehindTheTarget)
{
    const int target = FindCraft("Perch");
    player_.target = static_cast<std::uint16_t>(target);
    // The camera is placed after each step of 0.12 seconds, or the rows checked below would be
    // those of an earlier moment.
    const auto fly = [&](double seconds) {
        for (int i = 0; i < seconds * 8; ++i) {
            hands_.Fly(0.12);
            PlaceCamera(0);
        }
    };
    hands_.Press('m');
    fly(1);
    EXPECT_EQ(player_.map_mode, kFlatMap);
    EXPECT_EQ(player_.craft_row, -1);
    EXPECT_LT(camera.rows.depth.z, -32700);
    EXPECT_EQ(FindNearestInView(0), target);

    hands_.Press(' ');
    fly(2);
    EXPECT_EQ(player_.map_mode, kTiltedMap);
    EXPECT_EQ(player_.view_object, target);
    EXPECT_GT(camera.rows.depth.z, -4000);

    hands_.Press(' ');
    fly(2);
    EXPECT_EQ(player_.map_mode, kFlatMap);
    EXPECT_EQ(player_.view_object, kNoRow);
    EXPECT_LT(camera.rows.depth.z, -32700);
    const std::int32_t height = player_.camera_position.z;
    hands_.Hold(kFireHeld);
    fly(1);
    EXPECT_LT(player_.camera_position.z, height);

    hands_.Hold(0);
    hands_.Press('m');
    EXPECT_EQ(player_.craft_row, row_);
    EXPECT_EQ(player_.view_mode, PlayerView::Cockpit);
}

TEST_F(Steering, KeepsTheMapsCameraWithinReach)
{
    hands_.Press('m');
    player_.camera_position.z = 1 << 24;
    hands_.Steer(126, -126);
    hands_.Fly(20);
    EXPECT_EQ(std::abs(player_.camera_position.x), 1 << 24);
    EXPECT_EQ(std::abs(player_.camera_position.y), 1 << 24);
}

TEST(MapCamera, EasesItsLookByTicksUnlessThePlayerHoldsIt)
{
    // The expected numbers fit a yaw that halves every 8 ticks, so 1000 becomes 125 after 24, and
    // a pitch that moves evenly by 0x200 a tick, 0x3000 in 24 ticks, and stops at 0. On the way
    // back to the flat map the pitch is already at its end.
    const struct {
        std::uint8_t map_mode;
        int ticks;
        bool holds;
        int pitch, yaw;
    } cases[] = {{kMapTransition, 24, false, -0x1000, 125},
                 {kMapTransition, 120, false, 0, 0},
                 {kMapTransition, 24, true, -0x4000, 1000},
                 {kMapReturnsFlat | 1, 24, false, -0x4000, 125}};
    for (const auto& [map_mode, ticks, holds, pitch, yaw] : cases)
        for (const int step_ticks : {1, 6, 24}) {
            PlayerRecord player{};
            player.map_mode = map_mode;
            player.look_pitch = -0x4000;
            player.look_yaw = 1000;
            for (int tick = 0; tick < ticks; tick += step_ticks)
                MoveMapTransition(player, step_ticks, holds);
            EXPECT_EQ(+player.look_pitch, pitch) << ticks << " by " << step_ticks;
            EXPECT_EQ(+player.look_yaw, yaw) << ticks << " by " << step_ticks;
        }
}

}  // namespace
