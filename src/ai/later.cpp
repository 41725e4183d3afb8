// Stand-ins for what is not built yet: a real definition takes the place of its stand-in by itself.
#include "ai/pilots.h"

[[gnu::weak]] std::string LoadPlans(std::string_view)
{
    return {};
}
[[gnu::weak]] void UpdatePlanTimers() {}
[[gnu::weak]] void StartCraftPlan(int, int) {}
[[gnu::weak]] void StartCraftPlan(int, BuiltinPlan, int) {}
[[gnu::weak]] void SetGroupFormation(int, int, int) {}
[[gnu::weak]] int FindFlightGroupLeader(int)
{
    return {};
}
[[gnu::weak]] std::uint16_t GetCraftTurnRate(const CraftRecord&)
{
    return {};
}
[[gnu::weak]] int FindTargetByCriteria(int, const TargetCriteria&, const Vector32&, bool)
{
    return {};
}
[[gnu::weak]] bool IsOrderTarget(int, int, int)
{
    return {};
}
[[gnu::weak]] bool HasOrderAbout(int, BuiltinPlan, int)
{
    return {};
}
[[gnu::weak]] void ReleaseMissionLists() {}
[[gnu::weak]] Direction ObjectDistance(int, int)
{
    return {};
}
[[gnu::weak]] std::uint32_t ApproxObjectDistance(int, int)
{
    return {};
}
