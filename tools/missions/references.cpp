/*
 * Reads the parts of a line that refer to something else in the mission: groups, teams, craft,
 * targets and the conditions built from them. MissionNames first collects the names from the
 * section headings, and the Take functions then look words up in it. TakeCondition reads up to two
 * brackets, a bracket reads one or two triggers, and a trigger reads a target, a condition and
 * perhaps an amount. The words are consumed from the Line as they are understood, so the order of
 * the calls is the grammar.
 */
#include "references.h"

#include <algorithm>

#include "base/text_lines.h"
#include "world/mission/mission_codes.h"
#include "world/objects/type_tables.h"

namespace {

// Returns whether a joining word was there. If not, either is set to false and the word stays for
// the caller.
bool TakeCombination(Line& line, bool& either)
{
    either = line.Skip("or");
    return either || line.Skip("and");
}

// Only looks ahead: the word may just as well be an "and" or a closing bracket that belongs to the
// caller.
bool HasAmount(const Line& line)
{
    const Word* next = line.Peek();
    return next && !next->quoted && names::kAmount.Find(next->text);
}

Trigger TakeTrigger(Line& line, const MissionNames& names)
{
    if (line.Skip("always")) return {};
    if (line.Skip("none")) return {Condition::None, 0, 0, 0};
    const Target target = TakeTarget(line, names);
    // An amount left out stays 0, which is "all". The line side red destroyed half gives condition
    // 2, kind 5, target 4 and amount 2.
    Trigger trigger{0, target.kind, target.value, 0};
    trigger.condition = static_cast<std::uint8_t>(line.TakeCode(names::kCondition));
    if (HasAmount(line)) trigger.amount = static_cast<std::uint8_t>(line.TakeCode(names::kAmount));
    return trigger;
}

TriggerPair TakeBracket(Line& line, const MissionNames& names)
{
    const bool bracket = line.Skip("(");
    TriggerPair pair{TakeTrigger(line, names), {}, {}, 0};
    // Without a bracket just one trigger is taken, and a following "and" or "or" is left to
    // TakeCondition.
    if (!bracket) return pair;
    if (bool either; TakeCombination(line, either)) {
        pair.b = TakeTrigger(line, names);
        pair.either = either;
    }
    if (!line.Skip(")")) throw Mistake{"a bracket holds one trigger or two, and ends with )"};
    return pair;
}

// A trigger names a class by a craft that belongs to it.
int FindCraftOfClass(int object_class)
{
    for (int code = 1; code < kCraftCodes; ++code) {
        const int type = GetTypeOfCraftCode(code);
        // The lowest code of the class is taken. It is at least 1, so the caller can subtract one.
        if (type != 0 && object_types[type].object_class == object_class) return code;
    }
    throw Mistake{"there is no craft of this class"};
}

// Reads the value that suits the kind of target. Craft, classes and players are stored one lower
// than their code or number: player 1 becomes 0.
std::uint8_t TakeTargetValue(Line& line, int kind, const MissionNames& names)
{
    const auto byte = [](int value) { return static_cast<std::uint8_t>(value); };
    switch (kind) {
        case TargetKind::Group:
        case TargetKind::NotGroup:
            return byte(names.TakeGroup(line));
        case TargetKind::Craft:
        case TargetKind::NotCraft:
            return byte(TakeCraft(line) - 1);
        case TargetKind::Class:
        case TargetKind::NotClass:
            return byte(FindCraftOfClass(line.TakeCode(names::kObjectClass)) - 1);
        case TargetKind::Side:
        case TargetKind::NotSide:
            return byte(line.TakeCode(names::kSide));
        case TargetKind::Order:
            return byte(line.TakeCode(names::kOrder));
        case TargetKind::State:
            return byte(line.TakeCode(names::kState));
        case TargetKind::Rank:
            return byte(line.TakeCode(names::kRank));
        case TargetKind::Status:
            return byte(line.TakeCode(names::kStatus));
        case TargetKind::Everything:
            // This kind has no value, so no word is taken from the line.
            return 0;
        case TargetKind::Team:
        case TargetKind::NotTeam:
            return byte(names.TakeTeam(line));
        case TargetKind::Player:
        case TargetKind::NotPlayer:
            return byte(line.TakeNumber(1, 255) - 1);
        default:
            // Kinds without a word list of their own, such as category and pool, take a plain
            // number.
            return byte(line.TakeNumber(0, 255));
    }
}

// Takes a name of the list, or the number of its place.
int TakeNamed(Line& line, const std::string& kind, std::span<const std::string> names)
{
    const Word word = line.Take("a " + kind);
    const auto is_meant = [&](const std::string& name) {
        // Unnamed entries are skipped here and can only be reached by their number.
        return !name.empty() && IsSameWord(name, word.text);
    };
    const auto found = std::ranges::find_if(names, is_meant);
    if (found != names.end()) {
        // Two equal names are an error only when a line uses one of them.
        if (std::any_of(found + 1, names.end(), is_meant))
            throw Mistake{"two " + kind + "s are called \"" + word.text + "\""};
        return static_cast<int>(found - names.begin());
    }
    // Names go before numbers, so a group called "2" hides the place 2. Places count from 0.
    const auto number = ParseNumber(word.text);
    if (number && *number >= 0 && *number < std::ssize(names)) return *number;
    throw Mistake{"there is no " + kind + " \"" + word.text + "\""};
}

}  // namespace

