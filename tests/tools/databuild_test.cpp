// The data builder as a program: what it makes, what it leaves alone and what it complains about.
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sstream>

#include "support/fresh_home.h"

namespace fs = std::filesystem;
using testing::HasSubstr;

namespace {

class DataBuilder : public testing::Test {
protected:
    fs::path Source(const std::string& name) const { return home_.Folder() / "sources" / name; }
    fs::path Output(const std::string& name) const { return home_.Folder() / "output" / name; }
    void WriteSource(const std::string& name, const std::string& text) const
    {
        home_.Put("sources/" + name, text);
    }
    std::string ReadOutput(const std::string& name) const { return home_.Get("output/" + name); }

    struct Result {
        int status;
        std::string said;
    };
    Result Build(const fs::path& sources, const fs::path& output) const
    {
        const fs::path program =
            fs::read_symlink("/proc/self/exe").parent_path() / "../tools/databuild";
        setenv("BUILDER", program.c_str(), 1);
        setenv("SOURCES", sources.c_str(), 1);
        setenv("OUTPUT", output.c_str(), 1);
        FILE* pipe = popen(R"("$BUILDER" "$SOURCES" "$OUTPUT" 2>&1)", "r");
        Result result{0, {}};
        for (int letter; (letter = std::fgetc(pipe)) != EOF;)
            result.said += static_cast<char>(letter);
        result.status = WEXITSTATUS(pclose(pipe));
        return result;
    }
    Result Build() const { return Build(Source(""), Output("")); }

    FreshHome home_;
};

TEST_F(DataBuilder, MakesTheSameBytesOfTheWholeContentAgain)
{
    ASSERT_EQ(Build("data", Output("first")).status, 0);
    ASSERT_EQ(Build("data", Output("second")).status, 0);
    int files = 0;
    for (const auto& entry : fs::recursive_directory_iterator(Output("first"))) {
        if (!entry.is_regular_file()) continue;
        const std::string name = fs::relative(entry.path(), Output("first")).string();
        EXPECT_TRUE(ReadOutput("first/" + name) == ReadOutput("second/" + name)) << name;
        ++files;
    }
    EXPECT_GT(files, 1000);
}

TEST_F(DataBuilder, MakesOnlyWhatChangedAndRemovesWhatLostItsSource)
{
    WriteSource("credits.txt", "one\n");
    WriteSource("joystick.txt", "two\n");
    WriteSource("audio/sfx/click.wav", "three");
    ASSERT_EQ(Build().status, 0);
    EXPECT_EQ(ReadOutput("sfx/click.wav"), "three");
    EXPECT_EQ(Build().said, "");

    const auto old_time = fs::last_write_time(Output("joystick.txt"));
    WriteSource("credits.txt", "another\n");
    WriteSource("joystick.txt",
                "two\n");  // touched, but equal: files that depend on it stay current
    fs::remove(Source("audio/sfx/click.wav"));
    EXPECT_EQ(Build().said, "data: 1 files written\n");
    EXPECT_EQ(ReadOutput("credits.txt"), "another\n");
    EXPECT_EQ(fs::last_write_time(Output("joystick.txt")), old_time);
    EXPECT_FALSE(fs::exists(Output("sfx")));

    fs::remove(Output("credits.txt"));
    EXPECT_EQ(Build().said, "data: 1 files written\n");
}

TEST_F(DataBuilder, NamesTheWrongLineUntilItIsMended)
{
    const std::string texts = "// Menus\n0 = Start\n1 = Stop\n";
    WriteSource("fronttxt.src", texts);
    ASSERT_EQ(Build().status, 0);
    EXPECT_THAT(ReadOutput("fronttxt.txt"), testing::StartsWith("Start\nStop\n\n"));

    WriteSource("fronttxt.src", texts + "nonsense\n1 = Stop again\n");
    for (int run = 0; run < 2; ++run) {
        const auto [status, said] = Build();
        EXPECT_EQ(status, 1);
        EXPECT_THAT(said, HasSubstr("fronttxt.src:4: is not \"number = text\""));
        EXPECT_THAT(said, HasSubstr("fronttxt.src:5: text 1 stands here again"));
    }
    EXPECT_TRUE(fs::exists(Output("fronttxt.txt")));

    WriteSource("fronttxt.src", texts);
    EXPECT_EQ(Build().status, 0);
    fs::remove(Source("fronttxt.src"));
    EXPECT_EQ(Build().status, 0);
    EXPECT_FALSE(fs::exists(Output("fronttxt.txt")));
}

// The place of a line in the flight's texts is its meaning.
TEST_F(DataBuilder, FindsLostLinesAndWrongPlacesInTheFlightTexts)
{
    std::ostringstream content;
    content << std::ifstream("data/strings.txt").rdbuf();
    const std::string texts = content.str();
    const auto change = [&](const std::string& old_text, const std::string& new_text) {
        std::string changed = texts;
        changed.replace(changed.find(old_text), old_text.size(), new_text);
        WriteSource("strings.txt", changed);
        return Build();
    };
    std::string first;  // of the texts, with the line break before it
    for (std::istringstream lines(texts); std::getline(lines, first) && first.starts_with("//");)
        continue;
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
    EXPECT_EQ(change(first + '\n', "\nMotors\n").status, 0);
}

}  // namespace
