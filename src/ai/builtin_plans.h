// The plans that the game knows by name: what a craft is doing, and what its mission order wants of
// it. The plan file must hold them all. Their sequence is that of `world.builtin_plans`.
//
// The names are the plan file's own: `ldr` plans are a leader's, `flw` plans his wingmen's; `cap`
// plans attack, `form` plans patrol.
#pragma once

#include <cstdint>
#include <initializer_list>

// clang-format off
#define DRAVOLIS_BUILTIN_PLANS(PLAN) \
    PLAN(nullpln) PLAN(stationaryldrpln) PLAN(stationaryflwpln) PLAN(formldr1pln) \
    PLAN(formflw1pln) PLAN(formevadeldr1pln) PLAN(formevadeflw1pln) PLAN(capldr1pln) \
    PLAN(capescortersldr1pln) PLAN(caprespondldr1pln) PLAN(capldr2pln) PLAN(capldr3pln) \
    PLAN(capldr4pln) PLAN(capldr5pln) PLAN(capflw1pln) PLAN(capflw2pln) PLAN(capflw3pln) \
    PLAN(capflw4pln) PLAN(capflw5pln) PLAN(disableldr1pln) PLAN(escortldr1pln) \
    PLAN(escortldr2pln) PLAN(escortldr3pln) PLAN(escortldr4pln) PLAN(escortflw1pln) \
    PLAN(escortflw2pln) PLAN(escortflw3pln) PLAN(escortflw4pln) PLAN(boardtogivepln) \
    PLAN(boardtotakepln) PLAN(boardtoexchangepln) PLAN(boardtocapturepln) \
    PLAN(boardtodestroypln) PLAN(boardtopickuppln) PLAN(boardtocontactpln) PLAN(board2pln) \
    PLAN(board3pln) PLAN(dropoffldr1pln) PLAN(dropoffldr2pln) PLAN(rendezvous1pln) \
    PLAN(rendezvous2pln) PLAN(rendezvousflw1pln) PLAN(disabledpln) PLAN(waitforboardpln) \
    PLAN(craftwaitforgopln) PLAN(flyhomepln) PLAN(followhomepln) PLAN(flyhomeevadepln) \
    PLAN(followhomeevadepln) PLAN(enterhangarpln) PLAN(exithangarpln) PLAN(intohyperspacepln) \
    PLAN(outofhyperspacepln) PLAN(starshipintohyperpln) PLAN(starshipfollowhomepln) \
    PLAN(starshipstatpln) PLAN(starshipformpln) PLAN(starshipfollowpln) \
    PLAN(starshipwaitreturnpln) PLAN(starshipwaitcreatepln) PLAN(starshipprotectpln) \
    PLAN(starshipescortpln) PLAN(starshipattackpln) PLAN(starshipdisablepln) \
    PLAN(starshipwaitforgopln) PLAN(variablepln) PLAN(waitpln) PLAN(selfdestroypln) \
    PLAN(boardtorepairpln) PLAN(capfreeldr1pln) PLAN(kamikaze1pln) PLAN(kamikaze2pln) \
    PLAN(kamikaze3pln) PLAN(playercontrolledpln)
// clang-format on

enum class BuiltinPlan : std::uint8_t {
#define PLAN(name) name,
    DRAVOLIS_BUILTIN_PLANS(PLAN)
#undef PLAN
        other,  // one that only the plan file knows
};
constexpr int kBuiltinPlans = static_cast<int>(BuiltinPlan::other);
static_assert(kBuiltinPlans == 74);

// A set of built-in plans, for rules that treat several alike.
class PlanSet {
public:
    constexpr PlanSet(std::initializer_list<BuiltinPlan> plans)
    {
        for (BuiltinPlan plan : plans) half_[Half(plan)] |= Bit(plan);
    }
    constexpr bool Has(BuiltinPlan plan) const { return half_[Half(plan)] & Bit(plan); }

private:
    static constexpr int Half(BuiltinPlan plan) { return static_cast<int>(plan) / 64; }
    static constexpr std::uint64_t Bit(BuiltinPlan plan)
    {
        return std::uint64_t{1} << static_cast<int>(plan) % 64;
    }
    std::uint64_t half_[2] = {};
};

// Whoever flies one of these stands still.
constexpr PlanSet kStandingPlans = {BuiltinPlan::nullpln, BuiltinPlan::stationaryldrpln,
                                    BuiltinPlan::stationaryflwpln};
