// Awards and records of games with several players. The pilot is the first of them, in team 0.
#include <gtest/gtest.h>

#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "support/test_mission.h"
#include "world/scoring/flight_result.h"
#include "world/scoring/scoring.h"
#include "world/world.h"

namespace {

// The pilot record and the settings are globals, so they are emptied before and after each test.
// Within a test nothing empties them: every call of ScoreMelee or ScoreCombat flies one more
// mission into the same career, which is why the tests can check running totals.
class NetworkAwards : public testing::Test {
protected:
    NetworkAwards() { pilot = {}, settings = {}; }
    ~NetworkAwards() override { pilot = {}, settings = {}; }

    // Seats one player for each entry, in the team that it names.
    static void Start(const std::string& type, const std::vector<int>& teams)
    {
        std::string source = "[mission]\ntype " + type;
        const int players = static_cast<int>(teams.size());
        // Entry i becomes group G<i> with one Hackle, flown by player i + 1. The entry's value is
        // only the team, so {0, 1, 1} seats one player against two.
        for (int i = 0; i < players; ++i)
            source += "\n[group G" + std::to_string(i) + "]\ncraft Hackle\nteam " +
                      std::to_string(teams[i]) + "\nplayer " + std::to_string(i + 1);
        StartMission(source, players);
        // The same id goes into the pilot's slot and the world's player, which ties the two
        // together for scoring. Ids start at 7, so they differ from the row numbers.
        for (int i = 0; i < players; ++i)
            pilot.slots[i].player_id = world.players[i].net_player_id = 7 + i;
    }
    static void ScoreMelee(const std::vector<int>& scores)
    {
        std::vector<int> teams;
        // Everyone flies alone in a melee: the player at index i is team i.
        for (int team = 0; team < std::ssize(scores); ++team) teams.push_back(team);
        Start("melee", teams);
        for (const int team : teams) world.mission.kill_points[team] = scores[team];
        world.players[0].score = scores[0];
        ScoreMission();
    }
    static void ScoreCombat(int score, int winner, const std::vector<int>& teams = {0, 1})
    {
        Start("combat", teams);
        world.players[0].score = score;
        // Without a winner the goals stay as the mission start left them. Otherwise the loser is 1
        // - winner, which holds only for teams 0 and 1.
        if (winner != kNoWinner) {
            world.mission.outcome[winner][kPrimaryGoals] = GoalOutcome::Complete;
            world.mission.outcome[1 - winner][kPrimaryGoals] = GoalOutcome::Failed;
        }
        ScoreMission();
    }
    static const CareerBlock& Career() { return pilot.Career(); }
};

TEST_F(NetworkAwards, OfAMeleeGoByPlaceTeamsAndMargin)
{
    // The pilot's score comes first. Winning against one other takes a margin of 5000 for an
    // award, and 5001, 10001 and 15001 for better ones. Otherwise place and number of teams
    // decide: third of three gets nothing, third of six a 5, third of eight a 3, and last of four
    // a failure mark.
    const struct {
        std::vector<int> scores;
        int award;
    } cases[] = {
        {{6000, 1000}, 5},
        {{5000, 1000}, kNoAward},
        {{6001, 1000}, 4},
        {{11001, 1000}, 3},
        {{16001, 1000}, 2},
        {{6000, 7000, 8000}, kNoAward},
        {{6000, 7000, 0, 0}, 5},
        {{6000, 7000, 8000, 9000}, kFailureMark},
        {{6000, 7000, 8000, 0, 0, 0}, 5},
        {{6000, 7000, 8000, 0, 0, 0, 0, 0}, 3},
        {{30000, 0, 0, 0, 0, 0, 0, 0}, 1},
    };
    for (const auto& [scores, award] : cases) {
        ScoreMelee(scores);
        EXPECT_EQ(Career().last_melee_award, award) << testing::PrintToString(scores);
    }
    const NetworkMissionRecord& record = Career().network_melees[0];
    EXPECT_EQ(record.flown, std::ssize(cases));
    // The five games of two and the last game of eight are firsts. The fourth place among four
    // counts as flown but in none of the three places.
    EXPECT_EQ(record.firsts, 6);
    EXPECT_EQ(record.seconds, 1);
    EXPECT_EQ(record.thirds, 3);
    EXPECT_EQ(record.best_margin, 30000);
    EXPECT_EQ(record.award, 1);
    // Index 0 counts award 1, and so on. The three fives come from a margin of 5000, second of
    // four and third of six. The last entry stays 0 although one game gave a failure mark.
    EXPECT_EQ(Career().melee_awards, (AwardCounts{1, 1, 2, 1, 3, 0}));
    EXPECT_EQ(Career().solo_melees[0].flown, 0);
}

// Every award counts, not only the best; a failure mark is recorded but never counted.
TEST_F(NetworkAwards, OfCombatGoByScore)
{
    // The recorded column is the best so far, not the last. A failure mark gives way to a flight
    // without award and the other way round, but once a real award stands only a better one
    // replaces it: 39999 earns a 3 and the 2 remains.
    const struct {
        int score, winner, award, recorded;
    } flights[] = {
        {90000, 1, kFailureMark, kFailureMark},
        {-25000, kNoWinner, kNoAward, kNoAward},
        {-25001, kNoWinner, kFailureMark, kFailureMark},
        {9999, 0, kNoAward, kNoAward},
        {10000, 0, 5, 5},
        {40000, 0, 2, 2},
        {39999, 0, 3, 2},
        {30000, 0, 3, 2},
        {50000, 0, 1, 1},
    };
    for (const auto& [score, winner, award, recorded] : flights) {
        ScoreCombat(score, winner);
        EXPECT_EQ(Career().last_mission_award, award) << score;
        EXPECT_EQ(Career().network_combat[0].award, recorded) << score;
    }
    EXPECT_EQ(Career().citations, (AwardCounts{1, 1, 2, 0, 1, 0}));
    // The two flights without a winner are neither won nor failed, even the one that brought a
    // failure mark.
    EXPECT_EQ(Career().network_combat[0].won, 6);
    EXPECT_EQ(Career().network_combat[0].failed, 1);
}

TEST_F(NetworkAwards, OfATournamentComeWithItsLastMission)
{
    // Both missions have the same scores, so totals and margins double: 4000 against 3000 ends
    // 8000 to 6000. The counts run on from row to row. The failure mark of the first row is gone
    // after the second and is back after the last, while the other awards stay.
    const struct {
        std::vector<int> scores;  // of each of its two missions
        int award;
        AwardCounts counts;
    } tournaments[] = {
        {{0, 1000, 2000, 3000, 4000}, kFailureMark, {0, 0, 0, 0, 0, 1}},
        {{4000, 3000, 0, 0, 0}, 3, {0, 0, 1, 0, 0, 0}},
        {{9000, 3000, 0, 0, 0}, 2, {0, 1, 1, 0, 0, 0}},
        {{3000, 4000, 0, 0}, 5, {0, 1, 1, 0, 1, 0}},
        {{0, 1000, 2000, 3000}, kFailureMark, {0, 1, 1, 0, 1, 1}},
    };
    pilot.selection.sequence_flag = 1;
    for (const auto& [scores, award, counts] : tournaments) {
        // Only the tournament's own state starts afresh; the career keeps its counts.
        TournamentState& state = pilot.tournament = {};
        state.member_count = 2;
        state.player_count = state.team_count = static_cast<int>(scores.size());
        // Teams beyond those that fly are marked absent.
        for (int team = state.team_count; team < kTeams; ++team) state.entries[team].presence = -1;
        // Scoring does not advance the member index, so the caller must. The tournament's award is
        // due when the last member has been scored.
        for (state.member_index = 0; state.member_index < 2; ++state.member_index)
            ScoreMelee(scores);
        EXPECT_EQ(Career().last_tournament_award, award) << testing::PrintToString(scores);
        EXPECT_EQ(Career().tournament_awards, counts) << testing::PrintToString(scores);
    }
    const NetworkTournamentRecord& record = Career().network_tournaments[0];
    EXPECT_EQ(record.finished, 5);
    EXPECT_EQ(record.firsts, 2);
    // Two missions at 9000 each.
    EXPECT_EQ(record.best_score, 18000);
    EXPECT_EQ(record.award, 2);
}

TEST_F(NetworkAwards, OfABattleGoByTheLeadAndTheOdds)
{
    // Two wins end a battle. A 1-2 loss brings nothing and 0-2 a failure mark; 2-1 brings a 5 and
    // 2-0 a 4. A clean win alone against two is worth a 2, but with a partner against one only a
    // 5.
    const struct {
        std::vector<int> teams, winners;
        int award;
    } battles[] = {
        {{0, 1}, {1, 0, 1}, kNoAward}, {{0, 1}, {0, 1, 0}, 5}, {{0, 1}, {0, 0}, 4},
        {{0, 1, 1}, {0, 0}, 2},        {{0, 0, 1}, {0, 0}, 5}, {{0, 1}, {1, 1}, kFailureMark},
    };
    pilot.selection.sequence_flag = 1;
    for (const auto& [teams, winners, award] : battles) {
        BattleState& state = pilot.battle = {};
        state.wins_needed = 2;
        state.player_count = static_cast<int>(teams.size());
        for (const int winner : winners) {
            ScoreCombat(1000, winner, teams);
            ++state.mission_counter;
        }
        EXPECT_EQ(Career().last_battle_award, award) << testing::PrintToString(winners);
    }
    const NetworkBattleRecord& record = Career().network_battles[0];
    EXPECT_EQ(record.started, 6);
    EXPECT_EQ(record.won, 4);
    EXPECT_EQ(record.lost, 2);
    EXPECT_EQ(record.award, 2);
    EXPECT_EQ(Career().battle_awards, (AwardCounts{0, 1, 0, 1, 2, 1}));
}

}  // namespace
