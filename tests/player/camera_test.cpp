/*
 * Checks the arithmetic that takes a point from the world to the screen. Offsets are turned into
 * camera axes, camera coordinates are projected to pixels, and a line is cut at the near plane.
 * Turning and projecting read the global camera, so their tests first fill in its rows or
 * viewport, and the fixture clears it before and after each test.
 */
#include "player/camera.h"

#include <gtest/gtest.h>

namespace {

class View : public testing::Test {
protected:
    View() { camera = {}; }
    ~View() override { camera = {}; }
};

TEST_F(View, ShowsWhatLiesAheadRightAndAbove)
{
    // At heading 0 the world's y lies ahead and z is up; 0x4000 is a quarter turn. The last case
    // looks back and 45 degrees up, so 5000 behind and 5000 above make a depth of 7071.
    struct {
        std::uint16_t roll, pitch, heading, look_pitch, look_turn;
        Vector32 offset, seen;  // x right, y down, z forward
    } cases[] = {
        {0, 0x4000, 0, 0, 0, {100, 5000, 300}, {100, -300, 5000}},
        {0, 0x4000, 0x4000, 0, 0, {5000, -100, 300}, {100, -300, 5000}},  // east
        {0, 0, 0, 0, 0, {100, 200, 5000}, {100, 200, 5000}},              // straight up
        {0x8000, 0x4000, 0, 0, 0, {100, 5000, 300}, {-100, 300, 5000}},   // on its back
        {0, 0x4000, 0, 0, 0x8000, {100, -5000, 300}, {-100, -300, 5000}},
        {0, 0x4000, 0, 0x2000, 0x8000, {100, -5000, 5000}, {-100, 0, 7071}},  // up behind him
    };
    for (const auto& c : cases) {
        camera.rows = MakeViewRows(c.roll, c.pitch, c.heading, c.look_pitch, c.look_turn);
        const Vector32 seen = ToCamera(c.offset);
        EXPECT_NEAR(seen.x, c.seen.x, 4);
        EXPECT_NEAR(seen.y, c.seen.y, 4);
        EXPECT_NEAR(seen.z, c.seen.z, 4);
    }
}

TEST_F(View, ProjectsPointsAndStopsFarOutside)
{
    // The centre lies at 480 / 2 = 240 across and 361 / 2 - 20 = 160 down.
    camera.viewport = {.width = 480, .height = 361, .vertical_offset = -20};
    struct {
        int coordinate, depth, x, y;
    } cases[] = {
        {0, 4096, 240, 160},
        {100, 512, 340, 260},
        {-100, 512, 140, 60},
        {3, 1024, 241, 161},  // half a unit is added to the coordinate, not half a pixel
        {0x7fffffff, 1, 0x7fffff00 + 240, 0x7fffff00 + 160},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(ProjectScreenX(c.coordinate, c.depth), c.x) << c.coordinate;
        EXPECT_EQ(ProjectScreenY(c.coordinate, c.depth), c.y) << c.coordinate;
    }
}

TEST_F(View, CutsALineWhereItComesIntoView)
{
    // The line passes depth 0 after 50 of its 200 units, a quarter of the way: x is 100 + 50 and y
    // is -40 - 50. The depth comes back as 1, not 0.
    EXPECT_EQ(ClipToNearPlane({100, -40, -50}, {300, -240, 150}), (Vector32{150, -90, 1}));
}

}  // namespace
