// One world on all machines. Each keeps the world of the last server frame; the next one takes it
// from there with the inputs of the host, and everything shown beyond it is only predicted. Every
// two seconds the machines compare their worlds, and the host sends his to whoever has another.
#pragma once

#include <cstdint>
#include <vector>

#include "shell/netplay/flight_network.h"
#include "world/rollback/snapshot.h"

void ResetWorldSync();
void StartWorldSync();            // the clock runs: frames that came before count from now on
void StartWorldSyncAsNewcomer();  // the others fly already: first the host's world must come
bool HasWorldOfHost();

void TakeServerFrame(Bytes frame);
std::int32_t GetLastFrameTick();  // of the last one that has come, on all machines the same

void CompareWithHost(GameLetter& sums);
void CompareWithGuest(GameLetter& sums);

// The world that was compared last.
struct MarkedWorld {
    std::int32_t tick = 0;
    std::vector<std::uint8_t> bytes;
    WorldChecksum sums;
};
const MarkedWorld& GetMarkedWorld();
// Goes on from the host's. False: it is no world that could be flown.
bool TakeMarkedWorld(Bytes bytes);
