// Vectors of 16 bytes, whose numbers are computed at once. The compiler maps them to any processor.
#pragma once

#include <cstdint>

namespace platform {

using Values = float __attribute__((vector_size(16)));
using Numbers = std::int32_t __attribute__((vector_size(16)));
using Lanes = std::uint16_t __attribute__((vector_size(16)));  // of 8 pixels

// Puts the lower 16 bits of the number into every lane.
inline Lanes Spread(std::uint32_t number)
{
    return Lanes{} + static_cast<std::uint16_t>(number);
}
// Puts the lower 16 bits of numbers[part] into every lane.
template <int part>
Lanes Spread(Numbers numbers)
{
    constexpr int p = 2 * part;
    return __builtin_shufflevector(Lanes(numbers), Lanes(numbers), p, p, p, p, p, p, p, p);
}

}  // namespace platform
