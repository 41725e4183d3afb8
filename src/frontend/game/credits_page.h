// "credits.txt", page by page: where and how long a page shows, and its lines of text.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "frontend/ui/rects.h"

struct CreditsLine {
    std::string text;
    struct Color {
        int red = 255, green = 255, blue = 255;
        friend bool operator==(const Color&, const Color&) = default;
    } color;
};
struct CreditsPage {
    ScreenPoint text_place{}, logo_place{};
    std::size_t block = 0;  // 0 or 1; a page takes the place of the one before it in its block
    int fade_frames = 0, duration = 0;
    int logo = 0;  // 1, 2, or none
    std::vector<CreditsLine> lines;
};
std::vector<CreditsPage> ReadCredits(std::span<const std::uint8_t> file);
