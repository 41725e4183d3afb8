#include <fstream>
#include <gtest/gtest.h>
#include <iterator>

#include "ai/pilots.h"
#include "ai/plan_table.h"
#include "support/fresh_home.h"
#include "world/world.h"

namespace {

std::string ReadGameFile(const std::string& name)
{
    std::ifstream file(name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// The whole code of a plan, up to its closing 0.
std::vector<int> GetCodeBytes(const char* name)
{
    const PlanCode code = GetPlanCode(FindPlanIndex(name));
    std::vector<int> bytes = {code.target, static_cast<int>(code.manoeuvre)};
    for (const std::uint8_t* pair = code.pairs; *pair != 0; pair += 2)
        bytes.insert(bytes.end(), {pair[0], pair[1]});
    return bytes;
}

TEST(Plans, OfTheGameCompileAndNameEveryBuiltinPlan)
{
    FreshHome home;
    home.Put("own/paiplan.pln", ReadGameFile("data/paiplan.pln"));
    ASSERT_EQ(LoadPlans("paiplan"), "");
    ResolveBuiltinPlans();
    EXPECT_EQ(world.plan_count, kBuiltinPlans);
    for (int i = 0; i < kBuiltinPlans; ++i) {
        const auto plan = static_cast<BuiltinPlan>(i);
        EXPECT_EQ(GetBuiltinPlan(GetPlanSlot(plan)), plan) << i;
    }
    // The cockpit's table of activities counts on these places.
    EXPECT_EQ(FindPlanIndex("formflw1pln"), 3);
    EXPECT_EQ(FindPlanIndex("playercontrolledpln"), 73);
}

TEST(Plans, AreTakenFromTheCompiledFileUntilTheTextIsNewer)
{
    FreshHome home;
    const std::string text =
        "first, NOTARGET NULLMANR ;first comes here\n"
        "  UPDATECOURSEORDR later ALWAYSORDR first NULLORDR\n"
        "later HOMETARGET KAMIKAZEMANR NULLORDR * garbage";
    home.Put("own/plans.pln", text);
    ASSERT_EQ(LoadPlans("plans"), "");
    const std::vector<int> first = {kKeepTarget, 0, 1, 1, 17, 0};
    EXPECT_EQ(GetCodeBytes("first"), first);
    EXPECT_EQ(GetCodeBytes("later"), (std::vector<int>{kHomeTarget, 31}));

    const std::string compiled = home.Get("home/plans.plo");
    ASSERT_EQ(compiled.size(), 87303u);
    home.Put("own/plans.pln", "*");
    const auto made = std::filesystem::last_write_time(home.Folder() / "home/plans.plo");
    std::filesystem::last_write_time(home.Folder() / "own/plans.pln", made);
    ASSERT_EQ(LoadPlans("plans"), "");
    EXPECT_EQ(GetCodeBytes("first"), first);

    // A spoilt one is made anew: here an order behind the last one.
    std::string spoilt = compiled;
    spoilt[21768 + 2] = 99;
    home.Put("home/plans.plo", spoilt);
    ASSERT_EQ(LoadPlans("plans"), "");
    EXPECT_EQ(world.plan_count, 0);

    home.Put("own/plans.pln", text);
    std::filesystem::last_write_time(home.Folder() / "own/plans.pln", made + std::chrono::hours(1));
    ASSERT_EQ(LoadPlans("plans"), "");
    EXPECT_EQ(world.plan_count, 2);
}

TEST(Plans, SayWhatIsWrongWithTheirText)
{
    std::string too_many;
    for (int i = 0; i < 257; ++i)
        too_many += 'p' + std::to_string(i) + " NULLTARGET NULLMANR NULLORDR\n";
    const struct {
        std::string text, fault;
    } cases[] = {
        {"a NULLTARGET NULLMANR NULLORDR", "line 1: the closing * is missing"},
        {"a ELSEWHERE NULLMANR NULLORDR *", "line 1: unknown target ELSEWHERE"},
        {"a NULLTARGET\nLOOPMANR NULLORDR *", "line 2: unknown manoeuvre LOOPMANR"},
        {"a NULLTARGET NULLMANR NULLORDR;end\n*", "line 1: unknown order NULLORDR;end"},
        {"a NULLTARGET NULLMANR ALWAYSORDR b NULLORDR *", "line 1: nobody defines the plan b"},
        {"a NULLTARGET NULLMANR NULLORDR a NULLTARGET NULLMANR NULLORDR *",
         "line 1: this plan was defined before: a"},
        {too_many + '*', "line 257: there is no room for another plan: p256"},
    };
    for (const auto& [text, fault] : cases) {
        FreshHome home;
        home.Put("own/bad.pln", text);
        EXPECT_EQ(LoadPlans("bad"), "bad.pln, " + fault);
        EXPECT_EQ(home.Get("home/bad.plo"), "");
    }
    FreshHome home;
    EXPECT_EQ(LoadPlans("none"), "cannot read none.pln");
}

}  // namespace
