/*
 * Turns the words of the mission language into the codes stored for them. The fixed vocabularies
 * are strings in which codes and words alternate; NameList::Find walks them pair by pair and
 * ignores letter case. Craft names are looked up in the world's type tables instead, and the names
 * of escort places are put together from three parts while searching. A failed lookup gives an
 * empty optional and throws nothing, so the caller decides what to report.
 */
#include "names.h"

#include <algorithm>
#include <cctype>

#include "base/bytes.h"
#include "base/text_lines.h"
#include "world/objects/type_tables.h"

bool IsSameWord(std::string_view a, std::string_view b)
{
    // With both ends given, std::equal compares the lengths too: "ace" does not match "aces", and
    // a shorter b is not read past its end.
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) {
        // tolower is undefined for negative values other than EOF, and a plain char above 127 may
        // be negative, hence the casts.
        return std::tolower(static_cast<unsigned char>(x)) ==
               std::tolower(static_cast<unsigned char>(y));
    });
}

std::optional<std::string_view> NameList::Find(std::string_view word) const
{
    // Looking for "Trained" in "0 novice 1 trained" gives the pair 0 and novice first, then 1 and
    // trained, and returns "1". The result is a view into names and no copy, so it is valid only
    // as long as the characters of the list.
    for (std::string_view rest = names; !rest.empty();) {
        // The code stands before its word, and the two initialisers run from left to right, so
        // their order matters.
        const std::string_view code = TakeWord(rest), name = TakeWord(rest);
        if (IsSameWord(name, word)) return code;
    }
    return {};
}

