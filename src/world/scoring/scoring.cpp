/*
 * Turns the finished flight in the world's state into the pilot's lasting record. ScoreMission
 * drives it in a fixed order: it settles the outcomes of combat, pays for spared waves and limits
 * the numbers, and only then reads the outcomes and the score into a FlightResult. From that the
 * career totals, the rank and the tables of the last mission are updated, then the awards and, for
 * a flight in a sequence, the sequence's records. The steps share the globals world and pilot, and
 * later ones read what earlier ones wrote there.
 */
#include "world/scoring/scoring.h"

#include <algorithm>
#include <array>
#include <numeric>

#include "base/bytes.h"
#include "profile/pilot_check.h"
#include "profile/settings.h"
#include "world/mission/mission_codes.h"
#include "world/objects/type_tables.h"
#include "world/scoring/flight_result.h"
#include "world/scoring/mission_awards.h"
#include "world/scoring/points.h"
#include "world/scoring/sequence_results.h"
#include "world/world.h"

namespace {

constexpr int kTrainingRankLimit = 7;  // the highest rank that training missions lead to
static_assert(kPlayerRanks == kHighestRank + 1);

bool IsInSession(const PlayerRecord& player)
{
    return player.net_player_id != 0;
}

// Links a player of this flight to the pilot's launch table by network id. The session check keeps
// an absent player, whose id is 0, from matching a slot that also holds 0. Callers must expect
// null.
LaunchSlot* FindLaunchSlot(const PlayerRecord& player)
{
    for (LaunchSlot& slot : pilot.slots)
        if (IsInSession(player) && slot.player_id == player.net_player_id) return &slot;
    return nullptr;
}

// Returns a reference, because settling combat overwrites outcomes through it.
GoalOutcome& GetOutcome(int team, GoalSet set)
{
    return world.mission.outcome[team][set];
}

Category GetCategory()
{
    const int style = world.header.style;
    if (style == MissionStyle::Training || style == MissionStyle::Campaign)
        return kTrainingCategory;
    return style == MissionStyle::Melee ? kMeleeCategory : kCombatCategory;
}

// Counts a team once however many player groups it has, and leaves out groups that never arrived.
int CountTeamsWithPlayerGroups()
{
    std::array<bool, kTeams> came{};
    for (int group = 0; group < world.header.group_count; ++group)
        if (world.groups[group].player_group && world.group_stats[group].arrived)
            came[world.groups[group].team] = true;
    return std::count(came.begin(), came.end(), true);
}

// ---- Combat has a winner: against a side without players, whoever has not won has lost

bool HasPlayers(int team)
{
    for (int group = 0; group < world.header.group_count; ++group) {
        const FlightGroupRecord& record = world.groups[group];
        if (record.player_group && record.HasPlayer() && record.team == team) return true;
    }
    return false;
}

// Works only for teams 0 and 1, since the opponent is found as 1 - computer_team. Nothing changes
// if the players' team has completed its primary goals. Otherwise a single mission is marked as
// failed for the players and won by the computer side. In a sequence the computer side wins only
// if its own goals were still undecided, so a mission can end without a winner.
void SettleAgainst(int computer_team, bool in_sequence)
{
    const int team = 1 - computer_team;
    if (GetOutcome(team, kPrimaryGoals) == GoalOutcome::Complete) return;
    if (!in_sequence) GetOutcome(team, kFailureConditions) = GoalOutcome::Complete;
    if (!in_sequence || GetOutcome(computer_team, kPrimaryGoals) == GoalOutcome::Undecided)
        GetOutcome(computer_team, kPrimaryGoals) = GoalOutcome::Complete;
}

void SettleCombat(bool in_sequence, int players)
{
    // Outside a sequence, outcomes are settled only for a lone player. With more players they stay
    // as the mission left them.
    if (!in_sequence && players != 1) return;
    if (!HasPlayers(1))
        SettleAgainst(1, in_sequence);
    else if (!HasPlayers(0))
        SettleAgainst(0, in_sequence);
}

// ---- Score

// Pays double for the craft of the waves that a victory did not need.
void PayForSparedWaves()
{
    // Each player with a launch slot whose team has won is paid for his own flight group. With 2
    // waves of 3 craft left and a type value of 5, he gets 6 * 2 * 5 * 40 = 2400 points. Endless
    // waves have no remainder to count, and a code without a craft type has no value, so both are
    // skipped.
    for (PlayerRecord& player : world.players) {
        if (!FindLaunchSlot(player) ||
            GetOutcome(player.team, kPrimaryGoals) != GoalOutcome::Complete)
            continue;
        const FlightGroupRecord& group = world.groups[player.flight_group];
        const int type_row = GetCraftTypeRow(GetTypeOfCraftCode(group.craft_code));
        if (group.waves == kEndlessWaves || type_row == kNoCraftType) continue;
        const int craft_left = world.group_stats[player.flight_group].waves_left * group.wave_size;
        player.score += craft_left * 2 * craft_types[type_row].point_value * kCraftPointUnit;
    }
}

// Missions may pay any points for any number of craft, and a host may send any world. A career must
// still hold what it gets.
void LimitResults()
{
    // Clamps both ways, as penalties can be as large as rewards. A goal total plus a player's
    // score then stays within 20 million, far inside 32 bits, which is why this must run before
    // any of them are added up.
    const auto limit = [](std::int32_t number, std::int32_t most = 10'000'000) {
        return std::clamp(number, -most, most);
    };
    // One flight can thus bring at most 200,000 rating points, which UpdateProgress can multiply
    // by 100 without overflow.
    constexpr std::int32_t kMostRating = 100'000;  // some ranks' worth: what is over is kept
    MissionState& mission = world.mission;
    for (int team = 0; team < kTeams; ++team) {
        mission.goal_points[team] = limit(mission.goal_points[team]);
        mission.kill_points[team] = limit(mission.kill_points[team]);
        mission.primary_done_at[team] = limit(mission.primary_done_at[team]);
    }
    for (PlayerRecord& player : world.players) {
        player.score = limit(player.score);
        player.better_rating_points = limit(player.better_rating_points, kMostRating);
        player.worse_rating_points = limit(player.worse_rating_points, kMostRating);
    }
}

// N comes from the array of sums, so the address must lead to at least N 16-bit counts.
template <std::size_t N>
void Add(std::array<std::int32_t, N>& sums, const void* packed_counts)
{
    const auto counts = LoadArray<std::uint16_t, N>(packed_counts);
    for (std::size_t i = 0; i < N; ++i) sums[i] += counts[i];
}

// Adds to the block and never clears it. For the figures of a single flight the caller must empty
// the block first, as FillLaunchResults does.
void AddStatistics(StatsBlock& stats, int category, const PlayerRecord& player)
{
    for (int group = 0; group < world.header.group_count; ++group) {
        const int type = GetTypeOfCraftCode(world.groups[group].craft_code);
        // Types beyond the table would index outside it. Their kills are missing from the
        // category's total too, not just from the counts by type.
        if (type >= std::ssize(stats.type_kills[category])) continue;  // rocks
        stats.kills[category] += player.full_kills[group];
        stats.type_kills[category][type] += player.full_kills[group];
        stats.type_shared_kills[category][type] += player.shared_kills[group];
        stats.type_assists[category][type] += player.assists[group];
    }
    stats.friendly_kills[category] += player.friendly_kills;
    Add(stats.player_kills[category], &player.player_full_kills);
    Add(stats.player_shared_kills[category], &player.player_shared_kills);
    Add(stats.player_assists[category], &player.player_assists);
    Add(stats.computer_kills[category], &player.ai_full_kills);
    Add(stats.computer_shared_kills[category], &player.ai_shared_kills);
    Add(stats.computer_assists[category], &player.ai_assists);
    stats.inspections[category] += player.specials_identified;
    stats.laser_hits[category] += player.lasers.hits + player.ions.hits;
    stats.laser_shots[category] += player.lasers.fired + player.ions.fired;
    stats.warhead_hits[category] += player.warheads.hits;
    stats.warhead_shots[category] += player.warheads.fired;
    stats.losses[category] += player.losses;
    stats.collision_losses[category] += player.losses_by_collision;
    stats.hazard_losses[category] += player.losses_by_hazard;
    stats.mine_losses[category] += player.losses_by_mines;
    Add(stats.losses_to_players[category], &player.killed_by_player_rank);
    Add(stats.losses_to_computers[category], &player.killed_by_ai_rank);
}

// Must run before UpdateRank, which stores the mission count raised here as the moment a rank was
// reached.
void AddToCareer(const FlightResult& flight)
{
    const PlayerRecord& player = world.players[flight.player];
    CareerBlock& career = pilot.Career();
    for (StatsBlock* stats : {&pilot.stats, &career.stats}) {
        stats->score[flight.category] += flight.score;
        ++(flight.in_sequence ? stats->sequence_missions : stats->missions)[flight.category];
        AddStatistics(*stats, flight.category, player);
    }
    pilot.career_score += flight.score;
    career.total_score += flight.score;
    ++career.missions_scored;
    ++pilot.missions_scored;
}

// ---- Promotion

int GetPromotionThreshold(int rank)
{
    constexpr int kThresholds[] = {250,  500,  750,  1250, 1750, 2250, 2750,  3250,
                                   3750, 4250, 4750, 5250, 5750, 6250, 6500,  6500,
                                   7000, 7250, 7500, 7750, 8000, 9000, 10000, 11000};
    // The clamp keeps the index in the table: rank 3 needs 1250 points, and a rank past the end
    // needs 11000.
    return kThresholds[std::clamp<int>(rank, 0, std::size(kThresholds) - 1)];
}

// Leaves the promotion points alone, because the callers differ in what they keep of them.
void ChangeRank(int step)  // 1 up, -1 down
{
    pilot.rank += step;
    pilot.promotion_flag = step;
    pilot.easy_prey_points = 0;
}

// Raises the rank by one at most per flight, even if the points would do for more. At rank 2 the
// threshold is 750, so 900 points promote and leave 150 towards rank 3, while a training mission
// leaves 0.
void EarnPromotion(const FlightResult& flight)
{
    const PlayerRecord& player = world.players[flight.player];
    const int threshold = GetPromotionThreshold(pilot.rank);
    pilot.promotion_points += player.better_rating_points;
    // The test comes before the addition, so the last helping may go over the half. At rank 2,
    // where half is 375, a pilot with 370 still gets 100 more in full, and nothing after that
    // until his rank changes.
    if (pilot.easy_prey_points < threshold / 2) {  // easy prey helps only so far
        pilot.easy_prey_points += player.worse_rating_points;
        pilot.promotion_points += player.worse_rating_points;
    }
    if (pilot.promotion_points < threshold) return;
    ChangeRank(1);
    // The rank has already changed here, so this marks the new rank.
    pilot.rank_history[pilot.rank] = pilot.missions_scored;
    pilot.promotion_points =
        flight.category == kTrainingCategory ? 0 : pilot.promotion_points - threshold;
}

constexpr int kDemotionPoints = 2000;  // below 0

// Expresses the points as a percentage of the way to the next rank, or to demotion when negative.
// At rank 3, 300 of 1250 points show as 24, and -500 show as -25. After a promotion the new rank's
// threshold applies, and the points left over may exceed it, hence the cap at 100. The lowest rank
// cannot be lost, so a debt there is wiped out instead of being carried along.
void UpdateProgress()
{
    const int points = pilot.promotion_points;
    if (points >= 0) {
        pilot.promotion_progress = std::min(100, points * 100 / GetPromotionThreshold(pilot.rank));
    } else if (pilot.rank == 0) {
        pilot.promotion_points = pilot.easy_prey_points = pilot.promotion_progress = 0;
    } else {
        pilot.promotion_progress = std::max(-100, points * 100 / kDemotionPoints);
    }
}

void UpdateRank(const FlightResult& flight)
{
    // Campaign missions share the training category but may lead to the highest rank.
    const bool is_limited =
        flight.category == kTrainingCategory && world.header.style != MissionStyle::Campaign;
    pilot.promotion_flag = 0;
    if (pilot.rank < (is_limited ? kTrainingRankLimit : kHighestRank)) {
        EarnPromotion(flight);
        UpdateProgress();
    } else {  // from here on points can only be lost
        // At the limit a gain of 80 adds nothing, while a loss of 80 counts in full.
        pilot.promotion_points +=
            std::min<int>(0, world.players[flight.player].better_rating_points);
    }
    // Exactly -2000 points still keep the rank; -2001 lose it.
    if (pilot.rank == 0 || pilot.promotion_points >= -kDemotionPoints) return;
    ChangeRank(-1);
    // The lower rank starts even, so a further demotion needs a whole new debt.
    pilot.promotion_points = pilot.promotion_progress = 0;
    // Only the two lowest ranks count as reached anew.
    if (pilot.rank < 2) pilot.rank_history[pilot.rank] = pilot.missions_scored;
}

// ---- The tables of the last mission

void FillTeamResults(Category category)
{
    for (int team = 0; team < kTeams; ++team) {
        const MissionState& mission = world.mission;
        TeamResult& result = pilot.teams[team];
        // In a melee a team's score is its goal and kill points. Elsewhere the kill points are
        // left out and the scores of its players in the session take their place.
        result.score = GetTeamScore(team);
        if (category != kMeleeCategory) {
            result.score = mission.goal_points[team];
            for (const PlayerRecord& player : world.players)
                if (IsInSession(player) && player.team == team) result.score += player.score;
        }
        // A team that meets a failure condition has not won, even with its primary goals complete.
        // UpdateSequence finds the winner of a battle's mission through this flag, so the table
        // must be filled first.
        result.won = GetOutcome(team, kPrimaryGoals) == GoalOutcome::Complete &&
                     GetOutcome(team, kFailureConditions) != GoalOutcome::Complete;
        result.completion_seconds = mission.primary_done_at[team];
        result.kills = mission.full_kills[team];
        result.shared_kills = mission.shared_kills[team];
        result.losses = mission.losses[team];
    }
}

int SumOfGroups(const void* packed_counts)
{
    const auto counts = LoadArray<std::uint16_t, kFlightGroups>(packed_counts);
    return std::accumulate(counts.begin(), counts.end(), 0);
}

void FillSlotResults()
{
    for (const PlayerRecord& player : world.players) {
        LaunchSlot* slot = FindLaunchSlot(player);
        if (!slot) continue;
        // The score and the losses replace what the slot held, while kills, shared kills and
        // assists are added to it.
        slot->score = world.mission.goal_points[player.team] + player.score;
        slot->kills += SumOfGroups(&player.full_kills);
        slot->shared_kills += SumOfGroups(&player.shared_kills);
        slot->assists += SumOfGroups(&player.assists);
        slot->losses = player.losses;
    }
}

// Returns the rank with which the tables of a tournament show a group of computer pilots.
int GetShownRank(int group)
{
    constexpr int kShownRanks[kAiRanks] = {3, 4, 4, 8, 12, 14};
    const int rank = world.groups[group].ai_rank;
    // Spreads groups of equal skill over four neighbouring ranks by group number. Group 6 with
    // rank 3 shows as 8 + 2 = 10; groups of rank 0 all show as 3.
    return kShownRanks[rank] + (rank != 0 ? group % 4 : 0);
}

void FillLaunchResults(const FlightResult& flight)
{
    const PlayerRecord& own = world.players[flight.player];
    LaunchResults& results = pilot.results;
    results.score = flight.score;
    // Cleared because AddStatistics adds. Category 0 serves as the only one here, whatever the
    // flight's real category.
    results.stats = {};
    AddStatistics(results.stats, 0, own);
    for (int player = 0; player < kPlayers; ++player) {
        const LaunchSlot* slot = FindLaunchSlot(world.players[player]);
        if (!slot) continue;
        // The tables go by the position of the launch slot, which may differ from the player's
        // number in the world.
        const std::size_t place = slot - pilot.slots.data();
        results.slot_kills[place] = own.full_kills_of[player];
        results.slot_shared_kills[place] = own.shared_kills_of[player];
        results.killed_by_slot[place] = own.killed_by[player];
        results.shared_killed_by_slot[place] = own.shared_killed_by[player];
    }
    // In a tournament the ranks are written in the first round only, and later rounds keep them.
    const bool shows_ranks = flight.category == kMeleeCategory &&
                             (!flight.in_sequence || pilot.tournament.member_index == 0);
    for (int group = 0; group < world.header.group_count; ++group) {
        results.group_kills[group] = own.full_kills[group];
        results.group_shared_kills[group] = own.shared_kills[group];
        results.killed_by_group[group] = own.killed_by_group[group];
        results.shared_killed_by_group[group] = own.shared_killed_by_group[group];
        if (shows_ranks) results.group_rank[group] = GetShownRank(group);
    }
}

// Leaves the outcomes and the score empty. ScoreMission fills them in once they are settled and
// limited.
FlightResult DescribeFlight()
{
    const int player = local_flight.player, team = world.players[player].team;
    FlightResult flight{};
    flight.category = GetCategory();
    flight.in_sequence = pilot.selection.sequence_flag == 1;
    flight.player = player;
    flight.team = team;
    flight.players = std::count_if(world.players.begin(), world.players.end(), IsInSession);
    flight.teams = CountTeamsWithPlayerGroups();
    return flight;
}

}  // namespace

