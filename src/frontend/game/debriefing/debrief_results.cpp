/*
 * Turns the pilot's record of the last flight into ranked lists and picks the picture that goes
 * with the outcome. ComputeDebriefResults fills one DebriefResults step by step: FindTeams marks
 * the teams that took part, and the ranking of teams and opponents builds on those marks.
 * FindFlownGroup ties a launch slot to its flight group and so decides who counts as having flown.
 * The input comes from the shared `pilot`, `selection`, `lobby` and `settings`, so the flown
 * mission must be loaded first. GetDebriefPicture needs the finished results, because a
 * tournament's winner is read from the standings.
 */
#include "frontend/game/debriefing/debrief_results.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/shared/selection.h"
#include "profile/settings.h"
#include "world/scoring/flight_result.h"

namespace {

constexpr std::size_t kMostOpponents = 8;

const LaunchSlot& GetOwnSlot()
{
    return pilot.slots[lobby.own_slot];
}

// A new entry takes the place of the first one that it beats, which goes on down in the same way.
// `beats` need not be an order: a team beats another by its victory or by its points.
template <class T, class Beats>
void InsertRanked(std::vector<T>& ranking, T entry, Beats&& beats)
{
    // Putting 8 into 9, 7, 4 passes the 9, swaps with the 7, then swaps that with the 4 and
    // appends the 4: 9, 8, 7, 4. An entry that merely equals another does not beat it and moves
    // on. Entries that are equal can change their order when a better one pushes in.
    for (T& other : ranking)
        if (beats(entry, other)) std::swap(entry, other);
    ranking.push_back(entry);
}

// ---- Teams

// Finds the teams as the flight had them: a single team of players always has opponents, and teams
// that are not in the tournament stay away.
void FindTeams(DebriefResults& results)
{
    // First the teams of the players. One player in a team is enough.
    for (const LaunchSlot& slot : pilot.slots)
        if (const FlightGroupRecord* group = FindFlownGroup(slot))
            results.present[group->team] = true;
    // Must be worked out before computer teams are added, since the count is of teams with
    // players.
    const bool opposed =
        settings.ai_opponents || IsSolo() || std::ranges::count(results.present, true) == 1;
    if (!IsMelee(pilot.selection.game_type) || !opposed) return;
    // A team gets computer pilots if the mission has a player group for it that no player's team
    // covers. `present` still means teams with players here; the loop below adds the others.
    for (const FlightGroupRecord& group : selection.mission.groups)
        if (group.player_group && !results.present[group.team] &&
            (!IsMemberOf(GameType::Tournament) || pilot.tournament.entries[group.team].TakesPart()))
            results.computer[group.team] = true;
    for (std::size_t team = 0; team < kLobbyTeams; ++team)
        results.present[team] |= results.computer[team];
}

bool HasMorePoints(const RankedTeam& a, const RankedTeam& b)
{
    return a.points > b.points;
}

// With this rule two teams can beat each other: a winner with 50 points and a loser with 80. The
// one inserted later then comes first, so the order of the teams in RankTeams matters.
bool HasWonOrHasMorePoints(const RankedTeam& a, const RankedTeam& b)
{
    const auto won = [](const RankedTeam& ranked) { return pilot.teams[ranked.team].won; };
    return (won(a) && !won(b)) || HasMorePoints(a, b);
}

using TeamBeats = bool (*)(const RankedTeam&, const RankedTeam&);

// Needs a ranking made with the same `beats`, as each entry is compared just with the one before
// it. With 90, 90 and 70 points the third entry has index 2 and gets place 3.
void GivePlaces(std::vector<RankedTeam>& ranking, TeamBeats beats)
{
    for (std::size_t i = 0; i < ranking.size(); ++i)
        ranking[i].place = i > 0 && !beats(ranking[i - 1], ranking[i]) ? ranking[i - 1].place
                                                                       : static_cast<int>(i) + 1;
}

// Relies on `present` from FindTeams. If the pilot's team is not among the ranked ones,
// `own_place` stays 0.
void RankTeams(DebriefResults& results)
{
    const TeamBeats beats =
        IsMelee(pilot.selection.game_type) ? HasMorePoints : HasWonOrHasMorePoints;
    for (std::size_t team = 0; team < kLobbyTeams; ++team)
        if (results.present[team])
            InsertRanked(results.teams, {static_cast<int>(team), pilot.teams[team].score}, beats);
    GivePlaces(results.teams, beats);
    const auto own = std::ranges::find(results.teams, pilot.selection.team, &RankedTeam::team);
    if (own != results.teams.end()) results.own_place = own->place;
}

// Ranks by the points collected in the tournament, where RankTeams uses the score of this flight.
// Teams that do not take part get no entry.
void RankStandings(DebriefResults& results)
{
    constexpr std::size_t kTeamsInTournament = 8;
    if (!IsMelee(pilot.selection.game_type)) return;
    for (std::size_t team = 0; team < kTeamsInTournament; ++team)
        if (const TournamentEntry& entry = pilot.tournament.entries[team]; entry.TakesPart())
            InsertRanked(results.standings, {static_cast<int>(team), entry.points}, HasMorePoints);
    GivePlaces(results.standings, HasMorePoints);
}

// ---- Pilots

void RankPlayers(DebriefResults& results)
{
    // Pairs compare their first part first, so a player of a winning team with 10 points comes
    // before one of a losing team with 90.
    const auto beats = [](std::size_t a, std::size_t b) {
        const auto key = [](const LaunchSlot& slot) {
            // The pointer cannot be null here: the loop below inserts only slots for which
            // FindFlownGroup has found a group.
            return std::pair(pilot.teams[FindFlownGroup(slot)->team].won != 0, slot.score);
        };
        return key(pilot.slots[a]) > key(pilot.slots[b]);
    };
    for (std::size_t slot = 0; slot < pilot.slots.size(); ++slot)
        if (FindFlownGroup(pilot.slots[slot])) InsertRanked(results.players, slot, beats);
}

// Players rank by their full kills alone, computer pilots also by shared ones.
std::vector<Opponent> RankOpponents(const DebriefResults& results,
                                    const LaunchResults::PerSlot& kills_of_slot,
                                    const LaunchResults::PerSlot& shared_of_slot,
                                    const LaunchResults::PerGroup& kills_of_group,
                                    const LaunchResults::PerGroup& shared_of_group)
{
    // Serves both directions: the tallies passed in decide whether the list shows victims or
    // attackers. Players are inserted first, then the pilots of computer teams.
    std::vector<Opponent> ranking;
    const auto add = [&](const Opponent& opponent, auto&& beats) {
        // Those without a full or shared kill are left out.
        if (opponent.kills || opponent.shared_kills) InsertRanked(ranking, opponent, beats);
    };
    for (std::size_t slot = 0; slot < kills_of_slot.size(); ++slot)
        if (slot != lobby.own_slot && pilot.slots[slot].player_id != 0)
            add({Opponent::Player, slot, kills_of_slot[slot], shared_of_slot[slot]},
                [](const Opponent& a, const Opponent& b) { return a.kills > b.kills; });
    for (int team = 0; team < static_cast<int>(kLobbyTeams); ++team) {
        if (!results.computer[team]) continue;
        for (const std::size_t group : FindComputerGroups(team))
            add({Opponent::ComputerPilot, group, kills_of_group[group], shared_of_group[group]},
                [](const Opponent& a, const Opponent& b) {
                    return std::tie(a.kills, a.shared_kills) > std::tie(b.kills, b.shared_kills);
                });
    }
    // Cut after ranking, so the best remain. The minimum keeps a shorter list from being filled up
    // with blank entries.
    ranking.resize(std::min(ranking.size(), kMostOpponents));
    return ranking;
}

void RankAllOpponents(DebriefResults& results)
{
    const LaunchResults& tallies = pilot.results;
    results.victims = RankOpponents(results, tallies.slot_kills, tallies.slot_shared_kills,
                                    tallies.group_kills, tallies.group_shared_kills);
    results.attackers =
        RankOpponents(results, tallies.killed_by_slot, tallies.shared_killed_by_slot,
                      tallies.killed_by_group, tallies.shared_killed_by_group);
}

// ---- The picture. Letters in its name say what was flown, and with which outcome

constexpr char kWon = 'w', kLost = 'l', kBad = 'b', kDraw = 't';

// Whatever is neither the missing award nor the failure mark counts as a success.
char GetOutcomeOfAward(int award)
{
    if (award == kNoAward) return kLost;
    return award == kFailureMark ? kBad : kWon;
}

// Equal teams share a place, so a shared first place is a victory too.
bool HasWonTournament(const DebriefResults& results)
{
    const auto own = std::ranges::find(results.standings, pilot.selection.team, &RankedTeam::team);
    return own != results.standings.end() && own->place == 1;
}

std::string GetMeleeLetters(const DebriefResults& results)
{
    const CareerBlock& career = pilot.Career();
    // The tournament's own outcome counts once it is over: its award if there is one, otherwise
    // first place in the standings. In all other cases the award for the single melee decides.
    if (IsMemberOf(GameType::Tournament) && IsSequenceOver()) {
        const int award = career.last_tournament_award;
        if (award != 0) return {'t', GetOutcomeOfAward(award)};
        if (HasWonTournament(results)) return {'t', kWon};
    }
    return {'m', GetOutcomeOfAward(career.last_melee_award)};
}

// What neither side has won counts as lost for a lone player; in a battle it is flown again.
std::string GetCombatLetters(int own_team)
{
    const bool in_battle = IsMemberOf(GameType::Battle);
    const char kind = in_battle ? 'b' : 'c';
    const bool kelmarin_won = pilot.teams[kKelmarinTeam].won;
    const bool tovan_won = pilot.teams[kTovanTeam].won;
    // Just one side has won. If that is Kelmarin and the own team is not, the comparison gives
    // false and the letter is kLost.
    if (kelmarin_won != tovan_won)
        return {kind, kelmarin_won == (own_team == kKelmarinTeam) ? kWon : kLost};
    // Here both flags are equal, so a false one means that neither side has won. A lone player
    // outside a battle then gets "cl"; if both have won, it is "ct".
    return {kind, IsSolo() && !kelmarin_won && !in_battle ? kLost : kDraw};
}

std::string GetTrainingLetters()
{
    // A campaign mission also counts as training here, but takes its outcome from the campaign and
    // not from an award.
    if (IsMemberOf(GameType::Campaign)) return {'c', 'a', pilot.campaign.won ? kWon : kLost};
    return {'t', 'r', GetOutcomeOfAward(pilot.Career().last_mission_award)};
}

}  // namespace

