// A new player's way from the first start to a won first mission. He flies with the mouse alone;
// the keyboard only gives his name and ends the flight.
#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <set>

#include "ai/pilots.h"
#include "player/camera.h"
#include "profile/pilot_record.h"
#include "program.h"
#include "sound/sound_slots.h"
#include "support/built_data.h"
#include "support/scripted_player.h"
#include "world/objects/objects.h"
#include "world/world.h"

namespace {

constexpr char kScript[] = R"(
arguments skipintro nofullscreen
at 1000 type "Issa"
key Return
after 1500 click 202 23          # fly alone
after 1500 click 40 437          # the first mission, the first flight group and its craft
after 1000 click 40 437
after 1000 click 40 437
after 8000 picture won           # the script has waited while he flew
key q
after 500 key Space
after 3000 picture result
close window
)";

// Listens to the first hints, then turns after the nearest drone and fires when it is in the sight.
class Learner {
public:
    bool Fly(ScriptedDevices& devices)
    {
        if (!IsCraft(world.players[0].craft_row) || GetMissionClock() == 0) return false;
        const int drone = FindNearestDrone();
        if (drone == kNoRow || GetMissionClock() > kGivesUpAt) {
            Fire(devices, false);
            return false;
        }
        if (++milliseconds_ % kReactionMs != 0) return true;
        const Vector32 seen = See(drone);
        if (GetMissionClock() < kListensUntil) {
            for (int slot = kMissionVoiceSlots; slot < kWingmanSlots; ++slot)
                if (CountSlotSounds(slot)) hints_heard.insert(slot);
            drones_still_ahead = seen.y < 0;
            return true;
        }
        const double distance = std::hypot<double>(seen.x, seen.y, seen.z);
        const double across = std::atan2(seen.x, -seen.y), up = std::asin(seen.z / distance);
        x_ += CountSteps(across, deflection_x_);
        y_ += CountSteps(up, deflection_y_);
        devices.MovePointer(x_, y_);
        KeepUp(devices, distance);
        Fire(devices, distance < kGunRange && std::hypot(across, up) < kSightAngle);
        return true;
    }

    std::set<int> hints_heard;
    bool drones_still_ahead = false;

private:
    static constexpr int kListensUntil = 20, kGivesUpAt = 240;  // seconds
    static constexpr int kReactionMs = 40;
    static constexpr double kGunRange = 0x5000, kSightAngle = 0.04;  // world units, radians

    // Where the craft will be when a bolt gets there, seen from the cockpit.
    static Vector32 See(int row)
    {
        constexpr int kBoltSpeed = 2000;
        const int own = world.players[0].craft_row;
        const int distance = static_cast<int>(GetDirectionBetween(own, row).distance);
        const Vector32 place = GoAlong(world.objects[row].position, GetObjectBasis(row).back,
                                       -distance * world.extensions[row].speed / kBoltSpeed);
        return WorldToModel(own, place - world.objects[own].position);
    }
    static int FindNearestDrone()
    {
        Nearest nearest;
        for (int row = 0; row < kCraftRows; ++row)
            if (IsCraft(row) && GetGroupOf(row).team == 1)
                nearest.Offer(row, GetDirectionBetween(world.players[0].craft_row, row).distance);
        return nearest.row;
    }
    // The stick eases back by itself, so a steady turn needs a steady movement of the mouse.
    static int CountSteps(double angle, double& deflection)
    {
        constexpr double kPerRadian = 8, kLeftAfterReaction = 0.875, kStepsToTheEnd = 400;
        const double left = deflection * kLeftAfterReaction;
        deflection = std::clamp(angle * kPerRadian, -1.0, 1.0);
        return static_cast<int>(std::lround((deflection - left) * kStepsToTheEnd));
    }
    // The wheel gives four notches more while the drone is out of range.
    void KeepUp(ScriptedDevices& devices, double distance)
    {
        const bool is_far = distance > kGunRange;
        if (is_far != hurrying_) devices.RollWheel(is_far ? 4 : -4);
        hurrying_ = is_far;
    }
    void Fire(ScriptedDevices& devices, bool down)
    {
        if (down == firing_) return;
        firing_ = down;
        down ? devices.PressButton(MouseButton::Left) : devices.ReleaseButton(MouseButton::Left);
    }

    int milliseconds_ = 0;
    int x_ = 40, y_ = 437;  // where the script has left the pointer
    double deflection_x_ = 0, deflection_y_ = 0;
    bool firing_ = false, hurrying_ = false;
};

TEST(FirstMission, IsWonWithTheMouseAlone)
{
    const BuiltDataHome home;
    world = {};
    Learner learner;
    const ScriptedRun run =
        PlayScriptText(kScript, "build/pictures/first_mission", RunProgram,
                       [&](ScriptedDevices& devices) { return learner.Fly(devices); });
    EXPECT_EQ(run.faults, std::vector<std::string>{});
    EXPECT_EQ(learner.hints_heard.size(), 3u) << "how to steer, to fire and to take a target";
    EXPECT_TRUE(learner.drones_still_ahead);
    constexpr int kLooseCorks = 1;
    EXPECT_EQ(pilot.Career().solo_training[kLooseCorks].won, 1);
    EXPECT_GE(pilot.slots[0].kills, 2);
}

}  // namespace
