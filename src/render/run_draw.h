// Run-length pictures (run_image.h) drawn onto the target: panels, instruments, icons. What lies
// beside the target is left out.
#pragma once

#include <cstdint>
#include <span>

constexpr int kNothingTransparent = -1;

// (x, y) is the first pixel of the top row; a mirrored picture goes from there to the left. Runs of
// the transparent colour are left out; pairs never are.
void DrawRleSprite(std::span<const std::uint8_t> picture, int x, int y,
                   int transparent = kNothingTransparent, bool mirrored = false);
// With a shade above 0, base - shade is added to the picture's colours; else all of the picture
// takes the base colour.
void DrawRleSpriteRecoloured(std::span<const std::uint8_t> picture, int x, int y, int transparent,
                             int base, int shade);
// Draws the map's red icons in yellow, which lies 4 entries further up the game palette.
void DrawRedIconYellow(std::span<const std::uint8_t> picture, int x, int y, int transparent);
