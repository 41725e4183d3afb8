// Stand-ins for what is not built yet: a real definition takes the place of its stand-in by itself.
#include "world/combat.h"
#include "world/goals.h"
#include "world/mission.h"
#include "world/motion.h"
#include "world/objects.h"
#include "world/step.h"
#include "world/type_tables.h"
#include "world/contacts.h"

[[gnu::weak]] void WorldStep(int) {}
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
[[gnu::weak]] std::uint32_t ApproxDistance3(std::uint32_t, std::uint32_t, std::uint32_t)
{
    return {};
}
[[gnu::weak]] std::int32_t ApproxDistance(std::int32_t, std::int32_t, std::int32_t)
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
[[gnu::weak]] void MoveObjects() {}
[[gnu::weak]] void ApplyObjectVelocity(int, const Vector32&) {}
[[gnu::weak]] void UpdateMineGun(int) {}
[[gnu::weak]] void UpdateCraftMotion() {}
[[gnu::weak]] void ApproachSpeed(int, int, bool, std::uint16_t) {}
[[gnu::weak]] void Accelerate(int, int) {}
[[gnu::weak]] void Decelerate(int, int) {}
[[gnu::weak]] void AnimateObjects() {}
[[gnu::weak]] void UpdateCraftSystems() {}
[[gnu::weak]] void AddShieldEnergy(CraftRecord&, int, int) {}
[[gnu::weak]] std::int32_t GetShieldMaximum(int)
{
    return {};
}
[[gnu::weak]] const WeaponKind& GetWeaponKind(int)
{
    static const WeaponKind none{};
    return none;
}
[[gnu::weak]] int WeaponTicks(int)
{
    return {};
}
[[gnu::weak]] void FirePrimaryForPlayer(int) {}
[[gnu::weak]] void FireLasers(int, int) {}
[[gnu::weak]] void FireWarheadBank(int, int) {}
[[gnu::weak]] int LaunchWarheadFromSlot(int, int, int, int)
{
    return {};
}
[[gnu::weak]] int LaunchProjectile(int, int, int)
{
    return {};
}
[[gnu::weak]] int LaunchFlightGroupWarhead(int, int)
{
    return {};
}
[[gnu::weak]] int LaunchCountermeasure(int, int)
{
    return {};
}
[[gnu::weak]] void RefreshThreatLists(int) {}
[[gnu::weak]] void RefreshThreatListsOfGroup(int) {}
[[gnu::weak]] void ObjectInteractionPass() {}
[[gnu::weak]] HitCode WeaponPathTest(int, int, int)
{
    return {};
}
[[gnu::weak]] int PredictCollision(int, int)
{
    return {};
}
[[gnu::weak]] int DamageComponent(int, HitCode, int, int)
{
    return {};
}
[[gnu::weak]] void SpawnDebris(int, int) {}
[[gnu::weak]] DamageResult ApplyDamage(int, HitCode, int, int)
{
    return {};
}
[[gnu::weak]] void DestroyObject(int, int) {}
[[gnu::weak]] std::int32_t WeaponPower(int, int)
{
    return {};
}
[[gnu::weak]] void FireFromHardpoint(int, int, int) {}
[[gnu::weak]] void ApplyProximityDamage(int, int) {}
[[gnu::weak]] void SettleGroupCounters(int) {}
[[gnu::weak]] void AwardKillCredit(int, int) {}
[[gnu::weak]] void CountWeaponHit(int) {}
[[gnu::weak]] int ChargeLossPenalty(int, bool)
{
    return {};
}
[[gnu::weak]] int AwardGoalBonusPoints(int, int, int, int, bool, int)
{
    return {};
}
[[gnu::weak]] void PayGroupBonusGoals(int, int, bool) {}
[[gnu::weak]] void PayTeamBonusGoals(int, int, bool, int) {}
[[gnu::weak]] int GetCraftValue(int)
{
    return {};
}
[[gnu::weak]] int ComputeCraftValue(int)
{
    return {};
}
[[gnu::weak]] TriggerState EvaluateTrigger(const Trigger&, bool, int)
{
    return {};
}
[[gnu::weak]] int EvaluateTriggerPair(const TriggerPair&, bool)
{
    return {};
}
[[gnu::weak]] bool FlightGroupMatchesTarget(int, int, int)
{
    return {};
}
[[gnu::weak]] bool ObjectMatchesTarget(int, int, int)
{
    return {};
}
[[gnu::weak]] void EvaluateMissionGoals() {}
[[gnu::weak]] int MissionSeconds(int, int, int)
{
    return {};
}
[[gnu::weak]] void ScoreMission() {}
[[gnu::weak]] void DeriveTypeGeometry() {}
[[gnu::weak]] Contact LoadContact(int, int)
{
    return {};
}
[[gnu::weak]] HitCode HitTestModel(Contact&, int, int)
{
    return {};
}
[[gnu::weak]] bool IsHullInTheWay(int, const Vector32&, const Vector32&)
{
    return {};
}
