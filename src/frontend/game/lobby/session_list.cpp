#include "frontend/game/lobby/session_list.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "base/bytes.h"
#include "frontend/game/lobby/lobby_receiver.h"
#include "frontend/game/setup/mission_reader.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/front_sound.h"
#include "net/network.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"

SessionList session_list;

namespace {

SessionSearch search;
bool has_warned = false;  // that the search cannot be sent

// Those that can be joined first, then those that may be.
auto GetOrder(const SessionRow& row)
{
    return std::tuple(row.version != AnnouncedGame::kVersion, row.in_flight, row.free_places == 0,
                      row.free_places != SessionRow::kNotAsked, row.found.name);
}

void SortSessionList()
{
    std::ranges::stable_sort(session_list.rows, {}, GetOrder);
}

SessionRow* FindRow(std::uint32_t instance)
{
    const auto row = std::ranges::find(session_list.rows, instance,
                                       [](const SessionRow& each) { return each.found.instance; });
    return instance && row != session_list.rows.end() ? &*row : nullptr;
}

void NoteAnswer(SessionRow& row)
{
    row.answered = GetFrontTicks();
    row.free_places = lobby.game.answered ? lobby.game.free_places : 0;
    row.version = lobby.game.answered ? lobby.game.version : 0;
    row.needs_password = lobby.game.needs_password;
    row.in_flight = lobby.game.in_flight;
}

void ForgetGame()
{
    CloseLobbySessionNoHandshake();
    lobby = {};
    selection.description.clear();
    selection.description_line = 0;
}

// Enters the session and asks.
void AskHost(SessionRow& row)
{
    constexpr std::uint32_t kPatience = 2000;
    ForgetGame();
    const bool open = OpenLobbySession({.pilot = std::string(GetText(pilot.name)),
                                        .rank = pilot.rank,
                                        .game = row.found.name,
                                        .network_type = settings.networktype,
                                        .address = {},
                                        .host = false,
                                        .found = row.found});
    if (open) {
        SendLobbyMessage(GetLobbyHostId(), LobbyMessage::Question);
        SendLobbyMessage(GetLobbyHostId(), LobbyMessage::ChatQuestion);
        WaitUntil(
            [] {
                PollLobbyMessage();
                return lobby.game.answered;
            },
            kPatience);
    }
    NoteAnswer(row);
}

}  // namespace

void RefreshSessionList()
{
    if (!search.Ask(platform::ReadPort(GetText(settings.ipaddress), kGamePort)) &&
        !std::exchange(has_warned, true))
        ReportSessionFault(SessionFault::NoConnection);
    const auto found = search.EnumLobbySessions();
    std::erase_if(session_list.rows, [found](const SessionRow& row) {
        return row.found.instance != session_list.selected &&
               std::ranges::find(found, row.found.instance, &FoundSession::instance) == found.end();
    });
    bool is_new = false;
    for (const FoundSession& session : found) {
        if (FindRow(session.instance)) continue;
        session_list.rows.push_back({.found = session});
        is_new = true;
    }
    if (!is_new) return;
    PlayButtonSound("newpsound");
    SortSessionList();
}

SessionRow* FindSelectedSession()
{
    return FindRow(session_list.selected);
}

void SelectSession(std::uint32_t instance)
{
    SessionRow* row = FindRow(instance);
    if (!row) return;
    session_list.selected = instance;
    AskHost(*row);
    const bool answered = lobby.game.answered;
    SortSessionList();
    if (answered)
        TakeSettingsOfSession();
    else
        DeselectSession();
}

void DeselectSession()
{
    session_list.selected = 0;
    ForgetGame();
}

void RescanSessions()
{
    DeselectSession();
    for (SessionRow& row : session_list.rows) AskHost(row);
    ForgetGame();
    SortSessionList();
}

void TakeSettingsOfSession()
{
    if (SessionRow* row = FindSelectedSession()) NoteAnswer(*row);
    if (lobby.game.mission == AnnouncedGame::kNoMission) return;
    pilot.selection.game_type = lobby.game.type;
    GetSelectedMissionId() = lobby.game.mission;
    LoadMissionHeader();
    selection.description_line = 0;
}

void StopSearching()
{
    search = SessionSearch();
    has_warned = false;
}
