// What the machines of a game tell each other before it starts. Nothing is sent without a session.
#pragma once

#include <cstdint>

#include "base/bytes.h"
#include "net/lobby_session.h"

enum class LobbyMessage : std::int32_t {
    None = 0,
    HostLeaves = 'F',
    PlayerLeaves = 'G',
    TeamsFinal = 'H',      // the team table
    GameStarts = 'I',      // mission, game type, sequence flag and what the sequence needs to know
    PlayerPlaced = 'O',    // player, team, place
    PlayerTakenOut = 'O',  // player, kOutOfTeams
    BackToSetup = 'S',
    TeamsCleared = 'T',
    TeamsDrawn = 'U',  // the team table, and who has a place
    GameOptions = 'Y',
    PlayerSentAway = '[',
    HostQuits = '\\',     // and the others may go on without him
    PlayerDropped = 'g',  // player: nobody drags him any more
    PlayerDragged = 'h',  // player, by whom
    PilotDropped = 'j',   // the same on the screen of the flight groups
    PilotDragged = 'k',
    GroupChosen = 'P',    // team, place, flight group
    GroupsDrawn = 'W',    // team, and the groups of all its places
    GroupsCleared = 'V',  // team
    PilotsRank = 'u',

    // How the game goes on after a debriefing.
    NextTournamentMission = 'K',
    NextBattleMission = 'L',
    NextCampaignMission = 'y',
    BattleMissionAgain = 'v',
    CampaignMissionAgain = 'z',
    FlyAgain = 'Z',
    GameEnds = 'f',  // back to the set-up
};
inline constexpr std::int32_t kOutOfTeams = 10;

template <class... Content>
void SendLobbyMessage(std::int32_t to, LobbyMessage message, const Content&... content)
{
    ByteWriter bytes;
    bytes.Write(message);
    (bytes.Write(content), ...);
    SendFrontNetMessage(to, bytes.Bytes());
}

// Takes at most one message and puts its content into the lobby's tables. Returns its code; 0:
// none.
std::int32_t PollLobbyMessage();
void DoChatPanel(int frame);
void DrawLobbyPlayerList(int frame);  // on the set-up screen
void DoBattleVote(int frame);         // who chooses a battle's next mission, and how long he may
// What players tell each other while they assign the flight groups and choose their craft, how long
// they may, and how they go on together or leave.
void DoFlightGroupLobby(int frame);
void DoCraftLobby(int frame);
void SendCraftChoice();  // of who plays at this machine

void SendGameOptions(std::int32_t to);
void SendGameSettings(std::int32_t to);  // game, mission, players and options
