/*
 * Compiles the sections for the mission header, teams, goals, messages and long texts into the
 * MissionFile held by MissionWork. A Compile function first takes the words of the heading and,
 * except for the long texts, then hands the lines to ReadLines with a table that maps a key to the
 * function storing its values. Small work structs give those functions the record being filled and
 * the names they may refer to. What doesn't fit is thrown as a Mistake. The header has to be
 * compiled before the debriefings and the description, whose limits depend on its version.
 */
#include <algorithm>

#include "base/bytes.h"
#include "sections.h"
#include "world/mission/mission_codes.h"
#include "world/session_records.h"

namespace {

// ---- The mission itself

Keys<MissionFile> MakeHeaderKeys()
{
    using Mission = MissionFile;
    // The ranges given to TakeNumber match the fields, so the casts below lose nothing.
    return {
        {"version",
         [](Mission& m, Line& l) { m.version = static_cast<std::int16_t>(l.TakeNumber(12, 14)); }},
        {"type",
         [](Mission& m, Line& l) {
             m.header.style = static_cast<std::uint8_t>(l.TakeCode(names::kType));
         }},
        {"seed",
         [](Mission& m, Line& l) {
             m.header.random_seed = static_cast<std::uint8_t>(l.TakeNumber(0, 255));
         }},
        {"limit",
         [](Mission& m, Line& l) {
             m.header.planned_minutes = static_cast<std::uint8_t>(l.TakeNumber(0, 255));
         }},
        {"undecided", [](Mission& m, Line&) { m.header.never_decided = 1; }},
        {"sidename",
         [](Mission& m, Line& l) {
             constexpr int kFirstNamed = 2;
             // Only sides from code 2 on can be named: blue goes to slot 0 and yellow to slot 1,
             // while tovan and kelmarin come out negative and are refused.
             const int side = l.TakeCode(names::kSide) - kFirstNamed;
             if (side < 0 || side >= std::ssize(m.header.side_names))
                 throw Mistake{"this side has its own name"};
             // A slot whose first character is zero counts as unnamed, so a second line for the
             // same side is an error and doesn't replace the first.
             if (*m.header.side_names[side]) throw Mistake{"this side has a name already"};
             l.TakeText(m.header.side_names[side]);
         }},
        {"flags",
         [](Mission& m, Line& l) {
             m.header.header_flags = static_cast<std::uint8_t>(l.TakeNumber(0, 255));
         }},
        {"bytes", [](Mission& m, Line& l) { WriteRecordBytes(l, m.header); }},
    };
}

// ---- Teams

struct TeamWork {
    TeamRecord& record;
    const MissionNames& names;
};

// Makes the function for a key that fills two neighbouring texts, the second of them optional.
// With first = 2, "lost" writes texts 2 and 3. The lambda copies first because it is called long
// after TeamText has returned.
auto TeamText(int first)
{
    return [=](TeamWork& team, Line& line) {
        line.TakeText(team.record.team_texts[first]);
        if (!line.AtEnd()) line.TakeText(team.record.team_texts[first + 1]);
    };
}

Keys<TeamWork> MakeTeamKeys()
{
    return {
        {"allies", [](TeamWork& t, Line& l) { t.names.TakeTeams(l, t.record.allied); }},
        {"won", TeamText(0)},
        {"lost", TeamText(2)},
        {"bonus", TeamText(4)},
        {"bytes", [](TeamWork& t, Line& l) { WriteRecordBytes(l, t.record); }},
    };
}

// ---- Goals of teams

struct GoalWork {
    // References to parts of the mission, so a key function writes straight into it. The struct
    // must not outlive them.
    TeamGoalRecord& record;
    std::array<GoalText, 4>& texts;
    const MissionNames& names;
};

auto GoalLine(int field)
{
    return [=](GoalWork& goal, Line& line) {
        const Word* next = line.Peek();
        // Quotes tell a text from a number, so a text that consists of digits still works if it is
        // quoted.
        const bool numbered = next && !next->quoted;
        const int trigger = numbered ? line.TakeNumber(1, 4) - 1 : 0;
        line.TakeText(goal.texts[trigger][field], kLongestGoalText);
    };
}

Keys<GoalWork> MakeGoalTextKeys()
{
    return {{"todo", GoalLine(0)}, {"done", GoalLine(1)}, {"failed", GoalLine(2)}};
}

Keys<GoalWork> MakeGoalKeys()
{
    Keys<GoalWork> keys = {
        {"when",
         [](GoalWork& g, Line& l) {
             // The "and" or "or" within a pair is stored in the pair itself; pairs_or only tells
             // how the two pairs are joined.
             const TriggerPairs condition = TakeCondition(l, g.names);
             g.record.pair_1 = condition.first;
             g.record.pair_2 = condition.second;
             g.record.pairs_or = condition.either;
         }},
        {"points",
         [](GoalWork& g, Line& l) {
             g.record.points = static_cast<std::int8_t>(l.TakeNumber(-128, 127));
         }},
        {"name", [](GoalWork& g, Line& l) { l.TakeText(g.record.text); }},
        {"bytes", [](GoalWork& g, Line& l) { WriteRecordBytes(l, g.record); }},
    };
    // A goal takes the text keys too. They have their own table because a section with
    // "texts-only" may use nothing else.
    keys.merge(MakeGoalTextKeys());
    return keys;
}

// A trigger names a class by one of its craft, which the goals page takes for the class's number.
// The two agree only on fighters, and for a negated class the page has no words.
bool IsMistold(const Trigger& trigger)
{
    // The target holds a craft code less one, as TakeTargetValue stores it, so 0 stands for the
    // craft with code 1.
    return trigger.target_kind == TargetKind::NotClass ||
           (trigger.target_kind == TargetKind::Class && trigger.target != 0);
}

// Refuses a goal if the page would show a misleading class for one of its triggers and no text of
// its own replaces it. It throws at the first gap, so further gaps show up only once that one is
// filled.
void DemandOwnTexts(const GoalWork& goal, int set)
{
    constexpr const char* kKeys[] = {"todo", "done", "failed"};
    // The goals page doesn't show every set in all three states.
    constexpr bool kIsShown[kGoalSets][3] = {
        {true, true, true}, {true, true, false}, {false, true, false}};
    const TeamGoalRecord& record = goal.record;
    // This order gives the triggers the numbers 1 to 4 used in the text lines. The first trigger
    // of the second pair is 3, even if the first pair holds just one.
    const Trigger triggers[] = {record.pair_1.a, record.pair_1.b, record.pair_2.a, record.pair_2.b};
    for (int place = 0; place < 4; ++place)
        for (int field = 0; field < 3; ++field)
            if (IsMistold(triggers[place]) && kIsShown[set][field] &&
                goal.texts[place][field].empty())
                throw Mistake{"the goals page cannot name this class: the goal needs a line " +
                              (kKeys[field] + (' ' + std::to_string(place + 1))) + " \"text\""};
}

// ---- Messages

struct MessageWork {
    MissionMessage& record;
    const MissionNames& names;
};

// The first character of a message tells its colour.
auto MessageText(char colour)
{
    constexpr std::size_t kLongestText = 55;
    return [=](MessageWork& message, Line& line) {
        // The colour digit is stored even before an empty text, so this also catches a second line
        // in another colour.
        if (*message.record.text) throw Mistake{"a message has one text"};
        // The limit leaves out the colour digit: the record receives up to 56 characters.
        SetText(message.record.text, colour + line.TakeText(kLongestText));
    };
}

Keys<MessageWork> MakeMessageKeys()
{
    return {
        {"for", [](MessageWork& m, Line& l) { m.names.TakeTeams(l, m.record.for_team); }},
        {"when",
         [](MessageWork& m, Line& l) {
             const TriggerPairs condition = TakeCondition(l, m.names);
             m.record.trigger_a = condition.first;
             m.record.trigger_b = condition.second;
             m.record.pairs_or = condition.either;
         }},
        {"delay",
         [](MessageWork& m, Line& l) {
             const int seconds = l.TakeNumber(0, kMostCoarse);
             // The record counts steps and not seconds: 45 seconds are stored as 9, and 47 are
             // refused rather than rounded.
             if (seconds % kCoarseStep) throw Mistake{"a delay goes in steps of 5 seconds"};
             m.record.delay = static_cast<std::uint8_t>(seconds / kCoarseStep);
         }},
        {"red", MessageText('0')},
        {"green", MessageText('1')},
        {"blue", MessageText('2')},
        {"yellow", MessageText('3')},
        {"note", [](MessageWork& m, Line& l) { l.TakeText(m.record.note); }},
        {"bytes", [](MessageWork& m, Line& l) { WriteRecordBytes(l, m.record); }},
    };
}

}  // namespace

