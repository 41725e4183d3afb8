// How several players come into a game, leave it or go on in it together, whichever screen they are
// on.
#pragma once

#include <cstdint>
#include <string_view>

#include "frontend/shared/lobby.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/ui/screens.h"

// Returns the address or telephone number that the settings have for the chosen connection.
std::string_view GetChosenAddress();
// Returns the opening with which the pilot joins the game at that address. Hosts, and guests of a
// listed game, change it.
SessionOpening MakeSessionOpening();

// Acts when the host leaves, sends this player away or takes all back to the set-up. Returns true
// when the screen is left.
bool FollowHost(LobbyMessage message);

// Says "go on". The screen changes when the word comes back, and takes no more input until then.
template <class... Content>
void SendGoOn(std::int32_t to, LobbyMessage message, const Content&... content)
{
    SendLobbyMessage(to, message, content...);
    lobby.said_go_on = true;
    IgnoreInputUntilNextScreen();
}

// True when the host is no longer in this guest's session, even if no message has said so yet.
bool HasHostGone();
void TellHostHasGone();
void TellNoLongerInGame();

// Tells the host that this guest leaves, or all guests that the host does, and closes the session.
void SayGoodbye();
// Says goodbye and returns to the join screen.
void LeaveGame();
// The host takes all back to the set-up, and a guest leaves the game. Both must confirm it.
void DoLobbyLeaveButton();

// Switches to the home screen and leaves the session as it is.
void GoHome();
// Goes to the home screen instead where the connection has no list of games.
void ReturnToJoinScreen();

// The time left for a choice, shown at the bottom right. The host's countdown is the one that
// counts.
class Countdown {
public:
    void Start(std::int32_t milliseconds);
    // Cuts the time to what the host has left, or starts the countdown with it.
    void Shorten(std::int32_t milliseconds);
    bool HasStarted() const { return state_ != State::Idle; }
    bool IsOver() const { return state_ == State::Over; }
    // True when the time is up and Run has not said so yet.
    bool IsDue() const { return state_ == State::Running && GetLeft() == 0; }
    // Draws the time; the host also sends it each second as `message`. Returns true once, at the
    // end.
    bool Run(LobbyMessage message);

private:
    enum class State { Idle, Running, Over };
    std::int32_t GetLeft() const;

    State state_ = State::Idle;
    std::uint32_t end_ = 0;
    std::int32_t last_second_ = 0;
};
extern Countdown countdown;  // of the current screen
