// The data builder as a program: what it makes, what it leaves alone and what it complains about.
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <map>
#include <sstream>

#include "support/fresh_home.h"

namespace fs = std::filesystem;
using testing::HasSubstr;

namespace {

// Runs the real builder on folders in a fresh home. A test writes sources, calls Build and then
// looks at the exit status, at what was said and at the output folder. GoogleTest makes a new
// fixture for each test, so none sees the files of another, while several builds within a test
// share their output, which is how the tests see what a second run does.
class DataBuilder : public testing::Test {
protected:
    fs::path Source(const std::string& name) const { return home_.Folder() / "sources" / name; }
    fs::path Output(const std::string& name) const { return home_.Folder() / "output" / name; }
    void WriteSource(const std::string& name, const std::string& text) const
    {
        home_.Put("sources/" + name, text);
    }
    std::string ReadOutput(const std::string& name) const { return home_.Get("output/" + name); }

    // The exit status, and all that the program wrote, with its errors among the rest.
    struct Result {
        int status;
        std::string said;
    };
    // Takes any two folders, for the test that builds the real content; the others use the short
    // form below.
    Result Build(const fs::path& sources, const fs::path& output) const
    {
        // The builder is found from the place of the running test, not from the working directory:
        // a test in /b/tests runs /b/tests/../tools/databuild.
        const fs::path program =
            fs::read_symlink("/proc/self/exe").parent_path() / "../tools/databuild";
        // The paths reach the shell as quoted variables, so that a space or a dollar sign in one
        // of them is not taken for part of the command.
        setenv("BUILDER", program.c_str(), 1);
        setenv("SOURCES", sources.c_str(), 1);
        setenv("OUTPUT", output.c_str(), 1);
        FILE* pipe = popen(R"("$BUILDER" "$SOURCES" "$OUTPUT" 2>&1)", "r");
        Result result{0, {}};
        // An int, as EOF must differ from every byte that can come.
        for (int letter; (letter = std::fgetc(pipe)) != EOF;)
            result.said += static_cast<char>(letter);
        // Comes after all output was read: closing earlier could cut the program off in the middle
        // of writing. pclose gives a wait status, from which the exit code is taken.
        result.status = WEXITSTATUS(pclose(pipe));
        return result;
    }
    Result Build() const { return Build(Source(""), Output("")); }

