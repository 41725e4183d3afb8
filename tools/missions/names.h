// The words of the mission language and the codes that they stand for.
#pragma once

#include <optional>
#include <span>
#include <string_view>

// "0 novice 1 trained": codes and their words, in turn. Letter case does not matter.
struct NameList {
    std::string_view kind;  // what a word of the list is called
    std::string_view names;

    std::optional<std::string_view> Find(std::string_view word) const;  // its code, "1" or "COM"
};
bool IsSameWord(std::string_view a, std::string_view b);

namespace names {

extern const NameList kType, kSide, kRank, kDifficulty, kWarhead, kBeam, kCountermeasure, kStatus,
    kStop, kAbort, kChoice, kOrder, kKind, kObjectClass, kState, kCondition, kAmount, kSet, kWho,
    kRole, kFace, kRamp;
extern const std::span<const NameList* const> kAll;

std::optional<int> FindCraft(std::string_view name);         // the craft code
std::optional<int> FindEscortPlace(std::string_view place);  // "above-ahead-left"

}  // namespace names
