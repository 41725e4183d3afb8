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

// Reads a file that has four lines for each subtitle: its end frame, and its texts. A text that
// begins with "." is empty.
std::vector<Subtitle> ReadSubtitles(std::span<const std::uint8_t> file);

// Returns the subtitle of a frame, or null after the last one.
const Subtitle* FindSubtitle(std::span<const Subtitle> subtitles, int frame);
