#include <gtest/gtest.h>

#include "support/simulation_reports.h"
#include "support/test_mission.h"
#include "world/combat/damage.h"
#include "world/combat/shots.h"
#include "world/contacts/model_hits.h"
#include "world/mission/player_craft.h"
#include "world/mission/training_course.h"
#include "world/objects/objects.h"
#include "world/world.h"

namespace {

void StartCourse(int level)
{
    StartMissionFile("train/1traincourse.msn", {.players = 1, .whole = true, .course_craft = 2});
    BuildTrainingCourse();
    world.mission.level = static_cast<std::uint8_t>(level);
    SetCourseLevel(level);
}

// Flies from the middle of one segment to that of the next.
void FlyBetween(int row, int next)
{
    constexpr int kSteps = 20;
    const int craft = world.players[0].craft_row;
    const Vector32 start = world.objects[row].position, way = world.objects[next].position - start;
    world.objects[craft].position = start;
    for (int i = 1; i <= kSteps; ++i) {
        world.extensions[craft].previous = world.objects[craft].position;
        world.objects[craft].position =
            start + Vector32{way.x * i / kSteps, way.y * i / kSteps, way.z * i / kSteps};
        UpdateTrainingCourse();
    }
}

TEST(TrainingCourse, IsARingThatTakesTheGatesInTurn)
{
    StartCourse(4);
    EXPECT_EQ(world.objects[world.players[0].craft_row].type, 2);
    FlyBetween(6, 7);
    EXPECT_EQ(world.mission.gates_passed, 0);
    for (int gate = 2; gate <= 12; ++gate) FlyBetween(gate - 1, gate);
    EXPECT_EQ(GetPassedGate(), 12);
    EXPECT_EQ(world.mission.gates_left, 1);

    // The last one ends the lap: what is left of the time becomes points, and the next level
    // begins.
    world.time_limit = {1, 5};
    FlyBetween(12, 1);
    EXPECT_EQ(world.mission.lap_bonus, 650);
    EXPECT_EQ(world.mission.course_score, 650);
    EXPECT_TRUE(WasReported("message 199 for 0: 650"));
    EXPECT_EQ(world.mission.level, 5);
    EXPECT_EQ(world.mission.gates_left, 12);
}

TEST(TrainingCourse, GetsHarderWithEveryLevel)
{
    struct {
        int level, minutes, seconds, drum, boom;
    } cases[] = {{1, 4, 30, 0, 0}, {4, 3, 0, 12, 96}, {9, 0, 55, 27, 216}, {19, 0, 5, 57, 254}};
    for (const auto& [level, minutes, seconds, drum, boom] : cases) {
        StartCourse(level);
        EXPECT_EQ(world.time_limit.minutes, minutes) << level;
        EXPECT_EQ(world.time_limit.seconds, seconds) << level;
        EXPECT_EQ(world.craft[3].component_strength[2], drum) << level;
        EXPECT_EQ(world.craft[3].component_strength[3], boom) << level;
        EXPECT_EQ(world.craft[1].component_strength[2], 0) << level;
    }
}

// Whatever the difficulty: a part that is shot off brings points and seconds.
TEST(TrainingCourse, PaysForWhatIsShotOff)
{
    for (const std::uint8_t difficulty : {0, 1, 2}) {
        StartCourse(4);
        world.mission.difficulty = difficulty;
        const int shot = kCraftRows;  // the first row of players' shots
        MakeShot(shot, kTovanBolt, world.players[0].craft_row);
        for (int bolts = 0; bolts < 300; ++bolts) ApplyDamage(3, HitCode{3}, shot, 0);
        EXPECT_EQ(world.mission.course_hits, 1) << +difficulty;
        EXPECT_EQ(world.mission.course_score, 50) << +difficulty;
        EXPECT_EQ(world.time_limit.seconds, 2) << +difficulty;
    }
}

TEST(TrainingCourse, PutsACraftThatTouchesSomethingBack)
{
    StartCourse(4);
    const int craft = world.players[0].craft_row;
    for (int i = 0; i < 5; ++i) {
        world.extensions[craft].previous = {i * 1000, 0, 0};
        RecordCoursePosition();
    }
    world.extensions[craft].speed = 100;
    ReturnToCourse(craft);
    EXPECT_EQ(world.objects[craft].position.x, 2000);
    EXPECT_EQ(world.extensions[craft].speed, 0);

    // The same step records the craft once more. A second touch soon after takes it to the same
    // place, not to the wall that it touched first.
    RecordCoursePosition();
    for (const int x : {2000, 2200}) {
        world.extensions[craft].previous = {x, 0, 0};
        RecordCoursePosition();
    }
    ReturnToCourse(craft);
    EXPECT_EQ(world.objects[craft].position.x, 2000);
}

// The craft flies slowly against the end wall of the second gate, or glides along under the roof.
// Each time it touches the wall twice more without turning.
TEST(TrainingCourse, LeavesTheEyeInsideAfterATouch)
{
    for (const int tilt : {0, -1500}) {
        SCOPED_TRACE(tilt);
        StartCourse(4);
        const int craft = world.players[0].craft_row;
        SpaceObject& object = world.objects[craft];
        const auto is_wall_before = [&](const Vector32& way) {
            const Vector32 place = object.position;
            return IsHullInTheWay(kFirstGate, place, place + way) ||
                   IsHullInTheWay(kFirstGate + 1, place, place + way);
        };
        object.pitch = static_cast<std::uint16_t>(object.pitch + tilt);
        world.extensions[craft].forward_is_stale = 1;
        const Vector32 step_ahead = GetWayAhead(craft, 20);
        for (int touch = 0; touch < 3; ++touch) {
            do {
                world.extensions[craft].previous = object.position;
                RecordCoursePosition();
                ASSERT_LT(object.position.y, 30000);
                object.position = object.position + step_ahead;
            } while (!is_wall_before(step_ahead));
            ReturnToCourse(craft);
            EXPECT_FALSE(is_wall_before(GetEyeOffset(craft))) << touch;
        }
    }
}

}  // namespace
