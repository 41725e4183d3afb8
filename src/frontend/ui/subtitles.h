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

// A file of records: a line with the end, and the three lines; "." stands for an empty one.
std::vector<Subtitle> ReadSubtitles(std::span<const std::uint8_t> file);

// What to show in a frame; none after the last.
const Subtitle* FindSubtitle(std::span<const Subtitle> subtitles, int frame);
