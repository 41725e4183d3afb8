/*
 * Keeps the list of games found nearby and fills in what their hosts say. RefreshSessionList adds
 * and drops rows; a row gets its details when AskHost enters that session, sends its questions and
 * polls until lobby.game.answered is set or the wait ends, after which NoteAnswer copies the
 * shared lobby's state into the row. AskHost leaves the current session before it enters another,
 * so one is open at a time. Adding, erasing or sorting rows makes earlier row pointers unusable.
 */
#include "frontend/game/lobby/session_list.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/lobby/lobby_receiver.h"
#include "frontend/game/setup/mission_reader.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/front_sound.h"
#include "net/network.h"
#include "profile/pilot_record.h"

SessionList session_list;

namespace {

SessionSearch search;
bool has_warned = false;  // that the search cannot be sent

void SortSessionList()
{
    std::ranges::stable_sort(session_list.rows, IsSessionAbove);
}

SessionListEntry* FindRow(std::uint32_t instance)
{
    const auto row =
        std::ranges::find(session_list.rows, instance,
                          [](const SessionListEntry& each) { return each.found.instance; });
    // Instance 0 stands for no selection and matches nothing, so FindSelectedSession gives null
    // when no game is selected.
    return instance && row != session_list.rows.end() ? &*row : nullptr;
}

void NoteAnswer(SessionListEntry& row)
{
    row.answer_time = GetFrontTicks();
    // A host that stayed silent counts as having no room and as version 0. That differs from
    // kNotAsked, which a row keeps until somebody asks.
    row.free_places = lobby.game.answered ? lobby.game.free_places : 0;
    row.version = lobby.game.answered ? lobby.game.version : 0;
    row.needs_password = lobby.game.needs_password;
    row.in_flight = lobby.game.in_flight;
}

void ForgetGame()
{
    CloseLobbySessionNoHandshake();
    // This also drops the last host's answer, which would otherwise end the next wait in AskHost
    // at once.
    lobby = {};
    selection.description.clear();
    selection.description_line = 0;
}

// Enters the session to ask its host, and stays there.
void AskHost(SessionListEntry& row)
{
    constexpr std::uint32_t kPatience = 2000;
    ForgetGame();
    SessionOpening opening = MakeSessionOpening();
    opening.game = row.found.name;
    opening.found = row.found;
    if (OpenLobbySession(opening)) {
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

bool IsSessionAbove(const SessionListEntry& a, const SessionListEntry& b)
{
    // False sorts before true, so each test names what moves a row down. A row not asked yet gives
    // (false, false, false, false, name) and stands above one that answered with 3 free places,
    // whose fourth value is true.
    const auto order = [](const SessionListEntry& row) {
        return std::tuple(row.version != kGameVersion, row.in_flight, row.free_places == 0,
                          row.free_places != SessionListEntry::kNotAsked,
                          std::string_view(row.found.name));
    };
    return order(a) < order(b);
}

void RefreshSessionList()
{
    // The flag is set only when asking fails, so the fault is reported once until StopSearching
    // clears it.
    if (!search.Ask(network.nearby_port) && !std::exchange(has_warned, true))
        ReportSessionFault(SessionFault::NoConnection);
    const auto found = search.EnumLobbySessions();
    std::erase_if(session_list.rows, [found](const SessionListEntry& row) {
        return row.found.instance != session_list.selected &&
               std::ranges::find(found, row.found.instance, &FoundSession::instance) == found.end();
    });
    bool is_new = false;
    for (const FoundSession& session : found) {
        if (FindRow(session.instance)) continue;
        session_list.rows.push_back({.found = session});
        is_new = true;
    }
    // Erasing keeps the order of the remaining rows, so without new ones there is nothing to sort.
    if (!is_new) return;
    PlayButtonSound("newpsound");
    SortSessionList();
}

SessionListEntry* FindSelectedSession()
{
    return FindRow(session_list.selected);
}

void SelectSession(std::uint32_t instance)
{
    SessionListEntry* row = FindRow(instance);
    if (!row) return;
    session_list.selected = instance;
    AskHost(*row);
    // Sorting moves the rows, so row may refer to another game from here on; TakeSettingsOfSession
    // looks its row up again.
    SortSessionList();
    if (lobby.game.answered)
        TakeSettingsOfSession();
    else
        DeselectSession();
}

void DeselectSession()
{
    session_list.selected = 0;
    ForgetGame();
}

// Games whose hosts don't answer would hold up the player for minutes.
void RescanSessions()
{
    constexpr std::uint32_t kPatience = 10'000;
    const std::uint32_t start = GetFrontTicks();
    DeselectSession();
    // The limit is tested before each host, not during the wait: one asked at 9,999 ticks may
    // still take its 2000. Rows that are not reached keep their old details.
    for (SessionListEntry& row : session_list.rows)
        if (GetFrontTicks() - start < kPatience) AskHost(row);
    ForgetGame();
    SortSessionList();
}

void TakeSettingsOfSession()
{
    if (SessionListEntry* row = FindSelectedSession()) NoteAnswer(*row);
    if (lobby.game.mission == LobbySessionInfo::kNoMission) return;
    // The type has to be set first, because the selected mission's id is kept separately for each
    // game type.
    pilot.selection.game_type = lobby.game.type;
    SetSelectedMissionId(lobby.game.mission);
    LoadSelectedMission();
    selection.description_line = 0;
}

void StopSearching()
{
    search.Stop();
    has_warned = false;
}

void ForgetSessions()
{
    session_list = {};
    search = SessionSearch();
}
