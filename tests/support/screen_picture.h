// What the program's window showed, for tests to look at.
#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

struct ScreenRegion {
    int x, y, width, height;
};

struct ScreenPicture {
    int width = 0, height = 0;
    std::vector<std::uint16_t> pixels;  // 5-6-5 colours, top row first

    std::uint16_t At(int x, int y) const;
    ScreenRegion Whole() const { return {0, 0, width, height}; }
};

// The share of a region's pixels, 0 to 1, that anybody would call different; 1 for pictures of
// different sizes.
double FindDifference(const ScreenPicture& a, const ScreenPicture& b, const ScreenRegion& region);
double FindDifference(const ScreenPicture& a, const ScreenPicture& b);

void WritePng(const ScreenPicture& picture, const std::filesystem::path& path);  // throws
