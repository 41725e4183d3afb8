// Stand-ins for what is not built yet: a real definition takes the place of its stand-in by itself.
#include "world/combat.h"
#include "world/contacts.h"
#include "world/goals.h"
#include "world/mission.h"
#include "world/motion.h"
#include "world/objects.h"
#include "world/step.h"
#include "world/type_tables.h"

[[gnu::weak]] void ClearInputQueues() {}
[[gnu::weak]] TimedInput* InsertTimedInput(int, int, const FlightInput&)
{
    return {};
}
[[gnu::weak]] void RemoveTimedInput(int, const TimedInput*) {}
[[gnu::weak]] std::span<const TimedInput> GetTimedInputs(int)
{
    return {};
}
[[gnu::weak]] void PrunePredictedInputs(int) {}
[[gnu::weak]] void PrunePredictedInputsAll() {}
[[gnu::weak]] TimedInput* LastPendingInput(int)
{
    return {};
}
[[gnu::weak]] void PredictRemoteInputs(int) {}
[[gnu::weak]] void ApplyInputsUpTo(int) {}
[[gnu::weak]] const FlightInput& GetCurrentInput(int)
{
    static const FlightInput none{};
    return none;
}
[[gnu::weak]] void ClearRemoteStates() {}
[[gnu::weak]] void RecordRemoteStates() {}
[[gnu::weak]] void ExtrapolateRemoteCraft() {}
[[gnu::weak]] void SaveWorld() {}
[[gnu::weak]] void RestoreWorld() {}
[[gnu::weak]] WorldChecksum ChecksumWorld()
{
    return {};
}
[[gnu::weak]] std::span<const std::uint8_t> GetSavedWorld()
{
    return {};
}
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
