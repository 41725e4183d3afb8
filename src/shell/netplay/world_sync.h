// One world on all machines. Each keeps the world of the last server frame; the next frame takes it
// from there with the host's inputs, and everything shown beyond it is only predicted. Every two
// seconds the machines compare their worlds, and the host sends its world to a guest that has
// another.
#pragma once

#include <cstdint>
#include <vector>

#include "shell/netplay/flight_network.h"
#include "world/rollback/snapshot.h"

void ResetWorldSync();
// Applies the frames that came before the clock started. Call it when the clock starts.
void StartWorldSync();
bool HasWorldSyncStarted();  // true once StartWorldSync has run

void TakeServerFrame(Bytes frame);
// Returns the tick of the last frame that has come, whether it was applied or not.
std::int32_t GetLastFrameTick();

// A guest compares the host's sums with its own.
void CompareWithHost(GameLetter& sums);
// The host compares a guest's sums with its own, and repairs that guest's world if they differ.
void CompareWithGuest(GameLetter& sums);

// The world that was compared last.
struct MarkedWorld {
    std::int32_t tick = 0;
    std::vector<std::uint8_t> bytes;
    WorldChecksum sums;
};
const MarkedWorld& GetMarkedWorld();
// Goes on from the host's marked world. Returns false when the bytes are no world that could be
// flown.
bool LoadWorldOfHost(Bytes bytes);
