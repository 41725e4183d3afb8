// The ".plt" file: the part of a pilot that the base game shares, in its layout. What we don't know
// of it stays as the base game wrote it.
#pragma once

#include <cstdint>
#include <vector>

#include "profile/pilot_record.h"

inline constexpr std::size_t kCareerFileSize = 253754;

void ReadPilotFile(PilotRecord& record, const std::vector<std::uint8_t>& file);
// The old file, which may be empty, with the record's career in it.
std::vector<std::uint8_t> WritePilotFile(PilotRecord& record, std::vector<std::uint8_t> file);
