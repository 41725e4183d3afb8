// The game's own data as they were built: whatever a list names is there.
#include <gtest/gtest.h>
#include <set>

#include "base/text_lines.h"
#include "platform/files.h"

namespace {

std::vector<std::string> ReadLines(const std::string& name)
{
    const auto file = platform::ReadFile(name);
    EXPECT_TRUE(file) << name;
    std::vector<std::string> read;
    TextLines lines(file ? std::span<const std::uint8_t>(*file) : std::span<const std::uint8_t>());
    while (const auto line = lines.Next())
        if (!line->starts_with("//")) read.emplace_back(*line);
    return read;
}

// The first word of each line is a file in the folder.
void ExpectFiles(const std::string& list, const std::string& folder, std::size_t first_line)
{
    const auto lines = ReadLines(list);
    EXPECT_GT(lines.size(), first_line) << list;
    for (std::size_t i = first_line; i < lines.size(); ++i) {
        std::string_view line = lines[i];
        if (line.ends_with("unused") || line == "spare") continue;  // it only keeps its place
        const std::string name(TakeWord(line));
        if (name.ends_with(".opt")) continue;  // the game makes models itself
        EXPECT_TRUE(platform::FindFile(folder + name)) << list << " names " << name;
    }
}

TEST(Content, ListsNameFilesThatExist)
{
    for (const std::string& list : platform::ListFiles("wave", ".LST"))
        ExpectFiles("wave\\" + list, "wave\\", 0);
    for (const std::string& list : platform::ListFiles("ivfiles", ".LST"))
        ExpectFiles("ivfiles\\" + list, "", 0);
    for (const char* list : {"top", "side", "awards", "promo", "icons", "mapicons"})
        ExpectFiles("frontres\\" + std::string(list) + ".lst", "", 1);
    ExpectFiles("sfx\\sfx.lst", "", 1);
    for (int track = 2; track <= 7; ++track)
        EXPECT_TRUE(platform::FindFile("music\\track0" + std::to_string(track) + ".ogg"));
}

TEST(Content, FilmsAndAwardsHaveTheirPictures)
{
    std::set<std::string, std::less<>> pictures;
    for (std::string_view line : ReadLines("frontres\\awards.lst")) {
        TakeWord(line);
        pictures.emplace(TakeWord(line));
    }
    const auto cutscenes = ReadLines("movies\\cutscene.lst");  // a count, then four lines each
    ASSERT_EQ(cutscenes.size(), 1 + 4 * std::stoul(cutscenes.at(0)));
    for (std::size_t i = 1; i < cutscenes.size(); i += 4) {
        EXPECT_TRUE(platform::FindFile("movies\\" + cutscenes[i] + ".smk")) << cutscenes[i];
        EXPECT_TRUE(pictures.contains(cutscenes[i + 2])) << cutscenes[i + 2];
    }
    const auto awards =
        ReadLines("frontres\\campawds.lst");  // a count, then an id and 31 names each
    ASSERT_EQ(awards.size(), 1 + 32 * std::stoul(awards.at(0)));
    for (std::size_t i = 1; i < awards.size(); ++i)
        EXPECT_TRUE(i % 32 == 1 || awards[i] == "-" || pictures.contains(awards[i])) << awards[i];
}

}  // namespace