namespace names {

const NameList kType = {"type", "0 training 1 course 2 melee 3 campaign 4 combat"};
const NameList kSide = {"side", "0 tovan 1 kelmarin 2 blue 3 yellow 4 red 5 purple"};
const NameList kRank = {"rank", "0 novice 1 trained 2 seasoned 3 expert 4 ace 5 master"};
const NameList kDifficulty = {
    "difficulty", "0 always 1 easy 2 medium 3 hard 4 medium-hard 5 easy-medium 6 never"};
const NameList kWarhead = {"warhead",
                           "0 none 1 sinker 2 siege 3 missile 4 torpedo 5 swift 6 longtorp 7 stun "
                           "8 stuntorp 9 burr"};
const NameList kBeam = {"beam", "0 none 1 tow 2 jam 3 veil 4 lamp"};
const NameList kCountermeasure = {"countermeasure", "0 none 1 jammer 2 decoys"};
// The codes have gaps, here from 9 to 12, so a word's place in the list must not be taken for its
// code.
const NameList kStatus = {
    "status",
    "0 none 1 double-warheads 2 half-warheads 3 no-shields 4 weak-shields 5 no-turrets 6 no-drive "
    "7 empty-shields 8 add-shields 9 add-drive 12 double-shields 13 half-shields 14 mute-turrets "
    "16 add-both 20 invulnerable 21 endless"};
const NameList kStop = {"stop", "0 never 1 finished 2 won 3 lost"};
const NameList kAbort = {"abort",
                         "0 never 1 shields-out 2 lasers-out 3 warheads-out 4 hull-half 5 attacked "
                         "6 shields-half 7 shields-quarter 8 hull-quarter 9 hull-three-quarters"};
const NameList kChoice = {"choice", "0 fixed 1 all 2 tovan 3 kelmarin 4 list"};
const NameList kOrder = {
    "order",
    "0 hold 1 go-home 2 patrol 3 patrol-evade 4 meet 5 lie-disabled 6 await-boarding 7 attack "
    "8 attack-escorts 9 protect 10 escort 11 disable 12 board-give 13 board-take "
    "14 board-exchange 15 board-capture 16 board-destroy 17 board-pickup 18 drop-off 19 wait "
    "21 ship-patrol 22 ship-await-returns 23 ship-await-launches 24 ship-protect 26 ship-attack "
    "27 ship-disable 29 ship-jump 31 board-contact 32 board-repair 36 self-destruct 37 ram "
    "39 none"};
const NameList kKind = {
    "kind",
    "1 group 2 craft 3 class 5 side 6 order 7 state 8 category 9 rank 10 status 11 everything "
    "12 team 13 player 15 not-group 16 not-craft 17 not-class 19 not-side 20 not-category "
    "21 not-team 22 not-player 23 pool 24 not-pool"};
const NameList kObjectClass = {
    "class", "0 fighter 1 light 2 utility 3 line 4 capital 5 station 8 mine 9 marker 10 rock"};
const NameList kState = {
    "state",
    "0 captured 1 identified 2 boarded 3 has-boarded 4 disabled 5 attacked 6 damaged 7 special "
    "8 not-special 9 player-flown 10 computer-flown 11 not-attacked 12 working 13 not-captured "
    "14 not-identified 16 not-boarded 18 has-not-boarded"};
const NameList kCondition = {
    "condition",
    "0 always 1 arrived 2 destroyed 3 attacked 4 captured 5 identified 6 boarded 7 has-boarded "
    "8 disabled 9 survives 10 none 12 finished 13 won 14 lost 17 bonus-lost 20 called-help "
    "21 shields-out 22 hull-half 23 warheads-out 24 lasers-out 30 docked-with 32 docking "
    "34 shields-half 35 shields-quarter 36 hull-quarter 37 hull-three-quarters 38 impossible "
    "39 counts 41 flown 42 unflown 43 gone 44 taken 45 failed 46 carried-off"};
const NameList kAmount = {
    "amount",
    "0 all 1 three-quarters 2 half 3 quarter 4 any 5 all-but-one 6 special 7 all-but-special "
    "10 all-arrived 11 three-quarters-arrived 12 half-arrived 13 quarter-arrived "
    "15 all-but-one-arrived 16 two-thirds 17 third 18 each 19 each-special"};
const NameList kSet = {"set", "0 primary 1 prevent 2 bonus"};
// Some codes here are letters, and those of the roles all are. That is why Find returns text and
// leaves it to the caller to make a number of it.
const NameList kWho = {"who", "1 team0 2 team1 A all O others F friends H enemies"};
const NameList kRole = {"role",
                        "COM command BAS base STA station MIS mission CON convoy STR strike "
                        "REL reload PRI primary SEC secondary TER tertiary RES reserve MAN manned"};
const NameList kFace = {"face", "0 north 1 south 2 east 3 west 4 above 5 below"};
const NameList kRamp = {"ramp", "0 green 1 red 2 yellow 3 blue 4 purple"};

// A new list has to be entered here as well, or kAll will not contain it. The span only refers to
// this array, which therefore has to be static.
static constexpr const NameList* kLists[] = {
    &kType,   &kSide,      &kRank,   &kDifficulty, &kWarhead, &kBeam, &kCountermeasure,
    &kStatus, &kStop,      &kAbort,  &kChoice,     &kOrder,   &kKind, &kObjectClass,
    &kState,  &kCondition, &kAmount, &kSet,        &kWho,     &kRole, &kFace,
    &kRamp};
const std::span<const NameList* const> kAll = kLists;

std::optional<int> FindCraft(std::string_view name)
{
    // Code 0 means no craft. The loop starts at 1, so this word needs its own test.
    if (IsSameWord(name, "none")) return 0;
    for (int code = 1; code < kCraftCodes; ++code) {
        const ObjectTypeRecord& type = object_types[code];
        const bool is_craft = type.craft_row != kNoCraftType;
        // A record counts if it has a row in the craft table or carries the group flag. The first
        // kind goes by the short name in that row, the second by the record's own name. The lowest
        // matching code wins.
        if (!is_craft && !(type.group_flags & kNotCraftGroup)) continue;
        if (IsSameWord(name,
                       is_craft ? GetText(craft_types[type.craft_row].short_name) : type.name))
            return code;
    }
    return {};
}

std::optional<int> FindEscortPlace(std::string_view place)
{
    constexpr std::string_view kHeights[] = {"above", "level", "below"},
                               kRows[] = {"ahead", "beside", "behind"},
                               kSides[] = {"left", "middle", "right"};
    // The index is 9 * height + 3 * row + side. For 23 the parts are 23 / 9 = 2, 23 / 3 % 3 = 1
    // and 23 % 3 = 2, which makes "below-beside-right".
    for (int i = 0; i < 27; ++i) {
        const std::string name = std::string(kHeights[i / 9]) + '-' +
                                 std::string(kRows[i / 3 % 3]) + '-' + std::string(kSides[i % 3]);
        // Only the full name with both hyphens matches; a part left out is not filled in with
        // "level" or "middle".
        if (IsSameWord(place, name)) return i;
    }
    return {};
}

}  // namespace names
