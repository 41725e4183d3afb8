/*
 * Checks how plan text becomes target, manoeuvre and pairs of order and next plan, whether the
 * game's own plans keep their rules, and whether craft can fly by altered ones. A test puts text
 * into a temporary home, LoadPlans compiles it into the global world and writes a .plo file beside
 * it, and the code is then read back by slot. ResolveBuiltinPlans has to follow LoadPlans before
 * slots and BuiltinPlan values can be matched. LoadPlans returns an empty string on success and
 * otherwise the fault.
 */
#include "ai/plan_compiler.h"

#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <random>
#include <regex>
#include <sstream>

#include "ai/manoeuvre_handlers.h"
#include "ai/pilots.h"
#include "ai/plan_table.h"
#include "support/computer_pilots.h"
#include "support/damage.h"
#include "support/fresh_home.h"
#include "world/world.h"

namespace {

// The path is relative, so the tests must run in the folder that holds data. A file that cannot be
// opened gives an empty string.
std::string ReadGameFile(const std::string& name)
{
    std::ifstream file(name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// The whole code of a plan, up to its closing 0.
std::vector<int> GetCodeBytes(const char* name)
{
    const PlanCode code = GetPlanCode(FindPlanSlot(name));
    std::vector<int> bytes = {code.target, static_cast<int>(code.manoeuvre)};
    // Only the order byte ends the loop. The byte after it may well be 0, since that is the slot
    // of the first plan.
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
        // There and back again: if two plans shared a slot, at least one of them would come back
        // as the other.
        const auto plan = static_cast<BuiltinPlan>(i);
        EXPECT_EQ(GetBuiltinPlan(GetPlanSlot(plan)), plan) << i;
    }
    // The cockpit's table of activities counts on these places.
    EXPECT_EQ(FindPlanSlot("formflw1pln"), 3);
    EXPECT_EQ(FindPlanSlot("playercontrolledpln"), 73);
}

// The rules are those of data/plans.md, which gives their reasons.
TEST(Plans, OfTheGameKeepTheRulesOfTheirOrders)
{
    using enum BuiltinPlan;
    constexpr PlanSet kNeverFlown = {nullpln, variablepln, playercontrolledpln};
    constexpr PlanSet kAtFriends = {flyhomeevadepln, flyhomepln, enterhangarpln, board2pln};
    constexpr PlanSet kNeverDodge = {waitpln,   flyhomepln,        enterhangarpln,
                                     board2pln, intohyperspacepln, starshipintohyperpln};
    BuiltDataHome home;
    ASSERT_EQ(LoadPlans("paiplan"), "");
    ResolveBuiltinPlans();
    for (int slot = 0; slot < world.plan_count; ++slot) {
        const BuiltinPlan plan = GetBuiltinPlan(slot);
        if (kNeverFlown.Has(plan)) continue;
        const std::string name = world.plans[slot].name;
        SCOPED_TRACE(name);
        const PlanCode code = GetPlanCode(slot);
        std::vector<int> orders;
        std::vector<BuiltinPlan> next;
        for (const std::uint8_t* pair = code.pairs; *pair != 0; pair += 2) {
            orders.push_back(pair[0]);
            next.push_back(GetBuiltinPlan(pair[1]));
        }
        // The place that line gives for an order the plan lacks, one past the last pair. It is
        // greater than any real place, which the comparisons below rely on.
        const std::size_t none = orders.size();
        const auto line = [&](const char* order) -> std::size_t {
            return std::ranges::find(orders, FindOrderName(order).value()) - orders.begin();
        };

        EXPECT_NE(line("GUNNERSELFDEFENSEORDR"), none);
        EXPECT_FALSE(name.starts_with("board") && line("GUNNEROFFENSEORDR") != none);
        EXPECT_FALSE(kAtFriends.Has(plan) && line("FIGHTERSHOOTORDR") != none);
        // The earliest of the three orders. With places 5, none and 7 it is 5; it equals none only
        // if all three are absent.
        const std::size_t dodge =
            std::min({line("UNDERATTACKORDR"), line("AVOIDHITORDR"), line("ONTAILORDR")});
        if (dodge != none) {
            EXPECT_FALSE(kNeverDodge.Has(plan));
            // Fails for a missing STILLATTACKORDR too, because none is never less than dodge.
            EXPECT_LT(line("STILLATTACKORDR"), dodge);
            // at() throws if the plan has no UPDATECOURSEORDR, where [] would read past the end.
            EXPECT_NE(next.at(line("UPDATECOURSEORDR")), nullpln);
        }
        if (code.manoeuvre == Manoeuvre::FollowLeader) {
            EXPECT_EQ(line("LEADERDEADORDR"), 0u);
            EXPECT_EQ(line("HYPERSPACEORDR"), none - 1);
        }
        // Since line finds the first occurrence, a second COMPLETEGOOTHERORDR or
        // COMPLETEFOLLOWORDR may not lead to variablepln.
        for (std::size_t i = 0; i < none; ++i)
            EXPECT_TRUE(next[i] != variablepln || i == line("COMPLETEGOOTHERORDR") ||
                        i == line("COMPLETEFOLLOWORDR"));
    }
}

class EditedPlans : public ComputerPilots {
protected:
    // Flies a battle with escorts, boats, a carrier and a convoy by these plans.
    void FlyBy(const std::string& text)
    {
        home_.Put("home/paiplan.pln", text);
        // One test flies many texts in the same home, and the compiled file of the flight before
        // must not stand in for the new text. Removing a file that does not exist is no error.
        std::filesystem::remove(home_.Folder() / "home/paiplan.plo");
        StartPilots(R"(
[group Carrier]
craft Buttress
start 200 0
order ship-await-returns
[group Dray]
craft Dray 2
returns Carrier
way1 0 -60
order patrol count 1
[group Guard]
craft Hackle 2
start -30 0
order escort
target Dray
[group Hoy]
craft Hoy
start 180 0 60
order board-give times 1
target Carrier
[group Foe]
craft Quoin 3
team 1
warhead missile
start 0 -150
order attack
target team 0)");
        FlySeconds(60, 59);
    }
    const std::string game_plans_ = ReadGameFile("data/paiplan.pln");
};

TEST_F(EditedPlans, ThatBoardAWaypointAreFlown)
{
    FlyBy(std::regex_replace(game_plans_, std::regex("CRUISEMANR"), "BOARDMANR"));
    AiContext ai(FindCraft("Hoy"));
    StartCraftPlan(ai.row, BuiltinPlan::formldr1pln);
    // Proves that the edit reached this plan; otherwise the next line would judge another
    // manoeuvre.
    ASSERT_EQ(ai.craft.manoeuvre, Manoeuvre::Board);
    EXPECT_TRUE(UpdateCourseOrder(ai));  // the manoeuvre is over at once
}

// Any target, manoeuvre, order or next plan compiles in the place of any other.
TEST_F(EditedPlans, WithWordsOutOfPlaceAreFlown)
{
    std::vector<std::string> words;
    std::istringstream text(game_plans_);
    for (std::string line; std::getline(text, line);) {
        std::ranges::replace(line, ',', ' ');
        std::istringstream code(line.substr(0, line.find(';')));
        for (std::string word; code >> word;) words.push_back(word);
    }
    // The last three letters tell the kinds apart: GET, ANR, RDR and pln. Empty means that the
    // word stays: a plan's own name, known by the target after it, and the marks that end a plan
    // or the text. Moving those would leave plans undefined, defined twice or cut short.
    const auto get_kind = [&](std::size_t i) -> std::string {
        const bool names_plan = words[i].ends_with("pln") && words[i + 1].ends_with("TARGET");
        if (names_plan || words[i] == "NULLORDR" || words[i] == "*") return "";
        return words[i].substr(words[i].size() - 3);
    };
    // A fixed seed makes the same edits on each run, so the flight number in a failure is enough
    // to repeat it.
    std::mt19937 random(16);
    for (int flight = 0; flight < CountDamagedFiles(20); ++flight) {
        std::string edited;
        for (std::size_t i = 0; i < words.size(); ++i) {
            std::size_t other = i;
            if (!get_kind(i).empty() && random() % 4 == 0) {
                // Draws from the untouched words until the kind fits. This ends, as the word
                // itself fits, and so a word may also replace itself.
                do other = random() % words.size();
                while (get_kind(other) != get_kind(i));
            }
            edited += words[other] + ' ';
        }
        FlyBy(edited);
        EXPECT_EQ(GetMissionClock(), 60) << flight;
    }
}

TEST(Plans, AreTakenFromTheCompiledFileUntilTheTextChanges)
{
    FreshHome home;
    const std::string text =
        "first, NOTARGET NULLMANR ;first comes here\n"
        "  UPDATECOURSEORDR later ALWAYSORDR first NULLORDR\n"
        "later HOMETARGET KAMIKAZEMANR NULLORDR * garbage";
    home.Put("own/plans.pln", text);
    ASSERT_EQ(LoadPlans("plans"), "");
    // Slots count from 0 in the order of definition. After target and manoeuvre, the pair 1, 1 is
    // UPDATECOURSEORDR to later, and 17, 0 is ALWAYSORDR back to first.
    const std::vector<int> first = {kKeepTarget, 0, 1, 1, 17, 0};
    EXPECT_EQ(GetCodeBytes("first"), first);
    EXPECT_EQ(GetCodeBytes("later"), (std::vector<int>{kHomeTarget, 31}));

    const std::string compiled = home.Get("home/plans.plo");
    ASSERT_EQ(compiled.size(), 87303u);
    // Without the text, only the compiled file can supply the plans.
    std::filesystem::remove(home.Folder() / "own/plans.pln");
    ASSERT_EQ(LoadPlans("plans"), "");
    EXPECT_EQ(GetCodeBytes("first"), first);

    home.Put("own/plans.pln", "*");
    ASSERT_EQ(LoadPlans("plans"), "");
    EXPECT_EQ(world.plan_count, 0);

    // A spoilt compiled file is ignored and left as it is. This one names an unknown order.
    std::string spoilt = compiled;
    spoilt[21768 + 2] = 99;
    home.Put("home/plans.plo", spoilt);
    home.Put("own/plans.pln", text);
    ASSERT_EQ(LoadPlans("plans"), "");
    EXPECT_EQ(GetCodeBytes("first"), first);
    EXPECT_EQ(home.Get("home/plans.plo"), spoilt);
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
        EXPECT_EQ(LoadPlans("bad"), (home.Folder() / "own/bad.pln, ").string() + fault);
        // A text with a fault must leave no compiled file behind.
        EXPECT_EQ(home.Get("home/bad.plo"), "");
    }
    FreshHome home;
    EXPECT_TRUE(LoadPlans("none").starts_with("cannot read none.pln: not found in /"));
}

}  // namespace
