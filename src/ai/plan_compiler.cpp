// People write the plan file; this compiles it into the table and the code that pilots fly by. The
// result is kept in a file of its own, and used until the text is newer.
#include "ai/plan_compiler.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>
#include <span>
#include <vector>

#include "ai/pilots.h"
#include "ai/plan_table.h"
#include "platform/derived_files.h"
#include "platform/files.h"
#include "world/world.h"

namespace {

struct NamedCode {
    std::string_view name;
    std::uint8_t code;
};

// The codes go into the plan's first byte. GetPlanWaypoint in plan_driver.cpp has cases of its own
// for the meeting, primary and home codes and sends the rest to the waypoint that the craft is on,
// while kKeepTarget leaves the target alone. "0x80" is matched as a word like the others, not read
// as a number.
constexpr NamedCode TargetNames[] = {
    {"LOCATARGET", kMeetingTarget},
    {"NORMALTARGET", kRouteTarget},
    {"PRIMARYTARGET", kPrimaryTarget},
    {"HOMETARGET", kHomeTarget},
    {"NULLTARGET", kKeepTarget},
    {"NOTARGET", kKeepTarget},
    // Other words for the route, each with a code of its own.
    {"LOCBTARGET", 250},
    {"ABORTTARGET", 251},
    {"0x80", 128},
};

// The names of the manoeuvres, by code.
constexpr std::string_view ManoeuvreNames[kNamedManoeuvres] = {
    "NULLMANR",
    "TURNINSIDEMANR",
    "SPLITSMANR",
    "IMMELMANNMANR",
    "SCISSORSMANR",
    "RENDEZVOUSMANR",
    "CRUISEMANR",
    "HEADTOWARDFULLMANR",
    "RUNAWAYMANR",
    "HEADONATTACKMANR",
    "FOLLOWLEADERMANR",
    "SETUPATTACKMANR",
    "ATTACKMANR",
    "ZOOMMANR",
    "DIVEMANR",
    "SPLITSDIVEMANR",
    "SPEEDAWAYMANR",
    "ESCORTMANR",
    "BOARDMANR",
    "AWAITBOARDMANR",
    "HEADTOWARDMANR",
    "INTOHYPERSPACEMANR",
    "OUTOFHYPERSPACEMANR",
    "ROCKETATTACKMANR",
    "TURNAWAYMANR",
    "STOPMANR",
    "OUTOFHANGARMANR",
    "EVASIVEMANR",
    "AVOIDSTARSHIPMANR",
    "WAITMANR",
    "DROPOFFMANR",
    "KAMIKAZEMANR",
};

// The place of a name is its code, and OrderHandlerTable in plan_driver.cpp is indexed with the
// same code, so both lists must change together. NULLORDR must stay first, because code 0 ends a
// plan's list of orders: WAITRUNORDR, for instance, is code 10 in both.
constexpr std::string_view OrderNames[kOrderCodes] = {
    "NULLORDR",
    "UPDATECOURSEORDR",
    "UNDERATTACKORDR",
    "STILLATTACKORDR",
    "FLYHOMEORDR",
    "FIGHTERSHOOTORDR",
    "GUNNERSELFDEFENSEORDR",
    "GUNNEROFFENSEORDR",
    "MISSILEDEFENSEORDR",
    "SCANFORTARGETORDR",
    "WAITRUNORDR",
    "BREAKOFFORDR",
    "LEADERDEADORDR",
    "COVERLEADERORDR",
    "FOLLOWLEADATKORDR",
    "ABORTATKORDR",
    "ONTAILORDR",
    "ALWAYSORDR",
    "CHECKESCORTORDR",
    "LEADERGOHOMEORDR",
    "HYPERSPACEORDR",
    "ENTERHANGARORDR",
    "MOTHERSHIPORDR",
    "ESCORTTARGETORDR",
    "LOOKFORDISABLEORDR",
    "ABORTBOARDORDR",
    "RETURNBOARDORDR",
    "AWAITBOARDORDR",
    "MAKEDISABLEDORDR",
    "NEARTARGETORDR",
    "ROCKETSONBOARDORDR",
    "AVOIDHITORDR",
    "WAITFORALLRETURNORDR",
    "WAITFORALLCREATEORDR",
    "EVASIVEORDR",
    "NEWTARGETORDR",
    "AVOIDSTARSHIPORDR",
    "CHECKHYPERORDR",
    "STOPGOHOMEORDR",
    "COMPLETEGOHOMEORDR",
    "COMPLETEGOOTHERORDR",
    "COMPLETEFOLLOWORDR",
    "WAITGOOTHERORDR",
    "ORDERSWITCHORDR",
    "KILLSELFORDR",
    "DROPOFFDESTORDR",
    "ABORTMOTHERWAITORDR",
    "PLAYERINPUTORDR",
};

// The code is the index of the name. Case counts, and an empty word, which stands for the end of
// the text, matches no listed name.
std::optional<int> FindName(std::span<const std::string_view> names, std::string_view name)
{
    const auto found = std::ranges::find(names, name);
    if (found == names.end()) return {};
    return static_cast<int>(found - names.begin());
}

std::optional<int> FindTargetName(std::string_view name)
{
    for (const NamedCode& target : TargetNames)
        if (target.name == name) return target.code;
    return {};
}

std::optional<int> FindManoeuvreName(std::string_view name)
{
    return FindName(ManoeuvreNames, name);
}

using PlanTable = std::array<PlanEntry, kPlanSlots>;
using PlanCodeBuffer = decltype(plan_code);

// Words divided by blanks, line ends and commas; a ";" where a word could begin hides the rest of
// its line.
class PlanWords {
public:
    explicit PlanWords(std::string_view text) : rest_(text) {}

