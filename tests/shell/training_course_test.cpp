// The training course from the menus, through one lap, to its debriefing. The pictures stay in
// build/pictures/training_course/.
#include "world/mission/training_course.h"

#include <gmock/gmock.h>

#include "model/queries.h"
#include "program.h"
#include "support/built_data.h"
#include "support/scripted_player.h"
#include "world/objects/objects.h"
#include "world/world.h"

namespace {

// Drives the whole program with a scripted player: the script types a name, clicks its way into
// the course and takes pictures, while Racer moves the craft from gate to gate in the shared
// world. The script waits as long as Racer is at work, so the pictures after the start show a
// finished lap. Its expectations then compare small rectangles of two pictures, and the test reads
// the level and the bonus from the world.
constexpr char kScript[] = R"(
arguments skipintro nofullscreen
at 1000 type "Issa"
key Return
after 1500 click 202 23          # fly alone
after 1500 click 130 459
after 4000 picture start
key Backspace
after 1500 picture bonus         # the script has waited for the lap
after 300 picture more-bonus
after 5000 picture next-level
key q
after 500 key Space
after 3000 picture result
close window

# The panel's level and score; the clock and the bonus, which count and then go away.
expect picture next-level unlike start in 300 360 30 12
expect picture next-level unlike start in 295 400 35 12
expect picture more-bonus unlike bonus in 360 456 35 12
expect picture more-bonus unlike bonus in 465 456 35 12
expect picture more-bonus unlike bonus in 295 400 35 12
expect picture next-level like start in 360 456 35 12
expect picture next-level like start in 465 456 35 12
)";

// Once the throttle is open, puts the craft just before one gate after the other until the lap
// ends.
class Racer {
public:
    bool Fly()
    {
        const int craft = world.players[0].craft_row;
        if (!world.mission.course_on || world.mission.lap_bonus != 0 || !IsCraft(craft) ||
            world.craft[craft].throttle == 0 || world.mission.over)
            return false;
        // gate_ starts as kNoRow, so the first gate counts as new. The craft is moved once for
        // each new gate and covers the run-up by its own speed.
        if (const int gate = GetNextGate(GetPassedGate()); gate != gate_) PutBefore(craft, gate);
        return true;
    }

private:
    void PutBefore(int craft, int gate)
    {
        gate_ = gate;
        const SpaceObject& segment = world.objects[gate];
        SpaceObject& object = world.objects[craft];
        const int end = -GetModelMax(segment.type).y;
        constexpr int kRunUp = 100;  // model units
        // The offset is in model units and is doubled for the position, so the run-up of 100
        // becomes 200.
        object.position = segment.position + ObjectLocalToWorld(gate, 0, 0, end - kRunUp) * 2;
        object.heading = segment.heading;
        object.pitch = segment.pitch;
        object.roll = segment.roll;
        world.craft[craft].pitch_command = static_cast<std::int16_t>(segment.pitch);
        // With both positions equal, the leap does not look like a path flown in this step.
        world.extensions[craft].previous = object.position;
        world.extensions[craft].MarkTurned();
    }

    int gate_ = kNoRow;
};

TEST(TrainingCourse, ShowsItsPanelAndCountsTheBonusOfALap)
{
    const BuiltDataHome home;
    world = {};
    Racer racer;
    const auto run_program = [](std::span<const std::string> arguments) {
        PutPlayersFile("train\\tovan.lst", "1\n1traincourse.zun\nThe Training Course\n");
        return RunProgram(arguments);
    };
    const ScriptedRun run = PlayScriptText(kScript, "build/pictures/training_course", run_program,
                                           [&](ScriptedDevices&) { return racer.Fly(); });
    EXPECT_THAT(run.faults, testing::IsEmpty());
    EXPECT_EQ(world.mission.level, 5);
    // Fly also stops when the mission is over or the craft is gone, so the bonus is what proves a
    // finished lap.
    EXPECT_GT(world.mission.lap_bonus, 0);
}

}  // namespace
