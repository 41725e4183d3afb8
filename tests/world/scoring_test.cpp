/*
 * Flies one-player missions that are never simulated: each test writes scores, kills and goal
 * outcomes straight into the world, calls ScoreMission and reads what has reached the pilot's
 * record. The fixture's Fly starts a fresh mission with a won primary goal as default, and the
 * test may change the world between Fly and ScoreMission. The pilot record is global and outlives
 * a flight, so several flights without ClearEverything build one career. For tournaments, battles
 * and campaigns the test also sets the sequence flag and moves the member or mission index on by
 * itself, as scoring leaves that to its caller.
 */
#include "world/scoring/scoring.h"

#include <gtest/gtest.h>

#include "profile/pilot_check.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "support/test_mission.h"
#include "world/scoring/flight_result.h"
#include "world/world.h"

namespace {

// TYPE is replaced by Fly. The order of the groups matters, because kills are kept by group: index
// 1 is the Perch group with its four Quoins.
constexpr const char* kMission = R"(
[mission]
type TYPE
[group Tench]
craft Hackle
team 0
player 1
order patrol
[group Perch]
craft Quoin 4
side kelmarin
team 1
player 2
rank expert
order patrol
[group Roach]
craft Quoin
side kelmarin
team 2
player 3
order patrol)";

class Scoring : public testing::Test {
protected:
    // Only the end of a test clears by itself. Tests call ClearEverything at their start or
    // between cases, where a flight must not see the one before.
    ~Scoring() override { ClearEverything(); }

    // One player, in the first slot of the launch, who has this score.
    static void Fly(const std::string& type, int score, GoalOutcome primary = GoalOutcome::Complete,
                    GoalOutcome failure = GoalOutcome::Undecided)
    {
        std::string source = kMission;
        // The word must be in the text: without it find returns npos and replace throws.
        source.replace(source.find("TYPE"), 4, type);
        StartMission(source, 1);
        // The pilot's slot and the world's player must carry the same id to belong together.
        pilot.slots[0].player_id = world.players[0].net_player_id = 7;
        world.players[0].score = score;
        world.mission.difficulty = 2;
        world.mission.outcome[0][kPrimaryGoals] = primary;
        world.mission.outcome[0][kFailureConditions] = failure;
        world.mission.primary_done_at[0] = 90;
    }
    static void ClearEverything()
    {
        pilot = {};
        settings = {};
    }
};

TEST_F(Scoring, AWonTrainingMissionGoesIntoTheRecord)
{
    ClearEverything();
    // Training missions are recorded under this id, so the flight goes into solo_training[12].
    pilot.selection.mission_id[GameType::Training] = 12;
    Fly("training", 15000);
    // The team's goal points are added to the player's own: 15000 + 5000 = 20000, which is the
    // score that the award and the records see.
    world.mission.goal_points[0] = 5000;
    PlayerRecord& player = world.players[0];
    // These points do not lift the rank yet. Progress is a percentage of the 250 that the first
    // promotion costs: 240 / 250 = 96.
    player.better_rating_points = 240;
    // Kills go in by group and come out by craft type: three in group 1 become three of type 6,
    // the Quoin.
    player.full_kills[1] = 3;
    player.shared_kills[1] = 1;
    player.ai_full_kills[3] = 3;
    // Shots and hits. Lasers and ions are added in the statistics: 100 + 20 shots and 30 + 5 hits.
    player.lasers = {100, 30};
    player.ions = {20, 5};
    player.losses = 1;
    world.mission.full_kills[0] = 3;
    ScoreMission();

    CareerBlock& career = pilot.Career();
    EXPECT_EQ(pilot.results.score, 20000);
    EXPECT_EQ(career.last_mission_award, 2);
    // The counts start at award 1, so award n stands at index n - 1.
    EXPECT_EQ(career.citations[2 - 1], 1);
    const SoloMissionRecord& record = career.solo_training[12];
    EXPECT_EQ(record.flown, 1);
    EXPECT_EQ(record.won, 1);
    EXPECT_EQ(record.failed, 0);
    EXPECT_EQ(record.best_score, 20000);
    EXPECT_EQ(record.best_time, 90);
    EXPECT_EQ(record.award, 2);

    EXPECT_EQ(pilot.rank, 0);
    EXPECT_EQ(pilot.promotion_progress, 96);
    EXPECT_EQ(pilot.missions_scored, 1);
    EXPECT_EQ(pilot.slots[0].score, 20000);
    EXPECT_EQ(pilot.slots[0].kills, 3);
    EXPECT_EQ(pilot.slots[0].losses, 1);
    EXPECT_EQ(pilot.teams[0].won, 1);
    EXPECT_EQ(pilot.teams[0].score, 20000);
    EXPECT_EQ(pilot.teams[0].completion_seconds, 90);
    EXPECT_EQ(pilot.results.group_kills[1], 3);
    // After a first flight the pilot's totals, the career's and the last flight's results must all
    // hold the same numbers.
    for (const StatsBlock* stats : {&pilot.stats, &career.stats, &pilot.results.stats}) {
        EXPECT_EQ(stats->type_kills[0][6], 3);
        EXPECT_EQ(stats->type_shared_kills[0][6], 1);
        EXPECT_EQ(stats->computer_kills[0][3], 3);
        EXPECT_EQ(stats->laser_shots[0], 120);
        EXPECT_EQ(stats->laser_hits[0], 35);
    }

    // The same mission lost: the better record stays.
    Fly("training", -500, GoalOutcome::Failed);
    ScoreMission();
    EXPECT_EQ(career.last_mission_award, kFailureMark);
    EXPECT_EQ(record.flown, 2);
    EXPECT_EQ(record.failed, 1);
    EXPECT_EQ(record.award, 2);
    // The last award shows the failure mark, but it is not counted, since the mission's record
    // already holds a 2.
    EXPECT_EQ(career.citations[kFailureMark - 1], 0);
    EXPECT_EQ(pilot.teams[0].won, 0);

    // A mission without an id in the tables is flown all the same.
    pilot.selection.mission_id[GameType::Training] = 100;
    Fly("training", 100);
    ScoreMission();
    EXPECT_EQ(pilot.missions_scored, 3);
}

