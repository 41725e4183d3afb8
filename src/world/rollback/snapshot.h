// The world of one tick as a run of bytes: every object row in use with its records, then
// everything else that machines must agree on. Save, restore and checksum pass over it alike.
#pragma once

#include <array>
#include <cstdint>
#include <span>

// Both also clear the world's free rows, which the image leaves out: so a restore brings back the
// very bytes that the save has left.
void SaveWorld();
void RestoreWorld();
constexpr int kChecksumBlocks = 16;
struct WorldChecksum {  // of the blocks of a saved world
    std::array<std::int32_t, kChecksumBlocks> sums{}, lengths{};
    friend bool operator==(const WorldChecksum&, const WorldChecksum&) = default;
};
WorldChecksum ChecksumWorld();  // of the saved world
std::span<const std::uint8_t> GetSavedWorld();
// Takes these bytes for the saved world, and restores it. Returns false, and changes nothing, when
// they are not a world of this mission.
bool TakeSavedWorld(std::span<const std::uint8_t> bytes);
