// From the text of a scene to a model.
#include <gmock/gmock.h>

#include "model/import.h"

using testing::ElementsAre;
using testing::FloatEq;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

std::vector<InventorNode> Parse(const std::string& text)
{
    return ParseInventorFile("#Inventor V2.1 ascii\n" + text);
}

// Goes the whole way from text to model, so errors of the reader and of the builder both reach the
// caller as exceptions.
std::unique_ptr<Model> Import(const std::string& text)
{
    return BuildModelFromInventor(Parse(text));
}

TEST(InventorReader, KnowsFieldsByTheirNamesAndFillsInTheRest)
{
    const auto scene = Parse(R"(
        DEF Hull Separator { # a comment between
            Coordinate3 { point [ 1 2 3, -4 +5.5 6e1, ] }
            coord { point 7 8 9 }
            IndexedFaceSet { }
            ComponentInfo { type COMPTYPE_BRIDGE flags 0x1f groupid 010 }
            ComponentInfo { type 7 }
            ComponentInfo { type bridge }
            MaterialBinding { value }
            Texture2 { filename "two words.rgb" }
            USE Hull
        })");
    ASSERT_EQ(scene.size(), 1u);
    EXPECT_EQ(scene[0].name, "Hull");
    const auto& nodes = scene[0].children;
    ASSERT_EQ(nodes.size(), 9u);
    // Commas, a plus sign and an exponent are all accepted: 6e1 is 60. A single value, as in the
    // next node, needs no brackets.
    EXPECT_THAT(nodes[0].Get("point").reals, ElementsAre(1, 2, 3, -4, 5.5f, 60));
    EXPECT_THAT(nodes[1].Get("point").reals, ElementsAre(7, 8, 9));
    // Fields that are not written get a default, here one triangle with its end mark.
    for (const char* field : {"coordIndex", "textureCoordIndex"})
        EXPECT_THAT(nodes[2].Get(field).integers, ElementsAre(0, 1, 2, -1));
    // A type may be given by name or by number, and both lead to 7. The name must match exactly:
    // the lower-case bridge further down is not known and gives 0.
    EXPECT_THAT(nodes[3].Get("type").integers, ElementsAre(7));
    // Numbers follow the C rules: 0x1f is 31, and 010 with its leading zero is octal and gives 8.
    EXPECT_THAT(nodes[3].Get("flags").integers, ElementsAre(31));
    EXPECT_THAT(nodes[3].Get("groupid").integers, ElementsAre(8));
    EXPECT_THAT(nodes[4].Get("type").integers, ElementsAre(7));
    EXPECT_THAT(nodes[5].Get("type").integers, ElementsAre(0));
    // A field name without a value counts as 0 and does not swallow the closing brace.
    EXPECT_THAT(nodes[6].Get("value").integers, ElementsAre(0));
    EXPECT_EQ(nodes[7].Get("filename").text, "two words.rgb");
    // A USE becomes a node of its own that keeps the name it refers to in this field. The
    // reference is resolved only when the model is built.
    EXPECT_EQ(nodes[8].Get("filename").text, "Hull");
}

TEST(InventorReader, SkipsWhatItDoesNotKnowWithAllThatIsInIt)
{
    // The brace in quotes must not close the node, and the nested brackets must be counted, or the
    // rest would be read as further nodes.
    EXPECT_THAT(Parse("# nothing\nLight { on { \"}\" } deep [ 1 { 2 } ] }"), IsEmpty());
    // The unknown setting and the unknown node disappear with their contents, but the node after
    // them must still be found.
    const auto scene = Parse("Separator { renderCaching OFF Camera { a { b } } Group { } }");
    ASSERT_EQ(scene[0].children.size(), 1u);
    EXPECT_EQ(scene[0].children[0].kind, NodeKind::Group);
}