TEST_F(Scoring, AFailureMarkGoesWhenTheMissionGoesBetter)
{
    ClearEverything();
    const CareerBlock& career = pilot.Career();
    Fly("training", 0, GoalOutcome::Failed);
    ScoreMission();
    EXPECT_EQ(career.solo_training[0].award, kFailureMark);
    EXPECT_EQ(career.citations[kFailureMark - 1], 1);
    Fly("training", 100, GoalOutcome::Undecided);  // not won, but no disgrace
    ScoreMission();
    // The mark is withdrawn from the mission's record and from the count together. If only one of
    // them changed, the two would disagree.
    EXPECT_EQ(career.solo_training[0].award, kNoAward);
    EXPECT_EQ(career.citations[kFailureMark - 1], 0);
}

TEST_F(Scoring, AwardsDependOnScoreAndDifficulty)
{
    // Award 0 is none and 6 is the failure mark. The same 20000 points earn a 2 at difficulty 2
    // and a 4 at difficulty 0, and a second wave of craft lowers 50000 points from a 1 to a 5. A
    // met failure condition takes the award away although the primary goals are complete. An
    // undecided campaign mission brings a failure mark, and a lost combat does so at any score.
    const struct {
        const char* type;
        int score, difficulty, waves;
        GoalOutcome primary, failure;
        int award;
    } cases[] = {
        {"training", 50000, 2, 1, GoalOutcome::Complete, GoalOutcome::Undecided, 1},
        {"training", 20000, 2, 1, GoalOutcome::Complete, GoalOutcome::Undecided, 2},
        {"training", 20000, 0, 1, GoalOutcome::Complete, GoalOutcome::Undecided, 4},
        {"training", -1, 0, 1, GoalOutcome::Complete, GoalOutcome::Undecided, 0},
        {"training", 50000, 2, 2, GoalOutcome::Complete, GoalOutcome::Undecided, 5},
        {"training", 50000, 2, 1, GoalOutcome::Complete, GoalOutcome::Complete, 0},
        {"campaign", 0, 2, 1, GoalOutcome::Undecided, GoalOutcome::Undecided, 6},
        {"combat", 20000, 1, 1, GoalOutcome::Complete, GoalOutcome::Undecided, 3},
        {"combat", 90000, 1, 1, GoalOutcome::Failed, GoalOutcome::Undecided, 6},
        {"melee", 9999, 1, 1, GoalOutcome::Undecided, GoalOutcome::Undecided, 3},
        {"melee", 10001, 1, 1, GoalOutcome::Undecided, GoalOutcome::Undecided, 2},
        {"melee", 10001, 2, 1, GoalOutcome::Undecided, GoalOutcome::Undecided, 1},
        {"melee", 10001, 0, 1, GoalOutcome::Undecided, GoalOutcome::Undecided, 5},
        {"melee", -5000, 2, 1, GoalOutcome::Undecided, GoalOutcome::Undecided, 0},
        {"course", 50000, 2, 1, GoalOutcome::Complete, GoalOutcome::Undecided, 0},
    };
    for (const auto& [type, score, difficulty, waves, primary, failure, award] : cases) {
        ClearEverything();
        Fly(type, score, primary, failure);
        // Fly sets the difficulty to 2, so the case's own value must come after it.
        world.mission.difficulty = difficulty;
        world.mission.craft_waves = waves;
        // A melee is judged by the teams' kill points. The other teams have none here, so the
        // score is also the margin.
        world.mission.kill_points[0] = score;
        ScoreMission();
        const CareerBlock& career = pilot.Career();
        // The record is cleared for each case and a flight sets only one of the two awards, so the
        // sum is the award, whichever kind was flown.
        EXPECT_EQ(career.last_mission_award + career.last_melee_award, award)
            << type << ' ' << score << " at difficulty " << difficulty;
    }
    ClearEverything();
    Fly("course", 50000);
    ScoreMission();
    EXPECT_EQ(pilot.missions_scored, 0);
}

