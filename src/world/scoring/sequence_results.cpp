/*
 * Carries the result of one flight into the campaign, tournament or battle that it belongs to.
 * UpdateSequence picks the kind by the flight's category. Each kind first updates the running
 * state in the pilot's record, then the lasting career record found by the sequence's id, with
 * separate records for solo and network play. It relies on ScoreMission having filled the team
 * results and cleared the last awards beforehand.
 */
#include "world/scoring/sequence_results.h"

#include <algorithm>

#include "profile/settings.h"
#include "world/scoring/flight_result.h"
#include "world/scoring/mission_awards.h"
#include "world/scoring/scoring.h"
#include "world/world.h"

namespace {

std::int32_t GetSequenceId(GameType::Code type)
{
    return pilot.selection.mission_id[type];
}

// ---- Campaigns

void UpdateCampaign(const FlightResult& flight)
{
    CampaignState& state = pilot.campaign;
    const bool is_first = state.member_index == 0;
    state.won = flight.IsWon();
    // A lost mission leaves the sum alone, so flying it again does not count it twice.
    if (state.won) state.score_sum = (is_first ? 0 : state.score_sum) + flight.score;

    CareerBlock& career = pilot.Career();
    CampaignResult* record =
        FindRecord(state.player_count < 2 ? career.solo_campaigns : career.network_campaigns,
                   GetSequenceId(GameType::Campaign));
    if (!record) return;
    record->started += is_first;
    // A lost mission still counts towards the best score. With 5000 points from missions won and
    // 800 from a lost third one, the record sees 5800 while the sum stays at 5000.
    const std::int32_t so_far = state.score_sum + (state.won ? 0 : flight.score);
    record->best_score = std::max(record->best_score, so_far);
    if (!state.won) return;
    // Counts missions from 1, while member_index counts from 0.
    record->furthest_member = std::max(record->furthest_member, state.member_index + 1);
    if (state.member_index == state.member_count - 1) record->completed = 1;
}

// ---- Tournaments

void AddMissionToTournament(TournamentState& state)
{
    for (int team = 0; team < kTeams; ++team) {
        TournamentEntry& entry = state.entries[team];
        if (!entry.TakesPart()) continue;
        const int score = GetTeamScore(team);
        // The place is one more than the number of teams with a higher score, so equal teams share
        // it: scores of 900, 900 and 400 give places 1, 1 and 3.
        int place = 1;
        for (int other = 0; other < kTeams; ++other)
            place += state.entries[other].TakesPart() && GetTeamScore(other) > score;
        entry.points += score;
        entry.firsts += place == 1;
        entry.seconds += place == 2;
        entry.thirds += place == 3;
    }
}

Standing GetTournamentStanding(const TournamentState& state, int own_team)
{
    Standing standing;
    for (int team = 0; team < kTeams; ++team)
        if (team != own_team && state.entries[team].TakesPart())
            standing.CompareWithOther(state.entries[own_team].points - state.entries[team].points);
    return standing;
}

// A lower number is a better award, with 1 the best. Few players add to the number; hard
// difficulty and a clear first place take from it. If the place gives 3, two players make it 5,
// hard difficulty 4, and a win by 12000 points 3, as long as kLowestAward does not cap it sooner.
// Without an award, the last of four or more teams gets a failure mark.
int GetTournamentAward(const TournamentState& state, const Standing& standing, int points)
{
    int award = points > 5000 ? GetPlaceAward(state.team_count, standing.place) : kNoAward;
    if (award == kNoAward)
        return standing.place == state.team_count && state.team_count > 3 ? kFailureMark : kNoAward;
    award += state.player_count < 3 ? 2 : state.player_count < 5 ? 1 : 0;
    award = std::min(award - (world.mission.difficulty == Difficulty::Hard), kLowestAward);
    if (standing.place == 1) award -= standing.margin > 20000 ? 2 : standing.margin > 10000 ? 1 : 0;
    return std::max(award, 1);
}

void UpdateTournament(const FlightResult& flight)
{
    TournamentState& state = pilot.tournament;
    CareerBlock& career = pilot.Career();
    AddMissionToTournament(state);
    const Standing standing = GetTournamentStanding(state, flight.team);
    const int points = state.entries[flight.team].points;
    // The first round is never the last: a tournament of one mission is not finished.
    const bool is_last = state.member_index != 0 && state.member_count - state.member_index == 1;

    // Generic because solo and network play keep separate collections of records. If no record is
    // found, no award is worked out either.
    const auto update = [&](auto& records, AwardCounting counting) {
        auto* record = FindRecord(records, GetSequenceId(GameType::Tournament));
        if (!record) return;
        // The start counts in the first round and everything below in the last, so a tournament
        // broken off shows as started but not finished.
        if (state.member_index == 0) ++record->started;
        if (!is_last) return;
        ++record->finished;
        record->best_score = std::max<std::int32_t>(record->best_score, points);
        RecordStanding(*record, standing);
        const int award = GetTournamentAward(state, standing, points);
        career.last_tournament_award = award;
        RecordAward(record->award, career.tournament_awards, award, counting);
    };
    if (state.player_count == 1)
        update(career.solo_tournaments, AwardCounting::BestOnly);
    else
        update(career.network_tournaments, AwardCounting::EachWithMark);
}

// ---- Battles

int GetMissionWinner()
{
    // Takes the lowest-numbered team that won. A team number above kNoWinner is reduced to it, so
    // such a team counts as no winner.
    for (int team = 0; team < kTeams; ++team)
        if (pilot.teams[team].won) return std::min(team, kNoWinner);
    return kNoWinner;
}

struct Wins {
    int own = 0, other = 0;
    int Lead() const { return own - other; }
};

Wins CountWins(const BattleState& state, int own_team)
{
    Wins wins;
    // Includes the mission just flown, so its result must be stored before this is called.
    const int last = std::min<int>(state.mission_counter, state.result.size() - 1);
    for (int i = 0; i <= last; ++i) {
        wins.own += state.result[i] == own_team;
        wins.other += state.result[i] == 1 - own_team;
    }
    return wins;
}

// Losing by one mission gives nothing, by more a failure mark. Otherwise merit improves the award
// from kLowestAward towards 1. One player against three has odds of 2, doubled to 4; with a lead
// of 2 the merit is 6, which gives kLowestAward - 5, or 1 if that is lower. Being in the majority
// reduces merit, but is not doubled.
int GetBattleAward(const BattleState& state, const Wins& wins, const FlightResult& flight)
{
    if (wins.Lead() < 0) return wins.Lead() < -1 ? kFailureMark : kNoAward;
    int odds = 0;  // how many more players the other side has
    for (const PlayerRecord& player : world.players)
        if (player.net_player_id != 0) odds += player.team == flight.team ? -1 : 1;
    if (odds > 0) odds *= 2;
    const bool is_hard_solo =
        state.player_count == 1 && world.mission.difficulty == Difficulty::Hard;
    const int merit = odds + wins.Lead() * (is_hard_solo ? 2 : 1);
    return std::clamp(kLowestAward + 1 - merit, 1, kLowestAward);
}

void UpdateBattle(const FlightResult& flight)
{
    BattleState& state = pilot.battle;
    const int mission = state.mission_counter;
    // A counter outside the table of results leaves the battle and its records untouched.
    if (mission < 0 || mission >= static_cast<int>(state.result.size())) return;
    const bool is_last_possible = mission + 1 == static_cast<int>(state.result.size());
    state.result[mission] = GetMissionWinner();
    state.score_sum = (mission == 0 ? 0 : state.score_sum) + flight.score;

    const Wins wins = CountWins(state, flight.team);
    const bool is_won = wins.own >= state.wins_needed, is_lost = wins.other >= state.wins_needed;
    // Until one side has the wins it needs there is no award, and the record's award stays as it
    // was.
    const int award = is_won || is_lost ? GetBattleAward(state, wins, flight) : kNoAward;
    CareerBlock& career = pilot.Career();
    career.last_battle_award = award;

    const auto update = [&](auto& records, AwardCounting counting) {
        auto* record = FindRecord(records, GetSequenceId(GameType::Battle));
        if (!record) return;
        record->started += mission == 0;
        record->won += is_won;
        record->lost += is_lost;
        record->completed += is_last_possible;
        record->best_score = std::max(record->best_score, state.score_sum);
        // The margin counts only for a battle won before its last possible mission.
        if (is_won && !is_last_possible)
            record->best_margin = std::max<std::int32_t>(record->best_margin, wins.Lead());
        if (is_won || is_lost) RecordAward(record->award, career.battle_awards, award, counting);
    };
    if (state.player_count < 2)
        update(career.solo_battles, AwardCounting::BestOnly);
    else
        update(career.network_battles, AwardCounting::EachWithMark);
}

}  // namespace

void UpdateSequence(const FlightResult& flight)
{
    if (flight.category == kTrainingCategory)
        UpdateCampaign(flight);
    else if (flight.category == kMeleeCategory)
        UpdateTournament(flight);
    else
        UpdateBattle(flight);
}
