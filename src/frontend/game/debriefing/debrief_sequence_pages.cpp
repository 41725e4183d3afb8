// How a battle, a tournament or a campaign stands after the flight.
#include <algorithm>

#include "base/text_table.h"
#include "frontend/game/debriefing/debrief_pages.h"
#include "frontend/game/setup/mission_reader.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/text_numbers.h"
#include "profile/pilot_record.h"

namespace {

// The edges are left, top, right and bottom. The lines are centred between 84 and 434, and nothing
// may start so low that its row would pass 433.
constexpr ScreenRect kPanel{84, 90, 434, 433};
constexpr int kFirstLineY = 113;
constexpr int kLine = 15, kLineAndGap = 20;  // heights

void DrawCenteredLine(const CenteredLine& line, int y)
{
    // Text and picture are centred as one block, so `right` is the panel's middle plus half the
    // total width. A text 100 wide with a picture 30 wide gives (84 + 434 + 150) / 2 = 334, and
    // the picture covers 304 to 334. The text is then centred between 84 and 384, covers 184 to
    // 284, and leaves the gap of 20.
    constexpr int kPictureGap = 20, kHeight = 5;
    ScreenRect place{kPanel.left, y, kPanel.right, y + kHeight};
    if (!line.picture.empty()) {
        const BitmapSize size = GetNamedBitmapSize(line.picture);
        const int right = (kPanel.left + kPanel.right + MeasureText(line.text, line.font) +
                           kPictureGap + size.width) /
                          2;
        place.right -= kPictureGap + size.width;
        // A picture higher than the line gets a negative offset and stands out equally above and
        // below: a height of 25 gives (5 - 25) / 2 = -10.
        DrawNamedBitmap(line.picture, right - size.width, y + (kHeight - size.height) / 2);
    }
    DrawTextCentered(line.font, line.text, place, line.color);
}

// Returns the y below the last line, which is where the standings rows begin. Lines that no longer
// fit are not drawn but still move y on, so the result is the height of the whole list and not of
// its visible part.
int DrawCenteredLines(const std::vector<CenteredLine>& lines, int y)
{
    for (const CenteredLine& line : lines) {
        if (y + kRecordPitch <= kPanel.bottom) DrawCenteredLine(line, y);
        y += line.height;
    }
    return y;
}

CenteredLine MakeTitleLine(std::string_view sequence)
{
    return {kLineAndGap, std::string(sequence), kFont, front_colors.yellow};
}

// `kind` is the text that says what the award was for, and `level` picks the medal. The medal's
// bitmap goes into the line's picture, which makes DrawCenteredLine move the text to the left.
CenteredLine MakeMedalLine(int height, int kind, int level)
{
    const Award medal = GetMedal(level);
    return {height,
            GetFrontText(kTextAward) + ' ' + GetFrontText(kind) + " - " + GetFrontText(medal.text),
            kFont, kWhite, medal.bitmap};
}

// ---- The lines of a battle

struct BattleSide {
    TextColor::Code color;
    // The entry without a winner has 0 for `wins`, because MakeBattleLines shows the counts of the
    // first two entries only.
    int name, wins;  // texts
};
constexpr int kTextKelmarin = 345, kTextTovan = 346;
// By the result of a mission, which is the winning team or kNoWinner.
constexpr BattleSide kBattleSides[] = {{TextColor::Blue, kTextKelmarin, kTextKelmarinWins},
                                       {TextColor::Red, kTextTovan, kTextTovanWins},
                                       {TextColor::Plain, kTextNoWinner, 0}};

// The gap belongs below the whole block: with a medal the winner's line is only kLine high and the
// medal's line brings the gap, without one the winner's line has it.
void AddWinner(std::vector<CenteredLine>& lines, const BattleSide& side)
{
    constexpr int kTextWinner = 709;
    const int medal = pilot.Career().last_battle_award;
    lines.push_back(
        {medal ? kLine : kLineAndGap, InColor(TextColor::Yellow, GetFrontText(kTextWinner)) + ": " +
                                          InColor(side.color, GetFrontText(side.name))});
    if (medal) lines.push_back(MakeMedalLine(kLineAndGap, kTextBattleAward, medal));
}

void AddBattleMissions(std::vector<CenteredLine>& lines)
{
    const BattleState& battle = pilot.battle;
    // The counter starts at zero, so a counter of 2 lists three missions. The size of the result
    // array is the upper limit and keeps the index inside it.
    const auto flown =
        std::min(static_cast<std::size_t>(battle.mission_counter) + 1, battle.result.size());
    for (std::size_t i = 0; i < flown; ++i) {
        const auto row = static_cast<std::size_t>(battle.list_row[i]);
        const auto result = static_cast<std::size_t>(battle.result[i]);
        // A negative number becomes a huge one in the cast to size_t, so one comparison covers
        // both ends of each table. A mission that fails it is left out, and the ones after it are
        // still listed.
        if (row >= selection.missions.size() || result >= std::size(kBattleSides)) continue;
        const BattleSide& side = kBattleSides[result];
        lines.push_back(
            {kLine, InColor(TextColor::Yellow, GetShownTitle(selection.missions[row]))});
        lines.push_back({kLine, InColor(side.color, GetFrontText(side.name))});
    }
}

// ---- The lines of a tournament

// Where everybody flies for himself the winners are pilots.
void AddWinners(std::vector<CenteredLine>& lines, const DebriefResults& results, int team,
                int frame)
{
    constexpr int kTextWinner = 686, kHeight = 17;
    // The label has its own colour code, while `color` is the line's colour and shows in a name
    // that brings no code.
    const auto add = [&](const std::string& name, FrontColor color = kWhite) {
        lines.push_back({kHeight,
                         InColor(TextColor::Green, GetFrontText(kTextWinner)) + ": " + name,
                         kLargeFont, color});
    };
    // The group is used without a test, so every slot in results.players must have one that
    // FindFlownGroup can find.
    const auto player = std::ranges::find_if(results.players, [&](std::size_t slot) {
        return FindFlownGroup(pilot.slots[slot])->team == team;
    });
    // A computer team is asked for first and gives one line for each of its groups. A player's
    // line is used only where he flies for himself, and in every other case the team's name stands
    // for the winner.
    if (results.one_each && results.computer[team]) {
        for (const std::size_t group : FindComputerGroups(team))
            add(DescribeComputerPilot(group).line);
    } else if (results.one_each && player != results.players.end()) {
        const ShownPilot winner = DescribePlayer(*player, frame);
        add(winner.line, winner.color);
    } else {
        add(InColor(TextColor::Plain, GetTeamName(team)));
    }
}

// Many winners move closer together, until the lines are no higher than the room.
void FitLines(std::vector<CenteredLine>& lines, int room)
{
    // After the heights are subtracted, a negative room is the number of pixels to save. Each pass
    // takes one from the highest line, the first of equals, so the lines even out: 20, 17 and 17
    // in a room of 50 lack 4 and end as 16, 17 and 17. With a negative room the list must not be
    // empty.
    constexpr int kLowest = 13;
    for (const CenteredLine& line : lines) room -= line.height;
    for (; room < 0; ++room) {
        CenteredLine& highest = *std::ranges::max_element(lines, {}, &CenteredLine::height);
        // If the highest line is at the limit all the others are too, so the work ends even when
        // the room is still too small. DrawCenteredLines and DrawRecordRows then leave out what
        // passes the panel.
        if (highest.height <= kLowest) return;
        // The font's value is compared as a height in pixels. A line that has become too low for
        // the large font changes to kFont.
        if (--highest.height < highest.font) highest.font = kFont;
    }
}

}  // namespace

