// Who leads: teams in a melee, else players.
#include <algorithm>
#include <functional>

#include "base/bounded_list.h"
#include "base/bytes.h"
#include "cockpit/flight_texts.h"
#include "cockpit/pages/page_painting.h"
#include "net/player_table.h"
#include "profile/pilot_record.h"
#include "render/flight_display.h"
#include "render/text_output.h"
#include "world/scoring/scoring.h"
#include "world/world.h"

namespace {

struct ScoreRow {
    // Only a view of the name; the tables are built anew for each painting and not kept.
    std::string_view name;
    int place = 0;  // in the tournament; 0: it is not shown
    int score = 0, kills = 0, shared_kills = 0;
    char color = kPlainText;
};

using ScoreTable = BoundedList<ScoreRow, kTeams>;

// Keeps the best first, and equals in the order in which they come.
void AddRow(ScoreTable& table, const ScoreRow& row)
{
    // The new row goes behind all rows with at least its score. Into 50, 30, 20 a second 30 goes
    // between 30 and 20.
    table.Insert(std::ranges::upper_bound(table, row.score, std::greater(), &ScoreRow::score), row);
}

// ---- Teams

struct TeamSeats {
    int groups = 0, flown = 0;  // groups that players may fly, and those that they do fly
    // Stays -1 while nobody flies for the team. With several players it is the one of the last
    // group, so it is of use only when flown is 1.
    int player = -1;            // the slot of one who flies
};
TeamSeats CountSeats(int team)
{
    TeamSeats seats;
    for (int group = 0; group < world.header.group_count; ++group) {
        const FlightGroupRecord& record = world.groups[group];
        // Groups that have not arrived count neither as seats nor as flown.
        if (record.team != team || !world.group_stats[group].arrived) continue;
        seats.groups += record.player_group != 0;
        seats.flown += record.HasPlayer();
        if (record.HasPlayer()) seats.player = record.player_slot;
    }
    return seats;
}

// The place is one more than the number of teams with a higher sum, so equals share a place: sums
// of 90, 70, 70 and 40 give 1, 2, 2 and 4. The sum adds the score of the running mission to the
// points in the entry. The result is 0 outside a tournament, and for a team without an entry in
// it.
int GetTournamentPlace(int team)
{
    const TournamentState& tournament = pilot.tournament;
    const int teams = std::min(tournament.team_count, kTeams);
    if (pilot.selection.sequence_flag != 1 || team >= teams) return 0;
    const auto sum = [&](int entry) {
        return tournament.entries[entry].points + GetTeamScore(entry);
    };
    int place = 1;
    for (int other = 0; other < teams; ++other) place += sum(other) > sum(team);
    return place;
}

ScoreTable ListTeams()
{
    constexpr int kToldPlaces = 3;  // the player's own team always shows its place
    const int own_team = GetOwnPlayer().team;
    ScoreTable table;
    for (int team = 0; team < kTeams; ++team) {
        const TeamSeats seats = CountSeats(team);
        // A team in which no arrived group can be flown by a player gets no row.
        if (seats.groups == 0) continue;
        // A team that is just one group with a player in it goes by the player's name. In fourth
        // place it shows no number, unless it is the local player's own team.
        const bool is_one_player = seats.groups == 1 && seats.flown == 1;
        const int place = GetTournamentPlace(team);
        AddRow(table, {.name = is_one_player ? GetNetPlayerName(seats.player)
                                             : GetText(mission_tables.teams[team].name),
                       .place = place <= kToldPlaces || team == own_team ? place : 0,
                       .score = GetTeamScore(team),
                       .kills = world.mission.full_kills[team],
                       .shared_kills = world.mission.shared_kills[team],
                       .color = team == own_team ? kCautionText
                                : place == 1     ? kGoodText
                                                 : kPlainText});
    }
    return table;
}

// ---- Players

ScoreTable ListPlayers()
{
    ScoreTable table;
    for (int slot = 0; slot < kPlayers; ++slot) {
        const PlayerRecord& player = world.players[slot];
        if (player.state == PlayerState::Absent) continue;
        // Players of one team all get its goal points on top of their own score: with 200 for the
        // team and 150 of their own, the row shows 350.
        ScoreRow row{.name = GetNetPlayerName(slot),
                     .score = world.mission.goal_points[player.team] + player.score,
                     .color = slot == local_flight.player ? kCautionText : kPlainText};
        // Kills are kept by the group of the victims, so the totals have to be added up here.
        for (int group = 0; group < world.header.group_count; ++group) {
            row.kills += player.full_kills[group];
            row.shared_kills += player.shared_kills[group];
        }
        AddRow(table, row);
    }
    return table;
}

// ---- Texts

TextBuffer GetNameText(const ScoreRow& row)
{
    TextBuffer text;
    text.Set(row.name);
    // Place 0 leaves the bare name; place 2 adds " (2)" to it.
    if (row.place == 0) return text;
    text.Append(" (");
    text.AppendInt(row.place);
    text.AppendChar(')');
    return text;
}

// A score of 350 with 4 kills and 2 shared ones gives "350    4(2)".
TextBuffer GetScoreText(const ScoreRow& row)
{
    TextBuffer text;
    text.AppendInt(row.score);
    text.Append("    ");
    text.AppendInt(row.kills);
    text.AppendChar('(');
    text.AppendInt(row.shared_kills);
    text.AppendChar(')');
    return text;
}

struct Heading {
    std::string_view name;
    // A buffer of its own, because this text is joined from two entries, while the name can point
    // to a single one.
    TextBuffer columns;
};
Heading GetHeading()
{
    enum { kPlayer = 8, kTeam, kPoints, kKills };
    // Only a melee whose own team has more than one arrived group for players is headed as teams.
    // Otherwise the heading speaks of players, even above the rows of ListTeams.
    const bool shares_team = CountSeats(GetOwnPlayer().team).groups > 1;
    Heading heading{GetFlightText(TextSection::Indicators,
                                  world.header.IsMelee() && shares_team ? kTeam : kPlayer),
                    {}};
    heading.columns.Set(GetFlightText(TextSection::Indicators, kPoints));
    heading.columns.Append("     ");
    heading.columns.Append(GetFlightText(TextSection::Indicators, kKills));
    return heading;
}

void DrawRow(const PixelWindow& box, int y, std::string_view name, std::string_view columns)
{
    SetTextPos(box.left, y);
    DrawString(name);
    // The first text has moved the cursor, so the position is set again before the columns are
    // drawn to the right.
    SetTextPos(box.left, y);
    DrawStringRight(columns);
}

}  // namespace

