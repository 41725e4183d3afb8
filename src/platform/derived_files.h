// Files that the program makes from others and keeps, so that it need not make them again: models,
// compiled plans, colour tables, fonts. A player may bring such files too, and those are never made
// again or overwritten. So each one that the program writes gets a stamp beside it ("NAME.made"),
// which holds a checksum of its bytes and one of its source's.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace platform {

// Returns false when the derived file is missing, or when it is the program's own and its source is
// newer or has other content: a player may replace a source by an older file.
bool IsDerivedFileCurrent(std::string_view derived, std::string_view source);

// Writes nothing where that would lose a file of the player's, or where nothing can be written:
// the file is then made again the next time.
void WriteDerivedFile(std::string_view name, std::span<const std::uint8_t> bytes,
                      std::string_view source = {});

// Tells whether the program once wrote a file of this name, whatever has become of it since.
bool WasDerivedHere(std::string_view name);

}  // namespace platform
