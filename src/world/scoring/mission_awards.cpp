/*
 * Works out the award for a flight and enters it in the pilot's career. The category of the flight
 * picks the rules: training, melee, or combat for the rest. Awards are numbered from 1, the best,
 * upwards, and there are values of their own for no award and for the mark of failure. Once the
 * award is known, the record of the mission is looked up and brought up to date, and the pilot's
 * counts of awards change together with it.
 */
#include "world/scoring/mission_awards.h"

#include <algorithm>

#include "profile/settings.h"
#include "world/scoring/flight_result.h"
#include "world/scoring/scoring.h"
#include "world/world.h"

namespace {

bool HadEndlessWaves()
{
    return world.mission.craft_waves == CraftWaves::Endless;
}

// Asks the pilot's own option, because the mission knows only the difficulties up to Hard.
bool HadFreeCraft()
{
    return settings.game.difficulty == Difficulty::FreeCraft;
}

int DropBelowLowest(int award)  // a worse award has a higher number
{
    return award > kLowestAward ? kNoAward : award;
}

// ---- Training, campaigns, and combat alone

int GetVictoryAward(int score)
{
    // 20000 points make 2 on Hard, 3 on Medium and 4 on Easy. The sum is not limited here; both
    // callers pass it through DropBelowLowest.
    const int award = score >= 50000 ? 1 : score >= 20000 ? 2 : score >= 0 ? 3 : 4;
    const int difficulty = world.mission.difficulty;
    return award + (difficulty == Difficulty::Easy ? 2 : difficulty == Difficulty::Medium ? 1 : 0);
}

int GetTrainingAward(const FlightResult& flight)
{
    if (flight.in_sequence && (HadFreeCraft() || HadEndlessWaves()))
        return kFailureMark;  // even for a victory
    if (!flight.IsWon()) return flight.score < 1 ? kFailureMark : kNoAward;
    const int award = GetVictoryAward(flight.score);
    // With endless waves even the best score earns no more than the lowest award.
    return DropBelowLowest(HadEndlessWaves() ? std::max(award, kLowestAward) : award);
}

int GetCombatAward(const FlightResult& flight)
{
    if (flight.IsLost()) return kFailureMark;
    if (flight.IsWon() && HadEndlessWaves()) return kLowestAward;
    if (flight.IsSinglePlayer()) {
        if (flight.IsWon()) return DropBelowLowest(GetVictoryAward(flight.score));
        return flight.score < 1 ? kFailureMark : kNoAward;
    }
    if (!flight.IsWon()) return flight.score < -25000 ? kFailureMark : kNoAward;
    if (flight.score < 10000) return kNoAward;
    // 35000 points give kLowestAward + 1 - 3, two steps better than the lowest. Scores under 10000
    // have returned above, so the result cannot be worse than the lowest.
    return std::max(kLowestAward + 1 - flight.score / 10000, 1);  // each 10000 earn a better one
}

// ---- Melees

bool TakesPart(int team)
{
    for (int group = 0; group < world.header.group_count; ++group) {
        const FlightGroupRecord& record = world.groups[group];
        if (record.team == team &&
            (record.HasPlayer() || (record.player_group && world.mission.ai_opponents)))
            return true;
    }
    return false;
}

Standing GetStanding(int own_team)
{
    Standing standing;
    // Only teams that take part are compared, so empty ones cannot push the place up or down. The
    // difference is above 0 when the own team leads.
    for (int team = 0; team < kTeams; ++team)
        if (team != own_team && TakesPart(team))
            standing.CompareWithOther(GetTeamScore(own_team) - GetTeamScore(team));
    return standing;
}

int GetEasyMeleeAward(const Standing& standing)
{
    return standing.place == 1 ? kLowestAward : standing.place > 4 ? kFailureMark : kNoAward;
}

int GetMediumMeleeAward(const Standing& standing, int score, int teams)
{
    const int margin = standing.margin;
    if (standing.place == 1)
        return score < 1 ? kLowestAward : margin > 10000 ? 2 : margin > 5000 ? 3 : 4;
    if (standing.place == 2 && teams > 2) return kLowestAward;
    // The second of two teams gets past the line above and fails here as the last one.
    return standing.place == teams || standing.place > 6 ? kFailureMark : kNoAward;
}

int GetHardMeleeAward(const Standing& standing, int score, int teams)
{
    const int margin = standing.margin;
    if (standing.place == 1)
        return score < 1 ? kLowestAward : margin > 10000 ? 1 : margin > 5000 ? 2 : 3;
    // Being last is no failure in itself on this level: the second of two teams gets nothing, and
    // the mark starts at place 8.
    if (standing.place == 2) return teams >= 5 ? 4 : teams >= 3 ? kLowestAward : kNoAward;
    if (standing.place == 3 && teams > 4) return kLowestAward;
    return standing.place > 7 ? kFailureMark : kNoAward;
}

int GetMeleeAward(const FlightResult& flight)
{
    const Standing standing = GetStanding(flight.team);
    if (flight.teams < 2 || flight.players < 2) {  // against computer pilots alone
        if (world.mission.difficulty == Difficulty::Easy) return GetEasyMeleeAward(standing);
        return world.mission.difficulty == Difficulty::Medium
                   ? GetMediumMeleeAward(standing, flight.score, flight.teams)
                   : GetHardMeleeAward(standing, flight.score, flight.teams);
    }
    // This comes before the look at the score, so a high score does not save the last of four or
    // more teams.
    if (standing.place == flight.teams && flight.teams > 3) return kFailureMark;
    int award = flight.score > 5000 ? GetPlaceAward(flight.teams, standing.place) : kNoAward;
    if (award != kNoAward && standing.place == 1) {
        const int margin = standing.margin;
        // The first of four teams has award 4 from the table, and a lead of 12000 lifts it by two
        // to 2. A large lead could go past the best award, hence the limit below.
        award -= margin > 15000 ? 3 : margin > 10000 ? 2 : margin > 5000 ? 1 : 0;
        award = std::max(award, 1);
    }
    return award;
}

// ---- Records

template <class Record>
void UpdateBests(const FlightResult& flight, Record& record)
{
    record.best_score = std::max<std::int32_t>(record.best_score, flight.score);
    const std::int32_t time = world.mission.primary_done_at[flight.team];
    // 0 means no time on both sides: goals that were not reached must not become the best time,
    // and an empty record takes the first time that comes.
    if (time != 0 && (record.best_time == 0 || time < record.best_time)) record.best_time = time;
}

template <class Record>
void UpdateRecord(const FlightResult& flight, Record& record)
{
    ++record.flown;
    record.won += flight.primary == GoalOutcome::Complete;
    record.failed += flight.IsLost();
    // Outside melees, a flight with endless waves is counted as flown, won or failed, but leaves
    // the bests alone.
    if (flight.category == kMeleeCategory || !HadEndlessWaves()) UpdateBests(flight, record);
    if (flight.category == kMeleeCategory) RecordStanding(record, GetStanding(flight.team));
}

void UpdateMemberRecord(const FlightResult& flight, CampaignMemberRecord& record)
{
    ++record.flown;
    record.campaign_id = pilot.selection.mission_id[GameType::Campaign];
    if (flight.IsWon()) record.won = 1;
    // The victory is noted by now, but endless waves change neither the bests nor the earned
    // award. Free craft allow new bests and hold back just the earned award.
    if (HadEndlessWaves()) return;
    UpdateBests(flight, record);
    if (flight.IsWon() && !HadFreeCraft()) record.award_earned = 1;
}

template <class Records>
void UpdateIn(Records& records, std::int32_t id, const FlightResult& flight, int award,
              AwardCounts& counts, AwardCounting counting)
{
    auto* record = FindRecord(records, id);
    // Without a record for the mission nothing is changed, not even the counts of awards.
    if (!record) return;
    // Decided at compile time by the type of the record: one with a citation belongs to a mission
    // in a sequence, the others have an award in its place.
    if constexpr (requires { record->citation; }) {
        UpdateMemberRecord(flight, *record);
        RecordAward(record->citation, counts, award, counting);
    } else {
        UpdateRecord(flight, *record);
        RecordAward(record->award, counts, award, counting);
    }
}

}  // namespace

