// What the network asks of whoever shows the game, or of a test.
#pragma once

#include <cstdint>

// Why there is no session. Each number is the line of "qlserr.txt" that tells it.
enum class SessionFault : std::uint8_t {
    NoConnection = 6,  // this machine lacks the network or the device
    PortTaken,
    NoMachine,
    NoGame,
    Refused,
    Busy,
    NoDialTone,
    NoAnswer,
    NoCarrier,
};
void ReportSessionFault(SessionFault fault);

// Is called when not everybody has answered the close of a TCP/IP session. The program saves and
// ends, and unless quiet it starts again.
void ReportUnansweredClose(bool quiet);

// Lets the window answer the desktop during a wait for other machines. Returns false when the
// player has closed it, which ends the wait.
bool GoOnWaiting();
// Does the same while the menus open a session, where Escape ends the wait too.
bool GoOnCalling();

// Returns the seconds since the mission began, for a player who comes while the others fly.
std::int32_t TellMissionClock();