void DrawPageHeading(std::string_view text)
{
    DrawTextCentered(kLargeFont, text, {kPanel.left, kPanel.top, kPanel.right, 106});
}

void DrawRecordRows(const std::vector<RecordRow>& rows, int y)
{
    for (const RecordRow& row : rows) {
        // The rows go downwards at equal steps, so the first that does not fit ends the page.
        if (y + kRecordPitch - 1 > kPanel.bottom) return;
        DrawRecordRow(row, y);
        y += kRecordPitch;
    }
}

// ---- Battles

std::vector<CenteredLine> MakeBattleLines(std::string_view title)
{
    constexpr int kTextWinsNeeded = 341;
    const BattleState& battle = pilot.battle;
    const auto wins = CountBattleWins(battle);
    std::vector<CenteredLine> lines{MakeTitleLine(title)};
    const auto add_count = [](std::string& line, TextColor::Code color, int text, int count) {
        line += InColor(color, GetFrontText(text)) + ' ' +
                InColor(TextColor::Plain, std::to_string(count));
    };
    // The position of the side that has reached the number is also its index in kBattleSides. With
    // 3 wins needed, wins of 2 and 3 give index 1, the red side.
    if (const auto winner = std::ranges::find(wins, battle.wins_needed); winner != wins.end())
        AddWinner(lines, kBattleSides[winner - wins.begin()]);
    else
        add_count(lines.emplace_back(CenteredLine{kLineAndGap, {}}).text, TextColor::Yellow,
                  kTextWinsNeeded, battle.wins_needed);

    // This refers into the last element of the vector, so both counts must be written before
    // AddBattleMissions appends lines and may move the elements.
    std::string& counts = lines.emplace_back(CenteredLine{kLineAndGap, {}}).text;
    add_count(counts, kBattleSides[0].color, kBattleSides[0].wins, wins[0]);
    counts += "   ";
    add_count(counts, kBattleSides[1].color, kBattleSides[1].wins, wins[1]);
    AddBattleMissions(lines);
    return lines;
}

