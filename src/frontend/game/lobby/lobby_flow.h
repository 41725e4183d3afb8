// How several players leave a game or go on in it together, whichever screen they are on.
#pragma once

#include <cstdint>

#include "frontend/shared/lobby.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/ui/screens.h"

// The host leaves, sends this player away or takes all back to the set-up. True: the screen is
// left.
bool FollowHost(LobbyMessage message);

// Says "go on". The screen changes when the word comes back, and takes no more input until then.
template <class... Content>
void SendGoOn(std::int32_t to, LobbyMessage message, const Content&... content)
{
    SendLobbyMessage(to, message, content...);
    lobby.going_on = true;
    IgnoreInputUntilNextScreen();
}

bool HasHostGone();  // from the session of this guest, though no message may have said so yet
void TellHostHasGone();
void TellConnectionLost();

void SayGoodbye();  // to the host, or as the host to all, and closes the session
void LeaveGame();   // the same, and back to where games are joined
// The host takes all back to the set-up, and a guest leaves the game. Both are asked first.
void DoLobbyLeaveButton();

void GoHome();              // the session stays as it is
void ReturnToJoinScreen();  // or home, where there is no list of games

// Time for a choice, at the right bottom. The host's counts.
class Countdown {
public:
    void Start(std::int32_t milliseconds);
    void Shorten(std::int32_t milliseconds);  // to what the host has left
    bool HasStarted() const { return state_ != State::Idle; }
    bool IsOver() const { return state_ == State::Over; }
    // The time is up, and Run has not said so yet.
    bool IsDue() const { return state_ == State::Running && GetLeft() == 0; }
    bool Run(LobbyMessage message);  // draws it, and the host sends it. True when it is over, once

private:
    enum class State { Idle, Running, Over };
    std::int32_t GetLeft() const;

    State state_ = State::Idle;
    std::uint32_t end_ = 0;
    std::int32_t last_second_ = 0;
};
extern Countdown countdown;  // of the current screen