bool DrawScoreboardPage(PageVisit& page)
{
    constexpr std::string_view kGap = "      ";
    const ScoreTable table = world.header.IsMelee() ? ListTeams() : ListPlayers();
    const Heading heading = GetHeading();
    const int row_height = text_state.font->line_height + 1;
    // An empty table still counts as one row, which keeps the box from shrinking to its heading.
    const int count = std::max<int>(std::size(table), 1);

    int names = GetTextWidth(heading.name);
    // Measures the names with their places in brackets, as these are what is drawn.
    for (const ScoreRow& row : table) names = std::max(names, GetTextWidth(GetNameText(row)));
    PixelWindow box = page.GetInside();
    if (!IsOnMap()) {
        box.right = std::min(box.left + names + GetTextWidth(heading.columns) + GetTextWidth(kGap),
                             box.right);
        // With rows of 7 and three entries the box is 7 * 4 + 2 = 30 high. Below, visible becomes
        // (30 - 1) / 7 - 1 = 3, so each entry has its row.
        box.bottom = std::min(box.top + row_height * (count + 1) + 2, box.bottom);
    }
    FrameBox(page, box);

    SetTextColor(kHeadingText);
    DrawRow(box, box.top, heading.name, heading.columns);
    const int visible = (box.bottom - box.top - 1) / row_height - 1;
    // Keys scroll the table only on the map in the narrow view; elsewhere first_row is left alone.
    if (IsOnMap() && GetViewSize() == kNarrowView) page.Scroll(count, visible);
    // The extra pixel sets the heading off from the rows, and is the one taken off when visible is
    // worked out.
    int y = box.top + row_height + 1;
    for (int i = page.first_row; i < std::ssize(table) && i < page.first_row + visible; ++i) {
        const ScoreRow& row = table[i];
        SetTextColor(row.color);
        DrawRow(box, y, GetNameText(row), GetScoreText(row));
        y += row_height;
    }
    return true;
}
