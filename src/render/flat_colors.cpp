// Draws what has one colour and one depth: brackets, and the ground behind everything.
#include <limits>

#include "render/hardware/hardware.h"
#include "render/pixels.h"
#include "render/span/scene_spans.h"
#include "render/sprites.h"

namespace {

// Paints the columns in which nothing of the row is nearer than 1 / q.
void PaintColumns(int row, Columns columns, float q, int color)
{
    // Rows and columns count from the view's corner, but pixels from the target's, so the view's
    // place is added: column 5 of a view whose left is 160 is pixel 165.
    const Viewport& view = scene.viewport;
    GetSceneRows().PaintWhereVisible(row, q, columns, [&](Columns shown) {
        WithTargetPixel([&]<class Pixel>(Pixel) {
            Pixel* const pixels = GetTargetRow<Pixel>(view.top + row) + view.left;
            std::fill(pixels + shown.first, pixels + shown.end, MakePixel<Pixel>(color));
        });
    });
}

void PaintRectangle(PixelWindow rectangle, int color, int depth)
{
    const Viewport& view = scene.viewport;
    rectangle = {std::max(rectangle.left, 0), std::max(rectangle.top, 0),
                 std::min(rectangle.right, view.width), std::min(rectangle.bottom, view.height)};
    if (rectangle.IsEmpty()) return;
    // Keeps 1 / depth finite and positive: a depth of 0 or less is drawn as 1.
    depth = std::max(depth, 1);
    if (scene.on_device) return DrawBracketHardware(rectangle, color, depth);
    for (int row = rectangle.top; row < rectangle.bottom; ++row)
        PaintColumns(row, {rectangle.left, rectangle.right}, 1 / static_cast<float>(depth), color);
}

int FindArmLength(int side)
{
    // An eighth of the side, but at least 3 and no longer than the side itself: 80 gives 10, 16
    // gives 3, and 2 gives 2.
    constexpr int kShortest = 3;
    return std::min(std::max(side / 8, kShortest), side);
}

}  // namespace

void DrawTargetBracket(int x, int y, int width, int height, int color, int depth)
{
    if (width <= 0 || height <= 0) return;
    const int arm_x = FindArmLength(width), arm_y = FindArmLength(height);
    // The right arms end where the bracket ends: with x = 10 and a width of 40 the arms are 5 long
    // and start at 10 and 45. A corner pixel belongs to a row and to a column, and is painted by
    // both in the same colour.
    for (const int left : {x, x + width - arm_x})
        for (const int row : {y, y + height - 1})
            PaintRectangle({left, row, left + arm_x, row + 1}, color, depth);
    for (const int column : {x, x + width - 1})
        for (const int top : {y, y + height - arm_y})
            PaintRectangle({column, top, column + 1, top + arm_y}, color, depth);
}

void FillSceneGround(int color)
{
    const Viewport& view = scene.viewport;
    // The greatest depth makes q about 4.7e-10, so whatever has been drawn nearer stays in front.
    PaintRectangle({0, 0, view.width, view.height}, color, std::numeric_limits<int>::max());
}
