/*
 * Draws sprites and target brackets into small pictures and compares these with rows of letters,
 * where a stands for colour 1, b for 2 and so on, and a dot for an empty pixel. BeginSceneFrame
 * comes before the first drawing in each picture, so that no depths from an earlier one can hide
 * it. The last test puts a wall into the scene to check a bracket against real depths.
 */
#include "render/sprites.h"

#include <gtest/gtest.h>

#include "render/scene_renderer.h"
#include "support/box_model.h"
#include "test_canvas.h"

namespace {

constexpr int kWidth = 12, kHeight = 7;

SceneView SmallView()
{
    return {{.width = kWidth, .height = kHeight}, {}};
}

// abc
// d.e    with its hot spot on the d
SpriteImage MakeLetters()
{
    // Pixel 0 is a gap and pixel n takes the colour at n - 1, so there is one colour fewer than
    // the highest pixel might suggest.
    return {3, 2, 0, 1, {1, 2, 3, 4, 0, 5}, {1, 2, 3, 4, 5}};
}

TEST(Sprites, TurnAndGrowAboutTheirHotSpots)
{
    // A scale of 256 is the natural size and 0x10000 a full turn. A quarter turn, 0x4000, goes
    // anticlockwise: the e, two columns right of the d, ends up two rows above it. Parts outside
    // the view are cut off, and a sprite far away from it draws nothing.
    struct {
        SpritePlace place;
        std::string rows;
    } cases[] = {
        {{4, 3, 1},
         "............\n............\n....abc.....\n....d.e.....\n"
         "............\n............\n............\n"},
        {{4, 3, 1, 256, 0x4000},
         "............\n...ce.......\n...b........\n...ad.......\n"
         "............\n............\n............\n"},
        {{4, 3, 1, 256, 0x8000},
         "............\n............\n............\n..e.d.......\n"
         "..cba.......\n............\n............\n"},
        {{4, 3, 1, 512},
         "...aabbcc...\n...aabbcc...\n...dd..ee...\n...dd..ee...\n"
         "............\n............\n............\n"},
        {{-1, 0, 1},
         ".e..........\n............\n............\n............\n"
         "............\n............\n............\n"},
        {{11, 7, 1},
         "............\n............\n............\n............\n"
         "............\n............\n...........a\n"},
        {{99999, -99999, 1, 1024, 0x1234},
         "............\n............\n............\n............\n"
         "............\n............\n............\n"},
    };
    for (int bytes_per_pixel : kBothDepths)
        for (const auto& [place, rows] : cases) {
            const TestCanvas canvas(kWidth, kHeight, bytes_per_pixel);
            SpriteImage letters = MakeLetters();
            // Sprite colours are written as pixel values, so two-byte pixels need them looked up
            // first.
            if (bytes_per_pixel == 2)
                for (std::uint16_t& color : letters.colors) color = hicolor_table[color];
            BeginSceneFrame(SmallView());
            DrawSprite(letters, place);
            EXPECT_EQ(canvas.Show(), rows) << place.x << ' ' << place.scale << ' ' << place.angle;
        }
}

TEST(Sprites, LeaveNoGapsWhateverTheAngle)
{
    // A full square of 9 pixels. At scale 1000 its side is about 35 pixels, so a circle of radius
    // 15 about the middle is covered at every angle.
    const SpriteImage disc{9, 9, 4, 4, std::vector<std::uint16_t>(81, 1), {1}};
    for (int angle = 0; angle < 0x10000; angle += 0x123) {
        const TestCanvas canvas(60, 60, 1);
        BeginSceneFrame({{.width = 60, .height = 60}, {}});
        DrawSprite(disc, {30, 30, 1, 1000, static_cast<std::uint16_t>(angle)});
        for (int y = 14; y <= 46; ++y)
            for (int x = 14; x <= 46; ++x)
                if ((x - 30) * (x - 30) + (y - 30) * (y - 30) < 15 * 15) {
                    ASSERT_EQ(*draw_target.At(x, y), 1) << angle << ": " << x << ' ' << y;
                }
    }
}

TEST(SpriteScale, FallsWithTheDistance)
{
    // The result is size * scale / distance, whatever the distance's sign: 64 * 256 / 1024 = 16.
    // It stops at 1024, where 40000 would come out for the large size, and a distance of 200 is
    // too near and gives 0.
    struct {
        int distance, size, scale, expected;
    } cases[] = {{200, 64, 256, 0},      {1024, 64, 256, 16},     {-1024, 64, 256, 16},
                 {0x10000, 256, 256, 1}, {256, 40000, 256, 1024}, {2048, 2048, 512, 512}};
    for (const auto& c : cases)
        EXPECT_EQ(SpriteScaleForDistance(c.distance, c.size, c.scale), c.expected) << c.distance;
}

TEST(TargetBracket, MarksTheCornersAndHidesBehindNearerThings)
{
    // The arms are up to three pixels long, so at a width of 10 four columns stay open between
    // them, while at 4 they meet. A width of 0 draws nothing.
    struct {
        int x, y, width, height, depth;
        std::string rows;
    } cases[] = {
        {3, 1, 4, 4, 1,
         "............\n...gggg.....\n...g..g.....\n...g..g.....\n"
         "...gggg.....\n............\n............\n"},
        {1, 0, 10, 7, 1,
         ".ggg....ggg.\n.g........g.\n.g........g.\n............\n"
         ".g........g.\n.g........g.\n.ggg....ggg.\n"},
        {-2, -1, 8, 5, 0,
         ".....g......\n.....g......\n.....g......\ng..ggg......\n"
         "............\n............\n............\n"},
        {4, 5, 9, 9, 1,
         "............\n............\n............\n............\n"
         "............\n....ggg...gg\n....g.......\n"},
        {3, 1, 0, 4, 1,
         "............\n............\n............\n............\n"
         "............\n............\n............\n"},
        {12, 0, 4, 4, 1,
         "............\n............\n............\n............\n"
         "............\n............\n............\n"},
    };
    for (int bytes_per_pixel : kBothDepths)
        for (const auto& c : cases) {
            const TestCanvas canvas(kWidth, kHeight, bytes_per_pixel);
            BeginSceneFrame(SmallView());
            DrawTargetBracket(c.x, c.y, c.width, c.height, 7, c.depth);
            EXPECT_EQ(canvas.Show(), c.rows) << c.x << ' ' << c.y;
        }

    const TestCanvas canvas(kWidth, kHeight, 1);
    const BoxModel wall({100, 100, 100}, 1);
    ModelInView view;
    view.model = &wall.model;
    // The wall reaches from x = 0 to 200, so its left edge is in the middle of the view, at column
    // 6. Its front has colour 1 + 4, the letter e.
    view.origin = {100, 0, 1100};  // covers the right half, from a depth of 1000 on
    view.glows = true;
    BeginSceneFrame(SmallView());
    DrawModel(view);
    DrawSceneSpans();
    // One unit behind the wall's front, so only columns 4 and 5 of the bracket remain; at 999 it
    // stands in front and shows all four.
    DrawTargetBracket(4, 1, 4, 4, 7, 1001);
    const std::string hidden = canvas.Show();
    // A row takes 13 characters with its line break, so this is the second row.
    EXPECT_EQ(hidden.substr(13, 12), "....ggeeeeee");
    DrawTargetBracket(4, 1, 4, 4, 7, 999);
    EXPECT_EQ(canvas.Show().substr(13, 12), "....ggggeeee");
}

}  // namespace
