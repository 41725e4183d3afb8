// What the mission asks of the player's team, in four levels: failed, still to do, must not happen,
// done. A goal has the mission's own words or is put together from its codes.
#include <algorithm>
#include <span>
#include <string_view>
#include <utility>

#include "base/bytes.h"
#include "cockpit/flight_texts.h"
#include "cockpit/pages/page_painting.h"
#include "cockpit/text_sections.h"
#include "render/text_output.h"
#include "world/mission/mission_codes.h"
#include "world/objects/type_tables.h"
#include "world/scoring/goals.h"
#include "world/scoring/triggers.h"
#include "world/world.h"

namespace {

// The order is that of the page. It is also the index into kLevelRules and the entry of each
// level's heading in GoalOutcomes.
enum Level : int { kFailedLevel, kOpenLevel, kPreventLevel, kDoneLevel, kLevels };

constexpr int kMet = kTriggerMet, kLost = kTriggerFailed, kOpen = kTriggerPending;

// A level lists the goals of a set that are in `state`, and those of the team also in `team_state`.
// A goal of the team has several triggers: those with one of the `results` are told.
struct SetRule {
    // The two states are compared for equality, but results is a set of bits, such as kOpen |
    // kLost.
    int state, team_state, results;
};
// Both visitors skip a set whose rule has the state kTriggerNone.
constexpr SetRule kNoGoals{kTriggerNone, kTriggerNone, kTriggerNone};

struct LevelRule {
    char color, percent_color;
    SetRule sets[kGoalSets];
};
// Rows are levels, columns are goal sets. Meeting a goal of the second set is a failure, so kMet
// stands in its failed column. The third set has kMet under both failed and done, and IsTold
// decides between them by the points. In the done row, kOpen for the first set lets a team goal
// that is still open show the triggers already met, while the rest are listed as still to do.
constexpr LevelRule kLevelRules[kLevels] = {
    {kBadText, kBadText, {{kLost, kLost, kLost}, {kMet, kMet, kMet}, {kMet, kMet, kMet}}},
    {kCautionText, kGoodText, {{kOpen, kOpen, kOpen | kLost}, kNoGoals, kNoGoals}},
    {kHeadingText, kBadText, {kNoGoals, {kOpen, kOpen, kOpen | kLost}, kNoGoals}},
    {kGoodText, kGoodText, {{kMet, kOpen, kMet}, kNoGoals, {kMet, kMet, kMet}}},
};

constexpr int kNoPercent = -1;

int GetReaderTeam()
{
    return GetOwnPlayer().team;
}

// ---- Words for codes

// Each block has phrases for all conditions.
enum PhraseBlock { kHadTo, kMust, kWas, kMustNot };
// The failed level says "had to" only for primary goals. For the other sets a failure is something
// that did happen, so it is told like a thing done.
PhraseBlock GetPhraseBlock(int level, int set)
{
    if (level == kPreventLevel) return kMustNot;
    if (level == kOpenLevel) return kMust;
    return level == kFailedLevel && set == kPrimaryGoals ? kHadTo : kWas;
}

// All who have arrived read like all, half of them like half, and so on.
int GetPhraseForm(int amount)
{
    constexpr std::uint8_t kForms[] = {0, 1, 2, 3, 4, 5, 6,  7,  8,  9,
                                       0, 1, 2, 3, 4, 5, 10, 11, 12, 13};
    // Amounts past the table get form 0. For example, 10 reads like 0, and 16 has a form of its
    // own, 10.
    return amount < std::ssize(kForms) ? kForms[amount] : 0;
}

// Objects that are no craft, such as buoys, are masculine.
std::string_view GetPhrase(int object_type, int condition, int form, PhraseBlock block)
{
    // The phrases of the blocks follow each other, kConditions entries apart, so a condition in
    // block kMust is found kConditions entries after the same one in kHadTo.
    const int row = GetCraftTypeRow(object_type);
    return GetGoalPhrase(row == kNoCraftType ? 'm' : craft_types[row].name_gender,
                         condition + kConditions * block, form);
}

// The plural is ignored for objects that are no craft. Their entry is the distance from kLaneBuoy,
// so the type must not lie below it.
std::string_view GetTypeWords(int object_type, bool plural)
{
    const int row = GetCraftTypeRow(object_type);
    if (row == kNoCraftType) return GetFlightText(TextSection::OtherNames, object_type - kLaneBuoy);
    return plural ? GetFlightText(TextSection::CraftPlurals, row)
                  : std::string_view(craft_types[row].long_name);
}

int GetGroupType(int group)
{
    return GetTypeOfCraftCode(world.groups[group].craft_code);
}

// One goal in words: whom it is about, and what must happen.
class GoalLine {
public:
    // The block is chosen once, as all phrases of a line share level and set. The caller then adds
    // the points, the words and the percentage, in this order.
    GoalLine(Level level, int set) : level_(level), block_(GetPhraseBlock(level, set)) {}

