/*
 * Feeds the mission reader whole, damaged, cut and old files and checks that it either reads them
 * or names a fault. Most bytes come from source text that passes through the compiler and the
 * writer; they are then read back, and some go on into a flight. An empty text from the reader
 * means success, and only then is the mission that it filled in looked at.
 */
#include "world/mission/mission_file.h"

#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <random>

#include "base/bytes.h"
#include "missions/compiler.h"
#include "platform/files.h"
#include "support/test_mission.h"
#include "world/mission/arrivals.h"
#include "world/mission/mission_codes.h"
#include "world/mission/mission_setup.h"
#include "world/world.h"

namespace {

std::vector<std::uint8_t> MakeMissionFile(const std::string& source)
{
    std::ifstream in(source);
    const std::string text{std::istreambuf_iterator<char>(in), {}};
    return WriteMissionFile(CompileMission(text).mission);
}

// Cuts the file off, or spoils a few bytes, most of them where the counts and codes stand.
std::vector<std::uint8_t> DamageFile(std::vector<std::uint8_t> file, std::mt19937& random)
{
    if (random() % 4 == 0) {
        file.resize(random() % file.size());
        return file;
    }
    // Half of the time the damage stays in the first 1000 bytes, so the file must be at least that
    // long.
    const std::size_t end = random() % 2 ? 1000 : file.size();
    // This writes 1 to 8 bytes. They may happen to match what was there, so a file can come out
    // unharmed.
    for (int i = random() % 8; i >= 0; --i)
        file[random() % end] = static_cast<std::uint8_t>(random());
    return file;
}

TEST(MissionFiles, AreReadWholeOrRefusedWithAReason)
{
    const auto file = MakeMissionFile("data/missions/train/4thelongcut.msn");
    // A fixed seed gives the same damage on each run, so a failure can be repeated.
    std::mt19937 random(1);
    int refused = 0;
    for (int i = 0; i < 5000; ++i) {
        const auto damaged = DamageFile(file, random);
        MissionFile mission;
        const std::string fault = ReadMissionFile(damaged, mission);
        refused += !fault.empty();
        // Spoiled bytes leave the length alone, so a file of another length was cut and has to be
        // refused.
        ASSERT_TRUE(!fault.empty() || damaged.size() == file.size()) << damaged.size();
        if (!fault.empty()) continue;
        ASSERT_EQ(mission.groups.size(), static_cast<std::size_t>(mission.header.group_count));
        for (const FlightGroupRecord& group : mission.groups) {
            ASSERT_LT(group.team, kTeams);
            for (const MissionOrder& order : group.orders) ASSERT_LT(order.code, 40);
        }
    }
    EXPECT_GT(refused, 1250);  // at least those that are cut off
}

// Damage that no check can see, in a name or a place, must not harm the flight.
TEST(MissionFiles, ThatAreReadCanBeFlown)
{
    const auto file = MakeMissionFile("data/missions/train/4thelongcut.msn");
    std::mt19937 random(2);
    int flown = 0;
    while (flown < 100) {
        const auto damaged = DamageFile(file, random);
        MissionFile mission;
        // Refused files don't count, so the loop goes on until 100 missions have flown. There is
        // nothing to compare: the flights just have to come to their end.
        if (!ReadMissionFile(damaged, mission).empty()) continue;
        StartMission(mission);
        FlySeconds(20);
        ++flown;
    }
}

TEST(MissionFiles, ThatAreBrokenLeaveTheWorldEmpty)
{
    // A sound mission comes first, so that there is a world to be emptied.
    StartMission("[group Tench]\ncraft Hackle");
    ASSERT_NE(FindCraft("Tench"), kNoRow);
    // Version 14 and a count of one group, low byte first, with no group after them.
    const std::uint8_t broken[] = {14, 0, 1, 0};
    ASSERT_TRUE(platform::WriteFile("test.zun", broken));
    EXPECT_TRUE(SetupMission("test.zun").ends_with("/test.zun: it ends too early"));
    CreateInitialFlightGroups();
    EXPECT_EQ(world.header.group_count, 0);
    EXPECT_FALSE(IsInUse(0));
}

TEST(MissionFiles, SayWhatIsWrongWithThem)
{
    MissionFile good = CompileMission("[group Tench]\ncraft Hackle\n[message]\nfor 0").mission;
    struct {
        void (*spoil)(MissionFile&);
        std::string fault;
    } cases[] = {
        {[](MissionFile& m) { m.version = 15; }, "it has version 15"},
        {[](MissionFile& m) { m.header.group_count = 49; }, "it has 49 groups"},
        {[](MissionFile& m) { m.messages[0].index = 64; }, "a message has number 64"},
        {[](MissionFile& m) { m.goals[3].resize(8); }, "team 3 has 8 goals"},
        {[](MissionFile& m) { m.groups[0].craft_code = 96; }, "flight group 0 names craft type 96"},
        {[](MissionFile& m) { m.messages[0].message.trigger_b.a.condition = kConditions; },
         "message 0 names condition " + std::to_string(kConditions)},
    };
    for (const auto& [spoil, fault] : cases) {
        MissionFile mission = good, read;
        spoil(mission);
        // The writer puts out the spoiled values as they are, so it is the reader that meets them.
        EXPECT_EQ(ReadMissionFile(WriteMissionFile(mission), read), fault);
    }
}

TEST(MissionFiles, OfTheOldLayoutBecomeOurs)
{
    std::vector<std::uint8_t> header(450), group(292), message(90), goal(28);
    // No closing zero is copied; the text ends at the zeros that the record was filled with.
    const auto put = [](std::vector<std::uint8_t>& record, std::size_t at, std::string_view text) {
        std::copy(text.begin(), text.end(), record.begin() + static_cast<std::ptrdiff_t>(at));
    };
    put(header, 16, "Done");
    // Each side has 12 bytes for its name, so side 2 begins at 378 + 24 = 402. The leading 1 puts
    // it in team 1.
    put(header, 378 + 2 * 12, "1Blue");
    put(group, 0, "Tench");
    put(group, 12, "acom");
    group[50] = 1;   // craft
    group[55] = 2;   // side, of team 1 by its name
    group[66] = 3;   // the third craft is a player's
    group[104] = 7;  // order
    group[158] = 2;  // goal: condition
    group[168] = 100;
    group[258] = 1;
    put(message, 0, "1Hello");
    message[88] = 4;
    goal[0] = 2;
    goal[4] = goal[26] = 10;

    ByteWriter writer;
    for (int word : {-1, 1, 1, 1}) writer.Write(static_cast<std::int16_t>(word));
    for (const auto* record : {&header, &group, &message, &goal}) writer.WriteBytes(*record);
    // The rest is zeros, in exactly the length that the reader needs: with one byte less, further
    // down, the file ends too early.
    writer.Bytes().resize(writer.Size() + 810 + 64 * 2);

    MissionFile mission;
    ASSERT_EQ(ReadMissionFile(writer.Bytes(), mission), "");
    const FlightGroupRecord& read = mission.groups.at(0);
    EXPECT_EQ(GetText(read.name), "Tench");
    EXPECT_EQ(GetText(read.designations), "ACOM");
    EXPECT_EQ(read.craft_code, 1);
    EXPECT_EQ(read.team, 1);
    EXPECT_EQ(read.player_member, 2);
    EXPECT_EQ(read.orders[0].code, 7);
    EXPECT_EQ(read.group_goals[0].condition, 2);
    EXPECT_EQ(read.waypoint_x[0], 100);
    EXPECT_EQ(read.waypoint_on[0], 1);
    EXPECT_EQ(GetText(mission.teams[0]->team_texts[0]), "Done");
    EXPECT_EQ(mission.messages.at(0).message.delay, 4);
    EXPECT_EQ(mission.goals[0].at(0).points, 10);

    writer.Bytes().pop_back();
    EXPECT_EQ(ReadMissionFile(writer.Bytes(), mission), "it ends too early");
    // Byte 2 is the low byte of the group count, after the word for the version. The file is still
    // a byte short, so this answer shows that the count is checked before the end is reached.
    writer.Bytes()[2] = 49;
    EXPECT_EQ(ReadMissionFile(writer.Bytes(), mission), "it has 49 groups");
}

}  // namespace
