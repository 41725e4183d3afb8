// Data files. When the game cannot do without one, its lack or damage brings the question
// whether to try again; giving up ends the program with the file's name. Of the files that may be
// missing, the player hears only when one is there and cannot be read.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "platform/files.h"

std::vector<std::uint8_t> ReadWholeFile(std::string_view name,
                                        platform::Places places = platform::Places::All);

// Gives nothing for a missing file and for an unreadable one. Of the unreadable files of a folder
// the first is reported; the standard error stream names them all.
std::optional<std::vector<std::uint8_t>> ReadOptionalFile(
    std::string_view name, platform::Places places = platform::Places::All);

// For a file that was read but fails its reader's check; the reason follows its name ("is too
// short"). Returns when it is to be read again.
void AskToReadAgain(std::string_view name, std::string_view reason);

// A file of records that end in a byte 0xFF, which belongs to its record. What follows the last
// 0xFF is a record too, ended here; so a file that ends with one has an empty record more.
std::vector<std::vector<std::uint8_t>> ReadRecordList(std::string_view name);
