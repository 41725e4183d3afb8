/*
 * Writes small scenes as Inventor text, loads each one under a type number and asks about it
 * through functions that take that number and the index of a component. The answers come from
 * models that the loading has registered, so a load has to come before the questions, and freeing
 * the models takes the answers away. Besides plain values, the tests pin down what happens at the
 * edges: indices out of range, types without a model, equal distances and a source that is newer
 * than its converted file.
 */
#include "model/queries.h"

#include <gmock/gmock.h>

#include "model/model.h"
#include "support/fresh_home.h"
#include "support/test_models.h"

namespace {

// The home is declared first, so it exists before the models and is removed after them.
class ModelQueries : public testing::Test {
protected:
    // The type number also makes the file name, so a second load of the same type overwrites the
    // first source. A failed assertion leaves only this helper, and the test goes on behind it.
    void Load(int type, const std::string& scene)
    {
        const std::string name = "type" + std::to_string(type);
        home_.Put("own/" + name + ".iv", "#Inventor V2.1 ascii\n" + scene);
        ASSERT_TRUE(models_.Load(type, name + ".opt"));
    }
    FreshHome home_;
    TestModels models_;
};

// x of the point tells them apart.
MATCHER_P(IsAt, x, "")
{
    return arg.x == x;
}

// The texture is no component, so index 0 is the first Separator. An index past the end answers
// for the last component, a negative one gives 0.
TEST_F(ModelQueries, CountComponentsPastALeadingTexture)
{
    Load(7, R"(Texture2 { }
        Separator { ComponentInfo { type 4 flags 1 size 8.9 -2 3 center 1.9 0 0 groupcenter 5 0 0 }
                    Pivot { center 3 0 0 } }
        Separator { ComponentInfo { type 1 flags 2 center 2 0 0 groupid 3 groupcenter 5 0 0 } }
        Separator { ComponentInfo { type 7 center -3.9 0 0 } })");
    EXPECT_EQ(GetModelComponentCount(7), 3);
    EXPECT_EQ(GetComponentType(7, 0), 4);
    EXPECT_EQ(GetComponentType(7, 99), 7);
    EXPECT_EQ(GetComponentType(7, -1), 0);
    // Fractions are cut off towards zero: 1.9 becomes 1 and -3.9 becomes -3, where rounding down
    // would give -4.
    EXPECT_THAT(GetComponentCentre(7, 0), IsAt(1));
    EXPECT_THAT(GetComponentCentre(7, 2), IsAt(-3));
    // Component 0 names a group centre but no group id, so its own centre is the answer. Component
    // 1 has id 3 and gets the 5 that it names.
    EXPECT_THAT(GetComponentGroupCentre(7, 0), IsAt(1));
    EXPECT_THAT(GetComponentGroupCentre(7, 1), IsAt(5));
    EXPECT_EQ(GetComponentLargestSize(7, 0), 8);
    EXPECT_TRUE(IsComponentExposed(7, 0) && !IsComponentDestructible(7, 0));
    EXPECT_TRUE(!IsComponentExposed(7, 1) && IsComponentDestructible(7, 1));
    EXPECT_EQ(GetComponentPivot(7, 0)->center.x, 3);
    EXPECT_EQ(GetComponentPivot(7, 1), nullptr);
    EXPECT_EQ(FindBridgeComponent(7), 2);
    EXPECT_FALSE(HasFuselage(7));

    std::string many;
    // Sixty groups are more than the count admits: it stops at 50.
    for (int i = 0; i < 60; ++i) many += "Group { } ";
    Load(8, many);
    EXPECT_EQ(GetModelComponentCount(8), 50);
    EXPECT_EQ(FindBridgeComponent(8), -1);
}

TEST_F(ModelQueries, AnswerNothingWithoutAModel)
{
    EXPECT_FALSE(models_.Load(9, "none.opt"));
    // Covers a negative number, types never loaded, the one whose load just failed, both sides of
    // 256 and a number far too large.
    for (int type : {-1, 0, 9, 255, 256, 1000000}) {
        EXPECT_EQ(GetModelComponentCount(type), 0);
        EXPECT_EQ(GetComponentInfo(type, 0), nullptr);
        EXPECT_EQ(GetComponentPivot(type, 0), nullptr);
        EXPECT_THAT(GetComponentVertex(type, 0, 0), IsAt(0));
        EXPECT_EQ(GetComponentHardpoint(type, 0, 0).type, 0);
        EXPECT_EQ(FindNearestMainHull(type, 1, 2, 3), 0);
        EXPECT_EQ(FindNthNearestVertex(type, 0, 1, 2, 3, 0), 0);
        EXPECT_EQ(GetModelLargestSize(type), 0);
    }
}

// A reference counts as a hardpoint of its own, in the order of the scene: gun, the nested one,
// gun again. The y of a point changes its sign on the way from the source.
TEST_F(ModelQueries, FindHardpointsBehindReferences)
{
    Load(1, R"(Separator { DEF gun Hardpoint { type 1 point 10 20 30 }
                           Group { Hardpoint { type 7 point 11 0 0 } } USE gun })");
    ASSERT_EQ(CountComponentHardpoints(1, 0), 3);
    const ModelHardpoint last = GetComponentHardpoint(1, 0, 2);
    EXPECT_EQ(last.type, 1);
    EXPECT_EQ(last.point.y, -20);
    EXPECT_EQ(GetComponentHardpoint(1, 0, 1).type, 7);
    EXPECT_EQ(GetComponentHardpoint(1, 0, 3).type, 0);
}

