/*
 * Draws the corners of a bracket row by row in one colour, cutting each piece to the view and
 * leaving out what the scene's rows report as hidden by something nearer.
 */
#include "render/pixels.h"
#include "render/span/scene_frame.h"
#include "render/sprites.h"

namespace {

int FindArm(int side)
{
    constexpr int kShortest = 3;
    // An eighth of the side, but at least 3 and never more than the side: 80 gives 10, 10 gives 3,
    // and 2 gives 2.
    return std::min(std::max(side >> 3, kShortest), side);
}

}  // namespace

void DrawTargetBracket(int x, int y, int width, int height, int color, int depth)
{
    const Viewport& view = scene.viewport;
    const int arm_x = FindArm(width), arm_y = FindArm(height), right = x + width;
    const float q = 1 / static_cast<float>(std::max(depth, 1));
    const auto draw = [&](int first, int end, int row) {
        const Columns columns = {std::max(first, 0), std::min(end, view.width)};
        if (columns.IsEmpty()) return;
        scene.rows.ForEachInFront(row, q, columns, [&](Columns shown) {
            WithTargetPixel([&](auto pixel) {
                auto* pixels = GetTargetRow<decltype(pixel)>(view.top + row) + view.left;
                std::fill(pixels + shown.first, pixels + shown.end,
                          MakePixel<decltype(pixel)>(color));
            });
        });
    };
    for (int i = std::max(0, -y); i < std::min(height, view.height - y); ++i) {
        const bool is_edge = i == 0 || i == height - 1;
        if (i >= arm_y && i < height - arm_y) continue;
        // The top and bottom rows get whole arms, the others one pixel at either end.
        const int length = is_edge ? arm_x : 1;
        draw(x, x + length, y + i);
        draw(right - length, right, y + i);
    }
}
