// What the machines of a game tell each other before it starts. Nothing is sent without a session.
// A message is its code, followed by what the comments name: 32-bit numbers, or bytes.
#pragma once

#include <cstdint>

#include "base/bytes.h"
#include "frontend/shared/lobby.h"
#include "net/lobby_session.h"

enum class LobbyMessage : std::int32_t {
    None = 0,

    // Asking to take part.
    InFlight = ':',  // the host flies: mission clock, version, 0
    Question = '@',  // from somebody who looks at the game
    Answer = 'r',    // 0, version, whether a password is needed
    Request = 'B',   // version, password
    Admitted = 'E',  // player
    GameFull = 'D',
    OtherVersion = '^',
    WrongPassword = '_',
    AlreadyStarted = '`',
    ChatQuestion = 'l',
    ChatHistory = 'm',  // number of the piece, text
    ChatLine = 'M',

    // What the host says of the game.
    GameSettings = 'A',  // name, type, mission, places, players
    Players = 't',       // places, players
    LinkCounters = 'o',  // as GameSettings, with how good each player's connection is
    AllCraftChoices = 'q',
    StoredBattle = 'x',  // how it stands
    GameOptions = 'Y',
    BattleGoesOn = 'w',  // 0, or 1, key and state
    CampaignGoesOn = '{',
    GameStarts = 'I',  // mission, game type, sequence flag and what the sequence needs to know

    // Who comes and goes.
    HostLeaves = 'F',
    HostQuits = '\\',  // as HostLeaves, but the others may go on
    PlayerLeaves = 'G',
    PlayerSentAway = '[',
    BackToSetup = 'S',
    PilotsRank = 'u',

    MovieState = '|',  // MovieWord, and for Gone the player

    // Teams.
    TeamsFinal = 'H',               // the team table
    PlayerPlaced = 'O',             // player, team, place
    PlayerTakenOut = PlayerPlaced,  // player, kOutOfTeams
    TeamsCleared = 'T',
    TeamsDrawn = 'U',     // by lot: the team table, and who has a place
    PlayerDropped = 'g',  // player: the drag has ended
    PlayerDragged = 'h',  // player, by whom

    // A battle's next mission.
    VoteTime = 'd',       // milliseconds left; also for the craft
    MissionWanted = '}',  // mission, to the host
    MissionChosen = 'X',  // mission

    // Flight groups.
    PilotDropped = 'j',
    PilotDragged = 'k',
    GroupChosen = 'P',    // team, place, flight group
    GroupsDrawn = 'W',    // by lot: team, and the groups of all its places
    GroupsCleared = 'V',  // team
    GroupFilled = 'n',    // as GroupChosen, from any player of the team
    GroupsTime = 'e',     // milliseconds left
    TeamGoesOn = 'p',     // from its leader, to each of its players

    // Craft.
    CraftChoice = 'b',  // mode and position in its list, alternative, weapons, waves, wave size
    CraftArrival = 'c',
    CraftReady = 'Q',
    CraftNotReady = 'R',
    CraftFinal = 'a',  // the choices of all players, a byte for each place's flight group

    // How the game goes on after a debriefing: the next random seed.
    NextTournamentMission = 'K',
    NextBattleMission = 'L',
    NextCampaignMission = 'y',
    BattleMissionAgain = 'v',
    CampaignMissionAgain = 'z',
    FlyAgain = 'Z',
    GameEnds = 'f',  // back to the set-up
};
inline constexpr std::int32_t kOutOfTeams = kLobbyTeams;  // in place of a team
enum class MovieWord : std::int32_t { Done, AllDone, Gone };

template <class... Content>
void SendLobbyMessage(std::int32_t to, LobbyMessage message, const Content&... content)
{
    ByteWriter bytes;
    bytes.Write(message);
    (bytes.Write(content), ...);
    SendFrontNetMessage(to, bytes.Bytes());
}

// Sends nothing unless this machine is the host.
void SendGameOptions(std::int32_t to);