    // "(bonus 1000) "
    void AddPoints(int points)
    {
        // The entries of the words for a gain and for a loss. Zero points count as a bonus.
        constexpr int kBonus = 21, kPenalty = 22;
        AddColor(points >= 0 ? kGoodText : kBadText);
        Add("(", GetFlightText(TextSection::Indicators, points >= 0 ? kBonus : kPenalty), " ");
        text_.AppendInt(points);
        Add(") ");
        // Measured when the text holds nothing but the points, so that further rows start below
        // the first word of the goal. AddPoints must therefore be the first call.
        indent_ = GetTextWidth(text_);
        AddColor(kLevelRules[level_].color);
    }
    void AddPercent(int percent)
    {
        // Goals without a meaningful percentage leave the line unchanged.
        if (percent == kNoPercent) return;
        AddColor(kLevelRules[level_].percent_color);
        Add(" (");
        text_.AppendInt(percent);
        Add("%)");
        // Returns to the colour of the level for whatever is added next.
        AddColor(kLevelRules[level_].color);
    }
    void AddWords(std::string_view words) { Add(words); }

    void AddGroupGoal(int group, const GroupGoal& goal)
    {
        // A group's goal is put into the form of a trigger, so that AddGroup can word both.
        AddGroup(
            {goal.condition, TargetKind::Group, static_cast<std::uint8_t>(group), goal.amount});
        constexpr int kLimitUnit = 5;  // seconds
        // A limit of 15 units is 75 seconds and reads 1:15. Zero means no limit.
        if (goal.time_limit) AddTimeLimit(kLimitUnit * goal.time_limit);
    }
    void AddTrigger(const Trigger& trigger)
    {
        // AddGroup writes its own phrase, which depends on how many craft the group has. The other
        // kinds get theirs below, after the words for the target.
        if (trigger.target_kind == TargetKind::Group) return AddGroup(trigger);
        AddTarget(trigger);
        const bool is_category = trigger.target_kind == TargetKind::GroupCategory;
        const int named_type = is_category && trigger.target < kFlightGroups
                                   ? GetGroupType(trigger.target)
                                   : trigger.target + 1;  // all but craft types have no gender
        Add(GetPhrase(named_type, trigger.condition, GetPhraseForm(trigger.amount), block_));
    }

    std::string_view View() const { return text_; }
    int Indent() const { return indent_; }  // of the rows after the first, in pixels

private:
    // Appends the parts from left to right.
    template <class... Parts>
    void Add(const Parts&... parts)
    {
        (text_.Append(parts), ...);
    }
    void AddColor(char color)
    {
        text_.AppendChar(kColorEscape);
        text_.AppendChar(color);
    }

