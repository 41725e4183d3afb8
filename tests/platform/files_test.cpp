/*
 * Checks file lookup, naming, writing, listing and derived files against real folders that
 * FreshHome lays out. A lookup goes through home, own and base and then the disc, where the
 * Kestrovane folder comes before the top level; writes land in home. The tests therefore put
 * copies under several of these roots and look at which one answers. Read and Write shorten the
 * calls to plain values, while tests that care why something failed look at the result's fault.
 * The last two tests vary a source's date and place to see when a derived file stops being
 * current.
 */
#include "platform/files.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include "platform/derived_files.h"
#include "support/fresh_home.h"
#include "support/without_privileges.h"

using namespace platform;
using testing::ElementsAre;

namespace {

// Turns any result that tests false into "none", so a missing file and an unreadable one look
// alike through it.
std::string Read(std::string_view name, Places places = Places::All)
{
    const auto bytes = ReadFile(name, places);
    return bytes ? std::string(bytes->begin(), bytes->end()) : "none";
}

bool Write(std::string_view name, std::string_view text)
{
    return WriteFile(name, {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()})
        .fault.empty();
}

TEST(Files, AreFoundInTheFirstRootThatHasThem)
{
    FreshHome home;
    // The copies appear from the last root to the first, so each new one has to win over those
    // already there.
    home.Put("disc/all.txt", "disc");
    home.Put("disc/Kestrovane/all.txt", "folder on disc");
    EXPECT_EQ(Read("all.txt"), "folder on disc");
    EXPECT_EQ(Read("all.txt", Places::Local), "none");
    home.Put("base/all.txt", "base");
    EXPECT_EQ(Read("all.txt"), "base");
    home.Put("own/all.txt", "own");
    EXPECT_EQ(Read("all.txt"), "own");
    EXPECT_TRUE(Write("all.txt", "home"));
    EXPECT_EQ(Read("all.txt"), "home");
    EXPECT_EQ(Read("all.txt", Places::Disc), "folder on disc");
    EXPECT_EQ(home.Get("own/all.txt"), "own");
}

TEST(Files, HaveNamesInAnyCaseAndWithBackslashes)
{
    FreshHome home;
    home.Put("own/FrontRes/Top.LST", "list");
    EXPECT_EQ(Read("frontres\\top.lst"), "list");
    EXPECT_EQ(Read("FRONTRES//.\\TOP.lst"), "list");

    EXPECT_TRUE(Write("Saves\\Ace0.pl2", "1"));
    // The second spelling has to reach the file that the first one made, which keeps its name on
    // the disk.
    EXPECT_TRUE(Write("SAVES\\ACE0.PL2", "2"));
    EXPECT_EQ(home.Get("home/Saves/Ace0.pl2"), "2");
    EXPECT_THAT(ListFiles("saves", ".PL2"), ElementsAre("Ace0.pl2"));
    EXPECT_TRUE(DeleteFile("saves\\ace0.pl2"));
    EXPECT_EQ(Read("saves\\ace0.pl2"), "none");
}

TEST(Files, NeverLieOutsideTheirRoot)
{
    FreshHome home;
    home.Put("secret.txt", "secret");
    home.Put("home/inside/plain.txt", "plain");
    std::filesystem::create_symlink("../secret.txt", home.Folder() / "home/link.txt");
    // A write of link.txt goes through link.txt.new, so a link waiting there would carry the text
    // to secret.txt if it were followed.
    std::filesystem::create_symlink("../secret.txt", home.Folder() / "home/link.txt.new");
    std::filesystem::create_symlink("..", home.Folder() / "home/up");
    // This link stays inside home, so reading through it is allowed, unlike up, which leads to the
    // folder above.
    std::filesystem::create_symlink("inside", home.Folder() / "home/same");

    const std::string absolute = home.Folder() / "secret.txt";
    const std::string_view names[] = {
        "../secret.txt",  "..\\secret.txt",    "inside\\..\\..\\secret.txt",
        "up\\secret.txt", "C:\\secret.txt",    "\\secret.txt",
        absolute,         {"plain\0.txt", 10}, ""};
    for (std::string_view name : names) {
        EXPECT_EQ(Read(name), "none") << name;
        EXPECT_FALSE(Write(name, "changed")) << name;
    }
    EXPECT_TRUE(ReadFile("link.txt").IsUnreadable()) << "a missing one would be replaced";
    EXPECT_THAT(ReadFile("link.txt").fault, testing::HasSubstr("home/link.txt: it is a link"));
    EXPECT_FALSE(DeleteFile("up\\secret.txt"));
    EXPECT_TRUE(Write("link.txt", "a file in place of the link"));
    EXPECT_EQ(home.Get("secret.txt"), "secret");
    EXPECT_EQ(Read("same\\plain.txt"), "plain");
}

TEST(Files, AreMissingOnlyWhenTheyAreSurelyNotThere)
{
    FreshHome home;
    home.Put("home/locked.txt", "the player's");
    home.Put("own/locked.txt", "must not stand in");
    home.Put("home/closed/inside.txt", "");
    const std::string root = home.Folder() / "home";
    chmod((root + "/locked.txt").c_str(), 0);
    chmod((root + "/closed").c_str(), 0);
    // A superuser gets past mode 0, so the refusals below need an ordinary user's rights.
    const WithoutPrivileges as_player;

    EXPECT_TRUE(ReadFile("none.txt").missing);
    EXPECT_THAT(ReadFile("none.txt").fault, testing::HasSubstr("none.txt: not found in " + root));
    for (const std::string name : {"locked.txt", "closed/inside.txt"}) {
        EXPECT_TRUE(ReadFile(name).IsUnreadable()) << name;
        EXPECT_EQ(ReadFile(name).fault, "cannot read " + root + '/' + name + ": Permission denied");
    }
    EXPECT_EQ(WriteFile("closed/new.txt", {}).fault,
              "cannot write " + root + "/closed/new.txt: Permission denied");
    chmod((root + "/closed").c_str(), 0700);
}

TEST(Files, AreListedOnceAndSorted)
{
    FreshHome home;
    home.Put("home/b.plt", "");
    home.Put("base/B.PLT", "");
    home.Put("base/a.plt", "");
    home.Put("base/C.plt", "");
    home.Put("base/c.pl2", "");
    // b.plt in home hides B.PLT in base, as case does not tell names apart, and home's spelling is
    // listed. Sorting does mind case: C.plt precedes a.plt.
    EXPECT_THAT(ListFiles("", ".plt"), ElementsAre("C.plt", "a.plt", "b.plt"));
    EXPECT_THAT(ListFiles("missing", ".plt"), ElementsAre());
}

TEST(Files, AFailedWriteLeavesTheOldFile)
{
    FreshHome home;
    home.Put("home/config.txt", "old");
    // A folder under the temporary name makes the write fail before config.txt is touched.
    std::filesystem::create_directory(home.Folder() / "home/config.txt.new");
    EXPECT_THAT(WriteFile("config.txt", {}).fault, testing::EndsWith(": Is a directory"));
    EXPECT_EQ(Read("config.txt"), "old");
    EXPECT_FALSE(Write("config.txt\\below.txt", "new"));
}

TEST(Files, OfThePlayerAreHisAlone)
{
    FreshHome home;
    home.Put("home/config.txt", "open to everybody");
    EXPECT_TRUE(Write("config.txt", "password"));
    using std::filesystem::perms;
    EXPECT_EQ(std::filesystem::status(home.Folder() / "home/config.txt").permissions(),
              perms::owner_read | perms::owner_write);
}

TEST(Files, DerivedOnesAreMadeAgainUnlessThePlayerBroughtThem)
{
    const auto derive = [](std::string_view text) {
        WriteDerivedFile("plan.plo", std::vector<std::uint8_t>(text.begin(), text.end()),
                         "plan.pln");
    };
    // put_at names a copy that turns up after the optional first derivation. follows_source says
    // whether the result goes stale once the source is newer, and in_the_end what home holds after
    // another derivation.
    const struct {
        const char* what;
        bool made_before;
        const char *put_at, *put;
        bool follows_source;
        const char* in_the_end;
    } cases[] = {
        {"made", true, nullptr, "", true, "made anew"},
        {"shipped", false, "own/plan.plo", "old", true, "made anew"},
        {"brought", false, "home/plan.plo", "his", false, "his"},
        {"brought in the place of a made one", true, "home/plan.plo", "mine", false, "mine"},
        {"of the base game", false, "base/plan.plo", "his", false, "made anew"},
        {"cut short", true, "home/plan.plo", "ma", false, "made anew"},
    };
    for (const auto& [what, made_before, put_at, put, follows_source, in_the_end] : cases) {
        SCOPED_TRACE(what);
        const FreshHome home;
        home.Put("own/plan.pln", "source");
        EXPECT_FALSE(IsDerivedFileCurrent("plan.plo", "plan.pln"));
        if (made_before) derive("made");
        if (put_at) home.Put(put_at, put);
        EXPECT_TRUE(IsDerivedFileCurrent("plan.plo", "plan.pln"));
        const auto source = home.Folder() / "own/plan.pln";
        last_write_time(source, last_write_time(source) + std::chrono::hours(1));
        EXPECT_EQ(IsDerivedFileCurrent("plan.plo", "plan.pln"), !follows_source);
        // Derivation runs even for a file that is still current. "mine" is kept though it is as
        // long as "made", so length alone does not mark a made file; "ma", the mere beginning of
        // "made", is replaced. A copy in base does not stop a new one in home.
        derive("made anew");
        EXPECT_EQ(home.Get("home/plan.plo"), in_the_end);
        std::filesystem::remove(source);
        // Without a source nothing could be made anew, so whatever is there counts as current.
        EXPECT_TRUE(IsDerivedFileCurrent("plan.plo", "plan.pln"));
    }
}

TEST(Files, DerivedOnesFollowAPlayersSourceOfAnyDate)
{
    const FreshHome home;
    const auto put_old = [&](const char* path, const char* text) {
        home.Put(path, text);
        // Both sources get the same earliest date, so no newer date gives the change away.
        last_write_time(home.Folder() / path, std::filesystem::file_time_type::min());
    };
    const auto derive = [] { WriteDerivedFile("a.opt", std::vector<std::uint8_t>(9), "a.iv"); };
    put_old("own/a.iv", "the game's");
    derive();
    EXPECT_TRUE(IsDerivedFileCurrent("a.opt", "a.iv"));
    put_old("home/a.iv", "the player's");
    EXPECT_FALSE(IsDerivedFileCurrent("a.opt", "a.iv"));
    derive();
    EXPECT_TRUE(IsDerivedFileCurrent("a.opt", "a.iv"));
    // The game's source answers again, but the derived file was last made from the player's.
    std::filesystem::remove(home.Folder() / "home/a.iv");
    EXPECT_FALSE(IsDerivedFileCurrent("a.opt", "a.iv"));
}

}  // namespace
