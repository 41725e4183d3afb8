/*
 * Plays battles and campaigns mission by mission and checks which mission comes next, what is
 * stored and what can be taken up later. The tests share the global pilot, selection, settings and
 * lobby. A test selects a sequence, starts it with StartMissionSequence and usually writes the
 * outcome of a flight straight into the pilot. Then it goes on with RunNextMissionScreen or keeps
 * the state with StoreSequence. To continue a stored sequence, ComeBack must save, reload and
 * start anew before ContinueStoredBattle or ContinueStoredCampaign is called.
 */
#include "frontend/game/setup/sequences.h"

#include <gmock/gmock.h>

#include "ended_flights.h"
#include "frontend/game/briefing/launch_slots.h"
#include "frontend/game/setup/team_screen.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/ui/screen_list.h"
#include "game_test.h"

using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

class Sequences : public GameTest {
protected:
    // The mission was flown, and the battle goes on.
    static void GoOnAfter(int winner)
    {
        // The result belongs to the mission just flown, so its index is taken before the counter
        // moves on.
        const auto mission = static_cast<std::size_t>(pilot.battle.mission_counter);
        pilot.battle.result[mission] = winner;
        ++pilot.battle.mission_counter;
        RunNextMissionScreen(0);
    }
    // As it is after a restart of the program.
    static void ComeBack(GameType::Code sequence)
    {
        // The name is fetched first because LoadPilot needs it. If saving fails, && skips the
        // loading.
        const std::string file = GetCurrentPilotFile();
        EXPECT_TRUE(SavePilot() && LoadPilot(file));
        // The start puts the sequence back at its first mission, so whatever a test finds beyond
        // that comes from the stored state.
        Select(sequence, 1);
        EXPECT_TRUE(StartMissionSequence());
    }
};

TEST_F(Sequences, FlyABattlesMissionsInOrder)
{
    // The 3 is a marker: it must be back after ReturnToSequence, whatever the battle has put there
    // meanwhile.
    pilot.selection.mission_id[GameType::Combat] = 3;
    Select(GameType::Battle, 1);
    // The member files are copied as the yardstick for the order. The battle must have at least
    // three of them.
    const auto first_three = std::vector(selection.members.begin(), selection.members.begin() + 3);
    ASSERT_TRUE(StartMissionSequence());
    EXPECT_TRUE(IsMemberOf(GameType::Battle));
    std::vector flown{FindSelectedMission()->file};
    // Winner 1 leads from the first member to the second. GoOnAfter raises the counter even
    // without a winner, so the next-mission screen has to take that back to offer the second
    // member again. Winner 0 then leads to the third. Three raises less one give the counter of 2
    // checked below.
    for (const int winner : {1, kNoWinner, 0}) {
        GoOnAfter(winner);
        flown.push_back(FindSelectedMission()->file);
    }
    EXPECT_THAT(flown, ElementsAre(first_three[0], first_three[1], first_three[1], first_three[2]))
        << "without a winner a mission is flown again";
    EXPECT_EQ(pilot.battle.mission_counter, 2);
    EXPECT_EQ(pilot.battle.mission_id, GetSelectedMissionId());

    ReturnToSequence();
    EXPECT_EQ(pilot.selection.game_type, GameType::Battle);
    EXPECT_EQ(pilot.selection.mission_id[GameType::Combat], 3) << "as before the battle";
}

TEST_F(Sequences, DrawEachMissionOfABattleOnce)
{
    // The number at the top is the count of missions, and their files follow in order.
    home.Put("home/battle/4thenarrows.seq", "3\n8eelground.zun\n8lampwatch.zun\n8lampsout.zun\n");
    Select(GameType::Battle, 1);
    // With 1 the next mission is drawn by lot, and the fixed seed makes the draw repeatable.
    settings.game.random_setup = 1;
    settings.random_seed = 4711;
    ASSERT_TRUE(StartMissionSequence());
    // The start draws one mission and the two rounds draw two more, so the three members must be
    // used up. The winners 0 and 1 both count, so no mission is repeated for want of one.
    for (int mission = 0; mission < 2; ++mission) GoOnAfter(mission % 2);
    const auto played = pilot.battle.member_played;
    EXPECT_THAT(std::vector(played.begin(), played.begin() + 3), UnorderedElementsAre(0, 1, 2));
    // Nothing is left to draw after the third mission, yet a fourth must still find a member.
    GoOnAfter(0);
    EXPECT_TRUE(IsMemberOf(GameType::Battle)) << "and then again";
}

