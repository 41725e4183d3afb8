/*
 * Creates, loads, saves and deletes pilots in a fresh home folder and checks what survives damage,
 * missing permissions, links, blocked names and a process killed halfway. A pilot lives in two
 * files: .pl2 holds the full record, and .plt holds a career that is shared with the base game.
 * Many tests save a known pilot, spoil the files on disk, load or save again and compare the
 * global record and the files' bytes. Reported faults collect in a global list, which has to be
 * cleared before a test counts them.
 */
#include <cstring>
#include <functional>
#include <gmock/gmock.h>
#include <signal.h>
#include <sys/ptrace.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "base/bytes.h"
#include "profile/campaign_awards.h"
#include "profile/career_file.h"
#include "profile/pilot_files.h"
#include "profile/pilot_record.h"
#include "support/foundation_reports.h"
#include "support/fresh_home.h"
#include "support/without_privileges.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Pilots : public testing::Test {
protected:
    Pilots() { file_faults.clear(); }
    ~Pilots() override { ClearPilot(); }

    std::vector<std::string> ListNames()
    {
        std::vector<std::string> names;
        for (const PilotFile& listed : ListPilots())
            names.push_back(listed.file + "=" + listed.name);
        return names;
    }

    std::string Path(const std::string& file) const { return home.Folder() / "home" / file; }

    // Leaves a pilot with a score, which both files have, and a campaign, which only one has.
    void SaveAce()
    {
        ASSERT_TRUE(CreatePilot("Ace"));
        // The different numbers tell the files apart: a load without the .pl2 gives 5 and 0.
        // Clearing the pilot afterwards keeps a later check from passing on what is still in
        // memory.
        pilot.career_score = 5;
        pilot.campaign.score_sum = 6;
        ASSERT_TRUE(SavePilot());
        ClearPilot();
    }

    FreshHome home;
};

TEST_F(Pilots, AreCreatedFoundAndDeleted)
{
    ASSERT_TRUE(CreatePilot("Ace"));
    EXPECT_EQ(pilot.rank, 2);
    EXPECT_EQ(home.Get("home/Ace0.pl2").size(), 296238u);
    EXPECT_EQ(home.Get("home/Ace0.plt").size(), 253754u);
    pilot.career_score = 77;
    EXPECT_TRUE(SavePilot());

    ASSERT_TRUE(CreatePilot("ACE")) << "another one";
    EXPECT_EQ(pilot.career_score, 0);
    EXPECT_THAT(ListNames(), ElementsAre("ACE1=ACE", "Ace0=Ace"));
    EXPECT_TRUE(DeletePilot());
    EXPECT_THAT(ListNames(), ElementsAre("Ace0=Ace"));
    EXPECT_FALSE(SavePilot());

    EXPECT_TRUE(LoadPilotByName("aCE"));
    EXPECT_EQ(pilot.career_score, 77);
    EXPECT_FALSE(LoadPilotByName("Nobody"));
    EXPECT_STREQ(pilot.name, "");
}

TEST_F(Pilots, RefuseNamesThatFilesCannotHave)
{
    for (const char* name : {"", "a/b", "..\\x", "tab\t", "~", "thirteen char"})
        EXPECT_FALSE(CreatePilot(name)) << name;
    EXPECT_THAT(ListNames(), IsEmpty());
}

