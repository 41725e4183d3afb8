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

// Not everybody has answered the close of a TCP/IP session. The program saves and ends, and unless
// quiet it starts again.
void ReportUnansweredClose(bool quiet);

// A wait for other machines lasts. The window must answer the desktop meanwhile; false: the player
// has closed it, and the wait is over.
bool GoOnWaiting();
bool GoOnCalling();  // the same while the menus open a session, which Escape gives up too

// Seconds since the mission's begin, for a player who comes while the others fly.
std::int32_t TellMissionClock();
