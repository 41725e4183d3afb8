// The 64-bit FNV-1a hash. It tells whether bytes have changed, not whether somebody forged them.
#pragma once

#include <cstdint>
#include <span>

namespace platform {

// Goes on from the hash of the bytes before, if there are any.
constexpr std::uint64_t HashBytes(std::span<const std::uint8_t> bytes,
                                  std::uint64_t hash = 0xcbf29ce484222325)
{
    for (const std::uint8_t byte : bytes) hash = (hash ^ byte) * 0x100000001b3;
    return hash;
}

}  // namespace platform
