// How a saved world gets to another machine: its object rows are put where the sender has them, and
// then only those slices of the bytes travel whose sums differ.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "world/records.h"

using WorldBytes = std::span<const std::uint8_t>;

using WorldChangeMask =
    std::array<std::uint8_t, (kObjectRows + 7) / 8>;  // a bit for each row in use
WorldChangeMask BuildWorldChangeMask(WorldBytes saved);
// Returns the world with exactly these rows: what was there stays, and a new row is all zeros.
std::vector<std::uint8_t> ApplyWorldChangeMask(WorldBytes saved, const WorldChangeMask& rows);

// Says whether these bytes are laid out as a saved world of the same mission.
bool IsImageOf(WorldBytes bytes, WorldBytes saved);

constexpr int kWorldSlices = 125;  // of equal length, and in the last one what is left
using SliceSums = std::array<std::uint32_t, kWorldSlices>;
WorldBytes GetSlice(WorldBytes saved, int slice);
SliceSums SumWorldSlices(WorldBytes saved);  // the sums are weak: equal ones prove nothing
