// Pictures that lie in a scene at one depth, turned and scaled: explosions, debris, lights, skies.
// They are drawn after the scene's faces, and hide behind what is nearer.
#pragma once

#include <cstdint>
#include <vector>

#include "render/image_set.h"

std::uint32_t TakeSpriteId();  // Never returns the same number twice.

struct SpriteImage {  // a frame of an image set, ready to be drawn
    int width = 0, height = 0;
    int hot_x = 0, hot_y = 0;           // the pixel that lies on the object's place
    std::vector<std::uint16_t> texels;  // by rows: 0 for nothing, else 1 + the colour's number
    std::vector<std::uint16_t> colors;  // as the display has them
    std::uint32_t id = TakeSpriteId();
};
SpriteImage MakeSprite(const ImageFrame& frame, int bytes_per_pixel);

constexpr int kNaturalScale = 256;  // as large as it is painted
struct SpritePlace {
    int x, y;  // of its hot spot, in the view
    int depth;
    int scale = kNaturalScale;
    std::uint16_t angle = 0;     // by which it is turned to the left
    std::uint8_t opacity = 255;  // for a 3-D device; without one, sprites are opaque
};
void DrawSprite(const SpriteImage& image, const SpritePlace& place);

// Returns the scale at which a picture is drawn at a distance. It is the given scale where the
// distance equals the size of the picture's type, and smaller beyond.
int SpriteScaleForDistance(int distance, int size, int scale);

// flat_colors.cpp: DrawTargetBracket draws four corners, hidden by what is nearer than `depth`.
constexpr int kBeforeAll = 1;  // a depth at which nothing hides them
void DrawTargetBracket(int x, int y, int width, int height, int color, int depth);
