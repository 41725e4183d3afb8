// One function for each kind of section, which puts what the section says into the mission.
#pragma once

#include <set>
#include <span>
#include <string>

#include "references.h"

struct MissionWork {
    MissionFile& mission;
    std::vector<SourceMistake>& mistakes;
    const MissionNames& names;
    struct Delivery {
        int line, group;
    };
    std::vector<Delivery> deliveries;  // groups that drop-off orders name
    int briefings;                     // compiled so far
    std::set<std::string> sections;    // compiled so far, of those that stand only once

    void ExpectFirst(const std::string& section)
    {
        if (!sections.insert(section).second) throw Mistake{"a second section \"" + section + '"'};
    }
};

// Top speeds, time limits and delays are kept as bytes, in steps of 5.
constexpr int kCoarseStep = 5, kMostCoarse = 255 * kCoarseStep;

// group_section.cpp
void CompileGroup(Section& section, MissionWork& work);
// briefing_section.cpp
void CompileBriefing(Section& section, MissionWork& work);
// other_sections.cpp
void CompileHeader(Section& section, MissionWork& work);
void CompileTeam(Section& section, MissionWork& work);
void CompileGoal(Section& section, MissionWork& work);
void CompileMessage(Section& section, MissionWork& work);
void CompileText(Section& section, MissionWork& work);

// compiler.cpp: Reads the rest of "bytes OFFSET HEX", which sets bytes that have no key.
void WriteRecordBytes(Line& line, std::span<std::uint8_t> record);
template <class Record>
void WriteRecordBytes(Line& line, Record& record, std::size_t size = sizeof(Record))
{
    WriteRecordBytes(line, std::span(reinterpret_cast<std::uint8_t*>(&record), size));
}
