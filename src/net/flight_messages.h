// What the machines of a flight send each other. Alone nothing is sent and nothing comes.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "net/transport.h"

// To a player or to kEverybody, who are the sender too. False: it cannot be on its way.
bool SendNetMessage(std::int32_t to, Bytes message);
void SendToAllPlayers(Bytes message);  // of the flight, one by one, the sender included

std::optional<NetMessage> PollNetMessage();
std::optional<NetMessage> WaitNetMessage(int seconds);  // for any; the window lives meanwhile

void FlushNetQueue();                // forgets what has come, but for the host's
void ResetNetQueue();                // forgets all
void SetServerFrameStep(int ticks);  // from one server frame to the next

// Set by tests only: sees each message before it is sent, as the line shows it only sealed.
using FlightMessageHook = std::function<void(std::int32_t to, Bytes message)>;
FlightMessageHook& GetFlightMessageHook();