void DrawBattleSummaryPage(std::string_view title)
{
    if (AreFrontKeysDown({VirtualKey::Alt, VirtualKey::Shift, VirtualKey::F9}))
        DrawNamedBitmap("pl2", 175, 342);  // a hidden picture
    DrawPageHeading(GetFrontText(kTextBattleResults));
    DrawCenteredLines(MakeBattleLines(title), kFirstLineY);
}

// ---- Tournaments

std::vector<CenteredLine> MakeTournamentLines(std::string_view title, const DebriefResults& results,
                                              int frame)
{
    constexpr int kTextStandings = 338, kTextAfter = 339, kGap = 8;
    std::vector<CenteredLine> lines{MakeTitleLine(title)};
    // The loop stops at the first place below 1, so it counts on standings that are sorted by
    // place. Teams that share the first place each get their lines, and before the tournament is
    // over there are none.
    for (const RankedTeam& ranked : results.standings) {
        if (!IsSequenceOver() || ranked.place > 1) break;
        AddWinners(lines, results, ranked.team, frame);
        // The award is the pilot's own, so it appears only under his own team.
        const int medal = pilot.Career().last_tournament_award;
        if (medal && ranked.team == pilot.selection.team)
            lines.push_back(MakeMedalLine(kLine, kTextTournamentAward, medal));
    }
    // The gap goes to whatever line is last by now, the title, a winner or a medal, and sets the
    // standings apart from it.
    lines.back().height += kGap;
    lines.push_back({kLine, GetFrontText(kTextStandings), kFont, front_colors.yellow});
    const auto number = [](int value) { return InColor(TextColor::Plain, std::to_string(value)); };
    const auto word = [](int text) { return InColor(TextColor::Yellow, GetFrontText(text)); };
    lines.push_back({kLineAndGap, word(kTextAfter) + ' ' +
                                      number(pilot.tournament.member_index + 1) + ' ' +
                                      word(kTextOf) + ' ' + number(pilot.tournament.member_count) +
                                      ' ' + word(kTextMissions)});
    return lines;
}

void DrawTournamentStandingsPage(std::string_view title, const DebriefResults& results, int frame)
{
    DrawPageHeading(GetFrontText(kTextTournamentStandings));
    // The rows are made before the lines are fitted, since their number decides the room: 320
    // pixels from the first line to the panel's bottom, less one pitch for each row.
    const auto rows = MakeStandingsRows(results, frame);
    auto lines = MakeTournamentLines(title, results, frame);
    FitLines(lines, kPanel.bottom - kFirstLineY - static_cast<int>(rows.size()) * kRecordPitch);
    DrawRecordRows(rows, DrawCenteredLines(lines, kFirstLineY));
}

// ---- Campaigns

void DoDebriefTextBox()
{
    constexpr int kTextHeading = 825, kScrollBar = 9;
    DrawPageHeading(GetFrontText(kTextHeading));
    // The scroll position goes in and comes back changed. It is kept in `selection` so that the
    // next frame goes on from there.
    selection.description_line =
        DoScrolledText({88, 111, 430, 431}, GetDebriefText(pilot.campaign.won),
                       selection.description_line, kScrollBar);
}