TEST_F(Sequences, LetTheLoserOfABattleChoose)
{
    Select(GameType::Battle, 1);
    // With 2 the losing team chooses the next mission. The pilot is in team 1: when team 1 wins he
    // goes straight on to the flight groups, and when team 0 wins he is the loser and gets the
    // screen with the choice.
    settings.game.random_setup = 2;
    pilot.selection.team = 1;
    ASSERT_TRUE(StartMissionSequence());
    GoOnAfter(1);
    EXPECT_TRUE(IsNextScreen(RunFlightGroupScreen));
    GoOnAfter(0);
    EXPECT_TRUE(IsNextScreen(RunBattleNextScreen));
}

TEST_F(Sequences, TakeUpAStoredBattle)
{
    home.Put("home/battle/4thenarrows.seq", "2\n8iceforthestair.zun\n8therightcask.zun\n");
    Select(GameType::Battle, 1);
    ASSERT_TRUE(StartMissionSequence());
    // The counter is left at 0 here. StoreSequence itself counts the current mission as flown,
    // which is why the battle continues at counter 1 below.
    pilot.battle.result[0] = 1;
    StoreSequence();
    EXPECT_THAT(CountBattleWins(FindStoredBattle()->state), ElementsAre(0, 1));

    ComeBack(GameType::Battle);
    EXPECT_TRUE(ContinueStoredBattle());
    EXPECT_EQ(pilot.battle.mission_counter, 1);
    EXPECT_EQ(FindSelectedMission()->file, "8therightcask.zun");

    ComeBack(GameType::Battle);
    // Declining to continue begins at the first mission but leaves the stored battle alone until
    // the next StoreSequence.
    settings.continue_stored = 0;
    EXPECT_FALSE(ContinueStoredBattle());
    EXPECT_EQ(FindSelectedMission()->file, "8iceforthestair.zun");
    EXPECT_NE(FindStoredBattle(), nullptr) << "who thinks again before the flight keeps it";
    // No result was written in the new run, so it counts for team 0. The wins turn from 0:1 to
    // 1:0, which shows that the new run has replaced the old one.
    StoreSequence();
    EXPECT_THAT(CountBattleWins(FindStoredBattle()->state), ElementsAre(1, 0));
}

// The power may fail in the debriefing, and whoever closes the window never sees it.
TEST_F(Sequences, AreStoredAsSoonAsAFlightIsOver)
{
    // A lost battle mission counts as flown, since the other team has won it. It does not count if
    // the window closes during a flight that is not yet won, hence the 0 in the last case.
    const struct {
        GameType::Code sequence;
        bool won, window_closes;
        int flown;  // missions that need not be flown again
    } cases[] = {{GameType::Campaign, true, false, 1},
                 {GameType::Campaign, true, true, 1},
                 {GameType::Battle, true, true, 1},
                 {GameType::Battle, false, false, 1},
                 {GameType::Battle, false, true, 0}};
    for (const auto& [sequence, won, window_closes, flown] : cases) {
        // A new pilot for each case keeps the sequence stored by the case before out of the way.
        ASSERT_TRUE(CreatePilot("Issa"));
        pilot.launch.player_count = 1;
        Select(sequence, 1);
        ASSERT_TRUE(StartMissionSequence());
        // The comparison gives team 1 in a battle and team 0 in a campaign.
        pilot.selection.team = sequence == GameType::Battle;
        // The places of the case before must go first. The launch slots are built after the player
        // has his place.
        lobby.teams = {};
        PlaceInTeam(kSoloPlayerId, pilot.selection.team, 0);
        BuildLaunchSlots();
        EndedFlights flights({won});
        flights.window_closes = window_closes;
        flights.Play([] { RunLaunchScreen(0); });
        // Closing the window leaves this flag set, and the rest of the loop still needs a running
        // front end.
        front.closing = false;

        const std::string file = GetCurrentPilotFile();
        // ComeBack saves the pilot in memory first. Without loading the file here, that save would
        // hide a flight that was never stored.
        ASSERT_TRUE(LoadPilot(file));
        ComeBack(sequence);
        sequence == GameType::Battle ? ContinueStoredBattle() : ContinueStoredCampaign();
        // Only one of the two sequences is running and the other number stays 0, so the sum serves
        // both.
        EXPECT_EQ(pilot.battle.mission_counter + pilot.campaign.member_index, flown)
            << "type " << sequence << ", won " << won << ", closed " << window_closes;
    }
}

TEST_F(Sequences, LeaveGuestsTheBattleThatTheyHaveHosted)
{
    Select(GameType::Battle, 1);
    ASSERT_TRUE(StartMissionSequence());
    selection.play_mode = PlayMode::Host;
    pilot.battle.result[0] = 1;
    StoreSequence();

    // As a guest the player now has a win for team 0. Had it been stored, the count would be 1:0
    // instead of the host's 0:1.
    selection.play_mode = PlayMode::Join;
    lobby.host = false;
    pilot.battle.result[0] = 0;
    StoreSequence();
    ASSERT_NE(FindStoredBattle(), nullptr);
    EXPECT_THAT(CountBattleWins(FindStoredBattle()->state), ElementsAre(0, 1));
}

