// Which parts of a model are drawn, and where.
#include <gtest/gtest.h>
#include <optional>

#include "profile/engine_options.h"
#include "render/draw_target.h"
#include "render/model_shadow.h"
#include "render/scene_renderer.h"
#include "support/box_model.h"

namespace {

constexpr Vec3 kSize = {100, 100, 100};
constexpr int kBefore = 4;  // the side that is seen from in front

// Returns the colour of every 100th pixel across the view, with the middle one in the centre.
std::string Show(const Model& model, ModelInView view = {}, std::optional<int> part = {})
{
    // The samples lie at x 56, 156, 256, 356 and 456, so the string reads as -200 to 200 from the
    // middle. A box of half width 100 fills the three inner ones: .AAA.
    constexpr int kWidth = 512, kMiddle = 256, kEvery = 100;
    std::vector<std::uint8_t> pixels(kWidth * 2);
    const DrawTargetScope target({pixels.data(), kWidth, 2, kWidth, 1});
    view.model = &model;
    view.glows = true;
    if (view.origin == Vec3{}) view.origin = {0, 0, 600};  // the boxes' fronts lie 500 deep
    BeginSceneFrame({{.width = kWidth, .height = 2}, {}});
    part ? DrawModelPart(view, *part) : DrawModel(view);
    DrawSceneSpans();
    std::string colors;
    for (int x = kMiddle - 2 * kEvery; x < kWidth; x += kEvery) {
        // The view's middle falls on the second of the two rows. Box colours start 10 apart and
        // the side in front adds 4, so 14 gives B.
        const int color = pixels[std::size_t(kWidth + x)];
        colors += color == 0 ? '.' : static_cast<char>('A' + (color - kBefore) / 10);
    }
    return colors;
}

std::unique_ptr<ModelNode> Group(std::unique_ptr<ModelNode> first,
                                 std::unique_ptr<ModelNode> second)
{
    auto group = MakeNode(NodeKind::Separator);
    group->children.push_back(std::move(first));
    group->children.push_back(std::move(second));
    return group;
}

// Boxes A, B, C ... as children of a node that chooses.
Model MakeChoice(std::unique_ptr<ModelNode> node, int count)
{
    for (int i = 0; i < count; ++i) node->children.push_back(MakeBox(kSize, 10 * i));
    Model model;
    model.nodes.push_back(std::move(node));
    FinishModel(model);
    return model;
}

class ModelWalk : public testing::Test {
protected:
    // The options are global; without the reset the last lod_scale would reach the tests that
    // follow.
    ~ModelWalk() override { engine_options = {}; }
};

TEST_F(ModelWalk, ChoosesTheLevelOfDetailByDistance)
{
    // The distance, 600, times lod_scale is held against 800, 1600 and 3200: scale 2 gives 1200
    // and takes B, scale 6 gives 3600 and takes none. A detail above 0 names the child itself,
    // counted from 1, whatever the distance, and 4 is past the last child.
    const Model model = MakeChoice(
        MakeNode(NodeKind::LevelOfDetail, std::vector<float>{1 / 800.f, 1 / 1600.f, 1 / 3200.f}),
        3);
    struct {
        float scale;
        int detail;
        const char* colors;
    } cases[] = {{1, 0, ".AAA."}, {2, 0, ".BBB."}, {4, 0, ".CCC."}, {6, 0, "....."},
                 {6, 3, ".CCC."}, {1, 2, ".BBB."}, {1, 4, "....."}};
    for (const auto& c : cases) {
        engine_options.lod_scale = c.scale;
        ModelInView view;
        view.detail = c.detail;
        EXPECT_EQ(Show(model, view), c.colors) << c.scale << ' ' << c.detail;
    }
}

TEST_F(ModelWalk, ChoosesThePaintByTheMarkings)
{
    const Model model = MakeChoice(MakeNode(NodeKind::CamoSwitch), 3);
    // Markings past the last child keep to the last one, so 3 and 4 still show C.
    const char* colors[] = {".AAA.", ".BBB.", ".CCC.", ".CCC.", ".CCC."};
    for (std::uint8_t markings = 0; markings < 5; ++markings) {
        ModelInView view;
        view.markings = markings;
        EXPECT_EQ(Show(model, view), colors[markings]);
    }
}

TEST_F(ModelWalk, LeavesLostPartsOutAndTurnsOthersAboutTheirPivots)
{
    Model model;
    model.nodes.push_back(MakePlainTexture(99));  // is no part
    model.nodes.push_back(MakeBox({100, 100, 100}, 0));
    // Turns about the axis of sight, 100 to the right.
    model.nodes.push_back(
        Group(MakeNode(NodeKind::Pivot, PivotRecord{{100, 0, 0}, {0, 0, 32768}, {}, {}}),
              MakeBox({250, 20, 120}, 10)));
    FinishModel(model);
    const auto show = [&](std::array<std::uint8_t, 2> lost, std::array<std::uint8_t, 2> angles) {
        ModelInView view;
        view.lost = lost;
        view.angles = angles;
        return Show(model, view);
    };
    // The second part reaches from -250 to 250 and its front is 480 deep, before the 500 of box A,
    // so it hides A until it is lost or turned.
    EXPECT_EQ(show({}, {}), "BBBBB");
    EXPECT_EQ(show({0, 1}, {}), ".AAA.");
    EXPECT_EQ(show({1, 0}, {}), "BBBBB");
    // 64 of 256 is a quarter turn. The bar's half height of 20 becomes its half width about x 100,
    // so it spans 80 to 120 and only the sample at 100 meets it.
    EXPECT_EQ(show({1, 0}, {0, 64}), "...B.");   // stands upright now
    EXPECT_EQ(show({0, 0}, {99, 64}), ".AAB.");  // a part without a pivot does not turn
    EXPECT_EQ(Show(model, {}, 0), ".AAA.");
    EXPECT_EQ(Show(model, {}, 2), ".....");  // there is no third part
}

TEST_F(ModelWalk, MovesWhatFollowsANodeOfPlace)
{
    struct {
        std::unique_ptr<ModelNode> node;
        const char* colors;
    } cases[] = {
        {MakeNode(NodeKind::Translation, Vec3{100, 0, 0}), "..AAA"},
        {MakeNode(NodeKind::Scale, Vec3{.4f, 1, 1}), "..A.."},
        {MakeNode(NodeKind::Transform, PartTransform{{-100, 0, 0}, {}}), "AA..."},
    };
    for (auto& [node, colors] : cases) {
        Model model;
        // The node has to come before the box in the same group. Moved right, the box spans 0 to
        // 200, and moved left, -200 to 0: at the middle sample a left edge counts and a right edge
        // does not.
        model.nodes.push_back(Group(std::move(node), MakeBox(kSize, 0)));
        FinishModel(model);
        EXPECT_EQ(Show(model), colors);
    }
}

TEST(ModelShadow, FallsOnlyFromFacesOnTheWay)
{
    // The box spans -100 to 100. The segment from x 200 to y 199 cuts its corner, being at y 99.5
    // where x is 100, while the one between 250 and 250 stays outside. A face is passed over when
    // the start is 39 from it, but blocks at 41; both those segments end at 99, short of the far
    // face.
    const BoxModel box(kSize, 0);
    struct {
        Vec3 start, end;
        bool is_blocked;
    } cases[] = {
        {{0, 0, -500}, {0, 0, 500}, true},   {{0, 0, 500}, {3, 4, 0}, true},
        {{0, 0, -500}, {0, 0, -101}, false}, {{101, 0, -500}, {101, 0, 500}, false},
        {{200, 0, 0}, {0, 199, 0}, true},    {{250, 0, 0}, {0, 250, 0}, false},
        {{0, 0, -139}, {0, 0, 99}, false},  // starts too near to the face
        {{0, 0, -141}, {0, 0, 99}, true},
    };
    for (const auto& c : cases)
        EXPECT_EQ(IsSegmentBlockedByModel(box.model, c.start, c.end), c.is_blocked)
            << c.start.x << ' ' << c.start.z;
}

}  // namespace