MissionNames::MissionNames(const std::vector<Section>& sections)
{
    for (const Section& section : sections) {
        // Works on a copy, since the Compile functions still have to take the words of the heading
        // themselves. Reading the headings up front lets a line name a group whose section comes
        // later.
        Line heading = section.heading;
        const auto name = [&] { return heading.AtEnd() ? std::string() : heading.Take("").text; };
        if (section.kind == "group") {
            // A group without a name is entered too, as an empty string; otherwise the places of
            // the groups after it would shift.
            groups_.push_back(name());
        } else if (section.kind == "team") {
            const auto team = ParseNumber(name());
            // The first call of name took the number, this one takes the name. A bad number is
            // passed over here, and CompileTeam checks it again.
            if (team && *team >= 0 && *team < kTeams) teams_[*team] = name();
        }
    }
}

int MissionNames::TakeGroup(Line& line) const
{
    return TakeNamed(line, "group", groups_);
}

int MissionNames::TakeTeam(Line& line) const
{
    return TakeNamed(line, "team", teams_);
}

void MissionNames::TakeTeams(Line& line, std::uint8_t (&flags)[kTeams]) const
{
    // The first team is taken without a look at the end of the line, so at least one is required.
    do flags[TakeTeam(line)] = 1;
    while (!line.AtEnd());
}

int TakeCraft(Line& line, int least_code)
{
    const Word word = line.Take("a craft");
    const auto code = names::FindCraft(word.text);
    // With a least_code of 1 the caller rules out "none", which has code 0.
    if (!code || *code < least_code) throw Mistake{"there is no craft \"" + word.text + "\""};
    return *code;
}

Target TakeTarget(Line& line, const MissionNames& names)
{
    const Word* next = line.Peek();
    // A word that is no kind is taken as the name of a group. Quotes force this, so a group called
    // "side" can still be named.
    const auto kind = next && !next->quoted ? names::kKind.Find(next->text) : std::nullopt;
    if (!kind) return {TargetKind::Group, static_cast<std::uint8_t>(names.TakeGroup(line))};
    // The kind was only looked at so far and has to be removed before its value is read.
    line.Take("");
    const int code = ParseNumber(*kind).value();
    return {static_cast<std::uint8_t>(code), TakeTargetValue(line, code, names)};
}

TriggerPairs TakeCondition(Line& line, const MissionNames& names)
{
    const Word* start = line.Peek();
    const bool bracket = start && !start->quoted && start->text == "(";
    TriggerPairs condition{TakeBracket(line, names), {}, false};
    if (!TakeCombination(line, condition.either)) return condition;

    // Peeked before TakeBracket moves on, because a bracket around the second part alone also
    // makes two pairs.
    const Word* next = line.Peek();
    const TriggerPair other = TakeBracket(line, names);
    if (bracket || (next && !next->quoted && next->text == "(")) {
        condition.second = other;
    } else {
        // Without brackets both triggers share the first pair: A or B sets first.b and
        // first.either. The joining word moves along, and the outer one is reset, as there is no
        // second pair. With brackets, A or (B and C) keeps A alone in the first pair.
        condition.first.b = other.a;
        condition.first.either = condition.either;
        condition.either = false;
    }
    // A third part is refused because "and" and "or" have no order of precedence here.
    if (!line.AtEnd() && (line.Skip("and") || line.Skip("or")))
        throw Mistake{"put two triggers of more than two into brackets"};
    return condition;
}

TriggerPair TakePair(Line& line, const MissionNames& names)
{
    const TriggerPairs condition = TakeCondition(line, names);
    // Two triggers without brackets share the first pair and pass; a condition in the second pair
    // means that brackets split them.
    if (condition.second.a.condition) throw Mistake{"only two triggers fit here"};
    return condition.first;
}
