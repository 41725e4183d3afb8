// What the machines of a game tell each other before it starts. Nothing is sent without a session.
// Each message is its code and 32-bit numbers or bytes. What comes is checked here alone: its size,
// every number in it, and whether its sender may say such a thing.
#pragma once

#include <cstdint>
#include <span>

#include "base/bytes.h"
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

    // What the host says of his game.
    GameSettings = 'A',  // name, type, mission, places, players
    Players = 't',       // places, players
    Lines = 'o',         // as GameSettings, with each player's line
    CraftChoices = 'q',  // of all players
    StoredBattle = 'x',  // how it stands
    GameOptions = 'Y',
    BattleGoesOn = 'w',  // 0, or 1, key and state
    CampaignGoesOn = '{',
    GameStarts = 'I',  // mission, game type, sequence flag and what the sequence needs to know

    // Who comes and goes.
    HostLeaves = 'F',
    HostQuits = '\\',  // and the others may go on without him
    PlayerLeaves = 'G',
    PlayerSentAway = '[',
    BackToSetup = 'S',
    PilotsRank = 'u',

    // Teams.
    TeamsFinal = 'H',      // the team table
    PlayerPlaced = 'O',    // player, team, place
    PlayerTakenOut = 'O',  // player, kOutOfTeams
    TeamsCleared = 'T',
    TeamsDrawn = 'U',     // the team table, and who has a place
    PlayerDropped = 'g',  // player: nobody drags him any more
    PlayerDragged = 'h',  // player, by whom

    // A battle's next mission.
    VoteTime = 'd',       // milliseconds left; also for the craft
    MissionWanted = '}',  // mission, to the host
    MissionChosen = 'X',  // mission

    // Flight groups.
    PilotDropped = 'j',
    PilotDragged = 'k',
    GroupChosen = 'P',    // team, place, flight group
    GroupsDrawn = 'W',    // team, and the groups of all its places
    GroupsCleared = 'V',  // team
    GroupsTime = 'e',     // milliseconds left
    TeamGoesOn = 'p',     // from its leader, to each of its players

    // Craft.
    CraftChoice = 'b',  // mode and position in its list, alternative, weapons, size, waves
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
// none, or none that counts here.
std::int32_t PollLobbyMessage();

// ---- The host's word. From anybody else's machine nothing is sent.

void SendGameOptions(std::int32_t to);
void SendGameSettings(std::int32_t to);  // game, mission, players and options
void SendPlayerList(std::int32_t to);
void SendPlayerRatings();
void SendFinalChoices();  // of craft and flight groups; after it nothing changes any more

// ---- Talk (chat_panel.cpp)

void DoChatPanel(int frame);
void AddChatLine(std::int32_t from, std::span<const std::uint8_t> line);
void SendChatHistory(std::int32_t to);
bool TakeChatHistory(std::int32_t piece, std::span<const std::uint8_t> text);

// ---- Parts of screens that are shown only among several players

void DrawLobbyPlayerList(int frame);  // on the set-up screen
// What players tell each other while they assign the flight groups and choose their craft, how long
// they may, and how they go on together or leave.
void DoFlightGroupLobby(int frame);
void DoCraftLobby(int frame);
void SendCraftChoice();  // of who plays at this machine