    void AddGroup(const Trigger& trigger)
    {
        constexpr int kSingleForm = 9, kNoAmount = 8;
        const int group = trigger.target;
        // A group that the mission doesn't have adds no words.
        if (group >= world.header.group_count) return;
        const FlightGroupRecord& record = world.groups[group];
        const FlightGroupStats& stats = world.group_stats[group];
        const bool about_special =
            trigger.amount == Amount::Special || trigger.amount == Amount::AllButSpecial;
        // Fewer than two craft in all make the group single. Goals about the special craft are
        // kept apart, since they name one member even of a large group.
        const bool single = !about_special && stats.counters[kEventInAll] < 2;
        // Plural words are used for all but one and for amount 8, if the group has more than one
        // craft.
        const bool plural =
            !single && (trigger.amount == Amount::AllButOne || trigger.amount == kNoAmount);

        Add(GetTypeWords(GetGroupType(group), plural), " ", GetText(record.name));
        if (about_special) {
            Add(" ");
            // The special craft's number stays a question mark until it has been identified. The
            // member is counted from 0 but shown from 1, so member 2 reads 3.
            if (stats.special[kEventIdentified])
                text_.AppendInt(record.special_member + 1);
            else
                Add("?");
        }
        // A single craft has a form of its own, whatever amount the goal names.
        Add(": ", GetPhrase(GetGroupType(group), trigger.condition,
                            single ? kSingleForm : GetPhraseForm(trigger.amount), block_));
    }

    void AddTarget(const Trigger& trigger)
    {
        // Translates the target of a trigger into a text entry. Several targets may share one: 3
        // and 7 both lead to entry 2.
        constexpr std::uint8_t kClassWords[] = {1, 3, 4, 2, 5, 8, 9, 2, 0, 0, 0, 0};
        constexpr std::uint8_t kKindWords[] = {1, 2, 0, 0};
        const int target = trigger.target;
        const auto words = [&](TextSection section, std::span<const std::uint8_t> entries) {
            // Targets past the end of the table add nothing, not even the colon.
            if (target < std::ssize(entries)) Add(GetFlightText(section, entries[target]), ": ");
        };
        switch (trigger.target_kind) {
            case TargetKind::Craft:
                return Add(GetTypeWords(GetTypeOfCraftCode(target + 1), true), ": ");
            case TargetKind::Class:
                return words(TextSection::CraftCategories, kClassWords);
            case TargetKind::ObjectKind:
                return words(TextSection::ObjectCategories, kKindWords);
            case TargetKind::Side:
                return AddSide(target);
            case TargetKind::State:
            case TargetKind::Status:  // the words for these stand among the phrases
                return Add(GetPhrase(target + 1, Condition::Always, 0, block_));
            case TargetKind::GroupCategory:
                return AddCategory(target);
            case TargetKind::Rank:
                return Add(GetFlightText(TextSection::GoalRanks, target - 1));
            case TargetKind::Team:
                // A team number out of range adds no words.
                if (target < kTeams) Add(GetText(mission_tables.teams[target].name), ": ");
                return;
            default:
                return;
        }
    }

    void AddSide(int side)
    {
        // The first two sides have fixed names. Further ones are named by the mission, from index
        // side - 2, so side 3 uses side_names[1]; text entry 2 follows the name.
        constexpr int kFixedNames = 2, kAfterOtherNames = 2;
        if (side < kFixedNames) return Add(GetFlightText(TextSection::Sides, side), ": ");
        std::string_view name;
        // A side past the mission's names keeps an empty name, and only the text after it is
        // written.
        if (side - kFixedNames < std::ssize(world.header.side_names))
            name = GetText(world.header.side_names[side - kFixedNames]);
        if (name.starts_with('1')) name.remove_prefix(1);  // a mark of the mission's editor
        Add(name, GetFlightText(TextSection::Sides, kAfterOtherNames), ": ");
    }

