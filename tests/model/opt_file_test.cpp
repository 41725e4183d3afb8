// Model files: what was written is read again, old layouts move up, and no player's file is lost.
#include "model/opt_file.h"

#include <algorithm>
#include <gmock/gmock.h>

#include "support/fresh_home.h"
#include "support/model_files.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// ---------------------------------------------------------------- the upgrade

std::vector<std::size_t> CountFaces(const ModelNode& node)
{
    // Depth first, with a node's own list ahead of its children's, so the position of a number in
    // the result tells which list it came from.
    std::vector<std::size_t> counts;
    if (node.Faces()) counts.push_back(node.Faces()->faces.size());
    for (const auto& child : node.children)
        for (std::size_t count : CountFaces(*child)) counts.push_back(count);
    return counts;
}

// Copies no more bytes than the file has, so a file shorter than four bytes leaves the rest of the
// word zero.
std::int32_t FirstWord(const std::string& file)
{
    std::int32_t word = 0;
    std::memcpy(&word, file.data(), std::min(file.size(), sizeof word));
    return word;
}

// Three loads walk the whole way: the first writes layout -1 and keeps the original as .op0, the
// second writes -2 and keeps its predecessor as .op1, and the third changes nothing.
TEST(ModelUpgrade, MovesAFileUpOneLayoutWithEachLoad)
{
    const FreshHome home;
    const std::string oldest = MakeFile(0, MakeOldCraft());
    home.Put("home/craft.opt", oldest);
    // The same checks run on each load, so the model has to come out alike from each of the three
    // layouts.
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
    // The two newer layouts differ only in their first word here, so the comparison skips those
    // four bytes.
    EXPECT_EQ(current.substr(4), previous.substr(4));
    EXPECT_EQ(home.Get("home/craft.op1"), previous);

    load();
    EXPECT_EQ(home.Get("home/craft.opt"), current);

    // A corner keeps its place and its normal.
    const ModelNode& component = *model->nodes[0];
    // A face holds indices, not places: its vertex numbers point into the list in children[0] and
    // its normal numbers into the one in children[2]. The upgrade may join faces, but it has to
    // leave these indices pointing at the same values.
    const ModelFace& face = component.children[3]->children[0]->children[1]->Faces()->faces[0];
    EXPECT_EQ(component.children[0]->Points()[face.vertex[2]], (Vec3{10, 0, 20}));
    EXPECT_EQ(component.children[2]->Points()[face.normal[2]], (Vec3{0, 1, 2}));
}

