// Damaged copies of files, the same ones in every run: some bytes changed, half the time near the
// front, and now and then the end cut off.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <random>
#include <vector>

inline std::vector<std::uint8_t> Damage(std::vector<std::uint8_t> file, std::mt19937& random)
{
    const std::size_t head = std::min<std::size_t>(file.size(), 256);
    const std::size_t reach = random() % 2 ? head : file.size();
    for (auto changes = 1 + random() % 8; changes > 0; --changes)
        file[random() % reach] = static_cast<std::uint8_t>(random());
    if (random() % 8 == 0) file.resize(random() % file.size());
    return file;
}

// DRAVOLIS_DAMAGED_FILES=100 makes such tests a hundred times longer, for use by hand.
inline int CountDamagedFiles(int usual)
{
    const char* times = std::getenv("DRAVOLIS_DAMAGED_FILES");
    return usual * (times ? std::max(std::atoi(times), 1) : 1);
}