    // The word is a view into the text given to the constructor, so that text must outlive it. A
    // ";" inside a word does not start a comment: "a;b" is one word.
    std::string_view Next()  // empty at the end
    {
        constexpr std::string_view kSeparators = " \t\r\n,";
        while (!rest_.empty()) {
            if (rest_.front() == ';')
                Skip(rest_.find('\n'));
            else if (kSeparators.find(rest_.front()) != kSeparators.npos)
                Skip(1);
            else
                break;
        }
        // For the last word of a text without a closing line end, find_first_of gives npos, and
        // substr then takes all that is left.
        const std::string_view word = rest_.substr(0, rest_.find_first_of(kSeparators));
        Skip(word.size());
        return word;
    }
    // Words hold no line ends, so this is still the line of the word read last, which lets an
    // error name the right line.
    int Line() const { return line_; }

private:
    void Skip(std::size_t count)
    {
        // A comment on the last line has no line end after it, so the count can be npos here; it
        // must shrink to what is left.
        count = std::min(count, rest_.size());
        line_ += static_cast<int>(std::ranges::count(rest_.substr(0, count), '\n'));
        rest_.remove_prefix(count);
    }
    std::string_view rest_;
    int line_ = 1;
};

// Compiles in one pass. A plan gets its slot when its name is first met, whether as a definition
// or as the successor in an earlier plan, so plans may refer to later ones. The table and the code
// must be all zero at the start: an empty name marks a free slot, and names are copied in without
// their closing 0.
class PlanCompiler {
public:
    PlanCompiler(std::string_view text, PlanTable& table, PlanCodeBuffer& code)
        : words_(text), table_(table), code_(code)
    {
    }

    // Compiles the whole text. Returns an empty string, or the line and what is wrong with it.
    std::string Compile()
    {
        while (error_.empty()) {
            const std::string_view name = words_.Next();
            if (name.empty()) Fail("the closing * is missing");
            if (name.empty() || name.front() == '*') break;
            CompilePlan(name);
        }
        // Successors may be named before they are defined, so a slot that was taken but never
        // defined shows up only after the whole text is read.
        for (const PlanEntry& plan : table_)
            if (error_.empty() && plan.name[0] != 0 && plan.defined != 1)
                Fail("nobody defines the plan ", plan.name);  // known at the last line
        return error_;
    }

private:
    // Writes the target, the manoeuvre, then pairs of order and successor slot, and a single 0 at
    // the end. A plan with two orders thus takes 2 + 2 * 2 + 1 = 7 bytes.
    void CompilePlan(std::string_view name)
    {
        const int slot = FindOrTakeSlot(name);
        if (slot < 0) return;
        if (table_[slot].defined) return Fail("this plan was defined before: ", name);
        table_[slot].defined = 1;
        table_[slot].code_offset = size_;
        Put(ReadCode(FindTargetName, "target"));
        Put(ReadCode(FindManoeuvreName, "manoeuvre"));
        while (error_.empty()) {
            const int order = ReadCode(FindOrderName, "order");
            Put(order);
            // NULLORDR has no successor after it; the next word is already the name of another
            // plan or the closing *.
            if (order == 0) return;
            Put(FindOrTakeSlot(words_.Next()));
        }
    }