    FreshHome home_;
};

TEST_F(DataBuilder, MakesTheSameBytesOfTheWholeContentAgain)
{
    // Two separate folders, so the second run finds nothing of the first to keep and has to make
    // everything itself.
    ASSERT_EQ(Build("data", Output("first")).status, 0);
    ASSERT_EQ(Build("data", Output("second")).status, 0);
    int files = 0;
    for (const auto& entry : fs::recursive_directory_iterator(Output("first"))) {
        if (!entry.is_regular_file()) continue;
        const std::string name = fs::relative(entry.path(), Output("first")).string();
        // Compared outside of the macro, so a difference prints the file's name and not its bytes.
        EXPECT_TRUE(ReadOutput("first/" + name) == ReadOutput("second/" + name)) << name;
        ++files;
    }
    // An empty folder would pass the loop above without one comparison.
    EXPECT_GT(files, 1000);
}

TEST_F(DataBuilder, MakesOnlyWhatChangedAndRemovesWhatLostItsSource)
{
    WriteSource("credits.txt", "one\n");
    WriteSource("joystick.txt", "two\n");
    WriteSource("audio/sfx/click.wav", "three");
    ASSERT_EQ(Build().status, 0);
    EXPECT_EQ(ReadOutput("sfx/click.wav"), "three");
    // With nothing changed the builder has nothing to say.
    EXPECT_EQ(Build().said, "");

    // Taken before the source is written again, to show below that the output was not.
    const auto old_time = fs::last_write_time(Output("joystick.txt"));
    WriteSource("credits.txt", "another\n");
    WriteSource("joystick.txt",
                "two\n");  // touched, but equal: files that depend on it stay current
    fs::remove(Source("audio/sfx/click.wav"));
    // Only credits.txt counts: joystick.txt has the same content as before, and the removed sound
    // is not a written file.
    EXPECT_EQ(Build().said, "data: 1 files written\n");
    EXPECT_EQ(ReadOutput("credits.txt"), "another\n");
    EXPECT_EQ(fs::last_write_time(Output("joystick.txt")), old_time);
    // The folder goes with its last file.
    EXPECT_FALSE(fs::exists(Output("sfx")));

    // An output that is gone is made again, though its source is unchanged.
    fs::remove(Output("credits.txt"));
    EXPECT_EQ(Build().said, "data: 1 files written\n");
}

TEST_F(DataBuilder, TouchesNothingOutsideOfItsFolder)
{
    // Lies beside the output folder, so that this full path and "../ember.img" from within the
    // output both lead to it.
    std::string victim = (home_.Folder() / "ember.img").string();
    fs::create_directories(Source("art/flight"));
    fs::copy("data/art/flight/sprites", Source("art/flight/sprites"), fs::copy_options::recursive);
    // Puts the file outside in place, names it as an output in the list and builds twice, as both
    // writing and removing could reach it. The answer is what the first build said.
    const auto build_as = [&](const std::string& name) {
        home_.Put("ember.img", "mine");
        WriteSource("graphics_lists.tsv",
                    "list\tline\tfile_640\tfile_320\tcontent\tframes\n0\t0\t" + name +
                        "\tember_s.img\timages\t1\n");
        const std::string said = Build().said;
        Build();  // removes what is stale, by the names that it kept
        EXPECT_EQ(home_.Get("ember.img"), "mine") << name;
        return said;
    };
    for (const std::string& name : {victim, std::string("../ember.img")})
        EXPECT_THAT(build_as(name), HasSubstr("is no name for a file of the game"));
    // With a space before it, the path need not bring the complaint; what counts is that the file
    // stays as it was.
    build_as(' ' + victim);

    // A slash would part the source's name below into folders, so the path is written with
    // backslashes to fit into a single file name.
    std::ranges::replace(victim, '/', '\\');  // which the builder turns back
    // The line break is part of the file's name: wherever that is written out as it is, the rest
    // of it stands as a line of its own.
    WriteSource("audio/sfx/two\noutput 1 1 " + victim, "theirs");
    build_as("ember.img");
}

TEST_F(DataBuilder, NamesTheWrongLineUntilItIsMended)
{
    const std::string texts = "// Menus\n0 = Start\n1 = Stop\n";
    WriteSource("fronttxt.src", texts);
    ASSERT_EQ(Build().status, 0);
    // The comment is no text: numbers 0 and 1 become the first two lines.
    EXPECT_THAT(ReadOutput("fronttxt.txt"), testing::StartsWith("Start\nStop\n\n"));

    WriteSource("fronttxt.src", texts + "nonsense\n1 = Stop again\n");
    // The second run has the same sources and must complain again, so a failed source may not pass
    // for one that is done.
    for (int run = 0; run < 2; ++run) {
        const auto [status, said] = Build();
        EXPECT_EQ(status, 1);
        EXPECT_THAT(said, HasSubstr("fronttxt.src:4: is not \"number = text\""));
        EXPECT_THAT(said, HasSubstr("fronttxt.src:5: text 1 stands here again"));
    }
    // What the last good build made stays while its source is wrong, and goes only with the source
    // itself, as shown below.
    EXPECT_TRUE(fs::exists(Output("fronttxt.txt")));

    WriteSource("fronttxt.src", texts);
    EXPECT_EQ(Build().status, 0);
    fs::remove(Source("fronttxt.src"));
    EXPECT_EQ(Build().status, 0);
    EXPECT_FALSE(fs::exists(Output("fronttxt.txt")));
}

TEST_F(DataBuilder, RefusesWhatWouldBeLostFromTheTablesOfModels)
{
    // The tables here are written with spaces to be readable and get their tabs now, so no cell
    // can hold a space.
    const auto write = [this](const std::string& name, std::string table) {
        std::ranges::replace(table, ' ', '\t');
        WriteSource(name, table);
    };
    // A small set that builds without complaint. The tables refer to each other, by the shape
    // "box" and the skin "hull" among others, so a change in one can break what another one needs.
    const std::map<std::string, std::string> tables = {
        {"models.tsv", "shape lod\nbox 0,0,0\n"},
        {"model_parts.tsv",
         "shape part solid comp_type name form x y z sx sy sz flags group pivot\n"
         "box 0 0 3 hull 4:y:100,100 0 0 0 9 9 9 0 1 -\n"},
        {"model_points.tsv", "shape part point x y z\nbox 0 gun 1 2 3\n"},
        {"model_fittings.tsv",
         "model form x y z sx sy sz skin\nbox 4:y:100,100 0 0 9 9 9 9 hull@fit\n"},
        {"graphics_lists.tsv",
         "list line file_640 file_320 content shape size paint guns tubes\n"
         "0 0 box.opt box.opt model box 9 plain 1 -\n"},
        {"art/flight/texture_map.tsv",
         "shape part solid top bottom sides nose tail inner\n"
         "box 0 0 hull@fit hull@400 hull@400 hull@400 hull@400 -\n"},
        {"art/flight/texture_files.tsv",
         "paint role markings0 markings1 markings2 markings3\nplain hull hull.png - - -\n"},
        {"art/flight/hull.png", "picture"},
    };
    for (const auto& [name, table] : tables) write(name, table);
    // The build after the << runs only when the check fails, to show the reason.
    ASSERT_EQ(Build().status, 0) << Build().said;

    const struct {
        std::string name, old_text, new_text, complaint;
    } cases[] = {
        {"models.tsv", "box 0,0,0\n", "box 0,0,0\nbox 1,0,0\n", "3: this shape stands further up"},
        {"model_parts.tsv", "-\n", "-\nbox 0 0 5 fin 4:y:100,100 0 0 0 9 9 9 0 1 -\n", "3: \"0\""},
        {"model_parts.tsv", "4:y:100,100", "4:y:100", "2: the form is not known"},
        {"model_parts.tsv", "9 9 9", "9 0 9", "2: a solid has a size along every axis"},
        {"model_points.tsv", "gun 1", "gun ", "2: \"\" is no number"},
        {"model_points.tsv", "gun 1", "gun nan", "2: \"nan\" is no number"},
        {"model_points.tsv", "gun", "gunn", "2: there is no point \"gunn\""},
        {"model_fittings.tsv", "\nbox", "\nbocks", "2: there is no model \"bocks\""},
        {"graphics_lists.tsv", "model", "modell", "2: there is no content \"modell\""},
        {"graphics_lists.tsv", "box.opt", "box", "2: a model's file ends in .opt"},
        {"graphics_lists.tsv", "1 -", "1,1 -", "2: the shape box has too few places for weapons"},
        {"art/flight/texture_map.tsv", "fit", "fitt", "2: \"hull@fitt\" is no skin"},
        {"art/flight/texture_files.tsv", "- - -", "- hull.png -", "2: a texture has one file, or"},
    };
    for (const auto& [name, old_text, new_text, complaint] : cases) {
        std::string table = tables.at(name);
        // Replaces the first match, so the old text must be long enough to hit the right cell.
        // Turning "gun 1" into "gun " leaves two spaces, hence two tabs with an empty cell between
        // them, which is the "" of the complaint.
        write(name, table.replace(table.find(old_text), old_text.size(), new_text));
        EXPECT_THAT(Build().said, HasSubstr(name + ':' + complaint));
        // The good table comes back, so that the next case has one mistake and not two.
        write(name, tables.at(name));
    }
}

// The place of a line in the flight's texts is its meaning.
TEST_F(DataBuilder, FindsLostLinesAndWrongPlacesInTheFlightTexts)
{
    std::ostringstream content;
    content << std::ifstream("data/strings.txt").rdbuf();
    const std::string texts = content.str();
    // Starts from the untouched texts at every call, so changes do not add up, and replaces the
    // first match only.
    const auto change = [&](const std::string& old_text, const std::string& new_text) {
        std::string changed = texts;
        changed.replace(changed.find(old_text), old_text.size(), new_text);
        WriteSource("strings.txt", changed);
        return Build();
    };
    std::string first;  // of the texts, with the line break before it
    // Skips the comments at the top and stops with the first real text still in the variable.
    for (std::istringstream lines(texts); std::getline(lines, first) && first.starts_with("//");)
        continue;
    // With the line break before it, the search finds this text only at the beginning of a line.
    first.insert(0, 1, '\n');
    const struct {
        std::string old_text, new_text, complaint;
    } cases[] = {
        {first + '\n', "\n",
         "lines were lost or added before this: they end in section 1, before its line 10"},
        {first + '\n', first + "\nMore\n",
         "lines were lost or added before this: they end in section 2, before its line 1"},
        {"&\\02", "", "for texts and numbers; it needs \"2"},
        {first, first + '\xe9', "only plain letters"},
        {"\nm ", "\n", "a craft's name begins with its gender"},
    };
    for (const auto& [old_text, new_text, complaint] : cases) {
        const auto [status, said] = change(old_text, new_text);
        EXPECT_EQ(status, 1);
        EXPECT_THAT(said, HasSubstr(complaint));
    }
    // Other words in the same number of lines are accepted, since every later text keeps its
    // place.
    EXPECT_EQ(change(first + '\n', "\nMotors\n").status, 0);
}

TEST_F(DataBuilder, FindsLostLinesInTheCraftReview)
{
    // Both entries have five lines after their heading; blank ones count, as in the second, which
    // has a name and four of them.
    WriteSource("specdesc.txt", "// 1\nTench\nus\nfast\nIt flies.\n\n// 2\nRudd\n\n\n\n\n");
    EXPECT_EQ(Build().status, 0);
    WriteSource("specdesc.txt", "// 1\nTench\nus\nIt flies.\n\n// 2\nRudd\n\n\n\n\n");
    EXPECT_THAT(Build().said, HasSubstr("specdesc.txt:6: lines were lost or added"));
}

TEST_F(DataBuilder, RefusesASecondElementInTheSamePlaceOfACockpit)
{
    const std::string first = "element\t0\t0\t1\t1\t0\t0\t0\t0\tradar\n";
    WriteSource("art/cockpit/CP640/tovcab.tsv", first);
    EXPECT_EQ(Build().status, 0);
    WriteSource("art/cockpit/CP640/tovcab.tsv", first + first);
    EXPECT_THAT(Build().said, HasSubstr("tovcab.tsv:2: this element stands further up"));
}

}  // namespace
