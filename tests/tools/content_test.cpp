// The game's own data as they were built: whatever a list names is there.
#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <set>

#include "base/bytes.h"
#include "base/text_lines.h"
#include "platform/files.h"
#include "profile/pilot_record.h"
#include "world/mission/mission_file.h"

namespace {

// Leaves out the comment lines, so indexes count what remains. A missing file is a failure and
// gives an empty list, on which at(0) throws.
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
    // The first lines to skip are not enough: a list with nothing after them fails, as the loop
    // below would pass it without a check.
    EXPECT_GT(lines.size(), first_line) << list;
    for (std::size_t i = first_line; i < lines.size(); ++i) {
        std::string_view line = lines[i];
        if (line.ends_with("unused") || line == "spare") continue;  // it only keeps its place
        std::string name(TakeWord(line));
        // The dot stays: "box.opt" becomes "box.iv".
        if (name.ends_with(".opt")) name.replace(name.size() - 3, 3, "iv");  // the game imports it
        EXPECT_TRUE(platform::FindFile(folder + name)) << list << " names " << name;
    }
}

TEST(Content, ListsNameFilesThatExist)
{
    // Names in the wave lists are relative to their folder, so it is put before them. The other
    // lists are checked with an empty folder, their names being paths already; those that pass 1
    // have a first line that names no file.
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

// Mission lists have three lines for each entry, its file last on the second one; sequences a count
// and the files of their missions.
TEST(Content, MissionListsAndSequencesNameMissions)
{
    // The first line says how many files follow, and lines after those are not looked at. The
    // count takes a line itself, so a sequence of 3 needs at least 4 lines.
    const auto check_sequence = [](const std::string& name, const std::string& missions) {
        const auto lines = ReadLines(name);
        ASSERT_GT(lines.size(), std::stoul(lines.at(0))) << name;
        for (std::size_t i = 1; i <= std::stoul(lines[0]); ++i)
            EXPECT_TRUE(platform::FindFile(missions + lines[i])) << name << " names " << lines[i];
    };
    const struct {
        std::string folder;
        std::vector<const char*> lists;
        // Empty where the list names the missions themselves, so that there is no sequence to
        // open.
        std::string missions;  // folder of a sequence's missions
    } cases[] = {
        {"train\\", {"mission", "tovan", "kelmarin"}, ""},
        {"melee\\", {"mission"}, ""},
        {"combat\\", {"mission", "tovan", "kelmarin"}, ""},
        {"tourn\\", {"mission"}, "melee\\"},
        {"battle\\", {"mission"}, "combat\\"},
        {"campaign\\", {"mission", "tovan", "kelmarin"}, "train\\"},
    };
    for (const auto& [folder, lists, missions] : cases) {
        for (const char* list : lists) {
            auto lines = ReadLines(folder + list + ".lst");
            // Headings in brackets belong to no entry. They go first, or the steps of three would
            // land on the wrong lines.
            std::erase_if(lines, [](const std::string& line) { return line.starts_with('['); });
            ASSERT_TRUE(!lines.empty() && lines.size() % 3 == 0) << folder << list;
            // Index 1 is the second line of the first entry, then come 4, 7 and so on.
            for (std::size_t i = 1; i < lines.size(); i += 3) {
                // The file is what follows the last space. Without a space, rfind gives npos, npos
                // + 1 wraps to 0 and the whole line is the name.
                const std::string file = folder + lines[i].substr(lines[i].rfind(' ') + 1);
                ASSERT_TRUE(platform::FindFile(file)) << list << " names " << file;
                if (!missions.empty()) check_sequence(file, missions);
            }
        }
    }
}

// A flight counts in the career of the side whose craft was flown.
TEST(Content, TrainingKeepsPilotsInTheirOwnCareer)
{
    // Pairs each side's training list with the side that its player groups must have. Groups that
    // no player flies may be of another side.
    for (const auto& [list, side] :
         {std::pair("tovan", Faction::Tovan), {"kelmarin", Faction::Kelmarin}})
        for (const std::string& line : ReadLines("train\\" + std::string(list) + ".lst")) {
            // Picks the lines with a file by their ending, so headings and the other lines of an
            // entry drop out without counting.
            if (!line.ends_with(".zun")) continue;
            const std::string file = line.substr(line.rfind(' ') + 1);
            MissionFile mission;
            ASSERT_EQ(ReadMissionFile(*platform::ReadFile("train\\" + file), mission), "");
            for (const FlightGroupRecord& group : mission.groups)
                EXPECT_TRUE(!group.player_group || group.iff == side) << list << " flies " << file;
        }
}

// The waves are made from the missions' texts by a script, which must run again after a change.
TEST(Content, VoicesSayWhatTheMissionsWrite)
{
    std::map<std::string, std::string> spoken;  // by list and line: "2LOOSECORKS 3"
    std::ifstream table("data/audio/sounds.tsv");
    // Three columns end at a tab, and the last getline takes what is left of the line, so that the
    // next round begins at a new place.
    for (std::string place, file, words, rest; std::getline(table, place, '\t');) {
        std::getline(table, file, '\t');
        std::getline(table, words, '\t');
        std::getline(table, rest);
        spoken[place] = words;
    }
    for (const std::string& name : platform::ListFiles("train", ".zun")) {
        MissionFile mission;
        ASSERT_EQ(ReadMissionFile(*platform::ReadFile("train\\" + name), mission), "");
        // Brings a mission's name into the form of the table and the wave lists: "2loosecorks.zun"
        // becomes "2LOOSECORKS".
        std::string list = name.substr(0, name.find('.'));
        std::ranges::transform(list, list.begin(), [](char c) { return std::toupper(c); });
        if (!platform::FindFile("wave\\" + list + ".LST")) continue;  // its messages are silent
        for (const auto& [line, message] : mission.messages) {
            std::string_view text = GetText(message.text);
            if (std::isdigit(text.front())) text.remove_prefix(1);  // its colour
            // The table has its words in quotes, so the text gets them too. A line that the table
            // lacks reads as an empty string, which cannot equal a quoted text, and so it fails.
            EXPECT_EQ(spoken[list + ' ' + std::to_string(line)], '"' + std::string(text) + '"');
        }
    }
    // The other direction: a list whose name begins with a digit belongs to a mission, which must
    // still exist.
    for (const std::string& list : platform::ListFiles("wave", ".LST")) {
        if (!std::isdigit(list.front())) continue;  // not a mission's
        const std::string mission = "train\\" + list.substr(0, list.find('.')) + ".zun";
        EXPECT_TRUE(platform::FindFile(mission)) << list << " speaks for a mission that is gone";
    }
}

TEST(Content, FilmsAndAwardsHaveTheirPictures)
{
    std::set<std::string, std::less<>> pictures;
    // The views point into the list of lines, which lives until the loop ends; the set keeps
    // copies.
    for (std::string_view line : ReadLines("frontres\\awards.lst")) {
        // The first word is dropped, as the picture is the second one.
        TakeWord(line);
        pictures.emplace(TakeWord(line));
    }
    const auto cutscenes = ReadLines("movies\\cutscene.lst");  // a count, then four lines each
    // A count of 2 needs 1 + 4 * 2 = 9 lines, so a lost or added line shows before the steps of
    // four go astray.
    ASSERT_EQ(cutscenes.size(), 1 + 4 * std::stoul(cutscenes.at(0)));
    for (std::size_t i = 1; i < cutscenes.size(); i += 4) {
        EXPECT_TRUE(platform::FindFile("movies\\" + cutscenes[i] + ".smk")) << cutscenes[i];
        // The picture stands two lines below the film's name and must be among those of the
        // awards.
        EXPECT_TRUE(pictures.contains(cutscenes[i + 2])) << cutscenes[i + 2];
    }
    const auto awards =
        ReadLines("frontres\\campawds.lst");  // a count, then an id and 31 names each
    // A count of 2 needs 1 + 32 * 2 = 65 lines.
    ASSERT_EQ(awards.size(), 1 + 32 * std::stoul(awards.at(0)));
    // The ids stand at 1, 33, 65 and so on, where i % 32 is 1, and are not looked up. A dash names
    // no picture.
    for (std::size_t i = 1; i < awards.size(); ++i)
        EXPECT_TRUE(i % 32 == 1 || awards[i] == "-" || pictures.contains(awards[i])) << awards[i];
}

}  // namespace
