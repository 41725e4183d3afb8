// Converts the game's measures to the units that a player reads: per cent and kilometres.
#pragma once

#include <algorithm>
#include <cstdint>

// Turns a fraction (65535 is the whole) into per cent, rounded down.
constexpr int ToPercent(int fraction)
{
    return fraction / 655;
}

// Turns a distance into hundredths of a kilometre, rounded down. 65536 world units are 1.61 km.
constexpr int ToKilometreHundredths(std::uint32_t distance)
{
    return static_cast<int>(std::uint64_t{distance} * 161 >> 16);
}

// A distance as instruments and the map show it: at most 99.99 km.
struct Kilometres {
    int whole, hundredths;
};
constexpr Kilometres ToKilometres(std::uint32_t distance)
{
    const int shown = std::min(ToKilometreHundredths(distance), 9999);
    return {shown / 100, shown % 100};
}