TEST(ModelUpgrade, NeverLosesTheOnlyCopy)
{
    const FreshHome home;
    const std::string oldest = MakeFile(0, MakeOldCraft());
    home.Put("home/craft.opt", oldest);
    // A folder takes the name that the backup needs, and the folder inside keeps it from being
    // empty, so it can't simply be removed or replaced. Without a backup the original has to stay
    // as it is, though the model still loads.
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

TEST(OptFile, IsReadAsItWasWritten)
{
    const auto model = MakeOneOfEverything();
    model->nodes[1]->children[12]->children[1]->children[1]->children[0]->GetTexture()->shades =
        model->nodes[0]->GetTexture()->shades;  // two textures, one table
    // Comparing the bytes of a second writing covers whatever the writer stores, without naming
    // each field. A value that the reader drops or changes shows up as a difference.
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
    // Each pass copies the tree so far into a new parent, which makes 201 groups one inside the
    // other.
    FileNode deep = MakeGroup(NodeKind::Group, {});
    for (int i = 0; i < 200; ++i) deep = MakeGroup(NodeKind::Group, {deep});
    // The list holds one point but claims 0x40000000. For any element size divisible by four, the
    // low 32 bits of the product are zero, so a check in 32-bit arithmetic would find that it
    // fits.
    FileNode lists = MakePoints({{0, 0, 0}});
    lists.count = 0x40000000;
    FileNode negative = lists;
    negative.count = -1;
    // The group contains a reference to itself. Following it never reaches an end, so it is the
    // limit on depth that stops the reader. The explicit length of 3 keeps the closing zero in the
    // name.
    FileNode circle = MakeGroup(NodeKind::Group, {{NodeKind::Use, std::string("me\0", 3)}});
    circle.name = "me";
    std::string twice =
        MakeFile(-2, {MakeGroup(NodeKind::Group, {}), MakeGroup(NodeKind::Group, {})});
    // Past the eight bytes of the file's head, the word at 18 is copied over the one at 14. Both
    // entries then lead to the same group, which the reader has to notice.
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
    // The reading and the finishing share one try block, since either may be the step that finds
    // the damage. The failure line is reached only if neither throws, and an exception of another
    // type isn't caught here.
    for (const auto& [file, reason] : cases) {
        try {
            const OptModel read =
                ReadOptModel({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()});
            FinishModel(*read.model);
            ADD_FAILURE() << "read what should say " << reason;
        } catch (const ModelError& error) {
            // The text is checked too, so a file that is refused for some other reason than the
            // intended one fails the test.
            EXPECT_THAT(error.what(), HasSubstr(reason));
        }
    }
}

// ---------------------------------------------------------------- whose file it is

TEST(OptFile, IsImportedAgainOnlyWhenTheProgramMadeIt)
{
    // The far point tells the origin of a loaded model: this file reaches to 7, while the source
    // that is put beside it reaches to 9.
    const std::string his = MakeFile(-2, {MakePoints({{0, 0, 0}, {7, 7, 7}})});
    constexpr float kRefused = 0, kHis = 7, kImported = 9;  // sides of the model's box
    // The side says which model the load returns, and stays says whether the file keeps the bytes
    // that were put there. The two are independent: a damaged file that the program made gives the
    // imported model and still stays.
    const struct {
        const char *what, *name;
        bool imported_before;
        std::string put;
        float side;
        bool stays;
    } cases[] = {
        {"brought", "a.opt", false, his, kHis, true},
        {"brought later", "a.opt", true, his, kHis, true},
        {"brought and damaged", "a.opt", false, his.substr(0, 30), kRefused, true},
        {"made and cut short", "a.opt", true, Pack(-2), kImported, false},
        {"made and damaged", "a.opt", true, "rubbish", kImported, true},
        {"a pilot", "a.pl2", false, "his career", kRefused, true},
    };
    for (const auto& [what, name, imported_before, put, side, stays] : cases) {
        const FreshHome home;
        home.Put("own/a.iv", "#Inventor V2.1 ascii\nCoordinate3 { point [ 0 0 0, 9 9 9 ] }");
        // The first load leaves a converted file behind, and its bytes are kept as made. The put
        // that follows replaces that file, and where it is not to stay, a new import has to bring
        // back exactly those bytes.
        if (imported_before) LoadModel(name);
        const std::string file = std::string("home/") + name;
        const std::string made = home.Get(file);
        home.Put(file, put);
        const auto source = home.Folder() / "own/a.iv";
        // An hour makes the source clearly newer than the file, so these files stay in spite of a
        // newer source. The one that was cut short is replaced even without this.
        if (stays) last_write_time(source, last_write_time(source) + std::chrono::hours(1));
        const auto model = LoadModel(name);
        // A refused load gives no model, which counts as side 0 and so can't be mistaken for
        // either file.
        EXPECT_EQ(model ? model->box.max.x : kRefused, side) << what;
        EXPECT_EQ(home.Get(file), stays ? put : made) << what;
    }
}

TEST(OptFile, IsNeverWrittenUnderTheNameOfAnotherKindOfFile)
{
    // The picture of a scene is found by its base name, so the load succeeds, but the extension
    // asked for is that of a pilot. The result must stay in memory only.
    const FreshHome home;
    home.Put("home/Odran0.iv", "#Inventor V2.1 ascii\nSeparator { }");
    EXPECT_NE(LoadModel("Odran0.pl2"), nullptr);
    EXPECT_FALSE(platform::FindFile("Odran0.pl2"));
}

}  // namespace
