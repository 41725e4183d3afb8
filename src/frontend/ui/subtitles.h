// The subtitles of a film: three lines at a time, in a text file beside it.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

struct Subtitle {
    int end;  // the frame from which the next one shows
    std::array<std::string, 3> lines;
};

// Reads a file of records: a line with the end frame, then three lines; "." stands for an empty
// one.
std::vector<Subtitle> ReadSubtitles(std::span<const std::uint8_t> file);

// Returns the subtitle of a frame, or null after the last one.
const Subtitle* FindSubtitle(std::span<const Subtitle> subtitles, int frame);
