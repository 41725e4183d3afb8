// The games that can be found nearby, and what their hosts have said when they were asked. To ask
// a host, this machine enters the host's session, and it stays in that of the selected game.
#pragma once

#include <cstdint>
#include <vector>

#include "net/session_search.h"

struct SessionListEntry {
    static constexpr int kNotAsked = 9;  // more than any game has

    FoundSession found;
    int free_places = kNotAsked;
    std::uint32_t answer_time = 0;        // of the last answer, or of the end of the wait for it
    std::int32_t version = kGameVersion;  // 0: there was no answer
    bool needs_password = false, in_flight = false;
};

struct SessionList {
    std::vector<SessionListEntry> rows;
    std::uint32_t selected = 0;  // its instance; 0: none
};
extern SessionList session_list;

// True when a stands above b: games that may have room come first, other versions last.
bool IsSessionAbove(const SessionListEntry& a, const SessionListEntry& b);

// Updates the list to the games that can be found now. The selected game stays in it.
void RefreshSessionList();
SessionListEntry* FindSelectedSession();
// Enters the session and asks its host about the game.
void SelectSession(std::uint32_t instance);
// Leaves the selected session.
void DeselectSession();
// Asks the hosts of all listed games.
void RescanSessions();
// Shows what the host of the selected game has just announced.
void TakeSettingsOfSession();
void StopSearching();
void ForgetSessions();