int GetTeamScore(int team)
{
    return world.mission.goal_points[team] + world.mission.kill_points[team];
}

void ScoreMission()
{
    if (world.header.style == MissionStyle::Course) return;
    FlightResult flight = DescribeFlight();
    if (flight.category == kCombatCategory) SettleCombat(flight.in_sequence, flight.players);
    if (flight.category != kMeleeCategory && world.mission.craft_waves == CraftWaves::AsPlanned)
        PayForSparedWaves();
    LimitResults();
    // Read only now, because SettleCombat may have changed both outcomes.
    flight.primary = GetOutcome(flight.team, kPrimaryGoals);
    flight.failure = GetOutcome(flight.team, kFailureConditions);
    // The team's kill points are not part of the pilot's own score.
    flight.score = world.mission.goal_points[flight.team] + world.players[flight.player].score;

    AddToCareer(flight);
    UpdateRank(flight);
    FillLaunchResults(flight);
    FillTeamResults(flight.category);
    FillSlotResults();

    CareerBlock& career = pilot.Career();
    // Clears all four awards first, since a flight sets only those that apply to it. An award from
    // an earlier flight would otherwise still show.
    career.last_melee_award = career.last_tournament_award = 0;
    career.last_mission_award = career.last_battle_award = 0;
    const int award = GetMissionAward(flight);
    (flight.category == kMeleeCategory ? career.last_melee_award : career.last_mission_award) =
        award;
    UpdateMissionRecord(flight, award);
    // Must follow both the clearing of the awards and FillTeamResults, as it sets some of the
    // former and reads the latter.
    if (flight.in_sequence) UpdateSequence(flight);
    HoldPilotRecord(pilot);
}