    // All groups of a category that are there: "Hoy transport Dace, Coble boarder Rudd and ...".
    void AddCategory(int category)
    {
        enum { kGroupWord = 2, kBeforeLast = 4, kBetween = 5 };
        const auto belongs = [category](int group) {
            return world.group_stats[group].arrived && world.groups[group].category == category;
        };
        // The groups are counted first because the joining word depends on how many are still to
        // come. With three groups, left is 2 after the first, which gives kBetween, then 1, which
        // gives kBeforeLast, then 0, which gives nothing.
        int left = 0;
        for (int group = 0; group < world.header.group_count; ++group) left += belongs(group);
        for (int group = 0; group < world.header.group_count; ++group) {
            if (!belongs(group)) continue;
            Add(GetTypeWords(GetGroupType(group), false));
            // A group with more than one craft gets the group word between type and name, a single
            // craft just a space.
            Add(world.group_stats[group].counters[kEventInAll] > 1
                    ? GetFlightText(TextSection::GoalJoins, kGroupWord)
                    : " ");
            Add(GetText(world.groups[group].name));
            --left;
            if (left == 1) Add(" ", GetFlightText(TextSection::GoalJoins, kBeforeLast));
            if (left > 1) Add(GetFlightText(TextSection::GoalJoins, kBetween));
        }
        Add(": ");
    }

    void AddTimeLimit(int seconds)
    {
        constexpr int kWithin = 7;
        Add(" (", GetFlightText(TextSection::GoalJoins, kWithin), " ");
        text_.AppendInt(seconds / 60);
        // Seconds below 10 need the leading zero: 65 seconds read 1:05.
        Add(seconds % 60 < 10 ? ":0" : ":");
        text_.AppendInt(seconds % 60);
        Add(")");
    }

