// How a saved world gets to another machine: its object rows are put where the sender has them, and
// then only those slices of the bytes travel whose sums differ.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "world/records.h"

using WorldBytes = std::span<const std::uint8_t>;

using UsedRows = std::array<std::uint8_t, (kObjectRows + 7) / 8>;  // a bit for each row
UsedRows FindUsedRows(WorldBytes saved);
// With exactly these rows: what was there stays, a new one is all zeros.
std::vector<std::uint8_t> ReshapeWorld(WorldBytes saved, const UsedRows& rows);

// Whether these bytes are laid out as a saved world of the same mission.
bool IsImageOf(WorldBytes bytes, WorldBytes saved);
// Whether every row, code and link of a world from another machine lies where the simulation will
// look it up. What a mission's worlds have in common is compared with one of our own.
struct World;
bool CanBeFlown(const World& theirs, const World& own);

// The last slice is what is left.
constexpr int kWorldSlices = 125;
using SliceSums = std::array<std::uint32_t, kWorldSlices>;
WorldBytes GetSlice(WorldBytes saved, int slice);
SliceSums SumSlices(WorldBytes saved);
