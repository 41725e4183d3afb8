// The character set of the game's texts and fonts.
#pragma once

#include <cstdint>

namespace platform {

char32_t FromWindows1252(std::uint8_t character);
std::uint8_t ToWindows1252(char32_t character);  // 0: it has no such character

}  // namespace platform
