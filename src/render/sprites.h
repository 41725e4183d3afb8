// Pictures that lie in a scene at one depth, turned and scaled: explosions, debris, lights, skies.
// They are drawn after the scene's faces, and hide behind what is nearer.
#pragma once

#include <cstdint>
#include <span>

struct ImageFrame;  // render/image_set.h

struct SpritePlace {
    int x, y;  // of its hot spot, in the view
    int depth;
    int scale = 256;          // 256: as large as it is painted
    std::uint16_t angle = 0;  // by which it is turned to the left
};
// The pixels stand for the colours of the frame's palette.
void DrawSprite(const ImageFrame& frame, std::span<const std::uint16_t> pixels,
                const SpritePlace& place);

// A picture is as large as painted at a distance of its type's size.
int SpriteScaleForDistance(int distance, int size, int scale);

// Four corners around something at that depth.
void DrawTargetBracket(int x, int y, int width, int height, int color, int depth);