TEST_F(Pilots, KeepEverythingInTheirTwoFiles)
{
    // A record in which every number counts, apart from what the check after reading puts right.
    std::string record(kPilotFileSize, '\0');
    // Sets the lowest byte of a four-byte number to something from 1 to 251, so the number isn't 0
    // and stays small. At 14 it is 15, at 18 it is 19; a field read from its neighbour's place
    // would show.
    for (std::size_t at = 14; at < record.size(); at += 4)
        record[at] = static_cast<char>(1 + at % 251);
    record.replace(0, 14, std::string("Ace").append(11, '\0'));
    home.Put("home/Ace0.pl2", record);
    ASSERT_TRUE(LoadPilot("Ace0"));
    ASSERT_TRUE(SavePilot());
    const PilotRecord saved = pilot;

    // What the base game has for itself stays.
    std::string career = home.Get("home/Ace0.plt");
    // Places in the career file that the pilot record has no field for. Saving must take them over
    // from the file on disk, since a file built from the record alone would lose them.
    const std::size_t foreign[] = {710, 809, 5650, 8997, 16046, 16113};
    for (std::size_t at : foreign) career[at] = 'x';
    home.Put("home/Ace0.plt", career);
    file_faults.clear();
    ASSERT_TRUE(LoadPilot("Ace0"));
    EXPECT_EQ(std::memcmp(&pilot, &saved, sizeof pilot), 0);
    ASSERT_TRUE(SavePilot());
    EXPECT_EQ(home.Get("home/Ace0.plt"), career);
    EXPECT_THAT(file_faults, IsEmpty());

    // As the base game leaves a pilot: with a career alone.
    std::filesystem::remove(home.Folder() / "home/Ace0.pl2");
    ASSERT_TRUE(LoadPilot("Ace0"));
    EXPECT_EQ(pilot.careers[1].total_score, saved.careers[1].total_score);
    EXPECT_EQ(pilot.stats.type_kills[2][87], saved.stats.type_kills[2][87]);
    EXPECT_EQ(pilot.stats.type_kills[2][4], 0) << "a craft that the base game doesn't know";
    EXPECT_EQ(pilot.solo_battles[0].stored, 0);
}

TEST_F(Pilots, AreKeptAsideWhenTheyAreDamaged)
{
    const auto set = [](std::size_t offset, std::int32_t value) {
        return [=](std::string& file) { std::memcpy(&file[offset], &value, sizeof value); };
    };
    // The last column is the campaign score after loading. It is 0 where the whole .pl2 is
    // unusable; where a single number in it is out of range, the rest of the record is kept and
    // the 6 stays.
    const struct {
        std::string file;
        std::function<void(std::string&)> damage;
        std::string fault;
        int campaign;
    } cases[] = {{"Ace0.plt", [](std::string& file) { file.resize(100); },
                  "it has 100 bytes instead of 253754", 6},
                 {"Ace0.pl2", [](std::string& file) { file += 'x'; },
                  "it has 296239 bytes instead of 296238", 0},
                 {"Ace0.plt", set(0, 0), "it holds no pilot's name", 6},
                 {"Ace0.plt", set(8998, 77), "its rank is 77", 6},
                 {"Ace0.pl2", set(32086, 100000000), "an award is 100000000", 6},
                 {"Ace0.pl2", set(14, INT32_MIN), "a total is -2147483648", 6}};
    for (const auto& [file, damage, fault, campaign] : cases) {
        std::filesystem::remove_all(Path(""));
        SaveAce();
        std::string bytes = home.Get("home/" + file);
        damage(bytes);
        home.Put("home/" + file, bytes);
        file_faults.clear();

        // The second round must find sound files and add no fault, as one is expected below.
        for (int start = 0; start < 2; ++start)
            EXPECT_TRUE(LoadPilot("Ace0") && SavePilot()) << fault;
        EXPECT_EQ(pilot.career_score, 5) << fault;
        EXPECT_EQ(pilot.campaign.score_sum, campaign) << fault;
        EXPECT_THAT(file_faults, ElementsAre(Path(file) + " is damaged: " + fault +
                                             ". It is kept as " + file + ".damaged0"));
        EXPECT_TRUE(home.Get("home/" + file + ".damaged0") == bytes) << fault;
    }
}