TEST_F(ModelQueries, FindWhatIsNearest)
{
    Load(1, R"(
        Separator { ComponentInfo { type 2 maxvector 9 9 9 } }
        Separator { ComponentInfo { type 1 minvector 10 0 0 maxvector 20 9 9 } }
        Separator { ComponentInfo { type 1 minvector 15 0 0 maxvector 30 9 9 }
                    Coordinate3 { point [ 15 0 0, 30 9 9, 20 1 1, 20 -1 1 ] } })");
    // Both hulls of type 1 span x = 17, but the middle of the first, 15, is closer than that of
    // the second, 22.5. Component 0 is never the answer, as its type is 2, even where its box is
    // closer, as at -500.
    EXPECT_EQ(FindNearestMainHull(1, 17, 5, 5), 1);
    EXPECT_EQ(FindNearestMainHull(1, 25, 5, 5), 2);
    EXPECT_EQ(FindNearestMainHull(1, -500, 5, 5), 1);

    // The corners of its box are no places on a component.
    ASSERT_EQ(GetComponentVertexCount(1, 2), 6);
    // Points 2 and 3 are both at distance 1, and the lower index comes first. A rank past the end
    // gives the farthest of the four written points: index 1, with a squared distance of 245
    // against 26 for index 0.
    EXPECT_EQ(FindNthNearestVertex(1, 2, 20, 0, 1, 0), 2);
    EXPECT_EQ(FindNthNearestVertex(1, 2, 20, 0, 1, 1), 3);
    EXPECT_EQ(FindNthNearestVertex(1, 2, 20, 0, 1, 99), 1);
    EXPECT_THAT(GetComponentVertex(1, 2, 99), IsAt(30));
    // The extent comes from the points alone, x from 15 to 30, and not from the boxes that the
    // components state.
    EXPECT_EQ(GetModelMin(1).y, -1);
    EXPECT_EQ(GetModelSize(1).x, 15);
}

TEST_F(ModelQueries, NoticeNewSources)
{
    Load(1, "Separator { ComponentInfo { type 5 } }");
    models_.Free();
    EXPECT_EQ(GetTypeModel(1), nullptr);

    // The converted file is set back by an hour, so that the source written next is newer even
    // where file times are coarse.
    std::filesystem::last_write_time(
        home_.Folder() / "home/type1.opt",
        std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));
    Load(1, "Separator { ComponentInfo { type 6 } }");
    EXPECT_EQ(GetComponentType(1, 0), 6);
}

}  // namespace