    Level level_;
    PhraseBlock block_;
    TextBuffer text_;
    // Stays 0 without AddPoints, so further rows then begin at the left edge.
    int indent_ = 0;
};

// ---- Which goals there are

std::string_view GetOwnWords(const GoalText& text, int state)
{
    // The mission's words are stored in this order. States other than met and failed take the
    // words for a goal still to do. An empty result tells the callers to put the line together
    // themselves.
    enum { kToDo, kDone, kFailed };
    return text[state == kTriggerMet ? kDone : state == kTriggerFailed ? kFailed : kToDo];
}

// A bonus that takes points away is listed as failed when it is met, any other one as done.
bool IsTold(int level, int set, int points)
{
    // A met bonus of -500 points passes at the failed level only, one of 500 at the done level
    // only. Goals of the other sets always pass.
    return set != kBonusGoals || (level == kFailedLevel) == (points < 0);
}

// Returns how much is done in per cent, or kNoPercent for a single craft and for boardings.
int GetProgress(int set, int place, int condition)
{
    const int done = world.mission.progress_done[GetReaderTeam()][set][place];
    const int total = world.mission.progress_total[GetReaderTeam()][set][place];
    const bool is_boarding =
        condition == Condition::Boarded || condition == Condition::HasBoarded ||
        (condition >= Condition::DockedWith && condition <= Condition::HasNotBoarded);
    // The test for more than one also keeps the division away from zero. The result is rounded
    // down: 3 of 8 gives 37.
    return total > 1 && !is_boarding ? done * 100 / total : kNoPercent;
}

// Calls visit with a finished line for each trigger to be told. The state of the set as a whole is
// checked first, then the result of every trigger on its own, so one set can have lines in two
// levels.
template <class Visit>
void VisitTeamGoals(Level level, int set, const Visit& visit)
{
    const int team = GetReaderTeam(), state = world.mission.set_state[team][set];
    const SetRule& rule = kLevelRules[level].sets[set];
    const TeamGoalRecord& record = mission_tables.team_goals[team][set];
    const int points = record.points * kPointUnit;
    // A state of kTriggerNone must be excluded first, since it would equal the states of kNoGoals.
    if (state == kTriggerNone || (state != rule.state && state != rule.team_state) ||
        !IsTold(level, set, points))
        return;
    const TriggerPair* const pairs[] = {&record.pair_1, &record.pair_2};
    for (int place = 0; place < 4; ++place) {
        // Places 0 and 1 are the triggers a and b of the first pair, 2 and 3 those of the second.
        // The same place is the index of the goal texts and of the progress.
        const TriggerPair& pair = *pairs[place / 2];
        const Trigger trigger = place % 2 ? pair.b : pair.a;
        // Only the first trigger of a pair is bound to the counting team of the pair; the second
        // counts for any team.
        const int counting_team = place % 2 ? kAnyTeam : GetCountingTeam(pair);
        if (trigger.condition == Condition::Always || trigger.condition == Condition::None ||
            trigger.condition == Condition::Counts ||
            !(EvaluateTrigger(trigger, Departed::Escaped, counting_team).result & rule.results))
            continue;
        GoalLine line(level, set);
        if (set == kBonusGoals) line.AddPoints(points);
        // The words follow the state of the level's rule, not that of the set or the trigger. A
        // met trigger of an open set thus gets the words for done.
        const std::string_view words =
            GetOwnWords(mission_tables.goal_texts[team][set][place], rule.state);
        if (words.empty())
            line.AddTrigger(trigger);
        else
            line.AddWords(words);
        line.AddPercent(GetProgress(set, place, trigger.condition));
        visit(line);
    }
}

template <class Visit>
void VisitGroupGoals(Level level, int set, const Visit& visit)
{
    const int team = GetReaderTeam();
    // Each goal of a group has a state of its own, so team_state and results of the rule play no
    // part here.
    const int state = kLevelRules[level].sets[set].state;
    for (int group = 0; group < world.header.group_count && state != kTriggerNone; ++group) {
        const FlightGroupStats& stats = world.group_stats[group];
        // Groups that haven't arrived are passed over, so their goals don't appear on the page
        // before they do.
        for (int slot = 0; slot < kGroupGoals && stats.arrived; ++slot) {
            const GroupGoal& goal = world.groups[group].group_goals[slot];
            const int points = goal.points * kPointUnit;
            // A goal is told only to the teams it is meant for. Conditions that are always or
            // never at issue are no goals to read.
            if (goal.goal_set != set || !goal.for_team[team] ||
                goal.condition == Condition::Always || goal.condition == Condition::None ||
                stats.goal_state[team][slot] != state || !IsTold(level, set, points))
                continue;
            GoalLine line(level, set);
            if (set == kBonusGoals) line.AddPoints(points);
            const std::string_view words =
                GetOwnWords(mission_tables.group_texts[group][slot], state);
            if (words.empty())
                line.AddGroupGoal(group, goal);
            else
                line.AddWords(words);
            visit(line);
        }
    }
}

// ---- The page

// Writes lines below each other, long ones in several rows. What is scrolled away is written as
// well, outside of the clip window.
class LineWriter {
public:
    // The first row to be seen is given in rows, counted over all headings and wrapped lines
    // together.
    LineWriter(const PixelWindow& box, int row_height, int first_row)
        : box_(box), row_height_(row_height), first_row_(first_row)
    {
    }
    void Write(char color, std::string_view text, int indent = 0)
    {
        SetTextColor(color);
        // The first row starts at the left edge, further ones at the indent. TakeRow cuts the row
        // it returns off the front of text, which is what ends the loop. An empty text takes no
        // row.
        for (int left = box_.left; !text.empty(); left = box_.left + indent) {
            // With first_row 3, row 0 lies three rows above the box and row 3 at its top. The row
            // count goes up for hidden rows too, so CountRows gives the full length.
            SetTextPos(left, box_.top + (rows_++ - first_row_) * row_height_);
            DrawString(TakeRow(text, box_.right - left));
        }
    }
    int CountRows() const { return rows_; }

private:
    PixelWindow box_;
    int row_height_, first_row_, rows_ = 0;
};

// Both the painting and GetGoalsOutline go through here, so they agree on which lines there are.
// Within a set, the team's goals come before those of the groups.
template <class Visit>
void VisitGoals(Level level, const Visit& visit)
{
    for (int set = 0; set < kGoalSets; ++set) {
        VisitTeamGoals(level, set, visit);
        VisitGroupGoals(level, set, visit);
    }
}

void WriteGoals(LineWriter& writer)
{
    for (int i = 0; i < kLevels; ++i) {
        const auto level = static_cast<Level>(i);
        const char color = kLevelRules[level].color;
        // The heading is written with the first goal of a level, so that levels without goals
        // leave no trace.
        bool has_heading = false;
        VisitGoals(level, [&](const GoalLine& line) {
            if (!has_heading) writer.Write(color, GetFlightText(TextSection::GoalOutcomes, level));
            has_heading = true;
            writer.Write(color, line.View(), line.Indent());
        });
    }
}

// "Mission under way"
void DrawOutcome()
{
    // The section begins with the headings of the four levels, entries 0 to 3, so these start at
    // 4.
    enum { kMission = 4, kComplete, kFailed, kUnderWay, kLostAfterAll };
    const GoalOutcome* const outcome = world.mission.outcome[GetReaderTeam()];
    // The failure conditions are goals whose completion loses the mission. If the primary goals
    // are complete as well, a separate wording tells so; if they are still undecided, the mission
    // simply counts as failed.
    const bool lost = outcome[kFailureConditions] == GoalOutcome::Complete;
    const auto [entry, color] = [&]() -> std::pair<int, char> {
        switch (outcome[kPrimaryGoals]) {
            case GoalOutcome::Undecided:
                // The unary plus turns the entry into an int, so that both branches have the same
                // pair type.
                return lost ? std::pair(+kFailed, kBadText) : std::pair(+kUnderWay, kCautionText);
            case GoalOutcome::Complete:
                return lost ? std::pair(+kLostAfterAll, kHeadingText)
                            : std::pair(+kComplete, kGoodText);
            default:
                return {kFailed, kBadText};
        }
    }();
    TextBuffer text;
    text.Set(GetFlightText(TextSection::GoalOutcomes, kMission));
    text.AppendChar(' ');
    text.Append(GetFlightText(TextSection::GoalOutcomes, entry));
    SetTextColor(color);
    DrawStringCentered(text);
}

}  // namespace