    int FindSlot(std::string_view name) const  // kPlanSlots: none
    {
        const auto found =
            std::ranges::find_if(table_, [&](const PlanEntry& plan) { return plan.name == name; });
        return static_cast<int>(found - table_.begin());
    }
    int FindFreeSlot() const { return FindSlot(""); }

    // A name must be shorter than its field, so that at least one 0 stays behind it and
    // comparisons stop there.
    int FindOrTakeSlot(std::string_view name)  // takes a free one for a new name; -1: fails
    {
        if (name.empty() || name.size() >= sizeof table_[0].name) {
            Fail("this is no name of a plan: ", name);
            return -1;
        }
        // FindSlot returns kPlanSlots for an unknown name, so 0 is a real slot here, unlike in
        // FindPlanSlot.
        if (const int slot = FindSlot(name); slot != kPlanSlots) return slot;
        const int free = FindFreeSlot();
        if (free == kPlanSlots) {
            Fail("there is no room for another plan: ", name);
            return -1;
        }
        std::ranges::copy(name, table_[free].name);
        return free;
    }

    // At the end of the text the word is empty and fails as unknown, so a plan that is cut off
    // can't keep the loop in CompilePlan running.
    int ReadCode(std::optional<int> (*find)(std::string_view), std::string_view what)
    {
        const std::string_view name = words_.Next();
        const std::optional<int> code = find(name);
        if (!code) Fail("unknown " + std::string(what) + ' ', name);
        return code.value_or(-1);
    }

    void Put(int byte)  // -1 has failed before, and puts nothing
    {
        // Nothing is written from kPlanCodeBytes on, so the two spare bytes at the end of
        // plan_code stay 0, as GetPlanCode needs.
        if (size_ == kPlanCodeBytes)
            Fail("the plans are too long");
        else if (byte >= 0)
            code_[size_++] = static_cast<std::uint8_t>(byte);
    }

    void Fail(std::string_view what, std::string_view name = "")
    {
        // Just the first error is kept, since later ones may merely follow from it. A failure
        // doesn't stop the caller; the loops end when they next test error_.
        if (error_.empty())
            error_ = "line " + std::to_string(words_.Line()) + ": " + std::string(what) +
                     std::string(name);
    }

