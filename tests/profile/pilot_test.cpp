#include <gmock/gmock.h>
#include <numeric>
#include <signal.h>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

#include "base/bytes.h"
#include "profile/campaign_awards.h"
#include "profile/career_file.h"
#include "profile/pilot_files.h"
#include "profile/pilot_record.h"
#include "support/foundation_reports.h"
#include "support/fresh_home.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Pilots : public testing::Test {
protected:
    Pilots() { pilot_faults.clear(); }
    ~Pilots() override { ClearPilot(); }

    std::vector<std::string> ListNames()
    {
        std::vector<std::string> names;
        for (const PilotFile& listed : ListPilots())
            names.push_back(listed.file + "=" + listed.name);
        return names;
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
    // A record in which every byte counts, apart from what the check after reading puts right.
    std::string record(kPilotFileSize, '\0');
    std::iota(record.begin(), record.end(), '\1');
    record.replace(0, 14, std::string("Ace").append(11, '\0'));
    home.Put("home/Ace0.pl2", record);
    ASSERT_TRUE(LoadPilot("Ace0"));
    ASSERT_TRUE(SavePilot());
    const PilotRecord saved = pilot;

    // What the base game has for itself stays.
    std::string career = home.Get("home/Ace0.plt");
    const std::size_t foreign[] = {710, 809, 5650, 8997, 16046, 16113};
    for (std::size_t at : foreign) career[at] = 'x';
    home.Put("home/Ace0.plt", career);
    pilot_faults.clear();
    ASSERT_TRUE(LoadPilot("Ace0"));
    EXPECT_EQ(std::memcmp(&pilot, &saved, sizeof pilot), 0);
    ASSERT_TRUE(SavePilot());
    EXPECT_EQ(home.Get("home/Ace0.plt"), career);
    EXPECT_THAT(pilot_faults, IsEmpty());

    // As the base game leaves a pilot: with a career alone.
    std::filesystem::remove(home.Folder() / "home/Ace0.pl2");
    ASSERT_TRUE(LoadPilot("Ace0"));
    EXPECT_EQ(pilot.careers[1].total_score, saved.careers[1].total_score);
    EXPECT_EQ(pilot.stats.type_kills[2][87], saved.stats.type_kills[2][87]);
    EXPECT_EQ(pilot.stats.type_kills[2][4], 0) << "a craft that the base game doesn't know";
    EXPECT_EQ(pilot.solo_battles[0].stored, 0);
}

TEST_F(Pilots, AreNamedWhenTheyAreDamaged)
{
    ASSERT_TRUE(CreatePilot("Ace"));
    pilot.career_score = 5;
    pilot.campaign.score_sum = 6;
    SavePilot();
    const std::string record = home.Get("home/Ace0.pl2"), career = home.Get("home/Ace0.plt");
    CreatePilot("Other");

    home.Put("home/Ace0.plt", career.substr(0, 100));
    EXPECT_TRUE(LoadPilot("Ace0"));
    EXPECT_EQ(pilot.career_score, 5);
    EXPECT_THAT(pilot_faults,
                ElementsAre("Ace0.plt is damaged: it has 100 bytes instead of 253754"));

    home.Put("home/Ace0.plt", career);
    home.Put("home/Ace0.pl2", record + "x");
    EXPECT_TRUE(LoadPilot("Ace0"));
    EXPECT_EQ(pilot.career_score, 5);
    EXPECT_EQ(pilot.campaign.score_sum, 0);
    EXPECT_EQ(pilot_faults.back(), "Ace0.pl2 is damaged: it has 296239 bytes instead of 296238");

    home.Put("home/Ace0.plt", "");
    EXPECT_FALSE(LoadPilot("Ace0"));
    EXPECT_STREQ(pilot.name, "");
    EXPECT_THAT(ListNames(), ElementsAre("Ace0=Ace", "Other0=Other"));
    EXPECT_TRUE(LoadPilotByName("Other"));

    std::string wild = career;
    wild[8998] = 77;  // the rank
    home.Put("home/Ace0.plt", wild);
    home.Put("home/Ace0.pl2", record);
    EXPECT_TRUE(LoadPilot("Ace0"));
    EXPECT_EQ(pilot.rank, 24);
    EXPECT_EQ(pilot_faults.back(), "Ace0 is damaged: its rank is 77");
}

// Runs something in a process that ends at its nth system call. False when it did not get there.
bool EndAtSystemCall(int n, void (*action)())
{
    const pid_t child = fork();
    if (child == 0) {
        ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
        raise(SIGSTOP);
        action();
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    for (int stops = 0; stops < 2 * n - 1 && WIFSTOPPED(status); ++stops) {
        ptrace(PTRACE_SYSCALL, child, nullptr, nullptr);
        waitpid(child, &status, 0);
    }
    if (!WIFSTOPPED(status)) return false;
    kill(child, SIGKILL);
    waitpid(child, &status, 0);
    return true;
}

TEST_F(Pilots, AreWholeWhereverTheProgramEnds)
{
    ASSERT_TRUE(CreatePilot("Ace"));
    const std::string old_record = home.Get("home/Ace0.pl2");
    const std::string old_career = home.Get("home/Ace0.plt");
    pilot.career_score = 99;
    ASSERT_TRUE(SavePilot());
    const std::string new_record = home.Get("home/Ace0.pl2");
    const std::string new_career = home.Get("home/Ace0.plt");

    int ends = 0, mixed = 0;
    for (;; ++ends) {
        home.Put("home/Ace0.pl2", old_record);
        home.Put("home/Ace0.plt", old_career);
        if (!EndAtSystemCall(ends + 1, [] { SavePilot(); })) break;
        const std::string record = home.Get("home/Ace0.pl2");
        const std::string career = home.Get("home/Ace0.plt");
        ASSERT_TRUE(record == old_record || record == new_record) << ends;
        ASSERT_TRUE(career == old_career || career == new_career) << ends;
        mixed += record == new_record && career == old_career;
    }
    EXPECT_GT(ends, 10);
    EXPECT_GT(mixed, 0) << "the files are written one after the other";
    EXPECT_EQ(home.Get("home/Ace0.plt"), new_career);
    EXPECT_TRUE(LoadPilot("Ace0"));
}

TEST_F(Pilots, HaveAwardPicturesForTheirCampaigns)
{
    std::string list = "3\n";
    for (int campaign = 1; campaign <= 2; ++campaign) {
        list += "// a campaign\n" + std::to_string(campaign) + "\nbase\n";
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
