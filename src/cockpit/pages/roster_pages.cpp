// The craft of a mission: those of the enemy on one page, those of the player's own side on
// another.
#include <algorithm>
#include <span>

#include "base/bounded_list.h"
#include "base/bytes.h"
#include "cockpit/flight_texts.h"
#include "cockpit/instruments/craft_figures.h"
#include "cockpit/instruments/target_facts.h"
#include "cockpit/object_names.h"
#include "cockpit/pages/page_painting.h"
#include "cockpit/panel_numbers.h"
#include "player/goal_targets.h"
#include "player/reports.h"
#include "render/flight_display.h"
#include "render/text_output.h"
#include "world/combat/ship_systems.h"
#include "world/objects/objects.h"
#include "world/world.h"

namespace {

// ---- Which craft are listed

class Roster {
public:
    explicit Roster(bool enemies) { enemies ? AddEnemies() : AddFriends(); }
    // The span points into this object and must not outlive it.
    std::span<const int> Rows() const { return {rows_.begin(), rows_.size()}; }

private:
    void AddEnemies()
    {
        AddIf([](int row) { return !IsAllied(GetOwnPlayer().team, world.extensions[row].team); });
    }
    void AddFriends()  // The player's own group comes first in its team.
    {
        // Rows of equal team keep the order in which they are added, so adding this group first
        // puts it at the head of its team. The loop then leaves it out, or its craft would be
        // listed twice.
        AddGroup(GetOwnPlayer().flight_group);
        for (int group = 0; group < world.header.group_count; ++group)
            if (group != GetOwnPlayer().flight_group &&
                IsAllied(GetOwnPlayer().team, world.groups[group].team))
                AddGroup(group);
    }
    void AddGroup(int group)
    {
        AddIf([group](int row) { return world.objects[row].flight_group == group; });
    }
    template <class Condition>
    void AddIf(const Condition& condition)
    {
        // Each row goes behind those of its own team. Rows 3, 5 and 8 with teams 1, 0 and 1 end up
        // as 5, 3, 8. A row is added once at most, in AddFriends too, since it belongs to one
        // group; so kCraftRows places are enough.
        for (int row = 0; row < kCraftRows; ++row)
            if (IsCraftPresent(row) && condition(row))
                rows_.Insert(std::ranges::upper_bound(rows_, GetTeam(row), {}, GetTeam), row);
    }
    static int GetTeam(int row) { return world.extensions[row].team; }

    BoundedList<int, kCraftRows> rows_;  // sorted by team
};

// ---- The texts of a line

TextBuffer GetRosterName(int row)
{
    // The cut counts the number as well: "Gamma 3" stays whole, while "Transport 2" becomes
    // "Transport".
    constexpr int kLongestName = 9;
    const int group = world.objects[row].flight_group;
    TextBuffer name, cut;
    name.Set(GetText(world.groups[group].name));
    // A number of 0 means that the name stands alone.
    if (const int number = GetCraftNumberInGroup(group, world.craft[row])) {
        name.AppendChar(' ');
        name.AppendInt(number);
    }
    cut.Set(name.View().substr(0, kLongestName));
    return cut;
}

std::string_view GetTargetName(int row)
{
    const int target = GetPilotsTarget(row);
    // For a craft flown by a player only another craft is named as target. For the rest, every
    // value below kStartPointWord is.
    const bool is_shown =
        world.objects[row].IsFlownByPlayer() ? IsCraft(target) : target < kStartPointWord;
    if (!is_shown) return GetNothingText();
    // The narrow view has room for six letters only.
    return FormatObjectName(target, GetViewSize() == kNarrowView ? kGroupAlone : kCompactName);
}

// Several tasks can be wanted at once, and the first match in this order wins: a craft to be both
// captured and destroyed shows entry 19, kCapture. The entries start at 15, which leaves 0 free to
// mean no task.
std::string_view GetTaskWord(int row)
{
    enum { kInspect = 15, kDestroy, kDisable, kAttack, kCapture, kBoard };
    const WantedTasks wanted = FindWantedTasks(row, GetOwnPlayer().team);
    const int text = wanted.inspect   ? kInspect
                     : wanted.capture ? kCapture
                     : wanted.board   ? kBoard
                     : wanted.disable ? kDisable
                     : wanted.destroy ? kDestroy
                     : wanted.attack  ? kAttack
                                      : 0;
    return text ? GetFlightText(TextSection::Indicators, text) : GetNothingText();
}

// ---- The columns

// Places are counted in cells, each as wide as a figure.
struct Columns {
    static constexpr int kLongestTask = 7;
    // Members are initialised in the order of these declarations, and each place is worked out
    // from those before it. Moving one would make it read a value not yet set.
    int cell, name, figures, hull, target, tasks;
    bool enemies, has_target, has_tasks;

