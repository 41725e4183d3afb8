/*
 * Answers what the rest of the simulation asks about plans: the code of a slot, the slot of a
 * name, and the plans and throttle for a mission order. The code knows some plans by BuiltinPlan,
 * but their slots depend on the plan file. So after loading, ResolveBuiltinPlans looks up their
 * names and stores the slots in the world, and IndexBuiltinPlans builds the reverse table from
 * them. That table lies outside the world and must be rebuilt whenever the world is replaced.
 */
#include "ai/plan_table.h"

#include <algorithm>
#include <string_view>

#include "ai/pilots.h"
#include "ai/steering.h"
#include "world/world.h"

// The two spare bytes stay 0. They let a check read the successor of an order in the last code
// byte, and the very last one serves as an empty list of orders.
std::array<std::uint8_t, kPlanCodeBytes + 2> plan_code;

namespace {

using enum BuiltinPlan;

// The names must stand in the order of the enum's values, because an index here is cast to
// BuiltinPlan and back.
constexpr std::array<std::string_view, kBuiltinPlans> BuiltinPlanNames = {
#define PLAN(name) #name,
    DRAVOLIS_BUILTIN_PLANS(PLAN)
#undef PLAN
};

// The built-in plan that lies in each slot: a cache of what the world's tables say, because pilots
// compare plans all the time.
std::array<BuiltinPlan, kPlanSlots> builtin_of_slot;

struct OrderPlans {
    BuiltinPlan leader, follower;
};
// By the codes of mission orders.
constexpr std::array<OrderPlans, kMissionOrderCodes> MissionOrderPlans = {{
    {stationaryldrpln, stationaryflwpln},
    {flyhomeevadepln, followhomeevadepln},
    {formldr1pln, formflw1pln},
    {formevadeldr1pln, formevadeflw1pln},
    {rendezvous1pln, rendezvousflw1pln},
    {disabledpln, disabledpln},
    {waitforboardpln, waitforboardpln},
    {capfreeldr1pln, capflw1pln},
    {capescortersldr1pln, capflw1pln},
    {caprespondldr1pln, capflw1pln},
    {escortldr1pln, escortflw1pln},  // 10
    {disableldr1pln, capflw1pln},
    {boardtogivepln, boardtogivepln},
    {boardtotakepln, boardtotakepln},
    {boardtoexchangepln, boardtoexchangepln},
    {boardtocapturepln, boardtocapturepln},
    {boardtodestroypln, boardtodestroypln},
    {boardtopickuppln, boardtopickuppln},
    {dropoffldr1pln, formflw1pln},
    {waitpln, waitpln},
    {waitpln, waitpln},  // 20
    {starshipformpln, starshipfollowpln},
    {starshipwaitreturnpln, starshipwaitreturnpln},
    {starshipwaitcreatepln, starshipwaitcreatepln},
    {starshipprotectpln, starshipfollowpln},
    {starshipprotectpln, starshipfollowpln},
    {starshipattackpln, starshipfollowpln},
    {starshipdisablepln, starshipfollowpln},
    {stationaryldrpln, stationaryflwpln},
    {starshipintohyperpln, starshipfollowhomepln},
    {stationaryldrpln, stationaryflwpln},  // 30
    {boardtocontactpln, boardtocontactpln},
    {boardtorepairpln, boardtorepairpln},
    {stationaryldrpln, stationaryldrpln},
    {stationaryldrpln, stationaryldrpln},
    {stationaryldrpln, stationaryldrpln},
    {selfdestroypln, selfdestroypln},
    {kamikaze1pln, kamikaze1pln},
    {stationaryldrpln, stationaryldrpln},
    {nullpln, nullpln},
}};

const OrderPlans& GetOrderPlans(int order_code)
{
    // Codes beyond the table get the stationary plans of code 0.
    return MissionOrderPlans[order_code < kMissionOrderCodes ? order_code : 0];
}

std::string_view GetPlanName(int slot)
{
    return world.plans[slot].name;
}

}  // namespace

// For code at offset 100 the target is byte 100, the manoeuvre byte 101, and the pairs start at
// 102. A plan without code gets pairs that point at a 0, so ChoosePlan finds no order to ask. The
// pointer leads into plan_code, so it follows the next load.
PlanCode GetPlanCode(int slot)
{
    const PlanEntry& plan = world.plans[slot];
    if (!HasCode(plan)) return {.pairs = &plan_code.back()};
    const std::uint8_t* code = &plan_code[plan.code_offset];
    return {code[0], code[1] < kNamedManoeuvres ? Manoeuvre{code[1]} : kKeepManoeuvre, code + 2};
}

void ResolveBuiltinPlans()
{
    for (int i = 0; i < kBuiltinPlans; ++i)
        world.builtin_plans[i] = static_cast<std::uint8_t>(FindPlanSlot(BuiltinPlanNames[i]));
    IndexBuiltinPlans();
}

void IndexBuiltinPlans()
{
    // Slots that no built-in plan claims keep this value. Without the name test below, a missing
    // plan would claim slot 0 and hide the one that really lies there.
    builtin_of_slot.fill(other);
    for (int i = 0; i < kBuiltinPlans; ++i) {
        const int slot = world.builtin_plans[i];
        // A plan that the file lacks has slot 0 too.
        if (slot != 0 || GetPlanName(slot) == BuiltinPlanNames[i])
            builtin_of_slot[slot] = static_cast<BuiltinPlan>(i);
    }
}

BuiltinPlan GetBuiltinPlan(int slot)
{
    return builtin_of_slot[slot];
}

std::uint8_t GetPlanSlot(BuiltinPlan plan)
{
    return world.builtin_plans[static_cast<int>(plan)];
}

int FindPlanSlot(std::string_view name)
{
    for (int slot = 0; slot < kPlanSlots; ++slot)
        if (GetPlanName(slot) == name) return slot;
    return 0;
}

BuiltinPlan GetLeaderPlan(int order_code)
{
    return GetOrderPlans(order_code).leader;
}

BuiltinPlan GetFollowerPlan(int order_code)
{
    return GetOrderPlans(order_code).follower;
}

std::uint16_t GetOrderThrottle(const MissionOrder& order)
{
    // The steps are not quite even: twice 6553 is 13106, but the entry is 13108, so a formula
    // would change speeds. A speed above 10 counts as 10.
    constexpr std::uint16_t kTenths[] = {0,     6553,  13108, 19662, 26216,        32768,
                                         39322, 45876, 52430, 58984, kFullThrottle};
    return kTenths[std::min<int>(order.speed, 10)];
}

std::uint16_t GetStartThrottle(const MissionOrder& order)
{
    const BuiltinPlan plan = GetLeaderPlan(order.code);
    // The leader's plan decides, whichever craft asks. Order code 5 gives disabledpln and so 0,
    // whatever its speed says; code 10 gives escortldr1pln and so half throttle, even at speed 10.
    if (kStandingPlans.Has(plan) || plan == disabledpln) return 0;
    return plan == escortldr1pln ? kHalfThrottle : GetOrderThrottle(order);
}