TEST(InventorReader, SaysWhereAFileIsWrong)
{
    // A thousand open groups have to be refused by a limit before the nesting can exhaust the
    // stack.
    std::string deep;
    for (int i = 0; i < 1000; ++i) deep += "Group { ";
    const struct {
        std::string file, reason;
    } cases[] = {
        {"VRML V1.0 ascii", "no Inventor file"},
        {"#Inventor V2.1 binary", "text form"},
        {"#Inventor V2.1 ascii\n\nSeparator { Group {", "line 3: the file breaks off"},
        {"#Inventor V2.1 ascii\nScale { scaleFactor 1 2 x }", "line 2: \"x\" is no number"},
        {"#Inventor V2.1 ascii\nScale { scaleFactor 1 2 }", "missing"},
        {"#Inventor V2.1 ascii\nTexture2 { filename \"x }", "no end"},
        {"#Inventor V2.1 ascii\nGroup { ] }", "never open"},
        {"#Inventor V2.1 ascii\nGroup Group", "\"{\" is missing"},
        {"#Inventor V2.1 ascii\n" + deep, "too deep"},
    };
    for (const auto& [file, reason] : cases) {
        try {
            ParseInventorFile(file);
            // This is reached only if the file was read without an error.
            ADD_FAILURE() << "read " << file.substr(0, 80);
        } catch (const ModelError& error) {
            EXPECT_THAT(error.what(), HasSubstr(reason));
        }
    }
}

// Gives the first node that has faces. The scene must contain one, and the model must outlive the
// reference.
const ModelNode& FindFaces(const Model& model)
{
    const ModelNode* found = nullptr;
    ForEachNode(model.nodes, [&found](const ModelNode& node) {
        if (node.Faces() && !found) found = &node;
    });
    return *found;
}

TEST(ModelImport, CutsPolygonsIntoFacesThatShareEdges)
{
    // The first polygon has five corners and a face holds four at most, so it is cut into 0 1 2 3
    // and 0 3 4. The last one has only two corners and makes no face.
    const auto model = Import(R"(Separator {
        Coordinate3 { point [ 0 0 0, 4 0 0, 6 0 3, 4 0 6, 0 0 6, 9 9 9 ] }
        IndexedFaceSet { coordIndex [ 0 1 2 3 4 -1 0 1 5 -1 1 0 5 -1 0 1 -1 ] } })");
    const FaceList& list = *FindFaces(*model).Faces();
    ASSERT_EQ(list.faces.size(), 4u);
    EXPECT_THAT(list.faces[0].vertex, ElementsAre(0, 1, 2, 3));
    EXPECT_THAT(list.faces[0].edge, ElementsAre(0, 1, 2, 3));
    EXPECT_THAT(list.faces[1].vertex, ElementsAre(0, 3, 4, -1));
    // The cut from 0 to 3 is edge 3 in both pieces, and 3-4 and 4-0 are new.
    EXPECT_THAT(list.faces[1].edge, ElementsAre(3, 4, 5, -1));
    // The side 0-1 is the second use of edge 0, while 1-5 and 5-0 become 6 and 7. The next face
    // runs along them the other way and shares them, but its 1-0 would be a third use of edge 0
    // and so gets number 8.
    EXPECT_THAT(list.faces[2].edge, ElementsAre(0, 6, 7, -1));
    EXPECT_THAT(list.faces[3].edge, ElementsAre(8, 7, 6, -1));  // no third face on one edge
    EXPECT_EQ(list.edge_count, 9);
    // The corners give (4, 0, 0) x (2, 0, 3) = (0, -12, 0), so the normal points against the
    // right-hand cross product. Turning the order of the corners would turn the face.
    EXPECT_EQ(list.normals[0], (Vec3{0, 1, 0}));
}