    // With cells of 5, a slash of 3 and a left edge of 123, the places are figures 178, hull 201,
    // target 226 and tasks 301. A right edge of 330 pulls the tasks back to 295, so that seven
    // cells still fit. Targets are left out only for the own side on the map in the narrow view,
    // tasks for the own side and in any narrow view.
    Columns(const PixelWindow& box, bool of_enemies)
        : cell(GetTextWidth("0")),
          name(box.left),
          figures(name + 11 * cell),
          hull(figures + 4 * cell + GetTextWidth("/")),
          target(hull + 5 * cell),
          tasks(std::min(target + 15 * cell, box.right - kLongestTask * cell)),
          enemies(of_enemies),
          has_target(enemies || GetViewSize() != kNarrowView || !IsOnMap()),
          has_tasks(enemies && GetViewSize() != kNarrowView)
    {
    }
};

// Leaves its own colour set, which is why DrawCraft sets the team's colour again after each call.
void DrawPercent(int percent, int x, int y)
{
    SetTextColor(percent <= kAlarmingPercent ? kBadText
                 : percent <= kLowPercent    ? kCautionText
                                             : kHeadingText);
    SetTextPos(x, y);
    DrawNumber32(percent, 3, 1);
}

void DrawHeading(const Columns& columns, int y)
{
    enum { kCraft = 12, kTarget, kTasks };
    SetTextColor(kHeadingText);
    SetTextPos(columns.name, y);
    DrawString(GetFlightText(TextSection::Indicators, kCraft));
    SetTextPos(columns.figures, y);
    DrawString(GetFlightText(TextSection::Panel, kShieldsText));
    DrawGlyph('/');
    DrawString(GetFlightText(TextSection::Panel, kHullText));
    const std::string_view target = GetFlightText(TextSection::Indicators, kTarget);
    // The headings may be wider than the figures below them, so this one starts a cell behind the
    // text just drawn and not at columns.target.
    const int target_column = text_state.cursor_x + columns.cell;
    SetTextPos(target_column, y);
    if (columns.has_target) columns.enemies ? DrawString(target) : DrawStringRight(target);
    // The heading of the tasks never starts to the right of the column it belongs to.
    SetTextPos(std::min(target_column + 17 * columns.cell, columns.tasks), y);
    if (columns.has_tasks) DrawString(GetFlightText(TextSection::Indicators, kTasks));
}

void DrawCraft(int row, const Columns& columns, int y)
{
    constexpr char kTeamColors[] = {kWhiteText, kRedText, kYellowText, kGreenText, kBlueText};
    // The remainder keeps the index inside the table: team 5 is white again like team 0.
    const char color = kTeamColors[world.extensions[row].team % std::size(kTeamColors)];
    SetTextColor(color);
    SetTextPos(columns.name, y);
    DrawString(GetRosterName(row));
    // The column is four cells wide before the slash: one blank, then three for the percentage.
    DrawPercent(GetShieldPercent(row), columns.figures + columns.cell, y);
    SetTextColor(color);
    DrawGlyph('/');
    DrawPercent(GetHullPercent(row), columns.hull, y);
    if (columns.has_target) {
        SetTextColor(color);
        SetTextPos(columns.target, y);
        // Without a column of tasks behind it, the target can be set against the right edge.
        const bool at_edge = !columns.enemies && GetViewSize() != kNarrowView && !IsOnMap();
        at_edge ? DrawStringRight(GetTargetName(row)) : DrawString(GetTargetName(row));
    }
    if (columns.has_tasks) {
        SetTextColor(color);
        SetTextPos(columns.tasks, y);
        DrawString(GetTaskWord(row));
    }
}

bool IsComputerOut()
{
    const int row = GetOwnPlayer().craft_row;
    // IsCraft comes first because it guards the index. A player without a craft has no failed
    // computer, so the rosters stay open.
    return IsCraft(row) && !(world.craft[row].systems_working & kTargetingBit);
}

}  // namespace

// Counts rows only, so a craft that comes or goes has the page painted at the next look, while
// changed shields wait for the regular painting. A failed computer gives 0, which makes a filled
// page call its painter, and that one closes it.
std::uint32_t GetRosterOutline(int page)
{
    if (IsComputerOut()) return 0;
    return static_cast<std::uint32_t>(Roster(page == kEnemyRosterPage).Rows().size());
}

// Two cases close the page: a failed targeting computer, which is also reported to the player, and
// an empty list, which is not.
bool DrawRosterPage(PageVisit& page)
{
    const bool enemies = page.page == kEnemyRosterPage;
    if (IsComputerOut()) {
        ReportSystem(GetSystemText(kTargetingBit), local_flight.player);
        return false;
    }
    const Roster roster(enemies);
    const int count = static_cast<int>(roster.Rows().size());
    if (count == 0) return false;

    const int row_height = text_state.font->line_height + 2;
    PixelWindow box = page.GetInside();
    // In flight the box shrinks to the list and its heading. Three craft in rows of 8 take 32
    // pixels, if the area has them.
    if (!IsOnMap()) box.bottom = std::min(box.top + (count + 1) * row_height, box.bottom);
    FrameBox(page, box);
    const Columns columns(box, enemies);
    DrawHeading(columns, box.top);
    // One row goes to the heading. For a box of 32 with lines of 6 and rows of 8, CountRows gives
    // 4, and the three craft all fit.
    const int visible = CountRows(box, row_height) - 1;
    // Must come before the loop, since it brings first_row back into range when craft have gone.
    page.Scroll(count, visible);
    for (int i = 0; i < visible && page.first_row + i < count; ++i)
        DrawCraft(roster.Rows()[page.first_row + i], columns, box.top + (i + 1) * row_height);
    return true;
}