// Packs the two outcomes and the number of lines per level into one number, which changes when a
// goal moves to another level. A change in the words or the percentage of a line alone doesn't
// alter it.
std::uint32_t GetGoalsOutline(int)
{
    constexpr std::uint32_t kRoom = 64;  // for the lines of a level
    const GoalOutcome* const outcome = world.mission.outcome[GetReaderTeam()];
    auto outline = static_cast<std::uint32_t>(outcome[kPrimaryGoals]) * 4 +
                   static_cast<std::uint32_t>(outcome[kFailureConditions]);
    for (int level = 0; level < kLevels; ++level) {
        // Each level takes 6 bits, the four together 24, with the outcomes above them. A level
        // with 64 lines or more would carry into the count of the level before it.
        outline *= kRoom;
        VisitGoals(static_cast<Level>(level), [&](const GoalLine&) { ++outline; });
    }
    return outline;
}

// Writes the goals twice: first to learn how many rows they need, then to paint them. Scrolling
// and the height of the box depend on that number.
bool DrawGoalsPage(PageVisit& page)
{
    const int row_height = text_state.font->line_height + 2;
    PixelWindow box = page.GetInside();
    const int visible = CountRows(box, row_height) - 1;  // below the heading

    // The window has no height, so the first pass leaves nothing on the page.
    SetClipRect(box.left, box.top, box.right, box.top);  // only counts the rows
    LineWriter counter(box, row_height, 0);
    WriteGoals(counter);
    // Must come before the second pass, which starts from page.first_row.
    page.Scroll(counter.CountRows(), visible);

    // Away from the map the box shrinks to its contents: 5 rows of goals and the heading take 6
    // rows, if the page has room for them. On the map it keeps its full height.
    if (!IsOnMap())
        box.bottom = std::min(box.top + (counter.CountRows() + 1) * row_height, box.bottom);
    FrameBox(page, box);
    SetTextPos(box.left, box.top);
    DrawOutcome();
    // The list begins one row down, so scrolled rows are clipped before they reach the heading.
    const PixelWindow list{box.left, box.top + row_height, box.right,
                           box.top + (visible + 1) * row_height};
    // The box may now be shorter than the visible rows, so the lower edge is the higher of the
    // two.
    SetClipRect(list.left, list.top, list.right, std::min(list.bottom, box.bottom));
    LineWriter writer(list, row_height, page.first_row);
    WriteGoals(writer);
    return true;
}
