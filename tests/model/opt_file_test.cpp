// Model files: what was written is read again, old layouts move up, and damage does no harm.
#include "model/opt_file.h"

#include <gmock/gmock.h>
#include <random>

#include "model/import.h"
#include "support/fresh_home.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// ---------------------------------------------------------------- files made by other programs

// A node of a file that is put together by hand. Addresses count from kBase, and a node's children
// lie before its data, unlike in files of ours.
struct FileNode {
    NodeKind kind;
    std::string data;
    int count = 1;
    std::vector<FileNode> children = {};
    std::string name = "";
};

template <class... T>
std::string Pack(const T&... values)
{
    std::string bytes;
    (bytes.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
    return bytes;
}

constexpr std::uint32_t kBase = 0x00a10000;

class FileBody {
public:
    explicit FileBody(const std::vector<FileNode>& nodes)
    {
        bytes_ = Pack(kBase, std::uint16_t{9}, static_cast<std::int32_t>(nodes.size()), kBase + 14);
        AddNodes(nodes);
    }
    const std::string& Bytes() const { return bytes_; }

private:
    std::uint32_t Place() const { return kBase + static_cast<std::uint32_t>(bytes_.size()); }
    void Put(std::size_t at, const std::string& bytes) { bytes_.replace(at, bytes.size(), bytes); }

    void AddNodes(const std::vector<FileNode>& nodes)
    {
        std::size_t list = bytes_.size();
        bytes_.append(4 * nodes.size(), '\0');
        for (const FileNode& node : nodes) {
            Put(list, Pack(Place()));
            list += 4;
            AddNode(node);
        }
    }

    void AddNode(const FileNode& node)
    {
        const std::size_t start = bytes_.size();
        bytes_.append(24, '\0');
        const std::uint32_t children = node.children.empty() ? 0 : Place();
        AddNodes(node.children);
        const std::uint32_t data = Place();
        bytes_ += node.data;
        const std::uint32_t name = node.name.empty() ? 0 : Place();
        if (name) bytes_ += node.name + '\0';
        Put(start, Pack(name, node.kind, static_cast<std::int32_t>(node.children.size()), children,
                        node.count, data));
    }

    std::string bytes_;
};

std::string MakeFile(std::int32_t marker, const std::vector<FileNode>& nodes)
{
    const std::string body = FileBody(nodes).Bytes();
    const auto size = static_cast<std::int32_t>(body.size());
    return (marker < 0 ? Pack(marker, size) : Pack(size)) + body;
}

FileNode MakePoints(const std::vector<Vec3>& points)
{
    std::string data;
    for (const Vec3& point : points) data += Pack(point);
    return {NodeKind::Coordinate3, data, static_cast<int>(points.size())};
}

// Triangles in the oldest layout: no indexes of normals, a normal for every point.
FileNode MakeTriangles(const std::vector<std::array<int, 3>>& triangles, int points)
{
    std::string faces, normals, axes;
    int edge = 0;
    for (const auto& [a, b, c] : triangles) {
        faces += Pack(a, b, c, -1, edge, edge + 1, edge + 2, -1, a, b, c, -1);
        normals += Pack(Vec3{0, 1, 0});
        axes += Pack(TextureAxes{{1, 0, 0}, {0, 0, 1}});
        edge += 3;
    }
    std::string vertex_normals;
    for (int i = 0; i < points; ++i) vertex_normals += Pack(Vec3{0, 1, static_cast<float>(i)});
    return {NodeKind::IndexedFaceSet, Pack(edge) + faces + normals + axes + vertex_normals,
            static_cast<int>(triangles.size())};
}

FileNode MakeTexture(char color)
{
    return {NodeKind::Texture2, Pack(TextureHeader{.width = 8, .height = 8}) +
                                    std::string(64, color) + std::string(12288, 'c')};
}

FileNode MakeGroup(NodeKind kind, std::vector<FileNode> children)
{
    return {kind, "", 1, std::move(children)};
}

// A component as it was once made: every level of detail has points of its own.
std::vector<FileNode> MakeOldCraft()
{
    const FileNode fine =
        MakeGroup(NodeKind::Separator,
                  {MakePoints({{0, 0, 0}, {10, 0, 0}, {10, 0, 20}, {0, 0, 20}}), MakeTexture(1),
                   MakeTriangles({{0, 1, 2}}, 4), MakeTexture(2), MakeTriangles({{0, 2, 3}}, 4),
                   MakeGroup(NodeKind::CamoSwitch,
                             {MakeGroup(NodeKind::Separator, {MakeTriangles({{1, 2, 3}}, 4)}),
                              MakeGroup(NodeKind::Separator, {MakeTriangles({{3, 2, 1}}, 4)})}),
                   MakeTriangles({{0, 2, 1}, {1, 3, 0}}, 4)});
    const FileNode coarse = MakeGroup(
        NodeKind::Separator,
        {MakePoints({{0, -5, 0}, {10, 0, 0}, {0, 0, 20}}), MakeTriangles({{0, 1, 2}}, 3)});
    FileNode levels = MakeGroup(NodeKind::LevelOfDetail, {fine, coarse});
    levels.data = Pack(.5f, 0.f);
    levels.count = 2;
    return {levels};
}

// ---------------------------------------------------------------- the upgrade

std::vector<std::size_t> CountFaces(const ModelNode& node)
{
    std::vector<std::size_t> counts;
    if (node.faces) counts.push_back(node.faces->faces.size());
    for (const auto& child : node.children)
        for (std::size_t count : CountFaces(*child)) counts.push_back(count);
    return counts;
}

std::int32_t FirstWord(const std::string& file)
{
    std::int32_t word = 0;
    std::memcpy(&word, file.data(), std::min(file.size(), sizeof word));
    return word;
}

TEST(ModelUpgrade, MovesAFileUpOneLayoutWithEachLoad)
{
    const FreshHome home;
    const std::string oldest = MakeFile(0, MakeOldCraft());
    home.Put("home/craft.opt", oldest);
    const auto load = [] {
        auto model = LoadModel("craft.opt");
        EXPECT_EQ(model->components.size(), 1u);
        EXPECT_EQ(model->box.min, (Vec3{0, -5, 0}));
        EXPECT_EQ(model->box.max, (Vec3{10, 0, 20}));
        // The third texture face joins the second; those of the colour switch stay by themselves.
        EXPECT_THAT(CountFaces(*model->nodes[0]), ElementsAre(1, 1, 1, 1, 2, 1));
        EXPECT_EQ(model->components[0].hit_surfaces.size(), 5u);
        return model;
    };
    const auto model = load();
    const std::string previous = home.Get("home/craft.opt");
    EXPECT_EQ(FirstWord(previous), -1);
    EXPECT_EQ(home.Get("home/craft.op0"), oldest);

    load();
    const std::string current = home.Get("home/craft.opt");
    EXPECT_EQ(FirstWord(current), -2);
    EXPECT_EQ(current.substr(4), previous.substr(4));
    EXPECT_EQ(home.Get("home/craft.op1"), previous);

    load();
    EXPECT_EQ(home.Get("home/craft.opt"), current);

    // A corner keeps its place and its normal.
    const ModelNode& component = *model->nodes[0];
    const ModelFace& face = component.children[3]->children[0]->children[1]->faces->faces[0];
    EXPECT_EQ(component.children[0]->Points()[face.vertex[2]], (Vec3{10, 0, 20}));
    EXPECT_EQ(component.children[2]->Points()[face.normal[2]], (Vec3{0, 1, 2}));
}

TEST(ModelUpgrade, NeverLosesTheOnlyCopy)
{
    const FreshHome home;
    const std::string oldest = MakeFile(0, MakeOldCraft());
    home.Put("home/craft.opt", oldest);
    std::filesystem::create_directories(home.Folder() / "home/craft.op0/in the way");
    EXPECT_NE(LoadModel("craft.opt"), nullptr);
    EXPECT_EQ(home.Get("home/craft.opt"), oldest);

    // What lies where nothing can be written is upgraded every time.
    home.Put("own/other.opt", oldest);
    std::filesystem::remove_all(home.Folder() / "home");
    EXPECT_NE(LoadModel("other.opt"), nullptr);
    EXPECT_EQ(home.Get("own/other.opt"), oldest);
}

// ---------------------------------------------------------------- writing and reading

std::unique_ptr<Model> MakeOneOfEverything()
{
    return BuildModelFromInventor(ParseInventorFile(R"(#Inventor V2.1 ascii
        Texture2 { }
        DEF hull Separator {
            ComponentInfo { type 1 flags 3 size 9 9 9 maxvector 9 9 9 groupid 2 }
            Pivot { center 1 2 3 axis1 0 0 32768 }
            DEF points Coordinate3 { point [ 0 0 0, 9 0 0, 9 0 9, 0 0 9 ] }
            TextureCoordinate2 { point [ 0 0, 1 0, 1 1, 0 1 ] }
            Material { } MaterialBinding { value PER_FACE } BaseColor { }
            Transform { } Translation { } Rotation { } Scale { } NormalBinding { value 1 }
            LevelOfDetail { screenArea [ 2 1 ]
                Group { DEF skin Texture2 { } IndexedFaceSet { coordIndex [ 0 1 2 3 -1 ] } }
                Group { USE skin CamoSwitch { Texture2 { } } FaceSet { numVertices [ 4 ] } } }
            Hardpoint { type HARDPOINT_COCKPIT point 4 5 6 } }
        Separator { USE points Normal { vector [ 0 1 0, 0 1 0, 0 1 0, 0 1 0 ] }
            TriangleStripSet { numVertices [ 4 ] } }
        Separator { USE points QuadMesh { verticesPerRow 2 verticesPerColumn 2 } })"));
}

TEST(OptFile, IsReadAsItWasWritten)
{
    const auto model = MakeOneOfEverything();
    model->nodes[1]->children[12]->children[1]->children[1]->children[0]->texture->shades =
        model->nodes[0]->texture->shades;  // two textures, one table
    const auto file = WriteOptModel(*model);
    const OptModel read = ReadOptModel(file);
    FinishModel(*read.model);
    EXPECT_EQ(WriteOptModel(*read.model), file);
    EXPECT_EQ(read.model->components[2].hit_surfaces[0].faces->vertex_normals.size(), 6u);
    EXPECT_EQ(read.model->components[0].hardpoints[0].type, 31);
    EXPECT_LT(file.size(), 40000u);
}

// ---------------------------------------------------------------- damage

TEST(OptFile, IsRefusedWithAReasonWhenItIsNotWhole)
{
    FileNode deep = MakeGroup(NodeKind::Group, {});
    for (int i = 0; i < 200; ++i) deep = MakeGroup(NodeKind::Group, {deep});
    FileNode lists = MakePoints({{0, 0, 0}});
    lists.count = 0x40000000;
    FileNode negative = lists;
    negative.count = -1;
    FileNode circle = MakeGroup(NodeKind::Group, {{NodeKind::Use, std::string("me\0", 3)}});
    circle.name = "me";
    std::string twice =
        MakeFile(-2, {MakeGroup(NodeKind::Group, {}), MakeGroup(NodeKind::Group, {})});
    twice.replace(8 + 14, 4, twice.substr(8 + 18, 4));
    const struct {
        std::string file, reason;
    } cases[] = {
        {"", "breaks off"},
        {Pack(-2, 5000) + "short", "breaks off"},
        {Pack(-2, -7), "breaks off"},
        {MakeFile(-2, {{static_cast<NodeKind>(26), ""}}), "unknown kind"},
        {MakeFile(-2, {lists}), "outside of it"},
        {MakeFile(-2, {negative}), "negative length"},
        {MakeFile(-2, {deep}), "too deep"},
        {MakeFile(-2, {circle}), "too deep"},
        {MakeFile(-1, {MakeTriangles({{0, 1, 2}}, 0)}), "outside of it"},
        {MakeFile(0, {MakeTriangles({{0, 1, 2}}, 0)}), "in no list"},
        {MakeFile(0, {MakePoints({{0, 0, 0}}), MakeTriangles({{0, 1, 2}}, 1)}), "in no list"},
        {twice, "two places"},
    };
    for (const auto& [file, reason] : cases) {
        try {
            const OptModel read =
                ReadOptModel({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()});
            FinishModel(*read.model);
            ADD_FAILURE() << "read what should say " << reason;
        } catch (const ModelError& error) {
            EXPECT_THAT(error.what(), HasSubstr(reason));
        }
    }
}

// Puts wild values, wrong places and wrong ends into a file.
std::string Damage(std::string file, std::mt19937& random)
{
    constexpr std::uint32_t kWild[] = {0,          1,          2,          7,         14,
                                       0x7fffffff, 0x80000000, 0xffffffff, 0x7fc00000};
    for (std::uint32_t hits = 1 + random() % 4; hits > 0 && !file.empty(); --hits) {
        const std::size_t place = random() % file.size();
        switch (random() % 5) {
            case 0:
                file.resize(place);
                break;
            case 1:
                file[place] = static_cast<char>(random());
                break;
            case 2:
                file.insert(place, file.substr(random() % file.size(), random() % 64));
                break;
            default:
                if (place + 4 <= file.size())
                    file.replace(place, 4,
                                 Pack(random() % 2 ? kWild[random() % std::size(kWild)]
                                                   : random() % static_cast<std::uint32_t>(
                                                                    2 * file.size())));
        }
    }
    return file;
}

TEST(DamagedModels, AreReadOrRefusedAndNothingElse)
{
    const std::vector<std::uint8_t> written = WriteOptModel(*MakeOneOfEverything());
    const std::string sound[] = {
        {written.begin(), written.end()},
        MakeFile(-2, {MakePoints({{0, 0, 0}, {1, 1, 1}}),
                      MakeGroup(NodeKind::Group, {MakePoints({{1, 2, 3}})})}),
        MakeFile(0, MakeOldCraft())};
    int refused = 0;
    for (unsigned seed = 0; seed < 4000; ++seed) {
        std::mt19937 random(seed);
        const std::string file = Damage(sound[seed % std::size(sound)], random);
        try {
            OptModel read =
                ReadOptModel({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()});
            FinishModel(*read.model);
            if (read.layout != OptLayout::Current) ConvertModel(*read.model);
        } catch (const ModelError&) {
            ++refused;
        }
    }
    EXPECT_GT(refused, 1000);
}

TEST(DamagedModels, AreImportedOrRefusedAndNothingElse)
{
    const std::string sound = R"(#Inventor V2.1 ascii
        DEF hull Separator { Coordinate3 { point [ 0 0 0, 9 0 0, 9 0 9, 0 0 9 ] }
            LevelOfDetail { screenArea [ 2 1 ] Group { USE hull2 } Scale { scaleFactor 1 2 3 } }
            IndexedFaceSet { coordIndex [ 0 1 2 3 -1 ] textureCoordIndex [ 0 1 2 3 -1 ] }
            DEF hull2 QuadMesh { startIndex 0 verticesPerRow 2 verticesPerColumn 2 }
            Material { diffuseColor [ 1 0 0 0 1 0 ] } ComponentInfo { type COMPTYPE_WING } })";
    int refused = 0;
    for (unsigned seed = 0; seed < 1000; ++seed) {
        std::mt19937 random(seed);
        try {
            BuildModelFromInventor(ParseInventorFile(Damage(sound, random)));
        } catch (const ModelError&) {
            ++refused;
        }
    }
    EXPECT_GT(refused, 300);
}

}  // namespace
