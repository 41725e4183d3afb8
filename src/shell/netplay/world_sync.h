// One world on all machines. Each keeps the world of the last server frame; the next frame takes it
// from there with the host's inputs, and everything shown beyond it is only predicted. Every two
// seconds the machines compare their worlds, and the host sends his to whoever has another.
#pragma once

#include <cstdint>
#include <vector>

#include "shell/netplay/flight_network.h"
#include "world/rollback/snapshot.h"

void ResetWorldSync();
void StartWorldSync();  // the clock runs: frames that came before it are applied now
bool HasWorldOfHost();  // from then on

void TakeServerFrame(Bytes frame);
std::int32_t GetLastFrameTick();  // of the last frame that has come, applied or not

void CheckServerChecksums(GameLetter& sums);  // a guest compares the host's with his own
void CheckPeerChecksums(GameLetter& sums);    // the host compares a guest's, and repairs his world

// The world that was compared last.
struct MarkedWorld {
    std::int32_t tick = 0;
    std::vector<std::uint8_t> bytes;
    WorldChecksum sums;
};
const MarkedWorld& GetMarkedWorld();
// Goes on from the host's marked world. False: the bytes are no world that could be flown.
bool LoadServerState(Bytes bytes);
