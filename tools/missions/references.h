// What a mission's lines may refer to by name, and the conditions and targets made of such names.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "source.h"

class MissionNames {
public:
    explicit MissionNames(const std::vector<Section>& sections);

    int TakeGroup(Line& line) const;  // by name or number
    int TakeTeam(Line& line) const;
    void TakeTeams(Line& line, std::uint8_t (&flags)[kTeams]) const;  // all that follow

private:
    std::vector<std::string> groups_;
    std::array<std::string, kTeams> teams_;
};

// Takes a craft's name and returns its code. "none" has the code 0.
int TakeCraft(Line& line, int least_code = 1);

struct Target {
    std::uint8_t kind, value;
};
Target TakeTarget(Line& line, const MissionNames& names);

// A condition like "Tench destroyed any and Rudd arrived", or "(A or B) and (C or D)".
struct TriggerPairs {
    TriggerPair first, second;
    bool either;  // one of the two pairs is enough
};
TriggerPairs TakeCondition(Line& line, const MissionNames& names);
TriggerPair TakePair(Line& line, const MissionNames& names);  // at most two triggers
