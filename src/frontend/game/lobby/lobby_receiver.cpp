/*
 * Takes the lobby's network messages one by one, checks each and puts its content into the shared
 * lobby tables and settings. TakeMessage looks the code up in kRules, asks MaySay whether the
 * sender may use it, and runs the rule's handler, which returns false to have the message ignored.
 * PollLobbyMessage hands the resulting code straight to a screen. ServeLobby does the same work
 * while no screen is polling and keeps the codes in lobby.unread, from where PollLobbyMessage
 * later returns them first. Handlers for requests and questions run on the host and send answers.
 */
#include "frontend/game/lobby/lobby_receiver.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <optional>
#include <utility>

#include "frontend/game/briefing/flight_group_choice.h"
#include "frontend/game/craft/craft_choice.h"
#include "frontend/game/lobby/chat_panel.h"
#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/lobby/lobby_messages.h"
#include "frontend/game/lobby/lobby_wire.h"
#include "frontend/game/lobby/movie_sync.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/game/setup/team_tables.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/reports.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "world/mission/mission_records.h"

namespace {

// A message while its handler works on it. The reader moves on with each Read, so the order of the
// reads in a handler is the layout of the message. Several values can be read first and IsWhole
// asked once, before anything is stored.
struct Incoming {
    LobbyMessage code;
    std::int32_t from;
    ByteReader content;

