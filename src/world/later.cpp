// Stand-ins for what is not built yet: a real definition takes the place of its stand-in by itself.
#include "world/combat.h"
#include "world/contacts.h"
#include "world/goals.h"
#include "world/mission.h"
#include "world/motion.h"
#include "world/objects.h"
#include "world/step.h"
#include "world/type_tables.h"

[[gnu::weak]] void BuildTrainingCourse() {}
[[gnu::weak]] void SetCourseLevel(int) {}
[[gnu::weak]] void UpdateTrainingCourse() {}
[[gnu::weak]] bool SegmentPassed(int)
{
    return {};
}
[[gnu::weak]] void RecordCoursePosition() {}
[[gnu::weak]] void ReturnToCourse(int) {}
[[gnu::weak]] void UpdateMineGun(int) {}
[[gnu::weak]] void AnimateObjects() {}
