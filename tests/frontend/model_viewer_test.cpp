/*
 * Draws models on the front canvas and measures the pixels they cover. FindPicture turns a drawing
 * into its bounding box, which the tests compare with the place they asked for. A model must be
 * loaded first, since DrawViewerModel is not told which one to draw.
 */
#include "frontend/game/craft/model_viewer.h"

#include <algorithm>

#include "front_test.h"
#include "support/built_data.h"

namespace {

class ModelViewer : public FrontTest {
protected:
    // Returns what the model covers on an empty screen.
    static ScreenRect FindPicture(const ViewerPose& pose, const ScreenRect& place)
    {
        ClearFrontCanvas();
        // Must be read before the model is drawn, while the canvas is still blank.
        const FrontColor empty = GetPixel(0, 0);
        DrawViewerModel(pose, place.left, place.top, place.right - place.left,
                        place.bottom - place.top);
        // Starts inside out, so the first pixel found sets all four edges, and a blank picture
        // gives {640, 480, 0, 0}. Right and bottom lie one past the last pixel.
        ScreenRect covered{kScreenWidth, kScreenHeight, 0, 0};
        for (int y = 0; y < kScreenHeight; ++y)
            for (int x = 0; x < kScreenWidth; ++x) {
                if (GetPixel(x, y) == empty) continue;
                covered = {std::min(covered.left, x), std::min(covered.top, y),
                           std::max(covered.right, x + 1), std::max(covered.bottom, y + 1)};
            }
        return covered;
    }

    BuiltDataHome home_;
};

TEST_F(ModelViewer, ShowsEveryModelEquallyLarge)
{
    const ViewerPose from_above{.pitch = 0};
    for (const char* name : {"ivfiles\\barb.opt", "ivfiles\\merlon.opt", "ivfiles\\abbey"}) {
        ASSERT_TRUE(LoadViewerModel(name));
        const ScreenRect shown = FindPicture(from_above, {100, 50, 500, 450});
        // Every model must come out 200 pixels high, give or take 25, whatever its own size. Its
        // middle is that of the place, (100 + 500) / 2 = 300.
        EXPECT_NEAR(shown.bottom - shown.top, 512 * 500 / 1280, 25) << name;
        EXPECT_NEAR((shown.left + shown.right) / 2, 300, 10) << name;
    }
    EXPECT_EQ(GetViewerModel(), "ivfiles\\abbey.opt");
    const int length = GetViewerModelLength();
    EXPECT_GT(length, 200);
    // A failed load leaves the earlier model's length as it was.
    EXPECT_FALSE(LoadViewerModel("ivfiles\\nothing.opt"));
    EXPECT_EQ(GetViewerModelLength(), length);
}

TEST_F(ModelViewer, StaysInItsPlaceAndOnTheScreen)
{
    ASSERT_TRUE(LoadViewerModel("ivfiles\\quoin.opt"));
    const ViewerPose near{.pitch = 0, .position = {0, -1080, 0}};  // fills any picture
    // Each place comes with the part of it that lies on the 640 by 480 screen. The last begins
    // just right of the screen, so nothing is drawn and FindPicture returns its start value.
    for (const auto& [place, covered] : std::vector<std::pair<ScreenRect, ScreenRect>>{
             {{100, 50, 200, 150}, {100, 50, 200, 150}},
             {{-10, 5, 90, 55}, {0, 5, 90, 55}},
             {{600, 440, 700, 540}, {600, 440, 640, 480}},
             {{640, 0, 700, 50}, {640, 480, 0, 0}}}) {
        const ScreenRect shown = FindPicture(near, place);
        EXPECT_EQ(std::tie(shown.left, shown.top, shown.right, shown.bottom),
                  std::tie(covered.left, covered.top, covered.right, covered.bottom))
            << place.left;
    }
}

TEST_F(ModelViewer, ShowsTheChosenPaint)
{
    ASSERT_TRUE(LoadViewerModel("ivfiles\\barb.opt"));
    const auto draw = [](std::uint8_t markings) {
        ClearFrontCanvas();
        DrawViewerModel({.markings = markings}, 0, 0, kScreenWidth, kScreenHeight);
        std::vector<FrontColor> pixels;
        for (int y = 0; y < kScreenHeight; ++y)
            for (int x = 0; x < kScreenWidth; ++x) pixels.push_back(GetPixel(x, y));
        return pixels;
    };
    // Equal markings must give equal pictures, or a difference between 0 and 1 would prove nothing
    // about the paint.
    EXPECT_TRUE(draw(0) == draw(0));
    EXPECT_FALSE(draw(0) == draw(1));
}

}  // namespace