    std::int32_t Read() { return content.Read<std::int32_t>(); }
    // On the host this marks the echo of its own announcement, whose change is already in the
    // tables.
    bool IsOwn() const { return from == GetLobbyLocalId(); }
    bool IsWhole() const { return !content.Failed(); }
};

// Both ends are included. The signed parameters matter: callers pass sizeof values as limits, and
// compared directly with those, a -1 would turn into a huge unsigned number.
bool IsIn(std::int32_t value, std::int32_t least, std::int32_t most)
{
    return value >= least && value <= most;
}

// False on a machine that only looks at the game, because its id is not among the players then.
bool TakesPart()
{
    return FindPlayer(GetLobbyLocalId());
}

// ---- The players

using Players = std::array<LobbyPlayer, kLobbyPlayers>;

// Players who stay keep their choices.
bool TakePlayers(Incoming& message, std::int32_t count)
{
    // The count comes from the network and bounds the index into both arrays below, so it is
    // checked before the loop.
    if (!IsIn(count, 0, kLobbyPlayers)) return false;
    Players players{};
    std::array<std::int32_t, kLobbyPlayers> pings{};
    for (std::size_t i = 0; i < static_cast<std::size_t>(count); ++i) {
        const auto record = message.content.Read<LobbyPlayerLine>();
        const LobbyPlayer* known = FindPlayer(record.id);
        players[i] = MakeLobbyPlayer(record.id);
        // The new list is built beside the old one, because the choices of a player who stays
        // still have to be copied out of lobby.players.
        if (known) SetCraftChoices(players[i], GetCraftChoices(*known));
        players[i].rank = record.rank;
        pings[i] = record.ping;
        if (!IsIn(record.rank, 0, kHighestRank)) return false;
    }
    if (!message.IsWhole()) return false;
    // By now the list has been checked in full, but nothing has been changed. The host stops here
    // on its own echo.
    if (message.IsOwn()) return true;

    // Admissions and pings are rebuilt from the new list. The old one is kept in before to find
    // out who has gone.
    const Players before = std::exchange(lobby.players, players);
    ClearAllAdmissions();
    for (std::size_t i = 0; i < players.size(); ++i) {
        if (!players[i].id) continue;
        AdmitPlayer(players[i].id);
        SetPeerPing(players[i].id, pings[i]);
    }
    // FindPlayer searches the new list here. Ready marks are kept by position in lobby.players,
    // and a departure can shift the positions, so one missing player clears all the marks.
    if (std::ranges::any_of(
            before, [](const LobbyPlayer& player) { return player.id && !FindPlayer(player.id); }))
        lobby.ready = {};
    DropDepartedTeamMembers();
    return true;
}

// The head is followed by the player lines that TakePlayers reads. TakePlayers also checks that
// the message is whole, head included, so the game's fields are stored only after it has
// succeeded.
bool TakeSettings(Incoming& message)
{
    const auto head = message.content.Read<LobbyGameHead>();
    if (!IsIn(head.type, GameType::Training, GameType::Campaign) ||
        !IsIn(head.places, 0, kLobbyPlayers) || !TakePlayers(message, head.players))
        return false;
    if (message.IsOwn()) return true;
    SetReceivedText(pilot.selection.game_name, head.name);
    lobby.game.type = head.type;
    lobby.game.mission = head.mission;
    // With 4 places and 3 players, 1 place is free. If there are more players than places, the
    // result is 0 and not negative.
    lobby.game.free_places = std::max(head.places - head.players, 0);
    return true;
}

bool TakePlayerList(Incoming& message)
{
    // Declarators are evaluated from left to right, so the places are read before the count.
    const std::int32_t places = message.Read(), count = message.Read();
    if (!IsIn(places, 0, kLobbyPlayers) || !TakePlayers(message, count)) return false;
    lobby.game.free_places = std::max(places - count, 0);
    return true;
}

// Of the head only the number of players is used. Each player line has that player's counters
// behind it, so both are read even for an id that is not in the list; otherwise the next line
// would start at the wrong byte.
bool TakeLinkCounters(Incoming& message)
{
    const std::int32_t count = message.content.Read<LobbyGameHead>().players;
    if (!IsIn(count, 0, kLobbyPlayers)) return false;
    for (std::int32_t i = 0; i < count && !message.IsOwn(); ++i) {
        const auto player = message.content.Read<LobbyPlayerLine>();
        const auto counters = message.content.Read<LinkCounters>();
        if (!message.IsWhole()) return false;
        if (!FindPlayer(player.id)) continue;
        SetPeerPing(player.id, player.ping);
        SetPeerCounters(player.id, counters);
    }
    return true;
}

// ---- Coming and going

using Password = std::array<char, sizeof settings.password>;

// Admits the player, or returns the refusal.
LobbyMessage TryToAdmit(std::int32_t player, std::int32_t version, const Password& password)
{
    if (lobby.started) return LobbyMessage::AlreadyStarted;
    if (CountAdmittedPlayers() >= static_cast<int>(kLobbyPlayers)) return LobbyMessage::GameFull;
    if (version != kGameVersion) return LobbyMessage::OtherVersion;
    if (settings.game.require_password &&
        std::strncmp(password.data(), settings.password, password.size()) != 0)
        return LobbyMessage::WrongPassword;
    return AdmitPlayer(player) ? LobbyMessage::Admitted : LobbyMessage::GameFull;
}

constexpr int kMostWrongPasswords = 3;

// Each wrong try adds the player's id once more, and the third entry removes the player from the
// session. Entries of ids that the session no longer knows are dropped first, so the list does not
// grow with people who have left.
void CountWrongPassword(std::int32_t player)
{
    std::erase_if(lobby.wrong_passwords, [](std::int32_t id) { return !FindLobbyPlayer(id); });
    lobby.wrong_passwords.push_back(player);
    if (std::ranges::count(lobby.wrong_passwords, player) == kMostWrongPasswords)
        RemoveLobbyPlayer(player);
}

bool AnswerRequest(Incoming& message)
{
    const std::int32_t version = message.Read();
    const auto password = message.content.Read<Password>();
    if (!message.IsWhole()) return false;
    // More guesses may have been on their way when the link was cut.
    if (std::ranges::count(lobby.wrong_passwords, message.from) == kMostWrongPasswords)
        return false;
    // A try that comes while AllowPasswordTry refuses gets no answer at all and is not counted as
    // wrong.
    if (settings.game.require_password && !AllowPasswordTry(message.from)) return false;
    const LobbyMessage answer = TryToAdmit(message.from, version, password);
    if (answer != LobbyMessage::Admitted) {
        // The refusal is sent before the wrong password is counted, because counting may remove
        // the player it is meant for.
        SendLobbyMessage(message.from, answer);
        if (answer == LobbyMessage::WrongPassword) CountWrongPassword(message.from);
        return true;
    }
    // Everybody hears of the admission first, then gets the settings with the new list of players.
    SendLobbyMessage(kToAll, answer, message.from);
    lobby.frames_until_start = kFramesPerSecond;  // by then the player knows the game
    SendGameSettings(kToAll);
    return true;
}

bool AnswerQuestion(Incoming& message)
{
    constexpr std::int32_t kNoMissionClock = 0;  // only a host in flight has one
    // The settings go out before the answer, since it is the answer that makes TakeAnswer mark the
    // game as answered.
    SendGameSettings(message.from);
    SendLobbyMessage(message.from, LobbyMessage::Answer, kNoMissionClock, kGameVersion,
                     std::int32_t{settings.game.require_password});
    return true;
}

// InFlight and Answer have the same layout. Only the code tells whether the game is already in
// flight.
bool TakeAnswer(Incoming& message)
{
    message.Read();  // a host in flight sends its mission clock
    const std::int32_t version = message.Read(), needs_password = message.Read();
    lobby.game.answered = true;
    lobby.game.in_flight = message.code == LobbyMessage::InFlight;
    lobby.game.version = version;
    lobby.game.needs_password = needs_password != 0;
    return true;
}

// Those who only look at the game don't hear of it.
bool TakeAdmission(Incoming& message)
{
    const std::int32_t player = message.Read();
    // The new player is let through by id, because this message may come before the local player
    // is in the list.
    if (!message.IsWhole() || (player != GetLobbyLocalId() && !TakesPart())) return false;
    PlayButtonSound("newpsound");
    AdmitPlayer(player);
    return true;
}

// While the game goes on to another screen, the player stays until the session drops the link.
bool TakeLeave(Incoming& message)
{
    if (!FindPlayer(message.from)) return false;
    if (!lobby.said_go_on) {
        PlayButtonSound("exitpsound");
        ClearAdmission(message.from);
        SendGameSettings(kToAll);
    }
    // Sent in both cases. It makes TakeMovieWord strike the player from the watchers, so that
    // nobody waits for someone who has left during a film.
    SendLobbyMessage(kToAll, LobbyMessage::MovieState, MovieWord::Gone, message.from);
    return true;
}

bool TakeRank(Incoming& message)
{
    const std::int32_t rank = message.Read();
    LobbyPlayer* player = FindPlayer(message.from);
    if (!message.IsWhole() || !player || !IsIn(rank, 0, kHighestRank)) return false;
    player->rank = rank;
    return true;
}

// ---- The game

bool TakeStoredBattle(Incoming& message)
{
    const auto standing = message.content.Read<LobbyBattleStanding>();
    if (message.IsWhole()) lobby.battle = standing;
    return message.IsWhole();
}

// Each byte of GameOptions travels as a 32-bit number, so a value such as 256 is refused before it
// could be cut down to 0. Then come six plain numbers. Nothing is stored until all of them have
// been checked.
bool TakeOptions(Incoming& message)
{
    std::array<std::uint8_t, sizeof(GameOptions)> bytes{};
    for (std::uint8_t& byte : bytes) {
        const std::int32_t value = message.Read();
        if (!IsIn(value, 0, 255)) return false;
        byte = static_cast<std::uint8_t>(value);
    }
    constexpr std::int32_t kLowestRate = 4, kHighestRate = 8;
    auto options = std::bit_cast<GameOptions>(bytes);
    const std::int32_t seed = message.Read(), async = message.Read(), computers = message.Read();
    const std::int32_t rate = message.Read(), balance = message.Read(), goes_on = message.Read();
    const bool valid = message.IsWhole() && AreGameOptions(options) && IsIn(async, 0, 1) &&
                       IsIn(computers, 0, 1) && IsIn(rate, kLowestRate, kHighestRate) &&
                       IsIn(balance, CombatBalance::Automatic, CombatBalance::Tovan) &&
                       IsIn(goes_on, 0, 1);
    // Onlookers and the host itself get the verdict on the content, but their settings stay as
    // they are.
    if (!valid || !TakesPart() || message.IsOwn()) return valid;
    settings.random_seed = seed;
    // Whether the host wants a password is noted with the game. The local player's own setting is
    // put back into the options before they replace settings.game, so joining a game does not
    // change it.
    lobby.game.needs_password = options.require_password != 0;
    options.require_password = settings.game.require_password;
    settings.game = options;
    settings.async_flag = static_cast<std::uint8_t>(async);
    settings.ai_opponents = static_cast<std::uint8_t>(computers);
    settings.server_update_rate = static_cast<std::uint8_t>(rate);
    settings.combat_balance = static_cast<std::uint8_t>(balance);
    settings.continue_stored = static_cast<std::uint8_t>(goes_on);
    return true;
}

bool TakeSequence(Incoming& message)
{
    // The host's own echo counts without being read. An onlooker's machine ignores the offer.
    return message.IsOwn() || (TakesPart() && TakeOfferedSequence(message.code, message.content));
}

bool TakeStart(Incoming& message)
{
    constexpr std::int32_t kMostMissions = 1000;
    const auto start = message.content.Read<GameStart>();
    const std::int32_t type = start.game_type;
    // The range takes in the types that are sequences, so these have to be refused separately.
    if (!message.IsWhole() || !IsIn(type, GameType::Training, GameType::Campaign) ||
        IsSequence(type) || !IsIn(start.sequence_value, 0, kMostMissions))
        return false;
    lobby.start = start;
    return true;
}

bool TakeSeed(Incoming& message)
{
    const std::int32_t seed = message.Read();
    if (message.IsWhole()) settings.random_seed = seed;
    return message.IsWhole();
}

bool TakeMovieState(Incoming& message)
{
    const auto word = message.content.Read<MovieWord>();
    // Only the word Gone has a player's id behind it. Reading one after the other words would make
    // a complete message look cut off.
    const std::int32_t player = word == MovieWord::Gone ? message.Read() : 0;
    return message.IsWhole() && TakeMovieWord(message.from, word, player);
}

// Stores a single number in the member of Lobby that the rule names, such as time_left for
// VoteTime. It does not leave out the host's own messages.
template <std::int32_t Lobby::*Value>
bool TakeValue(Incoming& message)
{
    const std::int32_t value = message.Read();
    if (message.IsWhole()) lobby.*Value = value;
    return message.IsWhole();
}

// Only the leader of a team may want a mission, and the host repeats it for all.
bool PassOnMission(Incoming& message)
{
    const std::int32_t mission = message.Read();
    const int team = FindTeam(message.from);
    if (!message.IsWhole() || team == kNoTeam || !MayChooseMission(team) ||
        GetLeader(team) != message.from)
        return false;
    // Nothing is stored here. TakeValue sets chosen_mission when the announcement arrives.
    SendLobbyMessage(kToAll, LobbyMessage::MissionChosen, mission);
    return true;
}

// ---- Teams

bool TakeTeams(Incoming& message)
{
    const auto teams = message.content.Read<TeamTable>();
    // TeamsDrawn has a second table behind the teams, which is passed over here.
    if (message.code == LobbyMessage::TeamsDrawn) message.content.Skip(sizeof(TeamAssignedPlayers));
    if (!message.IsWhole()) return false;
    if (message.IsOwn()) return true;
    lobby.teams = teams;
    // The new table replaces any move that was under way. Members who are no longer players are
    // then taken out, as the table may name them.
    lobby.dragged_players.clear();
    DropDepartedTeamMembers();
    return true;
}

bool TakeClearedTeams(Incoming& message)
{
    if (message.IsOwn()) return true;
    lobby.teams = {};
    lobby.dragged_players.clear();
    return true;
}

bool TakePlace(Incoming& message)
{
    const std::int32_t player = message.Read(), team = message.Read();
    // A player taken out of the teams has no place, so the message ends after the team. The 0
    // stands in to pass the range check below.
    const std::int32_t place = team == kOutOfTeams ? 0 : message.Read();
    if (!message.IsWhole() || !IsIn(team, 0, kOutOfTeams) || !IsIn(place, 0, kLobbyPlayers - 1) ||
        !FindPlayer(player))
        return false;
    if (message.IsOwn()) return true;
    if (team == kOutOfTeams) {
        RemoveFromTeams(player);
        return true;
    }
    InsertInTeam(player, team, static_cast<std::size_t>(place));
    PlayButtonSound("slotsound");
    return true;
}

bool TakeDrag(Incoming& message)
{
    const std::int32_t player = message.Read();
    if (!FindPlayer(player)) return false;
    // Erasing first keeps an id in the list at most once, even if the start of a drag is reported
    // twice. For the two dropped codes, erasing is the whole job.
    std::erase(lobby.dragged_players, player);
    if (message.code == LobbyMessage::PlayerDragged || message.code == LobbyMessage::PilotDragged)
        lobby.dragged_players.push_back(player);
    return true;
}

// ---- Flight groups

// A team's leader gives its groups out. Any of its players may fill a gap that is left.
bool TakeGroups(Incoming& message)
{
    const std::int32_t team = message.Read();
    if (!IsIn(team, 0, kLobbyTeams - 1)) return false;
    const bool fills = message.code == LobbyMessage::GroupFilled;
    if (fills ? FindTeam(message.from) != team : GetLeader(team) != message.from) return false;

    const auto row = static_cast<std::size_t>(team);
    // The change is made on a copy of the team's row, so a message that proves wrong further down
    // leaves the table untouched. SetTeamGroups stores the row at the end.
    PerPlace<std::int32_t> groups = lobby.flight_groups[row];
    std::int32_t chosen = kNoGroup;
    if (message.code == LobbyMessage::GroupsCleared) {
        groups.fill(kNoGroup);
    } else if (message.code == LobbyMessage::GroupsDrawn) {
        groups = message.content.Read<PerPlace<std::int32_t>>();
    } else {
        // A negative place becomes a huge unsigned number and fails the same test as one that is
        // too high. A player who fills a gap may not replace a group that is already given.
        const auto place = static_cast<std::size_t>(message.Read());
        chosen = message.Read();
        if (place >= groups.size() || (fills && groups[place] != kNoGroup)) return false;
        groups[place] = chosen;
    }
    if (!message.IsWhole()) return false;
    if (message.IsOwn()) return true;
    if (!SetTeamGroups(row, groups)) return false;
    // chosen is still kNoGroup after GroupsCleared and GroupsDrawn, so the sound is heard only
    // when the leader places a single group of the local player's team.
    if (!fills && chosen != kNoGroup && FindTeam(GetLobbyLocalId()) == team)
        PlayButtonSound("slotsound");
    return true;
}

// Counts only from the leader of the local player's team.
bool TakeTeamGoesOn(Incoming& message)
{
    const int team = FindTeam(GetLobbyLocalId());
    return team != kNoTeam && GetLeader(team) == message.from;
}

// ---- Craft

bool AreCraftChoices(const CraftChoices& choices)
{
    using Group = FlightGroupRecord;
    // The names follow the order of CraftChoices in lobby_wire.h. An alternative of -1 means none,
    // and 0 is the first. The last three may also equal the size of their arrays, since their
    // range starts at 0 and includes its upper end.
    const auto [explicit_craft, alternative, warhead, beam, countermeasure] = choices;
    return (explicit_craft == 0 || IsSelectableCraft(explicit_craft)) &&
           IsIn(alternative, -1, sizeof Group::craft_choices - 1) &&
           IsIn(warhead, 0, sizeof Group::warhead_choices) &&
           IsIn(beam, 0, sizeof Group::beam_choices) &&
           IsIn(countermeasure, 0, sizeof Group::countermeasure_choices);
}

// The choices are matched to players by position in lobby.players. CraftFinal also brings the
// flight groups of all teams, which are stored only after every choice has passed.
bool TakeAllChoices(Incoming& message)
{
    const auto choices = message.content.Read<std::array<CraftChoices, kLobbyPlayers>>();
    const bool final = message.code == LobbyMessage::CraftFinal;
    std::array<PerPlace<std::uint8_t>, kLobbyTeams> groups{};
    if (final) groups = message.content.Read<decltype(groups)>();
    if (!message.IsWhole() || !std::ranges::all_of(choices, AreCraftChoices)) return false;
    // Returning false for its own CraftFinal makes TakeMessage report None, so the host does not
    // change screens a second time.
    if (message.IsOwn()) return !final;  // the host has gone on without waiting for it
    for (std::size_t i = 0; i < choices.size(); ++i) SetCraftChoices(lobby.players[i], choices[i]);
    for (std::size_t team = 0; final && team < groups.size(); ++team) {
        PerPlace<std::int32_t> row;
        // A group travels as one byte, so kNoGroup arrives cut down to eight bits. It is
        // recognized in that form and widened back to its full value.
        std::ranges::transform(groups[team], row.begin(), [](std::uint8_t group) {
            return group == static_cast<std::uint8_t>(kNoGroup) ? kNoGroup : group;
        });
        SetTeamGroups(team, row);
    }
    return true;
}

// Where all fly what the host does, only the host's word counts, and for everybody.
bool TakeCraftChoice(Incoming& message)
{
    const std::int32_t mode = message.Read(), position = message.Read();
    const std::int32_t alternative = message.Read();  // 0: none
    const std::int32_t warhead = message.Read(), beam = message.Read(), decoy = message.Read();
    // The craft arrives as a mode and a position in the selection, and is refused if there is none
    // at that spot.
    const auto explicit_craft = FindSelectableCraft(mode, position);
    // Negative alternatives are refused before 1 is taken off below, which also keeps the lowest
    // integer from overflowing. A 3 on the wire becomes alternative 2, and 0 becomes -1.
    if (!message.IsWhole() || !explicit_craft || alternative < 0) return false;
    const CraftChoices choices{*explicit_craft, alternative - 1, warhead, beam, decoy};
    LobbyPlayer* sender = FindPlayer(message.from);
    if (!sender || !AreCraftChoices(choices)) return false;
    if (message.IsOwn()) return true;
    if (!MustFlyLikeHost()) {
        SetCraftChoices(*sender, choices);
        return true;
    }
    if (message.from != GetLobbyHostId()) return false;
    for (LobbyPlayer& player : lobby.players)
        if (player.id) SetCraftChoices(player, choices);
    RecallCraftChoices(*sender);
    return true;
}

bool TakeArrival(Incoming& message)
{
    // Keeps each sender in the list once. A second arrival moves the sender to the end.
    std::erase(lobby.arrived, message.from);
    lobby.arrived.push_back(message.from);
    return true;
}

bool TakeReady(Incoming& message)
{
    // The place is the distance from the start of lobby.players. This relies on the rules for both
    // ready codes: Sender::Player has already made sure that the sender is found.
    const auto place = FindPlayer(message.from) - lobby.players.data();
    lobby.ready[place] = message.code == LobbyMessage::CraftReady;
    return true;
}

// ---- Talk

bool TakeChatLine(Incoming& message)
{
    // The text has no length of its own; it is whatever is left of the message.
    AddChatLine(message.from, message.content.ReadBytes(message.content.Left()));
    return true;
}

bool AnswerChatQuestion(Incoming& message)
{
    SendChatHistory(message.from);
    return true;
}

bool TakeHistory(Incoming& message)
{
    const std::int32_t piece = message.Read();
    return message.IsWhole() &&
           TakeChatHistory(piece, message.content.ReadBytes(message.content.Left()));
}

// ---- Who may say what

enum class Sender {
    Host,
    Player,  // who takes part in the game
    ToHost,  // anybody, and only the host hears it
    Anybody,
    HostOrOwn  // own: this machine has noticed that the host is gone
};

// The order matters: IsUnread compares with >=, so a later effect includes the earlier ones.
enum class Effect {
    None,
    ClosesLists,    // that lie over the screen
    ChangesScreen,  // and so closes them, too
};

// Without a handler, the code alone is the news and any content is left unread.
struct Rule {
    LobbyMessage code;
    Sender sender;
    bool (*take)(Incoming&) = nullptr;  // returns false for impossible content
    Effect effect = Effect::None;
};

// One row for each code that is accepted. TakeMessage ignores a code that has no row, so a new
// message needs one here before anybody can hear it.
constexpr Rule kRules[] = {
    {LobbyMessage::InFlight, Sender::Host, TakeAnswer},
    {LobbyMessage::Question, Sender::ToHost, AnswerQuestion},
    {LobbyMessage::Answer, Sender::Host, TakeAnswer},
    {LobbyMessage::Request, Sender::ToHost, AnswerRequest},
    {LobbyMessage::Admitted, Sender::Host, TakeAdmission, Effect::ClosesLists},
    {LobbyMessage::GameFull, Sender::Host},
    {LobbyMessage::OtherVersion, Sender::Host},
    {LobbyMessage::WrongPassword, Sender::Host},
    {LobbyMessage::AlreadyStarted, Sender::Host},
    {LobbyMessage::ChatQuestion, Sender::ToHost, AnswerChatQuestion},
    {LobbyMessage::ChatHistory, Sender::Host, TakeHistory},
    {LobbyMessage::ChatLine, Sender::Anybody, TakeChatLine},

    {LobbyMessage::GameSettings, Sender::Host, TakeSettings},
    {LobbyMessage::Players, Sender::Host, TakePlayerList},
    {LobbyMessage::LinkCounters, Sender::Host, TakeLinkCounters},
    {LobbyMessage::AllCraftChoices, Sender::Host, TakeAllChoices},
    {LobbyMessage::StoredBattle, Sender::Host, TakeStoredBattle},
    {LobbyMessage::GameOptions, Sender::Host, TakeOptions},
    {LobbyMessage::BattleGoesOn, Sender::Host, TakeSequence},
    {LobbyMessage::CampaignGoesOn, Sender::Host, TakeSequence},
    {LobbyMessage::GameStarts, Sender::Host, TakeStart, Effect::ChangesScreen},

    {LobbyMessage::HostLeaves, Sender::HostOrOwn, nullptr, Effect::ChangesScreen},
    {LobbyMessage::HostQuits, Sender::Host, nullptr, Effect::ClosesLists},
    {LobbyMessage::PlayerLeaves, Sender::ToHost, TakeLeave, Effect::ClosesLists},
    {LobbyMessage::PlayerSentAway, Sender::Host, nullptr, Effect::ChangesScreen},
    {LobbyMessage::BackToSetup, Sender::Host, nullptr, Effect::ChangesScreen},
    {LobbyMessage::MovieState, Sender::Player, TakeMovieState},
    {LobbyMessage::PilotsRank, Sender::Player, TakeRank},

    {LobbyMessage::TeamsFinal, Sender::Host, TakeTeams, Effect::ChangesScreen},
    {LobbyMessage::TeamsDrawn, Sender::Host, TakeTeams},
    {LobbyMessage::TeamsCleared, Sender::Host, TakeClearedTeams},
    {LobbyMessage::PlayerPlaced, Sender::Host, TakePlace},
    {LobbyMessage::PlayerDropped, Sender::Host, TakeDrag},
    {LobbyMessage::PlayerDragged, Sender::Host, TakeDrag},

    {LobbyMessage::VoteTime, Sender::Host, TakeValue<&Lobby::time_left>},
    {LobbyMessage::MissionWanted, Sender::ToHost, PassOnMission},
    {LobbyMessage::MissionChosen, Sender::Host, TakeValue<&Lobby::chosen_mission>,
     Effect::ChangesScreen},

    {LobbyMessage::PilotDropped, Sender::Player, TakeDrag},
    {LobbyMessage::PilotDragged, Sender::Player, TakeDrag},
    {LobbyMessage::GroupChosen, Sender::Player, TakeGroups},
    {LobbyMessage::GroupFilled, Sender::Player, TakeGroups},
    {LobbyMessage::GroupsDrawn, Sender::Player, TakeGroups},
    {LobbyMessage::GroupsCleared, Sender::Player, TakeGroups},
    {LobbyMessage::GroupsTime, Sender::Host, TakeValue<&Lobby::time_left>},
    {LobbyMessage::TeamGoesOn, Sender::Player, TakeTeamGoesOn, Effect::ChangesScreen},

    {LobbyMessage::CraftChoice, Sender::Player, TakeCraftChoice},
    {LobbyMessage::CraftArrival, Sender::Player, TakeArrival},
    {LobbyMessage::CraftReady, Sender::Player, TakeReady},
    {LobbyMessage::CraftNotReady, Sender::Player, TakeReady},
    {LobbyMessage::CraftFinal, Sender::Host, TakeAllChoices, Effect::ChangesScreen},

    {LobbyMessage::NextTournamentMission, Sender::Host, TakeSeed, Effect::ChangesScreen},
    {LobbyMessage::NextBattleMission, Sender::Host, TakeSeed, Effect::ChangesScreen},
    {LobbyMessage::NextCampaignMission, Sender::Host, TakeSeed, Effect::ChangesScreen},
    {LobbyMessage::BattleMissionAgain, Sender::Host, TakeSeed, Effect::ChangesScreen},
    {LobbyMessage::CampaignMissionAgain, Sender::Host, TakeSeed, Effect::ChangesScreen},
    {LobbyMessage::FlyAgain, Sender::Host, TakeSeed, Effect::ChangesScreen},
    {LobbyMessage::GameEnds, Sender::Host, nullptr, Effect::ChangesScreen}};

bool MaySay(const Incoming& message, Sender sender)
{
    switch (sender) {
        case Sender::Host:
            return message.from == GetLobbyHostId();
        case Sender::HostOrOwn:
            return message.from == GetLobbyHostId() || message.IsOwn();
        case Sender::ToHost:
            return IsLobbyHost();
        case Sender::Player:
            return FindPlayer(message.from);
        default:
            return true;
    }
}

// ---- Taking a message

constexpr int kMostMessagesInFrame = 32;

const Rule* FindRule(LobbyMessage code)
{
    const auto* rule = std::ranges::find(kRules, code, &Rule::code);
    return rule == std::end(kRules) ? nullptr : rule;
}

// FindRule is not tested for null here, because ServeLobby puts only codes that have a rule into
// lobby.unread.
bool IsUnread(Effect least)
{
    return std::ranges::any_of(
        lobby.unread, [least](LobbyMessage code) { return FindRule(code)->effect >= least; });
}

struct Taken {
    LobbyMessage code;  // None when the message does not count
    bool from_visitor;
};

// Returns nothing when no message waits.
std::optional<Taken> TakeMessage()
{
    // While said_go_on is set, TakeNewsOfLeaving is not even called, so the list of players stays
    // as it is until the next screen.
    if (!lobby.said_go_on && TakeNewsOfLeaving()) SendGameSettings(kToAll);
    const auto message = ReceiveFrontNetMessage();
    if (!message) return {};
    const auto code = static_cast<LobbyMessage>(message->type);
    // Asked before the handler runs, because AnswerRequest may admit the sender.
    const bool from_visitor = IsVisitor(message->from);
    const Rule* rule = FindRule(code);
    Incoming incoming{code, message->from, ByteReader(message->content)};
    // The sender is checked before the content, so a handler never sees a message from someone who
    // may not send it.
    if (!rule || !MaySay(incoming, rule->sender) || (rule->take && !rule->take(incoming)))
        return Taken{LobbyMessage::None, from_visitor};
    // The step to another screen has been made, so the next one starts with the mark cleared.
    if (rule->effect == Effect::ChangesScreen) lobby.said_go_on = false;
    return Taken{code, from_visitor};
}

}  // namespace