TEST_F(Pilots, AreNeverWrittenOverWhileTheyCannotBeRead)
{
    SaveAce();
    const std::string record = home.Get("home/Ace0.pl2"), career = home.Get("home/Ace0.plt");
    // Root reads files whatever their mode, so the chmod calls take effect just for a user without
    // such privileges.
    const WithoutPrivileges as_player;
    for (const std::string file : {"Ace0.pl2", "Ace0.plt"}) {
        file_faults.clear();
        chmod(Path(file).c_str(), 0);
        EXPECT_FALSE(LoadPilotByName("Ace"));
        EXPECT_FALSE(SavePilot());
        EXPECT_THAT(file_faults, ElementsAre("cannot read " + Path(file) + ": Permission denied"));
        chmod(Path(file).c_str(), 0600);
    }

    ASSERT_TRUE(LoadPilot("Ace0"));
    pilot.career_score = 7;
    chmod(Path("Ace0.plt").c_str(), 0);
    EXPECT_FALSE(SavePilot()) << "the base game's share of the career would be lost";
    chmod(Path("Ace0.plt").c_str(), 0600);
    EXPECT_TRUE(home.Get("home/Ace0.pl2") == record && home.Get("home/Ace0.plt") == career);
}

TEST_F(Pilots, OutsideOfTheFolderAreNotReplacedByNewOnes)
{
    SaveAce();
    const std::string record = home.Get("home/Ace0.pl2");
    std::filesystem::rename(Path("Ace0.pl2"), home.Folder() / "Ace.pl2");
    std::filesystem::remove(Path("Ace0.plt"));
    // The record is now outside of the home folder behind a link. Neither loading nor creating may
    // replace the link, even when its target is gone and the name looks free.
    std::filesystem::create_symlink(home.Folder() / "Ace.pl2", Path("Ace0.pl2"));
    EXPECT_FALSE(LoadPilot("Ace0"));
    EXPECT_FALSE(CreatePilot("Ace"));
    EXPECT_THAT(file_faults, testing::SizeIs(2));
    EXPECT_TRUE(home.Get("home/Ace0.pl2") == record);

    // The disk that holds the pilot's record may come back.
    std::filesystem::remove(home.Folder() / "Ace.pl2");
    EXPECT_FALSE(CreatePilot("Ace"));
    EXPECT_TRUE(std::filesystem::is_symlink(Path("Ace0.pl2")));
}

TEST_F(Pilots, StayWhenAnotherPilotsFilesAreLinksToThem)
{
    SaveAce();
    // Rex has no files but what look like unfinished saves, and these lead to Ace's files. Loading
    // Rex must not take them over, and Ace must stay listed.
    std::filesystem::create_symlink("Ace0.pl2", Path("Rex0.pl2.next"));
    std::filesystem::create_symlink("Ace0.plt", Path("Rex0.plt.next"));
    EXPECT_FALSE(LoadPilot("Rex0"));
    EXPECT_THAT(ListNames(), ElementsAre("Ace0=Ace"));
}

TEST_F(Pilots, KeepTheirOldFilesWhenSavingFails)
{
    // A folder that has a file's temporary name keeps the file from being written.
    const struct {
        const char *in_the_way, *damaged;
    } cases[] = {{"Ace0.pl2.next", nullptr},
                 {"Ace0.plt.next", nullptr},
                 {"Ace0.plt.damaged0.new", "Ace0.plt"}};
    for (const auto& [in_the_way, damaged] : cases) {
        SCOPED_TRACE(in_the_way);
        std::filesystem::remove_all(Path(""));
        SaveAce();
        ASSERT_TRUE(LoadPilot("Ace0"));
        // The file is spoilt after loading, so saving is what finds the damage and tries to set a
        // copy aside. The bytes are read after that, as the damaged file must stay too.
        if (damaged) home.Put("home/" + std::string(damaged), "damaged");
        const std::string record = home.Get("home/Ace0.pl2"), career = home.Get("home/Ace0.plt");
        std::filesystem::create_directory(Path(in_the_way));
        file_faults.clear();
        pilot.career_score = pilot.campaign.score_sum = 99;
        EXPECT_FALSE(SavePilot());
        EXPECT_THAT(file_faults, testing::SizeIs(1));
        EXPECT_TRUE(home.Get("home/Ace0.pl2") == record && home.Get("home/Ace0.plt") == career);
    }
}