// A pilot whose numbers are too large counts as damaged at the next start.
TEST_F(Scoring, ARecordHoldsWhateverAMissionPays)
{
    // One such number fits into a signed 32-bit value, but two make 2.6 billion and do not. Every
    // sum must therefore be held within its bounds from the second flight on.
    constexpr int kFortune = 1'300'000'000;
    ClearEverything();
    for (int flight = 0; flight < 110; ++flight) {
        Fly("melee", kFortune);
        world.mission.primary_done_at[0] = kFortune;
        PlayerRecord& player = world.players[0];
        player.better_rating_points = player.worse_rating_points = kFortune;
        // The largest value of a 16-bit count, given for every group.
        for (int group = 0; group < world.header.group_count; ++group)
            player.full_kills[group] = 0xffff;
        ScoreMission();
        // Checked after each flight, so that a failure names the flight at which a number left its
        // range.
        ASSERT_EQ(MendPilotRecord(pilot), "") << flight;
    }
}

TEST_F(Scoring, RanksRiseAndFall)
{
    // Rank 0 needs 250 points: 240 + 30 = 270 promotes. Training then drops the rest, while a
    // melee keeps the 20. Training does not lift rank 7, and the points stay at 4000, but a
    // campaign mission does. At rank 3, -1990 - 20 = -2010 costs a rank, and the points begin
    // again at 0. Rank 0 cannot fall, nor does it keep negative points.
    const struct {
        const char* type;
        int rank, points, earned;
        int new_rank, new_points, flag;
    } cases[] = {
        {"training", 0, 240, 30, 1, 0, 1},     {"melee", 0, 240, 30, 1, 20, 1},
        {"training", 7, 4000, 30, 7, 4000, 0}, {"campaign", 7, 3240, 30, 8, 0, 1},
        {"training", 3, -1990, -20, 2, 0, -1}, {"melee", 0, 0, -3000, 0, 0, 0},
        {"melee", 24, 0, -30, 24, -30, 0},
    };
    for (const auto& [type, rank, points, earned, new_rank, new_points, flag] : cases) {
        ClearEverything();
        pilot.rank = rank;
        pilot.promotion_points = points;
        Fly(type, 0);
        world.players[0].better_rating_points = earned;
        ScoreMission();
        EXPECT_EQ(pilot.rank, new_rank) << type << ' ' << rank;
        EXPECT_EQ(pilot.promotion_points, new_points) << type << ' ' << rank;
        EXPECT_EQ(pilot.promotion_flag, flag) << type << ' ' << rank;
        // Only a promotion marks the new rank in the history; falling to a rank does not.
        EXPECT_EQ(pilot.rank_history[new_rank], flag == 1) << type;
    }
}