// An id of 0 gives an empty entry without a name. The craft choice has to be set to -1, because 0
// would already be the first alternative.
LobbyPlayer MakeLobbyPlayer(std::int32_t id)
{
    LobbyPlayer player{};
    player.id = id;
    player.craft_choice = -1;
    const NetPlayerEntry* entry = FindLobbyPlayer(id);
    if (id) SetText(player.name, entry ? GetText(entry->name) : "No name");
    return player;
}

// None does not prove that the queue is empty: a player's message that was refused also ends the
// call with None. After 32 messages from visitors the rest wait for the next call.
LobbyMessage PollLobbyMessage()
{
    if (!lobby.unread.empty()) {
        const LobbyMessage code = lobby.unread.front();
        lobby.unread.erase(lobby.unread.begin());
        return code;
    }
    // No screen needs to know of a visitor's message, so a player's can be taken right after it.
    for (int i = 0; i < kMostMessagesInFrame; ++i) {
        const auto taken = TakeMessage();
        if (!taken) break;
        if (!taken->from_visitor) return taken->code;
    }
    return LobbyMessage::None;
}

// Stops at the first message that leads to another screen, or when film_runs changes, and leaves
// the rest for whoever comes next. A code is queued once even if it arrives several times, because
// the content is already in the tables. A screen that reads the code therefore finds the latest
// state, not one entry for each message.
void ServeLobby()
{
    if (lobby.launched) return;
    const bool film_runs = lobby.film_runs;  // what follows its end is for the next screen
    for (int i = 0;
         i < kMostMessagesInFrame && lobby.film_runs == film_runs && !IsScreenChangeUnread(); ++i) {
        const auto taken = TakeMessage();
        if (!taken) return;
        if (taken->code != LobbyMessage::None && std::ranges::count(lobby.unread, taken->code) == 0)
            lobby.unread.push_back(taken->code);
    }
}

bool IsScreenChangeUnread()
{
    return IsUnread(Effect::ChangesScreen);
}

// True when the countdown is due, or when a waiting code closes lists or changes the screen.
bool IsLobbyInterruptQueued()
{
    return IsLobbySessionOpen() && (countdown.IsDue() || IsUnread(Effect::ClosesLists));
}