// The pointer leads into the loaded mission and is good only as long as its groups stay in place.
const FlightGroupRecord* FindFlownGroup(const LaunchSlot& slot)
{
    const auto& groups = selection.mission.groups;
    // A negative group number becomes a huge one in this cast and so fails the range check below.
    const auto group = static_cast<std::size_t>(slot.flight_group);
    return slot.player_id != 0 && group < groups.size() ? &groups[group] : nullptr;
}

// Returns indexes into the mission's groups. A group belongs to the list if it is a player group
// of the team and no slot leads to it.
std::vector<std::size_t> FindComputerGroups(int team)
{
    std::vector<std::size_t> found;
    const auto& groups = selection.mission.groups;
    for (std::size_t i = 0; i < groups.size(); ++i) {
        const auto flies_it = [&](const LaunchSlot& slot) {
            // Compares addresses, which works because FindFlownGroup returns pointers into this
            // same vector.
            return FindFlownGroup(slot) == &groups[i];
        };
        if (groups[i].player_group && groups[i].team == team &&
            std::ranges::none_of(pilot.slots, flies_it))
            found.push_back(i);
    }
    return found;
}

DebriefResults ComputeDebriefResults()
{
    DebriefResults results;
    results.one_each = IsEachForHimself();
    // The order matters: RankTeams and RankAllOpponents read what FindTeams has marked.
    FindTeams(results);
    RankTeams(results);
    RankStandings(results);
    RankPlayers(results);
    RankAllOpponents(results);
    return results;
}

std::string GetDebriefPicture(const DebriefResults& results)
{
    const FlightGroupRecord* group = FindFlownGroup(GetOwnSlot());
    // The pilot's career decides the side unless a flown group says otherwise below. A melee keeps
    // to the career.
    bool of_tovan = pilot.career_faction == Faction::Tovan;
    std::string letters;
    switch (pilot.selection.game_type) {
        case GameType::Training:
            letters = GetTrainingLetters();
            if (group) of_tovan = group->iff == Faction::Tovan;
            break;
        case GameType::Melee:
            letters = GetMeleeLetters(results);
            break;
        default:
            letters = GetCombatLetters(group ? group->team : pilot.selection.team);
            // Goes by team and not by `iff`: every team but Kelmarin's gets the picture of the
            // other side.
            if (group) of_tovan = group->team != kKelmarinTeam;
    }
    // A melee won by a pilot of Tovan gives "frontres\\debmwr.bmp", a lost campaign mission on the
    // other side "frontres\\debcali.bmp".
    return "frontres\\deb" + letters + (of_tovan ? 'r' : 'i') + ".bmp";
}