void CompileHeader(Section& section, MissionWork& work)
{
    // The table is built at the first call and shared by later ones. It holds no state of a
    // mission, as the record comes in with the call.
    static const auto keys = MakeHeaderKeys();
    section.heading.ExpectEnd();
    work.ExpectFirst(section.kind);
    ReadLines(section, keys, work.mission, work.mistakes);
}

void CompileTeam(Section& section, MissionWork& work)
{
    static const auto keys = MakeTeamKeys();
    // The number is used as an index into teams and into allied, so the range has to be checked
    // here.
    const int number = section.heading.TakeNumber(0, kTeams - 1);
    // The number is part of the name, so sections for different teams don't count as repeats of
    // one another.
    work.ExpectFirst("team " + std::to_string(number));
    auto& record = work.mission.teams[number];
    record.emplace();
    if (!section.heading.AtEnd()) section.heading.TakeText(record->name);
    section.heading.ExpectEnd();
    // A team is its own ally. An "allies" line only sets flags and clears none, so this one
    // survives it.
    record->allied[number] = 1;
    TeamWork team{*record, work.names};
    ReadLines(section, keys, team, work.mistakes);
}

void CompileGoal(Section& section, MissionWork& work)
{
    static const auto all_keys = MakeGoalKeys(), text_keys = MakeGoalTextKeys();
    const int team = work.names.TakeTeam(section.heading);
    const int set = section.heading.TakeCode(names::kSet);
    section.heading.ExpectEnd();
    // The set is used as an index below, so a code from the word list must also be within the room
    // for goals.
    if (set >= kTeamGoals) throw Mistake{"there is no goal set " + std::to_string(set)};
    work.ExpectFirst("goal " + std::to_string(team) + ' ' + std::to_string(set));

    // With "texts-only" the team gets the texts and no goal.
    TeamGoalRecord unused{};
    auto& goals = work.mission.goals[team];
    // Only the first line is tested, so "texts-only" has to stand before the texts.
    const bool texts_only = !section.lines.empty() && section.lines.front().Skip("texts-only");
    if (texts_only) {
        // The marker is no key, so its line has to go before ReadLines sees the section.
        section.lines.erase(section.lines.begin());
    } else if (std::ssize(goals) <= set) {
        // Sets may come in any order. If the bonus goal comes first, the list grows to three, and
        // the primary and prevent goals stay empty until their sections arrive.
        goals.resize(set + 1);
    }
    // The reference into goals is taken after the resize, which may move the elements. With
    // "texts-only" goals[set] is not evaluated, as it may not exist.
    GoalWork goal{texts_only ? unused : goals[set], work.mission.goal_texts[team][set], work.names};
    ReadLines(section, texts_only ? text_keys : all_keys, goal, work.mistakes);
    // This has to wait until the lines are read, because a text may stand before or after its
    // "when". The table of shown states has rows for kGoalSets sets only.
    if (set < kGoalSets) DemandOwnTexts(goal, set);
}

