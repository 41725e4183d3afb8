// The keys that the program knows, each with its three codes: the system's, the scan code and the
// virtual key.
#pragma once

#include <cstdint>
#include <span>

namespace platform {

struct KeyCodes {
    int system_code;           // SDL_Scancode
    std::uint8_t scan;         // set-1 make code, extended keys + 128
    std::uint8_t virtual_key;  // the same for left and right Shift, Ctrl and Alt
};
std::span<const KeyCodes> GetKeyTable();

}  // namespace platform
