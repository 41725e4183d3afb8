// What is one colour and lies at one depth: brackets, and the ground behind everything.
#include "render/pixels.h"
#include "render/span/scene_frame.h"
#include "render/sprites.h"

namespace {

// Where nothing in the row is nearer than 1 / q.
void PaintColumns(int row, Columns columns, float q, int color)
{
    const Viewport& view = scene.viewport;
    // Clipped first, since the fill below writes straight into the target's row.
    columns = {std::max(columns.first, 0), std::min(columns.end, view.width)};
    if (columns.IsEmpty()) return;
    scene.rows.ForEachInFront(row, q, columns, [&](Columns shown) {
        WithTargetPixel([&](auto pixel) {
            auto* pixels = GetTargetRow<decltype(pixel)>(view.top + row) + view.left;
            std::fill(pixels + shown.first, pixels + shown.end, MakePixel<decltype(pixel)>(color));
        });
    });
}

// An eighth of the side, but at least 3 and never longer than the side itself: 80 gives 10, 16
// gives 3, and 2 gives 2.
int FindArm(int side)
{
    constexpr int kShortest = 3;
    return std::min(std::max(side >> 3, kShortest), side);
}

}  // namespace

void DrawTargetBracket(int x, int y, int width, int height, int color, int depth)
{
    const int arm_x = FindArm(width), arm_y = FindArm(height), right = x + width;
    // A depth of 0 or less counts as 1, which avoids dividing by zero.
    const float q = 1 / static_cast<float>(std::max(depth, 1));
    // Only rows inside the view are visited, because y + i picks a row of the spans.
    for (int i = std::max(0, -y); i < std::min(height, scene.viewport.height - y); ++i) {
        const bool is_edge = i == 0 || i == height - 1;
        if (i >= arm_y && i < height - arm_y) continue;
        const int length = is_edge ? arm_x : 1;
        PaintColumns(y + i, {x, x + length}, q, color);
        PaintColumns(y + i, {right - length, right}, q, color);
    }
}

void FillSceneGround(int color)
{
    // A q of 0 is infinitely far, so the faces already in the row stay in front.
    for (int row = 0; row < scene.viewport.height; ++row)
        PaintColumns(row, {0, scene.viewport.width}, 0, color);
}
