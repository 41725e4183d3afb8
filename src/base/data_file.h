// Reads data files. When a file that the game needs is missing or damaged, the player is asked
// whether to try again; giving up ends the program with the file's name. An optional file is
// reported only when it is there and cannot be read.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files.h"

std::vector<std::uint8_t> ReadWholeFile(std::string_view name,
                                        platform::Places places = platform::Places::All);

// Returns nothing for a missing file and for an unreadable one. Of the unreadable files of a folder
// the first is reported; the standard error stream names them all.
std::optional<std::vector<std::uint8_t>> ReadOptionalFile(
    std::string_view name, platform::Places places = platform::Places::All);

// Says once, on the standard error stream, that the menus lack a text or a picture.
void ReportMissing(const std::string& what);

// Asks the player about a file that was read but fails its reader's check. `reason` follows the
// file's name ("is too short"). Returns when the file is to be read again.
void AskToReadAgain(std::string_view name, std::string_view reason);

// Reads a file of records that each end in a byte 0xFF, which belongs to its record. What follows
// the last 0xFF is a record too and gets its 0xFF here, so a file that ends in 0xFF yields one more
// record without content.
std::vector<std::vector<std::uint8_t>> ReadRecordList(std::string_view name);
