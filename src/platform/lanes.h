// Several numbers that are reckoned with at once, on any processor.
#pragma once

#include <cstdint>

namespace platform {

using Values = float __attribute__((vector_size(16)));
using Numbers = std::int32_t __attribute__((vector_size(16)));
using Lanes = std::uint16_t __attribute__((vector_size(16)));  // of 8 pixels

inline Lanes Spread(std::uint32_t number)
{
    return Lanes{} + static_cast<std::uint16_t>(number);
}
template <int part>  // the lower half of one of the numbers
Lanes Spread(Numbers numbers)
{
    constexpr int p = 2 * part;
    return __builtin_shufflevector(Lanes(numbers), Lanes(numbers), p, p, p, p, p, p, p, p);
}

}  // namespace platform
