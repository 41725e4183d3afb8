// Sends and receives the messages of a flight. In a flight alone nothing is sent and nothing comes.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "net/transport.h"

// Sends to a player or to kEverybody, which includes the sender. Returns false when the message
// cannot be sent.
bool SendNetMessage(std::int32_t to, Bytes message);
// Sends to each player of the flight separately, the sender included.
void SendToAllPlayers(Bytes message);

std::optional<NetMessage> PollNetMessage();
// Waits for any message. The window answers the desktop meanwhile.
std::optional<NetMessage> WaitNetMessage(int seconds);

// These two drop messages that wait, but never the news of who has gone.
void DropMessagesOfGuests();
void DropAllMessages();
void SetServerFrameStep(int ticks);  // ticks between two server frames

// Only tests set this hook. It sees each message before it is sent, because the line shows it only
// sealed.
using FlightMessageHook = std::function<void(std::int32_t to, Bytes message)>;
FlightMessageHook& GetFlightMessageHook();
