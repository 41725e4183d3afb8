// The two pages with a line for every team and pilot: the flight in numbers, and the tournament.
#include <algorithm>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/game/debriefing/debrief_pages.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/text_numbers.h"
#include "profile/pilot_record.h"

namespace {

std::string FormatPlace(int place)
{
    return InColor(place <= 3 ? TextColor::Green : TextColor::Plain, std::to_string(place) + ". ");
}

// Puts a player who has left the flight in brackets.
ShownPilot DescribeDeparted(const LaunchSlot& slot)
{
    const std::string name(GetText(slot.name));
    return {InColor(TextColor::Plain, '[' + GetRankName(slot.rank) + ' ' + name + ']'),
            front_colors.grey};
}

// A player who has left is grey even if the slot is the own one, so the pulse of DescribePlayer
// shows only for somebody still present.
ShownPilot DescribePlayerOrDeparted(std::size_t slot, int frame)
{
    return pilot.slots[slot].left ? DescribeDeparted(pilot.slots[slot])
                                  : DescribePlayer(slot, frame);
}

// ---- Teams

// How a page fills the lines of teams and of their players.
struct TeamColumns {
    // Called once for each team's line, or for each pilot's line where a pilot is a team.
    void (*add_team)(RecordRow& row, const RankedTeam& ranked);
    // Called only where teams have lines of their own, and only for players. It is called without
    // a test, so a page with nothing to show must still give an empty function.
    void (*add_player)(RecordRow& row, const LaunchSlot& slot);
    ShownPilot (*describe_player)(std::size_t slot, int frame);
};

// The lines of a team and of its pilots. In a melee of everybody against everybody a pilot is a
// team.
class TeamRows {
public:
    TeamRows(const TeamColumns& columns, const DebriefResults& results, int frame)
        : columns_(columns), results_(results), frame_(frame)
    {
    }

    void AddTeam(const RankedTeam& ranked);

    // Open to the caller, who may put captions in front or add rows below before taking the whole
    // table.
    std::vector<RecordRow> rows;

private:
    // The reference is good only until the next row is added, because `rows` may then move its
    // elements.
    RecordRow& AddPilot(const RankedTeam& ranked, const ShownPilot& shown);