    PlanWords words_;
    PlanTable& table_;
    PlanCodeBuffer& code_;
    // The bytes written so far, and so also the offset at which the next plan begins.
    int size_ = 0;
    std::string error_;
};

// ---- The compiled file: both blocks, each after its length

constexpr std::size_t kPlanFileBytes = 4 + sizeof(PlanTable) + 4 + kPlanCodeBytes;
// The blocks are copied as they lie in memory, so a change to PlanEntry changes the file's format.
// The sum is 4 + 21760 + 4 + 65535 = 87303.
static_assert(sizeof(PlanTable) == 21760 && kPlanFileBytes == 87303);

// Says whether a plan's code ends, and names only orders and plans that exist.
bool IsCodeSound(const PlanEntry& plan, const PlanTable& table, const PlanCodeBuffer& code)
{
    // The target byte goes unchecked, because GetPlanWaypoint has a default for codes that it
    // doesn't list.
    if (!HasCode(plan) || code[plan.code_offset + 1] >= kNamedManoeuvres) return false;
    // Orders lie at every second byte after target and manoeuvre: for offset 100 at 102, 104 and
    // so on. The last possible i is 65534, and its successor at 65535 falls into the spare bytes,
    // still inside the array.
    for (int i = plan.code_offset + 2; i < kPlanCodeBytes; i += 2) {
        if (code[i] == 0) return true;
        if (code[i] >= kOrderCodes || table[code[i + 1]].name[0] == 0) return false;
    }
    return false;
}

// Free slots pass unchecked. In the others the last byte of the name must be 0, or reading the
// name would run on into the fields behind it.
bool IsSound(const PlanTable& table, const PlanCodeBuffer& code)
{
    return std::ranges::all_of(table, [&](const PlanEntry& plan) {
        return plan.name[0] == 0 ||
               (plan.name[sizeof plan.name - 1] == 0 && IsCodeSound(plan, table, code));
    });
}

// The blocks are overwritten before they are checked, so after false they may hold rubbish;
// LoadPlans then compiles, which clears them first. The exact size test keeps the copies inside
// the file.
bool ReadCompiledPlans(const std::string& name, PlanTable& table, PlanCodeBuffer& code)
{
    const auto file = platform::ReadFile(name, platform::Places::Local);
    if (!file || file->size() != kPlanFileBytes) return false;
    std::int32_t table_bytes = 0, code_bytes = 0;
    const std::uint8_t* at = file->data();
    const auto take = [&](void* block, std::size_t bytes) {
        std::memcpy(block, at, bytes);
        at += bytes;
    };
    take(&table_bytes, 4);
    take(&table, sizeof table);
    take(&code_bytes, 4);
    take(code.data(), kPlanCodeBytes);
    return table_bytes == sizeof table && code_bytes == kPlanCodeBytes && IsSound(table, code);
}

// Must put the blocks in the order in which ReadCompiledPlans takes them. The spare bytes of the
// code are left out.
void WriteCompiledPlans(const std::string& name, const std::string& source, const PlanTable& table,
                        const PlanCodeBuffer& code)
{
    std::vector<std::uint8_t> file(kPlanFileBytes);
    std::uint8_t* at = file.data();
    const auto put = [&](const void* block, std::size_t bytes) {
        std::memcpy(at, block, bytes);
        at += bytes;
    };
    const std::int32_t table_bytes = sizeof table, code_bytes = kPlanCodeBytes;
    put(&table_bytes, 4);
    put(&table, sizeof table);
    put(&code_bytes, 4);
    put(code.data(), kPlanCodeBytes);
    // If the file can't be written, the text is compiled again next time.
    platform::WriteDerivedFile(name, file, source);
}

// Compiles the text into the world's table and keeps the result in the compiled file. Returns an
// empty string, or what is wrong.
std::string CompilePlans(const std::string& text_name, const std::string& compiled_name)
{
    // Cleared before the text is read, so a missing text leaves no plans rather than old ones.
    // PlanCompiler also relies on the zeros.
    world.plans = {};
    plan_code = {};
    const auto text = platform::ReadFile(text_name);
    if (!text) return text.fault;
    const std::string_view characters(reinterpret_cast<const char*>(text->data()), text->size());
    const std::string error = PlanCompiler(characters, world.plans, plan_code).Compile();
    if (!error.empty()) return platform::DescribeFile(text_name) + ", " + error;
    WriteCompiledPlans(compiled_name, text_name, world.plans, plan_code);
    return {};
}

}  // namespace

std::optional<int> FindOrderName(std::string_view name)
{
    return FindName(OrderNames, name);
}

std::string LoadPlans(std::string_view base_name)
{
    const std::string text_name = std::string(base_name) + ".pln";
    const std::string compiled_name = std::string(base_name) + ".plo";
    // The compiled file is read only while it is current; if it is stale or fails its checks, the
    // text is compiled instead.
    if (!platform::IsDerivedFileCurrent(compiled_name, text_name) ||
        !ReadCompiledPlans(compiled_name, world.plans, plan_code)) {
        if (std::string error = CompilePlans(text_name, compiled_name); !error.empty())
            return error;
    }
    // Counted from the table, so the number comes out the same way for both sources. After an
    // error the old count stands.
    world.plan_count = static_cast<std::int32_t>(std::ranges::count_if(
        world.plans, [](const PlanEntry& plan) { return plan.name[0] != 0; }));
    return {};
}
