// The models that the game comes with: every one is imported once and loaded ever after.
#include <gtest/gtest.h>
#include <sstream>

#include "base/text_lines.h"
#include "model/queries.h"
#include "support/built_data.h"
#include "support/test_models.h"

namespace {

// Reads the names of the models from the two lists, then compares a complete set of answers
// between a fresh import and a later load of the converted file.
class StarterModels : public testing::Test {
protected:
    static std::vector<std::string> ListModels()
    {
        std::vector<std::string> names;
        for (const char* list : {"ivfiles\\SPEC640.LST", "ivfiles\\SPEC2640.LST"}) {
            const auto file = platform::ReadFile(list);
            // The file lives for one pass only, so the names are stored as strings of their own. A
            // missing list throws at value() and can't pass for an empty one.
            TextLines lines(file.value());
            while (const auto line = lines.Next())
                if (line->ends_with(".opt")) names.emplace_back(*line);
        }
        return names;
    }

    BuiltDataHome home_;
};

// The separators matter: without them 1 followed by 23 would read the same as 12 followed by 3.
std::ostream& operator<<(std::ostream& out, const ModelPoint& point)
{
    return out << point.x << ' ' << point.y << ' ' << point.z << '\n';
}

// Everything that the game can ask of a model.
std::string AskAll(int type)
{
    // The answers are put into one text, so a single comparison covers them. Floating-point values
    // appear with the stream's default six significant digits, and smaller differences go unseen.
    std::ostringstream out;
    out << GetModelMin(type) << GetModelMax(type) << GetModelSize(type) << GetModelLargestSize(type)
        << HasFuselage(type) << FindBridgeComponent(type)
        << FindNearestMainHull(type, 100, -2000, 30);
    for (int part = 0; part < GetModelComponentCount(type); ++part) {
        out << "part " << GetComponentType(type, part) << GetComponentCentre(type, part)
            << GetComponentMin(type, part) << GetComponentMax(type, part)
            << GetComponentGroupId(type, part) << GetComponentGroupCentre(type, part)
            << GetComponentLargestSize(type, part) << IsComponentExposed(type, part)
            << IsComponentDestructible(type, part) << FindNthNearestVertex(type, part, 9, 9, 9, 3);
        for (int i = 0; i < GetComponentVertexCount(type, part); ++i)
            out << GetComponentVertex(type, part, i);
        for (int i = 0; i < CountComponentHardpoints(type, part); ++i) {
            const ModelHardpoint hardpoint = GetComponentHardpoint(type, part, i);
            out << hardpoint.type << ' ' << hardpoint.point;
        }
        // A component without a pivot adds nothing, so a pivot that is lost in the converted file
        // still changes the text.
        if (const PivotRecord* pivot = GetComponentPivot(type, part))
            for (const Vec3& v : {pivot->center, pivot->axis, pivot->axis2, pivot->axis3})
                out << v.x << ' ' << v.y << ' ' << v.z;
    }
    return out.str();
}

TEST_F(StarterModels, AnswerTheSameWhenLoadedAsWhenImported)
{
    const std::vector<std::string> names = ListModels();
    // An empty list would let the loops below pass without testing anything.
    ASSERT_GT(names.size(), 100u);
    std::vector<std::string> answers;
    // The first pass must find no converted file, and the second lives on those that the first one
    // wrote. The models belong to the pass and are gone before the next begins, so the second
    // answers can't come from memory.
    for (const bool imports : {true, false}) {
        TestModels models;
        for (std::size_t i = 0; i < names.size(); ++i) {
            // This also requires that no name occurs twice: the second occurrence would already
            // find its file during the imports.
            EXPECT_EQ(platform::FindFile(names[i]).has_value(), !imports) << names[i];
            ASSERT_TRUE(models.Load(static_cast<int>(i), names[i])) << names[i];
            if (imports)
                answers.push_back(AskAll(static_cast<int>(i)));
            else
                EXPECT_EQ(AskAll(static_cast<int>(i)), answers[i]) << names[i];
        }
    }
}

}  // namespace