    // Both are references, so the columns and the results must outlive the table.
    const TeamColumns& columns_;
    const DebriefResults& results_;
    const int frame_;
};

// Without teams the line takes over the team's part: it starts at the left edge with the place and
// gets the team's cells. Otherwise it is indented under the team's line, and the cells are left to
// the caller.
RecordRow& TeamRows::AddPilot(const RankedTeam& ranked, const ShownPilot& shown)
{
    constexpr int kIndentedLeft = 103;
    RecordRow& row = rows.emplace_back();
    if (results_.one_each) {
        row.cells.push_back({kRecordLeft, FormatPlace(ranked.place) + shown.line, shown.color});
        columns_.add_team(row, ranked);
    } else {
        row.cells.push_back({kIndentedLeft, shown.line, shown.color});
    }
    return row;
}

// Adds the team's own line first, then its players in the order of results.players, then its
// computer pilots. Each call goes through all players and keeps those whose flown group belongs to
// this team.
void TeamRows::AddTeam(const RankedTeam& ranked)
{
    if (!results_.one_each) {
        RecordRow& row = rows.emplace_back();
        row.cells.push_back({kRecordLeft, FormatPlace(ranked.place) +
                                              InColor(TextColor::Plain, GetTeamName(ranked.team))});
        columns_.add_team(row, ranked);
    }
    for (const std::size_t slot : results_.players) {
        if (FindFlownGroup(pilot.slots[slot])->team != ranked.team) continue;
        RecordRow& row = AddPilot(ranked, columns_.describe_player(slot, frame_));
        if (!results_.one_each) columns_.add_player(row, pilot.slots[slot]);
    }
    // In a melee computer pilots fly the groups that no player has taken.
    if (pilot.selection.game_type != GameType::Melee || !results_.present[ranked.team]) return;
    // These pilots have no launch slot, so add_player is not called for them. Under a team's line
    // they show only rank and name, and where everybody flies for himself AddPilot gives them the
    // team's cells.
    for (const std::size_t group : FindComputerGroups(ranked.team))
        AddPilot(ranked, DescribeComputerPilot(group));
}

// ---- The flight

constexpr int kPointsX = 228, kKillsX = 298, kLossesX = 363;

// Serves the slots of players as well as the entries of pilot.teams. The type needs only a score,
// kills, shared kills and losses.
template <class Result>
void AddResult(RecordRow& row, const Result& result)
{
    row.cells.push_back({kPointsX, std::to_string(result.score)});
    row.cells.push_back({kKillsX, FormatKills(result.kills, result.shared_kills, " ")});
    row.cells.push_back({kLossesX, std::to_string(result.losses)});
}

// In other game types the team's line keeps its place and name, but its three columns stay empty.
void AddTeamResult(RecordRow& row, const RankedTeam& ranked)
{
    if (pilot.selection.game_type == GameType::Melee) AddResult(row, pilot.teams[ranked.team]);
}

// Adds a column of opponents from the row `first` on, whose cells begin at `left`.
void AddOpponents(std::vector<RecordRow>& rows, std::size_t first, int left, int heading,
                  const std::vector<Opponent>& opponents)
{
    constexpr int kToCount = 120;
    // The table only grows here, since the second column may be shorter than the first. From row
    // 6, three victims need 6 + 1 + 3 = 10 rows, and one attacker would need only 8, which must
    // not cut off the last victims. If `first` lies beyond the end, the rows between are empty.
    rows.resize(std::max(rows.size(), first + 1 + opponents.size()));
    rows[first].cells.push_back({left, GetFrontText(heading), front_colors.yellow});
    for (std::size_t i = 0; i < opponents.size(); ++i) {
        // `index` is a mission group for a computer pilot and a launch slot for a player, so
        // `kind` has to be looked at before it is used.
        const auto& [kind, index, kills, shared_kills] = opponents[i];
        ShownPilot shown;
        if (kind == Opponent::ComputerPilot)
            shown = DescribeComputerPilot(index, TextColor::Yellow);
        else if (const LaunchSlot& slot = pilot.slots[index]; slot.left)
            shown = DescribeDeparted(slot);
        else
            shown.line = GetPilotLine(slot.rank, GetText(slot.name), TextColor::Yellow);
        RecordRow& row = rows[first + 1 + i];
        row.cells.push_back({left, shown.line, shown.color});
        row.cells.push_back({left + kToCount, FormatKills(kills, shared_kills)});
    }
}

// A flight that belongs to a sequence is headed by its progress, or by the text for finished once
// the sequence is over. Any other flight gets the plain statistics heading.
std::string GetStatsHeading()
{
    enum { kTextMission = 344, kTextWins = 690 };
    enum { kTextTournament = 687, kTextBattle = 689, kTextCampaign = 785 };
    const auto format = [](int label, const std::string& progress) {
        return InColor(TextColor::Plain, GetFrontText(label)) + ' ' +
               InColor(TextColor::Yellow,
                       IsSequenceOver() ? GetFrontText(kTextFinished) : progress);
    };
    const auto format_part = [](int part, int all, int unit) {
        return std::to_string(part) + ' ' + GetFrontText(kTextOf) + ' ' + std::to_string(all) +
               ' ' + GetFrontText(unit);
    };
    if (IsMemberOf(GameType::Tournament))
        return format(kTextTournament, format_part(pilot.tournament.member_index + 1,
                                                   pilot.tournament.member_count, kTextMissions));
    if (IsMemberOf(GameType::Battle)) {
        // The wins come in the order of kBattleSides. Only kTovanTeam reads the second count, and
        // any other team number is shown the first one. With 1 win where 3 are needed, the numbers
        // shown are 1 and 3.
        const auto [kelmarin, tovan] = CountBattleWins(pilot.battle);
        const int own = pilot.selection.team == kTovanTeam ? tovan : kelmarin;
        return format(kTextBattle, format_part(own, pilot.battle.wins_needed, kTextWins));
    }
    if (IsMemberOf(GameType::Campaign))
        return format(kTextCampaign,
                      GetFrontText(kTextMission) + std::to_string(pilot.campaign.member_index + 1));
    return GetFrontText(kTextFlightStatistics);
}

// ---- The tournament

constexpr int kTotalX = 238, kFirstsX = 308, kSecondsX = 348, kThirdsX = 388;

// The entry is found by the team's number and not by its place. Points are written even when they
// are 0, while a place never reached shows as dashes.
void AddStanding(RecordRow& row, const RankedTeam& ranked)
{
    const TournamentEntry& entry = pilot.tournament.entries[ranked.team];
    row.cells.push_back({kTotalX, std::to_string(entry.points)});
    for (const auto& [x, count] :
         {std::pair{kFirstsX, entry.firsts}, {kSecondsX, entry.seconds}, {kThirdsX, entry.thirds}})
        row.cells.push_back({x, count ? std::to_string(count) : "---"});
}

}  // namespace

