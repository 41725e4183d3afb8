/*
 * Checks when the team screen asks the player for a team and how the team tables hand out, move
 * and clear places. The screen tests use a single player and look at the next screen and at his
 * place. The table tests put four players in the lobby and call the table functions directly, and
 * the order of those calls matters because each works on what the last one left.
 */
#include "frontend/game/setup/team_screen.h"

#include <gmock/gmock.h>

#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/ui/screen_list.h"
#include "game_test.h"

using testing::ElementsAre;

namespace {

using TeamScreen = GameTest;

TEST_F(TeamScreen, AsksOnlyWhenThereIsAChoice)
{
    enum { kLooseCorks = 1, kEightLanterns = 1, kPairs = 3, kLampsOut = 7 };
    // The player is asked only in the melee with a choice of teams, and not even there when he
    // flies at once. In combat the career decides: Tovan flies in team 1 and Kelmarin in team 0.
    const struct {
        GameType::Code type;
        int mission;
        Faction::Code career;
        bool quick_fly, asks;
        int team;
    } cases[] = {
        {GameType::Training, kLooseCorks, Faction::Tovan, false, false, 0},
        {GameType::Melee, kEightLanterns, Faction::Tovan, false, false, 0},
        {GameType::Melee, kPairs, Faction::Tovan, false, true, 0},
        {GameType::Melee, kPairs, Faction::Tovan, true, false, 0},
        {GameType::Combat, kLampsOut, Faction::Tovan, false, false, 1},
        {GameType::Combat, kLampsOut, Faction::Kelmarin, false, false, 0},
    };
    for (const auto& [type, mission, career, quick_fly, asks, team] : cases) {
        pilot.career_faction = career;
        selection.quick_fly = quick_fly;
        Select(type, mission);
        OpenTeamScreen(Arrival::Anew);
        RunTeamSetupScreen(0);
        EXPECT_EQ(IsNextScreen(RunFlightGroupScreen), !asks) << mission;
        EXPECT_EQ(pilot.selection.team, team) << mission;
        // Even when nobody is asked, the player must have his place, since the next screens build
        // on it.
        EXPECT_EQ(lobby.teams[static_cast<std::size_t>(team)][0], kSoloPlayerId);

        // Back from the next screen: to the choice as it was, or further.
        OpenTeamScreen(Arrival::Back);
        // A screen without a choice must not stop the player on his way back either. It would
        // otherwise send him forward again.
        RunTeamSetupScreen(0);
        EXPECT_EQ(IsNextScreen(RunGameSetupScreen), !asks) << mission;
        EXPECT_EQ(lobby.teams[static_cast<std::size_t>(team)][0], kSoloPlayerId);
    }
}

// Four players on two teams with three places each, as if they were all here.
class TeamTables : public GameTest {
protected:
    TeamTables()
    {
        selection.teams = 2;
        selection.team_places = {3, 3};
        for (std::int32_t id = 1; id <= 4; ++id)
            lobby.players[static_cast<std::size_t>(id - 1)].id = id;
    }
    // Four entries are one more than a team has places, so a player put beyond the last place
    // would show.
    static std::vector<std::int32_t> GetTeam(std::size_t team)
    {
        return {lobby.teams[team].begin(), lobby.teams[team].begin() + 4};
    }
};

TEST_F(TeamTables, GivePlacesFromTheFirstOn)
{
    // Place 2 is asked for twice, but places fill up from the front, so the two players get 0 and
    // 1.
    PlaceInTeam(1, 0, 2);
    PlaceInTeam(2, 0, 2);
    EXPECT_THAT(GetTeam(0), ElementsAre(1, 2, 0, 0));
    lobby.flight_groups[0] = {7, 8, -1};
    // Place 0 is taken, so player 3 drives out player 1, who is then in no team.
    PlaceInTeam(3, 0, 0);
    EXPECT_THAT(GetTeam(0), ElementsAre(3, 2, 0, 0));
    EXPECT_EQ(FindTeam(1), kNoTeam) << "he has lost his place";
    EXPECT_FALSE(AreTeamsComplete());
    PlaceInTeam(1, 1, 0);
    // Player 4 still has no place. The teams are complete once both have a member.
    EXPECT_TRUE(AreTeamsComplete());

    // Player 3 leaves. Player 2 moves from place 1 to 0 and takes flight group 8 with him.
    lobby.players[2] = {};
    DropDepartedTeamMembers();
    EXPECT_THAT(GetTeam(0), ElementsAre(2, 0, 0, 0));
    EXPECT_EQ(lobby.flight_groups[0][0], 8) << "whoever moves up keeps his flight group";
    CompactPlayerTable();
    // The gap at index 2 is closed, so player 4 moves down from index 3.
    EXPECT_EQ(lobby.players[2].id, 4);
}

TEST_F(TeamTables, EndWhenThereIsNoRoom)
{
    selection.team_places = {0, 0};
    // With no place anywhere, a search for a free one must give up instead of going on for ever.
    AssignTeamsInTurn();
    AssignTeamsRandomly();
    EXPECT_FALSE(AreTeamsComplete());
    selection.team_places = {1, 0};
    AssignTeamsRandomly();
    // The only place goes to this player even when the teams are drawn by lot, and the others go
    // without.
    EXPECT_THAT(GetTeam(0), ElementsAre(kSoloPlayerId, 0, 0, 0));
    EXPECT_TRUE(AreTeamsComplete());
}

}  // namespace
