// Stand-ins for what is not built yet: a real definition takes the place of its stand-in by itself.
#include "ai/pilots.h"

[[gnu::weak]] bool LoadPlans(std::string_view)
{
    return {};
}
[[gnu::weak]] void ResolveBuiltinPlans() {}
[[gnu::weak]] int FindPlanIndex(std::string_view)
{
    return {};
}
[[gnu::weak]] bool IsPlanNamed(int, std::string_view)
{
    return {};
}
[[gnu::weak]] int GetLeaderPlan(int)
{
    return {};
}
[[gnu::weak]] int GetFollowerPlan(int)
{
    return {};
}
[[gnu::weak]] void UpdatePlanTimers() {}
[[gnu::weak]] void StartCraftPlan(int, int) {}
[[gnu::weak]] void StartCraftPlan(int, int, int) {}
[[gnu::weak]] void SetGroupFormation(int, int, int) {}
[[gnu::weak]] int FindFlightGroupLeader(int)
{
    return {};
}
[[gnu::weak]] void ReleaseMissionLists() {}
[[gnu::weak]] int FindTargetByCriteria(int, int, int, bool, int, int)
{
    return {};
}
[[gnu::weak]] int ChooseTargetComponent(int)
{
    return {};
}
[[gnu::weak]] bool IsOrderTarget(int, int)
{
    return {};
}
[[gnu::weak]] bool SelectOrderByCode(int, int, int)
{
    return {};
}
[[gnu::weak]] Direction ObjectDistance(int, int)
{
    return {};
}
[[gnu::weak]] std::uint32_t ApproxObjectDistance(int, int)
{
    return {};
}
