// The base game is the earlier version of Dravolis, which this one extends. Where it is installed,
// DRAVOLIS_BASE names its folder, and its pilots fly here too.
//
// The ".plt" file is the part of a pilot that both share, in the base game's layout. What we don't
// know of it stays as the base game wrote it.
#pragma once

#include <cstdint>
#include <vector>

#include "profile/pilot_record.h"

inline constexpr std::size_t kCareerFileSize = 253754;

void ReadCareerFile(PilotRecord& record, const std::vector<std::uint8_t>& file);
// Returns the old file, which may be empty, with the record's career written into it.
std::vector<std::uint8_t> MakeCareerFile(PilotRecord& record, std::vector<std::uint8_t> file);