void CompileMessage(Section& section, MissionWork& work)
{
    static const auto keys = MakeMessageKeys();
    section.heading.ExpectEnd();
    auto& messages = work.mission.messages;
    if (messages.size() == kMissionMessages)
        throw Mistake{"a mission has at most " + std::to_string(kMissionMessages) + " messages"};
    // The size is read before the element is added, so messages are numbered from 0 in the order
    // of their sections.
    messages.push_back({static_cast<std::int16_t>(messages.size()), {}});
    // The reference to the last message holds only until another is added, which doesn't happen
    // during this call.
    MessageWork message{messages.back().message, work.names};
    // Receivers are demanded only of a message that has a text; one without passes.
    if (ReadLines(section, keys, message, work.mistakes) && *message.record.text &&
        std::ranges::count(message.record.for_team, 0) == kTeams)
        throw Mistake{"nobody gets this message: it needs a line \"for\""};
}

void CompileText(Section& section, MissionWork& work)
{
    MissionFile& mission = work.mission;
    section.heading.ExpectEnd();
    work.ExpectFirst(section.kind);
    std::string& text = section.kind == "won"    ? mission.won
                        : section.kind == "lost" ? mission.lost
                                                 : mission.description;
    const bool is_description = section.kind == "description";
    // The version comes from the header, so this test relies on the header having been compiled.
    // An empty debriefing is accepted in older missions.
    if (!is_description && mission.version < kNewestMission && !section.text.empty())
        throw Mistake{"missions of version " + std::to_string(mission.version) +
                      " have no debriefings"};
    // Files of version 12 have less room for the description.
    const std::size_t longest = is_description && mission.version == 12 ? 1023 : 4095;
    if (section.text.size() > longest)
        throw Mistake{"this text has " + std::to_string(section.text.size()) + " letters; " +
                      std::to_string(longest) + " fit"};
    // The text is moved last, so one that is refused leaves the mission as it was, and the
    // messages above can still use its size.
    text = std::move(section.text);
}
