/*
 * Draws lines, rectangles, blocks, radar marks and run-coded sprites on small canvases and
 * compares most results as text, with a letter for a colour number: '.' for 0, a for 1, b for 2. A
 * TestCanvas becomes the target of the drawing calls when it is made. The expected pictures are
 * the same for both pixel depths.
 */
#include "render/pixel_draw.h"

#include <gtest/gtest.h>

#include "render/run_draw.h"
#include "test_canvas.h"

namespace {

TEST(PixelDraw, LinesLeaveOutTheirSecondEndAndStayInTheWindow)
{
    // The end left out is the right one, or the lower one of an upright line, whichever is given
    // first: from 4 to 1 columns 1 to 3 are drawn. A line that runs on past the right or lower
    // side stops one pixel short of it. With ends at two billion either way, their difference no
    // longer fits 32 bits.
    const struct {
        int x0, y0, x1, y1;
        const char* picture;
    } cases[] = {
        {2, 1, 2, 4, "......\n..a...\n..a...\n..a...\n......\n"},
        {2, 4, 2, 1, "......\n..a...\n..a...\n..a...\n......\n"},
        {4, 2, 1, 2, "......\n......\n.aaa..\n......\n......\n"},
        {1, 1, 4, 4, "......\n.a....\n..a...\n...a..\n......\n"},
        {4, 1, 1, 4, "......\n......\n...a..\n..a...\n.a....\n"},
        {-9, 2, 99, 2, "......\n......\naaaaa.\n......\n......\n"},
        {-2, -2, 99, 99, "a.....\n.a....\n..a...\n...a..\n......\n"},
        {-6, 3, 3, -6, "......\n......\n......\n......\n......\n"},   // passes the corner
        {-2, -1, -1, 1, "......\n......\n......\n......\n......\n"},  // lies beside the window
        {0, 1, -1, -2, "......\n......\n......\n......\n......\n"},   // only touches its side
        {2'000'000'000, 2, -2'000'000'000, 2, "......\n......\naaaaa.\n......\n......\n"},
    };
    for (const int depth : kBothDepths)
        for (const auto& [x0, y0, x1, y1, picture] : cases) {
            const TestCanvas canvas(6, 5, depth);
            DrawLine(x0, y0, x1, y1, 1);
            EXPECT_EQ(canvas.Show(), picture) << x0 << ' ' << y0 << ' ' << x1 << ' ' << y1;
        }
}

TEST(PixelDraw, RectanglesFillTheirPartOfTheWindowWithTheBackColour)
{
    for (const int depth : kBothDepths) {
        const TestCanvas canvas(8, 6, depth);
        SetTextBackColor(2);
        FillRect(0, 0, 4, 4, 1);
        SetClipRect(5, 2, 600, 400);  // the view is larger than this target
        SetTextBackColor(1);
        // Right and bottom are left out: of columns -5 to 6 and rows -5 to 3 the window keeps
        // columns 5 and 6 in rows 2 and 3.
        FillRect(-5, -5, 7, 4);
        EXPECT_EQ(canvas.Show(), "bbbb....\nb..b....\nb..b.aa.\nbbbb.aa.\n........\n........\n");
        FillRect(0, 0, 5, 6);  // outside
        FillClipWindow();
        EXPECT_EQ(canvas.Show(), "bbbb....\nb..b....\nb..b.aaa\nbbbb.aaa\n.....aaa\n.....aaa\n");
    }
}

TEST(PixelDraw, BlocksComeBackAndKeyedPixelsStay)
{
    for (const int depth : kBothDepths) {
        const TestCanvas canvas(6, 4, depth);
        DrawLine(0, 1, 5, 1, 3);
        const std::string before = canvas.Show();
        const PixelBlock block = ReadBlock(-1, -1, 5, 4);
        SetTextBackColor(1);
        FillRect(0, 0, 4, 3);
        WriteBlock(block);
        EXPECT_EQ(canvas.Show(), before);

        TestCanvas panel(3, 2, depth);
        DrawLine(0, 0, 2, 0, 1);
        // The copy keeps the panel within reach after the next canvas has taken over draw_target.
        const DrawTarget source = draw_target;
        const TestCanvas target(6, 4, depth);
        SetTextBackColor(2);
        FillClipWindow();
        // With 0 as the key only the two pixels of the line arrive. Without a key the zeros arrive
        // too, and the third column is cut off at the canvas's right side.
        BlitKeyedRect(source, 0, 0, 0, 1, 1, 3, 2);
        BlitKeyedRect(source, kNoColorKey, 0, 0, 4, 2, 3, 2);
        EXPECT_EQ(target.Show(), "bbbbbb\nbaabbb\nbbbbaa\nbbbb..\n");
    }
}

TEST(PixelDraw, RadarMarksLieOnItsGroundAndGoWithoutATrace)
{
    for (const int depth : kBothDepths) {
        const TestCanvas canvas(12, 8, depth);
        SetTextBackColor(kRadarGround);
        FillRect(0, 0, 12, 7);
        const std::string before = canvas.Show();
        // The ground fills rows 0 to 6, so the third mark, on row 7, is left out; the fourth lies
        // at column 40 of a canvas 12 wide.
        RadarBlip points[] = {{3, 2, 1}, {3, 6, 1}, {4, 7, 1}, {40, 2, 1}};
        DrawRadarBlips(points);
        RingMarker ring;
        DrawRingMarker(ring, 3, 0);
        EXPECT_EQ(*draw_target.At(3, 2), 1);
        EXPECT_EQ(*draw_target.At(3, 6), 1);
        EXPECT_EQ(*draw_target.At(4, 7), 0);  // beside the scope
        EXPECT_EQ(*draw_target.At(5, 0), 206);
        // The marks come off in reverse order, with the same ring and points that were drawn.
        EraseRingMarker(ring);
        EraseRadarBlips(points);
        EXPECT_EQ(canvas.Show(), before);
    }
}

TEST(RunDraw, DrawsEveryKindOfRunInEveryWay)
{
    // A packed run, a pair run, a run of the transparent colour 1; then a base and a packed run.
    const std::vector<std::uint8_t> picture = {2 << 2 | 1, 252, 3, 2,          253, 0, 1,
                                               254,        251, 4, 2 << 2 | 2, 255, 9};
    using Draw = void (*)(std::span<const std::uint8_t>);
    // Colour 1 is left out where it is named as transparent and shows as an a where it is not.
    // Mirrored, the x given is the rightmost column, and the first row runs left from 6 to 2. At x
    // -3 the first three pixels are cut off; at y -1 the first row is, so the second appears on
    // top.
    const struct {
        Draw draw;
        const char* rows;
    } cases[] = {
        {[](auto codes) { DrawRleSprite(codes, 1, 0, 1, false); }, ".bbcdc..\n.fff....\n"},
        {[](auto codes) { DrawRleSprite(codes, 1, 0); }, ".bbcdca.\n.fff....\n"},
        {[](auto codes) { DrawRleSprite(codes, 6, 0, 1, true); }, "..cdcbb.\n....fff.\n"},
        {[](auto codes) { DrawRleSprite(codes, -3, 0, 1, false); }, "dc......\n........\n"},
        {[](auto codes) { DrawRleSprite(codes, 3, -1, 1, false); }, "...fff..\n........\n"},
        {[](auto codes) { DrawRedIconYellow(codes, 1, 0, 1); }, ".ffghg..\n.jjj....\n"},
        {[](auto codes) { DrawRleSpriteRecoloured(codes, 1, 0, 1, 8, 2); }, ".hhiji..\n.hhh....\n"},
        {[](auto codes) { DrawRleSpriteRecoloured(codes, 1, 0, 1, 8, 0); }, ".hhhhh..\n.hhh....\n"},
    };
    for (const int depth : kBothDepths)
        for (const auto& [draw, rows] : cases) {
            const TestCanvas canvas(8, 2, depth);
            draw(picture);
            EXPECT_EQ(canvas.Show(), rows);
        }
}

}  // namespace