TEST_F(Pilots, OfTheBaseGameAreSaidToStay)
{
    SaveAce();
    home.Put("base/Ace0.plt", home.Get("home/Ace0.plt"));
    ASSERT_TRUE(LoadPilot("Ace0"));
    EXPECT_FALSE(DeletePilot());
    EXPECT_THAT(file_faults,
                ElementsAre(testing::HasSubstr("base/Ace0.plt belongs to the base game")));
}

// Runs something in a process that ends at its nth system call. False when it did not get there.
bool EndAtSystemCall(int n, void (*action)())
{
    const pid_t child = fork();
    if (child == 0) {
        ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
        raise(SIGSTOP);
        action();
        // Leaves without the exit handlers and buffered output that the child has copied from the
        // test program.
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    // A system call stops the child twice, on entry and on return, so 2n - 1 stops reach the entry
    // of the nth call: five for n = 3. Killed there, the child never carries that call out.
    for (int stops = 0; stops < 2 * n - 1 && WIFSTOPPED(status); ++stops) {
        ptrace(PTRACE_SYSCALL, child, nullptr, nullptr);
        waitpid(child, &status, 0);
    }
    if (!WIFSTOPPED(status)) return false;
    kill(child, SIGKILL);
    waitpid(child, &status, 0);
    return true;
}

TEST_F(Pilots, AreOldOrNewWhereverTheProgramEnds)
{
    SaveAce();
    const std::string record = home.Get("home/Ace0.pl2"), career = home.Get("home/Ace0.plt");
    int old_ones = 0, new_ones = 0;
    for (bool ended = true; ended;) {
        home.Put("home/Ace0.pl2", record);
        home.Put("home/Ace0.plt", career);
        ASSERT_TRUE(LoadPilot("Ace0"));
        pilot.career_score = pilot.campaign.score_sum = 99;
        // The call number grows by one with each round, until the child gets through its save and
        // the loop ends. The child's memory is a copy, so the parent learns the outcome by loading
        // the files again.
        ended = EndAtSystemCall(old_ones + new_ones + 1, [] { SavePilot(); });

        ASSERT_TRUE(LoadPilot("Ace0"));
        // The campaign score is in the .pl2 alone, so a pair such as 99 and 6 would be a mix of
        // two saves.
        const std::pair state(pilot.career_score, pilot.campaign.score_sum);
        ASSERT_THAT(state, testing::AnyOf(std::pair(5, 6), std::pair(99, 99)))
            << old_ones + new_ones;
        ++(pilot.career_score == 5 ? old_ones : new_ones);
    }
    EXPECT_GT(old_ones, 10);
    EXPECT_GT(new_ones, 3);
    EXPECT_THAT(file_faults, IsEmpty());
}

TEST_F(Pilots, HaveAwardPicturesForTheirCampaigns)
{
    std::string list = "3\n";
    for (int campaign = 1; campaign <= 2; ++campaign) {
        list += "// a campaign\n" + std::to_string(campaign) + "\nbase\n";
        // Thirty pictures make one campaign: 0 to 14 are the network ones and 15 to 29 the solo
        // ones. The third entry breaks off and is left out.
        for (int picture = 0; picture < 30; ++picture) list += std::to_string(picture) + "\n";
    }
    home.Put("own/frontres/campawds.lst", list + "3\ncut off\n");
    const auto entries = LoadCampaignAwardsList("frontres\\campawds.lst");
    ASSERT_EQ(entries.size(), 2u);
    EXPECT_EQ(entries[1].id, 2);
    EXPECT_EQ(entries[1].base, "base");
    EXPECT_EQ(entries[1].network[14], "14");
    EXPECT_EQ(entries[1].solo[0], "15");
    EXPECT_THAT(LoadCampaignAwardsList("missing.lst"), IsEmpty());
}

}  // namespace