TEST_F(Sequences, ForgetABattleThatIsOver)
{
    Select(GameType::Battle, 1);
    settings.game.handicapping = 0;  // two wins
    ASSERT_TRUE(StartMissionSequence());
    pilot.battle.result = {1, 0, 1};
    // The wins run 0:1, 1:1 and 1:2, so the third store ends the battle and removes it. The
    // counter rises after the store because StoreSequence looks at the mission it points to.
    for (const bool stored : {true, true, false}) {
        StoreSequence();
        EXPECT_EQ(FindStoredBattle() != nullptr, stored);
        ++pilot.battle.mission_counter;
    }
}

TEST_F(Sequences, FlyALostCampaignMissionAgain)
{
    Select(GameType::Campaign, 1);
    ASSERT_TRUE(StartMissionSequence());
    const int first = GetSelectedMissionId();
    // The mission is not marked as won, so the same one must come again.
    StoreSequence();
    ComeBack(GameType::Campaign);
    EXPECT_TRUE(ContinueStoredCampaign());
    EXPECT_EQ(GetSelectedMissionId(), first);

    // Now it is won. ComeBack starts at the first mission again, so a different one can only come
    // from continuing.
    pilot.campaign.won = 1;
    StoreSequence();
    ComeBack(GameType::Campaign);
    EXPECT_TRUE(ContinueStoredCampaign());
    EXPECT_NE(GetSelectedMissionId(), first);
}

TEST_F(Sequences, StartOverOnlyOnce)
{
    Select(GameType::Campaign, 1);
    // The wish to start over holds for the first mission alone. The setting is still 0 when the
    // team screen opens for the second mission, and the progress stored by then must survive that.
    settings.continue_stored = 0;
    ASSERT_TRUE(StartMissionSequence());
    pilot.campaign.won = 1;
    StoreSequence();
    ++pilot.campaign.member_index;
    RunNextMissionScreen(0);
    RunTeamSetupScreen(0);
    const int second = GetSelectedMissionId();

    settings.continue_stored = 1;
    ComeBack(GameType::Campaign);
    EXPECT_TRUE(ContinueStoredCampaign());
    EXPECT_EQ(GetSelectedMissionId(), second);
}

// A mission may be unreadable on one machine only: its player must not fly another one than his
// friends, and finds the battle again once it can be read.
TEST_F(Sequences, AreKeptWhileTheirNextMissionCannotBeFlown)
{
    home.Put("home/battle/4thenarrows.seq", "2\n8iceforthestair.zun\n8therightcask.zun\n");
    Select(GameType::Battle, 1);
    ASSERT_TRUE(StartMissionSequence());
    pilot.battle.result[0] = 1;
    StoreSequence();
    // The mission becomes unreadable only after the battle has been stored, so the battle started
    // properly and breaks off at its second mission.
    home.Put("home/combat/8therightcask.zun", "no mission");

    ComeBack(GameType::Battle);
    OpenTeamScreen(Arrival::Anew);
    // The key is queued beforehand because the screen waits in a message box until it is answered.
    After(500, MakeKey(kEnter));
    RunTeamSetupScreen(0);
    EXPECT_TRUE(IsNextScreen(RunGameSetupScreen));
    EXPECT_NE(FindStoredBattle(), nullptr);
}

// The player reads the reason in a box, and his choice stays as it was.
TEST_F(Sequences, DoNotStartWithoutTheirMissions)
{
    // Each of the four battles fails in its own way: a.seq names a mission that is not there,
    // b.seq one that cannot be read, c.seq is itself not written here, and number 4 is not in the
    // list.
    home.Put("home/battle/mission.lst", "1\na.seq\nA\n2\nb.seq\nB\n3\nc.seq\nC\n");
    home.Put("home/battle/a.seq", "1\nnowhere.zun\n");
    home.Put("home/battle/b.seq", "1\n8lampwatch.zun\n");
    home.Put("home/combat/8lampwatch.zun", "no mission");
    // A start replaces the combat mission by the first member, so the old choice is copied to show
    // that a failed start leaves it alone.
    const GameSelection before = pilot.selection;
    for (const int battle : {1, 2, 3, 4}) {
        Select(GameType::Battle, battle);
        After(500, MakeKey(kEnter));
        EXPECT_FALSE(StartMissionSequence());
        EXPECT_EQ(pilot.selection.game_type, GameType::Battle);
        EXPECT_EQ(pilot.selection.mission_id[GameType::Combat],
                  before.mission_id[GameType::Combat]);
        EXPECT_FALSE(pilot.selection.sequence_flag);
    }
}

}  // namespace
