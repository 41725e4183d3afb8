// How "strings.txt" is laid out: sections of fixed length, one entry a line, in this order. Lines
// that begin with two slashes are ignored.
#pragma once

#include <array>

#include "cockpit/flight_texts.h"
#include "world/mission/mission_codes.h"
#include "world/objects/type_tables.h"

// The phrases of the goals page come in four blocks: failed, still to do, done, must not happen. In
// a block each condition has a row, with one phrase or with one for each form (all, half, ...).
constexpr int kPhraseForms = 14;
constexpr int kPhraseRows = 4 * kConditions;

constexpr int CountPhrases(int row)
{
    constexpr int kUnusedCondition = 19;  // has lines for all forms, too
    const int condition = row % kConditions;
    const bool by_amount = (condition >= Condition::Arrived && condition <= Condition::Disabled) ||
                           condition == Condition::Finished || condition == kUnusedCondition ||
                           condition >= Condition::Gone;
    return by_amount ? kPhraseForms : 1;
}

constexpr int kGoalPhrases = [] {
    int entries = 0;
    for (int row = 0; row < kPhraseRows; ++row) entries += CountPhrases(row);
    return entries;
}();

constexpr int kMessageTemplates = 417;

// The entries of sections 1 to 25. Section 5 holds the masculine phrases; those of the feminine
// (26) and the neuter (27) follow only if the names of section 23 need them.
inline constexpr std::array kTextSections = {
    11, 36, 5,  1,  kGoalPhrases,      14,          2,  9,  8,
    3,  7,  16, 20, kMessageTemplates, 18,          14, 33, 40,
    4,  9,  14, 16, kCraftTypes,       kCraftTypes, 10};
constexpr int kMessageSection = static_cast<int>(TextSection::Messages);
constexpr int kCraftNameSection = static_cast<int>(TextSection::CraftNames);
constexpr std::size_t kLongestText = 1022;
constexpr std::size_t kLongestMessage = 69;
