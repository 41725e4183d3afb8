// Data files that the game cannot do without. What is missing or damaged brings the question
// whether to try again; giving up ends the program with the file's name. Files that may be missing
// are read with platform::ReadFile.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "platform/files.h"

std::vector<std::uint8_t> ReadDataFile(std::string_view name,
                                       platform::Places places = platform::Places::All);

// For a file that was read but fails its reader's check. Returns when it is to be read again.
void AskToReadAgain(std::string_view name, std::string_view reason);

// A file of records that end in a byte 0xFF, which belongs to its record. What follows the last
// 0xFF is a record too, ended here; so a file that ends with one has an empty record more.
std::vector<std::vector<std::uint8_t>> SplitRecords(const std::vector<std::uint8_t>& file);