TEST(ModelImport, MakesFacesOfPointsInTheirOrder)
{
    const std::string points = "Coordinate3 { point [ 0 0 0, 1 0 0, 2 0 0, 0 1 0, 1 1 0, 2 1 0 ] }";
    // The mesh has two squares with one common edge: 2 * 4 - 1 = 7. In the strip the second
    // triangle is listed as 3 2 1 so that it faces the same way as the first, and the edge 1-2 is
    // shared. In the face set the 2 makes no face and uses up no points, so the two triangles take
    // all six.
    const struct {
        std::string node;
        std::vector<std::array<int, 4>> faces;
        int edges;
    } cases[] = {
        {"QuadMesh { verticesPerRow 3 verticesPerColumn 2 }", {{0, 1, 4, 3}, {1, 2, 5, 4}}, 7},
        {"TriangleStripSet { numVertices [ 4 ] }", {{0, 1, 2, -1}, {3, 2, 1, -1}}, 5},
        {"FaceSet { numVertices [ 2 3 3 ] }", {{0, 1, 2, -1}, {3, 4, 5, -1}}, 6},
    };
    for (const auto& [node, faces, edges] : cases) {
        const auto model = Import("Separator { " + points + node + " }");
        const FaceList& list = *FindFaces(*model).Faces();
        ASSERT_EQ(list.faces.size(), faces.size()) << node;
        for (std::size_t i = 0; i < faces.size(); ++i)
            EXPECT_THAT(list.faces[i].vertex, testing::ElementsAreArray(faces[i])) << node;
        EXPECT_EQ(list.edge_count, edges) << node;
    }
}

// The first three corners lie in one line, on the model and on the texture.
TEST(ModelImport, FindsNormalsAndTextureAxesFromTheCornersThatHaveThem)
{
    // Corners 0, 1 and 2 span no area, so the normal and the axes need corner 3.
    const auto model = Import(R"(Separator {
        Coordinate3 { point [ 0 0 0, 10 0 0, 20 0 0, 0 0 40 ] }
        TextureCoordinate2 { point [ 0 0, .5 0, 1 0, 0 2 ] }
        IndexedFaceSet { coordIndex [ 0 1 2 3 -1 ] textureCoordIndex [ 0 1 2 3 -1 ] } })");
    const FaceList& list = *FindFaces(*model).Faces();
    EXPECT_EQ(list.normals[0], (Vec3{0, 1, 0}));
    // An axis is the way on the model for one whole step on the texture. The u runs from 0 to 1
    // over 20 units, and the v from 0 to 2 over 40, which is 20 for each step.
    EXPECT_EQ(list.axes[0].u, (Vec3{20, 0, 0}));
    EXPECT_EQ(list.axes[0].v, (Vec3{0, 0, 20}));
    // Four points and the two corners of their box, which are added at the end, make six.
    EXPECT_EQ(list.vertex_normals.size(), 6u);
    EXPECT_EQ(list.vertex_normals[3], (Vec3{0, 1, 0}));
}

TEST(ModelImport, KeepsWhatCanBeSeen)
{
    const auto model = Import(R"(
        LevelOfDetail { screenArea [ 100 100 50 ] Group { } Scale { } Separator { } }
        Material { diffuseColor [ 1 0 0, 0 1 0 ] shininess [ .5 ] }
        Separator { Coordinate3 { point [ 5 0 1, 2 9 3 ] } })");
    const ModelNode& levels = *model->nodes[0];
    // Two of the three levels have the threshold 100. Nothing lies between equal thresholds, so
    // one of them goes together with its number, and the Separator moves up to second place.
    ASSERT_EQ(levels.children.size(), 2u);
    EXPECT_EQ(levels.children[1]->kind, NodeKind::Separator);
    EXPECT_THAT(levels.Thresholds(), ElementsAre(100, 50));

    const std::span material(std::get<Materials>(model->nodes[1]->data).numbers);
    // Two materials of 14 numbers each: four colours of three, then two single values. The numbers
    // are grouped by property, so both ambient colours come first and both diffuse colours follow.
    ASSERT_EQ(material.size(), 28u);
    // The scene gives no ambient colour, so the default of .2 is filled in for both materials.
    EXPECT_THAT(material.first(6), ElementsAre(.2f, .2f, .2f, .2f, .2f, .2f));
    EXPECT_THAT(material.subspan(6, 6), ElementsAre(1, 0, 0, 0, 1, 0));
    // One shininess is written for two materials, so it serves both.
    EXPECT_THAT(material.subspan(24, 2), ElementsAre(.5f, .5f));

    // Points end in the corners of their box.
    EXPECT_EQ(model->components[2].points.size(), 4u);
    // The box takes the smallest and largest value on each axis by itself, so its corners need not
    // be points of the model: (5, 0, 1) and (2, 9, 3) give (2, 0, 1) as the lower one.
    EXPECT_EQ(model->box.min, (Vec3{2, 0, 1}));
    EXPECT_EQ(model->box.max, (Vec3{5, 9, 3}));
}

