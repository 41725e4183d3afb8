/*
 * Turns the text of a mission into its records and a list of mistakes sorted by line.
 * CompileMission splits the text into sections, collects the names, moves the header to the front
 * and hands each section to the function for its kind; these share one MissionWork, which refers
 * to the result. Mistakes are gathered instead of ending the work. What depends on several groups
 * is settled after the last section.
 */
#include "compiler.h"

#include <algorithm>
#include <set>

#include "base/text_lines.h"
#include "sections.h"
#include "world/mission/mission_codes.h"

namespace {

// A kind of section, and what compiles it. The names of all sections are known before, so a section
// may refer to a later one.
struct SectionKind {
    const char* name;
    void (*compile)(Section&, MissionWork&);
};
constexpr SectionKind kSectionKinds[] = {
    {"mission", CompileHeader},   {"team", CompileTeam},       {"group", CompileGroup},
    {"goal", CompileGoal},        {"message", CompileMessage}, {"briefing", CompileBriefing},
    {"description", CompileText}, {"won", CompileText},        {"lost", CompileText},
};

// Lines with these keys add to each other. Of any other a section has one, for the next would
// replace it.
constexpr std::string_view kAddingKeys[] = {
    "allies", "alt",   "bytes", "caption-text", "done",   "else",     "failed", "for",
    "goal",   "order", "role",  "sidename",     "target", "tag-text", "todo",
};

// Reports the second and later lines with a key that may stand once. Event lines are passed over,
// for several can share a time.
void FindRepeatedKeys(const Section& section, std::vector<SourceMistake>& mistakes)
{
    std::set<std::string_view> keys;
    for (const Line& line : section.lines) {
        const std::string_view key = line.Peek()->text;
        const bool is_event = ParseNumber(key).has_value();  // of a briefing
        if (!is_event && !std::ranges::count(kAddingKeys, key) && !keys.insert(key).second)
            mistakes.push_back({line.number, '"' + std::string(key) + "\" stands here already"});
    }
}

void CompileSection(Section& section, MissionWork& work)
{
    if (section.kind.empty()) return;
    FindRepeatedKeys(section, work.mistakes);
    // A Mistake that a section's function lets out, such as one about the section as a whole, is
    // put down to the heading.
    Attempt(section.heading, work.mistakes, [&] {
        for (const SectionKind& kind : kSectionKinds)
            if (section.kind == kind.name) return kind.compile(section, work);
        throw Mistake{"there is no section \"" + section.kind + "\""};
    });
}

}  // namespace

CompiledMission CompileMission(std::string_view source)
{
    CompiledMission result;
    std::vector<Section> sections = ReadSections(source, result.mistakes);
    const MissionNames names(sections);
    MissionWork work{result.mission, result.mistakes, names, {}, 0, {}};
    // The version says how long texts may be.
    std::ranges::stable_partition(sections,
                                  [](const Section& section) { return section.kind == "mission"; });
    MissionFile& mission = result.mission;
    for (Section& section : sections) {
        CompileSection(section, work);
        // After a first mistake the other sections are still compiled to find theirs, but the
        // codes of a broken mission are not checked.
        if (!result.mistakes.empty()) continue;
        // Looks at the mission after each section, so that a wrong code is reported at the section
        // that brought it in.
        if (std::string fault = FindWrongCode(mission); !fault.empty())
            result.mistakes.push_back({section.heading.number, fault});
    }

    mission.header.group_count = static_cast<std::int16_t>(mission.groups.size());
    mission.header.message_count = static_cast<std::int16_t>(mission.messages.size());
    // Waits until here because a delivered group may stand below the one that delivers it.
    for (const auto& [line, group] : work.deliveries)
        if (mission.groups[group].arrival_a.a.condition != Condition::None)
            result.mistakes.push_back({line, "the delivered group must have \"arrive none\""});
    // The mistakes come from several passes. A stable sort leaves those of one line in the order
    // they were found.
    std::stable_sort(result.mistakes.begin(), result.mistakes.end(),
                     [](const auto& a, const auto& b) { return a.line < b.line; });
    return result;
}

// "bytes 4 0a1b 2c" writes 0a at offset 4, 1b at 5 and 2c at 6. Bytes ahead of a mistake are
// already written when it is thrown.
void WriteRecordBytes(Line& line, std::span<std::uint8_t> record)
{
    std::size_t offset = line.TakeNumber(0, static_cast<int>(record.size()) - 1);
    do {
        std::string digits = line.Take("hexadecimal bytes").text;
        while (!digits.empty()) {
            const auto byte = ParseHexadecimal(digits.substr(0, 2));
            // A digit left over is refused: "0a1" fails at its "1".
            if (digits.size() < 2 || !byte) throw Mistake{"bytes are written as 0a1b2c"};
            if (offset == record.size()) throw Mistake{"the record ends before these bytes"};
            record[offset++] = static_cast<std::uint8_t>(*byte);
            digits.erase(0, 2);
        }
    } while (!line.AtEnd());
}