// A team without a record, or with an empty name in it, is called by its number counted from one,
// so team 2 becomes number 3.
std::string GetTeamName(int team)
{
    const auto& record = selection.mission.teams[team];
    if (record && record->name[0]) return std::string(GetText(record->name));
    return GetFrontText(kTextTeam) + ' ' + std::to_string(team + 1);
}

// The rank and the name come from two tables with the same group index, the flight's results and
// the selected mission.
ShownPilot DescribeComputerPilot(std::size_t group, TextColor::Code name_color)
{
    return {GetPilotLine(pilot.results.group_rank[group],
                         GetText(selection.mission.groups[group].name), name_color)};
}

// The own line changes its colour with `frame`, so callers must build the rows anew for each frame
// to keep it pulsing.
ShownPilot DescribePlayer(std::size_t slot, int frame)
{
    const LaunchSlot& player = pilot.slots[slot];
    return {GetPilotLine(player.rank, GetText(player.name)),
            slot == lobby.own_slot ? GetPulse(frame) : front_colors.yellow};
}

std::vector<RecordRow> MakeFlightRows(const DebriefResults& results, int frame)
{
    constexpr int kTextAttackers = 541, kTextVictims = 542, kAttackersX = 259;
    constexpr TeamColumns kColumns{AddTeamResult, AddResult<LaunchSlot>, DescribePlayerOrDeparted};
    TeamRows table(kColumns, results, frame);
    for (const RankedTeam& ranked : results.teams) table.AddTeam(ranked);
    // Leaves one row empty under the teams. It must be taken before the first column is added,
    // because that lengthens the table, and both columns need the same first row to stand side by
    // side.
    const std::size_t below = table.rows.size() + 1;
    AddOpponents(table.rows, below, kRecordLeft, kTextVictims, results.victims);
    AddOpponents(table.rows, below, kAttackersX, kTextAttackers, results.attackers);
    // `rows` is a member and not a local variable, so without the move the whole table would be
    // copied.
    return std::move(table.rows);
}

void DrawDebriefStatsPage(const DebriefResults& results, int frame)
{
    constexpr int kTextPoints = 330, kTextKills = 336, kTextLosses = 539;
    constexpr int kCaptionsY = 114, kFirstRowY = 134;
    if (AreFrontKeysDown({VirtualKey::Alt, VirtualKey::Shift, VirtualKey::Control}))
        DrawNamedBitmap("qe2", 184, 362);  // a hidden picture
    DrawPageHeading(GetStatsHeading());
    // The captions use the same x positions as AddResult, so a column is moved by changing its one
    // constant.
    DrawRecordRow({{{kPointsX, GetFrontText(kTextPoints), front_colors.yellow},
                    {kKillsX, GetFrontText(kTextKills), front_colors.yellow},
                    {kLossesX, GetFrontText(kTextLosses), front_colors.yellow}}},
                  kCaptionsY);
    DrawRecordRows(MakeFlightRows(results, frame), kFirstRowY);
}

std::vector<RecordRow> MakeStandingsRows(const DebriefResults& results, int frame)
{
    constexpr int kTextTeamCaption = 328, kTextTotal = 699;
    // Players get no cells of their own here because the points belong to the team. Those who have
    // left are not put in brackets either, unlike on the statistics page.
    constexpr TeamColumns kColumns{AddStanding, [](RecordRow&, const LaunchSlot&) {},
                                   DescribePlayer};
    TeamRows table(kColumns, results, frame);
    // The captions are a row of the table, so they count when DrawTournamentStandingsPage works
    // out the room. The reference must be finished with before AddTeam adds rows.
    RecordRow& captions = table.rows.emplace_back();
    // The captions for the three places are consecutive texts, counted from kTextFirstPlace.
    for (const auto& [x, text] : {std::pair{kRecordLeft, kTextTeamCaption},
                                  {kTotalX, kTextTotal},
                                  {kFirstsX, kTextFirstPlace},
                                  {kSecondsX, kTextFirstPlace + 1},
                                  {kThirdsX, kTextFirstPlace + 2}})
        captions.cells.push_back({x, GetFrontText(text), front_colors.yellow});
    for (const RankedTeam& ranked : results.standings) table.AddTeam(ranked);
    return std::move(table.rows);
}