TEST(ModelImport, RefusesScenesThatAskForTooMuch)
{
    // Each group uses the one before it twice, so a few lines of text stand for 2 to the power of
    // 39 copies of the first. The builder must stop while it counts and not after it has built
    // them.
    std::string doubling = "DEF a0 Group { Translation { } }\n";
    for (int i = 1; i < 40; ++i) {
        const std::string last = " USE a" + std::to_string(i - 1);
        doubling += "DEF a" + std::to_string(i) + " Group {" + last + last + " }\n";
    }
    // There are three points, so an index of 9 leads nowhere.
    const std::string points = "Coordinate3 { point [ 0 0 0, 1 0 0, 1 1 0 ] }";
    // A negative index other than the end mark -1 is refused like one that is too large. 65536 *
    // 65536 is 2 to the power of 32, which would wrap to 0 in 32 bits and look like an empty mesh.
    // A group that uses itself would nest without end, so the limit on depth catches it.
    const struct {
        std::string scene, reason;
    } cases[] = {
        {"IndexedFaceSet { }", "in no list"},
        {points + "IndexedFaceSet { coordIndex [ 0 1 9 -1 ] }", "in no list"},
        {points + "IndexedFaceSet { coordIndex [ 0 1 -7 2 ] }", "in no list"},
        {points + "FaceSet { numVertices [ 2000000000 ] }", "without points"},
        {points + "QuadMesh { verticesPerRow 65536 verticesPerColumn 65536 }", "without points"},
        {points + "QuadMesh { startIndex -9 verticesPerRow 2 verticesPerColumn 2 }",
         "without points"},
        {"Coordinate3 { point [ 1e30 0 0 ] }", "lies nowhere"},
        {"Pivot { center 1e38 0 0 }", "lies nowhere"},
        {"Pivot { axis1 0 1e38 0 }", "lies nowhere"},
        {points +
             "CamoSwitch { TextureCoordinate2 { point [ 0 0, 1 0, 1 1 ] } TextureCoordinate2 { } }"
             "IndexedFaceSet { coordIndex [ 0 1 2 -1 ] }",
         "in no list"},
        {"Separator { ComponentInfo { type 99 } }", "unknown type"},
        {"Hardpoint { type -1 }", "unknown type"},
        {"DEF top Separator { Separator { USE top } }", "too deep"},
        {doubling, "multiply"},
    };
    for (const auto& [scene, reason] : cases) {
        try {
            // The model is thrown away, since only the exception matters here.
            Import(scene);
            ADD_FAILURE() << "built " << scene.substr(0, 80);
        } catch (const ModelError& error) {
            EXPECT_THAT(error.what(), HasSubstr(reason)) << scene.substr(0, 80);
        }
    }
    // Names that lead to each other, or nowhere, do no harm.
    EXPECT_EQ(Import("DEF a USE b DEF b USE a USE nobody")->nodes.size(), 3u);
}

}  // namespace