int GetPlaceAward(int teams, int place)
{
    constexpr int kAwards[7][3] = {{5, 0, 0}, {5, 0, 0}, {4, 5, 0}, {3, 4, 0},  // 2 to 8 teams
                                   {2, 3, 5}, {1, 2, 4}, {1, 2, 3}};
    // Keeps both indices inside the table. Six teams and third place read row 4, column 2, which
    // is award 5.
    if (teams < 2 || teams > 8 || place < 1 || place > 3) return kNoAward;
    return kAwards[teams - 2][place - 1];
}

int GetMissionAward(const FlightResult& flight)
{
    switch (flight.category) {
        case kTrainingCategory:
            return GetTrainingAward(flight);
        case kMeleeCategory:
            return GetMeleeAward(flight);
        default:
            return GetCombatAward(flight);
    }
}

void RecordAward(std::int32_t& record, AwardCounts& counts, int award, AwardCounting counting)
{
    const auto count = [&](int of, int change) {
        if (of != kNoAward) counts[of - 1] = std::max(0, counts[of - 1] + change);
    };
    const bool replaces = award != kNoAward && (record == kNoAward || award < record);
    // A flight that earns nothing is still enough to wipe out a mark of failure.
    const bool clears = award == kNoAward && record == kFailureMark;
    // Here the counts follow the record: if award 2 replaces 4, one 4 goes and one 2 comes, so a
    // mission counts once. In the other branch awards add up flight by flight, and only a mark of
    // failure is taken off when it is made good.
    if (counting == AwardCounting::BestOnly) {
        if (replaces || clears) count(record, -1);
        if (replaces) count(award, 1);
    } else {
        if (record == kFailureMark && (replaces || clears)) count(kFailureMark, -1);
        if (award != kFailureMark || counting == AwardCounting::EachWithMark) count(award, 1);
    }
    // Must come last, because the counts above are taken off by the old value of the record.
    if (replaces || clears) record = award;
}

void UpdateMissionRecord(const FlightResult& flight, int award)
{
    CareerBlock& career = pilot.Career();
    const auto& id = pilot.selection.mission_id;
    AwardCounts& counts =
        flight.category == kMeleeCategory ? career.melee_awards : career.citations;
    // A mission flown alone counts with its best award, while one flown with others counts each
    // award but not the marks of failure. The lambda is generic because the lists it gets can
    // differ in type.
    const auto update = [&](auto& solo, auto& network, GameType::Code type) {
        if (flight.IsSinglePlayer())
            UpdateIn(solo, id[type], flight, award, counts, AwardCounting::BestOnly);
        else
            UpdateIn(network, id[type], flight, award, counts, AwardCounting::EachAward);
    };
    if (flight.category == kMeleeCategory)
        update(career.solo_melees, career.network_melees, GameType::Melee);
    else if (flight.category == kCombatCategory)
        update(career.solo_combat, career.network_combat, GameType::Combat);
    else if (flight.in_sequence)
        update(career.solo_members, career.network_members, GameType::Training);
    else
        update(career.solo_training, career.network_training, GameType::Training);
}