TEST_F(Scoring, ATournamentAddsItsMissionsUp)
{
    ClearEverything();
    pilot.selection.sequence_flag = 1;
    pilot.selection.mission_id[GameType::Tournament] = 3;
    TournamentState& state = pilot.tournament;
    state.member_count = 3;
    state.player_count = 1;
    state.team_count = 3;
    // Only three teams fly, so the others are marked absent.
    for (int team = 3; team < kTeams; ++team) state.entries[team].presence = -1;

    // One row for each mission, one column for each team. The columns add up to 24000, 15000 and
    // 11000. The pilot's team is second, second and first. Team 2 is third only in the first
    // mission, as its tie at 1000 in the last is not counted as a third place.
    const int scores[3][3] = {{9000, 12000, 1000}, {8000, 2000, 9000}, {7000, 1000, 1000}};
    for (state.member_index = 0; state.member_index < 3; ++state.member_index) {
        Fly("melee", 0);
        for (int team = 0; team < 3; ++team)
            world.mission.kill_points[team] = scores[state.member_index][team];
        ScoreMission();
    }
    EXPECT_EQ(state.entries[0].points, 24000);
    EXPECT_EQ(state.entries[0].firsts, 1);
    EXPECT_EQ(state.entries[0].seconds, 2);
    EXPECT_EQ(state.entries[1].points, 15000);
    EXPECT_EQ(state.entries[2].thirds, 1);

    // First of three, alone and with 9,000 points more than the next.
    const SoloTournamentRecord& record = pilot.Career().solo_tournaments[3];
    // Three missions, but one tournament: it is counted once and not with every member.
    EXPECT_EQ(record.started, 1);
    EXPECT_EQ(record.finished, 1);
    EXPECT_EQ(record.firsts, 1);
    EXPECT_EQ(record.best_score, 24000);
    EXPECT_EQ(record.best_margin, 9000);
    EXPECT_EQ(record.award, 5);
    EXPECT_EQ(pilot.Career().last_tournament_award, 5);
}

TEST_F(Scoring, ABattleEndsWithTheWinsItNeeds)
{
    ClearEverything();
    pilot.selection.sequence_flag = 1;
    BattleState& state = pilot.battle;
    state.wins_needed = 2;
    state.player_count = 1;
    const GoalOutcome outcomes[] = {GoalOutcome::Complete, GoalOutcome::Undecided,
                                    GoalOutcome::Complete};
    // The counter tells scoring which mission of the battle this is, and so which result it fills
    // in. The second win comes with the third mission and ends the battle 2-1.
    for (state.mission_counter = 0; state.mission_counter < 3; ++state.mission_counter) {
        Fly("combat", 1000, outcomes[state.mission_counter]);
        ScoreMission();
    }
    EXPECT_EQ(state.result[0], 0);
    EXPECT_EQ(state.result[1], 1);  // who does not win against the computer has lost
    EXPECT_EQ(state.result[2], 0);
    EXPECT_EQ(state.score_sum, 3000);
    const SoloBattleRecord& record = pilot.Career().solo_battles[0];
    EXPECT_EQ(record.started, 1);
    EXPECT_EQ(record.won, 1);
    EXPECT_EQ(record.lost, 0);
    // Two wins less one loss.
    EXPECT_EQ(record.best_margin, 1);
    EXPECT_NE(record.award, kNoAward);
}

TEST_F(Scoring, ACampaignGoesOnWithItsVictories)
{
    ClearEverything();
    pilot.selection.sequence_flag = 1;
    // The campaign's own record goes by the campaign id, 2, and that of its missions by the
    // training id, 5. The training id is not changed here, so both members are recorded in
    // solo_members[5].
    pilot.selection.mission_id[GameType::Training] = 5;
    pilot.selection.mission_id[GameType::Campaign] = 2;
    CampaignState& state = pilot.campaign;
    state.member_count = 2;
    state.player_count = 1;
    const CampaignResult& result = pilot.Career().solo_campaigns[2];
    Fly("campaign", 1000);
    ScoreMission();
    // Winning member 0 opens member 1.
    EXPECT_EQ(result.furthest_member, 1);
    state.member_index = 1;
    Fly("campaign", 700, GoalOutcome::Failed);
    ScoreMission();
    EXPECT_EQ(state.won, 0);
    // A lost mission does not enter the campaign's sum, but it does count for the best score: 1000
    // + 700 = 1700.
    EXPECT_EQ(state.score_sum, 1000);
    EXPECT_EQ(result.best_score, 1700);
    EXPECT_EQ(result.completed, 0);
    // The index stays at 1, so the lost member is flown again. It is the last of two, and winning
    // it completes the campaign with 1000 + 900 = 1900.
    Fly("campaign", 900);
    ScoreMission();
    EXPECT_EQ(result.completed, 1);
    EXPECT_EQ(result.started, 1);
    EXPECT_EQ(result.best_score, 1900);
    EXPECT_EQ(pilot.Career().solo_members[5].campaign_id, 2);
    // Every flight counts, the lost one as well.
    EXPECT_EQ(pilot.Career().solo_members[5].flown, 3);
    EXPECT_EQ(pilot.Career().solo_members[5].award_earned, 1);
}

}  // namespace
