// What the machines of a game tell each other in flight, and how it is packed. A message is a
// 32-bit type and its content, 512 bytes at most; the transport brings all of one sender's in their
// order. Slots are those of the players' table. At a marked server frame all machines make
// checksums of their worlds. A message about the last such world begins with its tick, the marked
// tick.
#pragma once

#include <cstdint>

#include "base/bytes.h"
#include "net/transport.h"
#include "world/rollback/timed_inputs.h"

enum class GameMessage : std::int32_t {
    Input = kInput,  // each frame, to all who want it and to oneself
    // From the host: everybody's inputs, and the tick up to which they count.
    ServerFrame = kServerFrame,
    InputStop = 3,   // slot of a player who is behind and wants only frames
    SumsToHost = 4,  // marked tick, 16 sums and 16 lengths of the saved world's parts
    HostLeaves = kHostLeaves,
    PieceTaken = 16,   // number of the piece
    StartReport = 17,  // of a guest: display mode, rank
    StartTable = 18,   // of the host: "newnet", then display mode and rank of each slot
    ClockStart = 19,   // of the host: all clocks start
    ClockRequest = 20,
    Drop = kDropPlayer,  // slot
    InputBatch = 22,     // count, inputs
    WaitingFor = 23,     // id of the player for whom the host waits; 0: for nobody
    SumsToAll = 24,      // the host's, like SumsToHost
    Ready = 27,
    KeepAlive = 29,
    Ping = 30,        // the sender's time and lag
    Pong = 31,        // the same time
    TauntLines = 32,  // slot, four texts
    SliceSums = 60,   // of a guest who is to get a world: the 125 sums of its own
    ChangeMask = 61,  // marked tick; which object rows are in use
    WorldEnd = 62,    // marked tick, length, the host's clock
    WorldPiece = 63,  // marked tick, number; place, length and bytes of each part; -1
};

// Returns a message that is valid until the next one is composed: the transport copies what it is
// given.
template <class... Fields>
Bytes ComposeMessage(GameMessage type, const Fields&... fields)
{
    static ByteWriter message;
    message.Bytes().clear();
    message.Write(type);
    (message.Write(fields), ...);
    return message.Bytes();
}

// A player's input and the tick at which it takes effect. The lowest bit of both axes is lost on
// the way: the buttons travel there.
struct SentInput {
    std::int32_t tick = 0;
    FlightInput input{};
};

// These pack and unpack one player's inputs in their order. Most ticks need only 7 bits.
class InputWriter {
public:
    void Write(ByteWriter& out, const SentInput& input);

private:
    std::int32_t last_tick_ = 0, last_full_tick_ = 0;
};
class InputReader {
public:
    SentInput Read(ByteReader& in);

private:
    std::int32_t last_tick_ = 0;
};

// An input in a server frame carries its distance from the frame's tick.
void WriteFrameInput(ByteWriter& out, std::int32_t frame_tick, const SentInput& input);
SentInput ReadFrameInput(ByteReader& in, std::int32_t frame_tick);
