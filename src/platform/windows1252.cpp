/*
 * Converts single characters between Windows-1252 bytes and Unicode code points. Both directions
 * use one table for 0x80 to 0x9F and pass the other codes they share through unchanged.
 */
#include "platform/windows1252.h"

#include <algorithm>
#include <iterator>

namespace platform {
namespace {

// Characters 0x80 to 0x9F. Five are not used and stand for themselves.
constexpr char16_t kUpperControls[32] = {
    0x20AC, 0x81,   0x201A, 0x192,  0x201E, 0x2026, 0x2020, 0x2021, 0x2C6,  0x2030, 0x160,
    0x2039, 0x152,  0x8D,   0x17D,  0x8F,   0x90,   0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x2DC,  0x2122, 0x161,  0x203A, 0x153,  0x9D,   0x17E,  0x178};

}  // namespace

char32_t FromWindows1252(std::uint8_t character)
{
    return character >= 0x80 && character < 0xA0 ? kUpperControls[character - 0x80] : character;
}

std::uint8_t ToWindows1252(char32_t character)
{
    if (character < 0x80 || (character >= 0xA0 && character < 0x100))
        return static_cast<std::uint8_t>(character);
    // The place in the table gives the byte: U+201C is entry 19, hence 0x93. U+0080 is not in the
    // table and gives 0.
    const auto* found = std::find(std::begin(kUpperControls), std::end(kUpperControls), character);
    if (found == std::end(kUpperControls)) return 0;
    return static_cast<std::uint8_t>(0x80 + (found - std::begin(kUpperControls)));
}

}  // namespace platform
