// The mission compiler: a mission as text, in the language of data/missions/FORMAT.md, becomes a
// mission as the game reads it. The records are the game's own.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "world/mission/mission_file.h"

struct SourceMistake {
    int line;  // 0: the text as a whole
    std::string what;
};

// A mission with a mistake is of no use. All mistakes are found at once, one a line.
struct CompiledMission {
    MissionFile mission;
    std::vector<SourceMistake> mistakes;
};
CompiledMission CompileMission(std::string_view source);
