/*
 * Tests the pilot roster on the home screen and the music of the menus. Two tests run the whole
 * program from a script and report whatever faults PlayScriptText returns. The others call single
 * frames themselves: a click or key goes in first, and the next call of DoPilotRoster or
 * RunMenuMusic acts on it. Files in the test's home carry the state from one run of the program to
 * the next.
 */
#include "frontend/pilots/home_screen.h"

#include <filesystem>
#include <gmock/gmock.h>

#include "base/text_table.h"
#include "frontend/game_test.h"
#include "frontend/ui/front_music.h"
#include "frontend/ui/front_state.h"
#include "platform/files.h"
#include "profile/pilot_files.h"
#include "profile/pilot_record.h"
#include "program.h"
#include "support/scripted_player.h"

namespace {

// Cuts both files of a pilot, for Odran "Odran0.pl2" and "Odran0.plt", to 900 bytes. Both must
// exist, or value() throws.
void CutPilotFiles(const std::string& name)
{
    for (const char* file : {"0.pl2", "0.plt"}) {
        auto bytes = platform::ReadFile(name + file).value();
        bytes.resize(900);
        platform::WriteFile(name + file, bytes);
    }
}

// The pictures stay in build/pictures/roster/.
TEST(HomeScreen, ReportsADamagedPilotAndHarmsNoOther)
{
    constexpr std::string_view kScript = R"(
arguments skipintro
at 1000 click 500 139          # Odran, the second
after 1500 picture damaged
key Return                     # of one file,
after 1000 key Return          # and of the other
after 1000 picture nobody
click 500 139                  # Wynn, who has moved up
after 1000 picture third
key Delete
after 1500 picture question
key Escape
after 1000 type "Iss"
key Delete                     # a slip: nobody is struck off
after 500 type "a"
key Return
after 1000 click 500 124
after 1000 picture first
key Escape
after 1000 key Return

arguments skipintro
after 5000 picture last        # Issa, whose files are cut now
key Return
after 1000 key Return
after 1500 picture others
close window
expect picture damaged unlike nobody
expect picture third unlike first
expect picture last unlike others
)";
    // The script has two runs, each beginning with its arguments, and the callback is called for
    // each. The first makes the pilots and damages Odran; the second finds the files that the
    // first has left and damages Issa.
    int start = 0;
    const ScriptedRun run = PlayScriptText(kScript, "build/pictures/roster", [&](auto arguments) {
        if (start++ > 0) {
            CutPilotFiles("Issa");
            return RunProgram(arguments);
        }
        LoadFrontTexts("fronttxt.txt");
        for (const char* name : {"Issa", "Odran", "Wynn"}) {
            EXPECT_TRUE(CreatePilot(name));
            // Each pilot gets a score of his own, the code of his first letter, so that one
            // pilot's record saved over another's would show: 73 for Issa, 87 for Wynn.
            pilot.career_score = name[0];
            SavePilot();
        }
        CutPilotFiles("Odran");
        const int status = RunProgram(arguments);
        // Reading both back from their files shows that neither the damage to Odran nor the keys
        // of the script have changed them.
        for (const char* name : {"Issa", "Wynn"}) {
            EXPECT_TRUE(LoadPilotByName(name));
            EXPECT_EQ(pilot.career_score, name[0]);
        }
        // The damaged file must survive under another name with all of its 900 bytes.
        EXPECT_EQ(platform::ReadFile("Odran0.pl2.damaged0").value().size(), 900u)
            << "kept for whoever mends it";
        return status;
    });
    for (const std::string& fault : run.faults) ADD_FAILURE() << fault;
    ClearPilot();
}

TEST(HomeScreen, HasItsMusicAgainAfterTheFocusWasAway)
{
    // The focus is back at 5000, but silence is expected until 5900, since the music waits about a
    // second before it goes on. The gaps between the spans leave room for the changes themselves.
    constexpr std::string_view kScript = R"(
arguments skipintro
at 3000 focus away
at 5000 focus back
at 8000 close window
expect sound 1500 2900
expect silence 3500 5900
expect sound 6500 7900
)";
    for (const std::string& fault :
         PlayScriptText(kScript, "build/pictures/menu_music", RunProgram).faults)
        ADD_FAILURE() << fault;
}

class Roster : public GameTest {};

TEST_F(Roster, NotesAtOnceWhoWasChosen)
{
    constexpr ScreenPoint kFirstRow{500, 124};
    ASSERT_TRUE(CreatePilot("Odran"));
    // Frame 0 sets the roster up, and the click that follows is acted on in the next frame.
    DoPilotRoster(0);
    PressButton(kFirstRow);
    ReleaseButton();
    EXPECT_TRUE(DoPilotRoster(1));
    // Reading the settings from disk again proves that the choice was saved and is not just in
    // memory.
    ReadConfig();
    EXPECT_STREQ(settings.lastpilot, "Issa") << "even if the program were killed now";
}

TEST_F(Roster, StillListsTheOthersWhenANewPilotCannotBeSaved)
{
    constexpr ScreenPoint kNewPilot{500, 330}, kFirstRow{500, 124};
    // The letters a to n give 14 pilots, and with Issa from the fixture the roster has 15.
    for (char last = 'a'; last < 'o'; ++last)
        ASSERT_TRUE(CreatePilot(std::string("Odran ") + last));
    // A directory with this name stands where saving needs to write a file, so Wynn cannot be
    // saved.
    std::filesystem::create_directory(platform::GetDataRoots().writable / "Wynn0.pl2.next");
    DoPilotRoster(0);
    PressButton(kNewPilot);
    ReleaseButton();
    DoPilotRoster(1);
    Type("Wynn\r");
    // The box holds the call to DoPilotRoster until it is answered, so the key must be planned
    // before that call.
    After(1000, MakeKey('\r'));  // the box that says so
    for (int frame = 2; frame < 8; ++frame) DoPilotRoster(frame);
    // The failed pilot must not stay the current one.
    ASSERT_EQ(GetCurrentPilotFile(), "");
    ClearClicks();
    PressButton(kFirstRow);
    ReleaseButton();
    DoPilotRoster(8);
    EXPECT_EQ(GetCurrentPilotFile(), "Issa0");
}

class FrontMusicTest : public FrontTest {};

TEST_F(FrontMusicTest, WaitsWherePausedAndBeginsAgainAtItsEnd)
{
    // Moves the manual clock and then lets the music catch up, as a frame would. A long pass is
    // thus seen by the music as one jump.
    const auto pass = [](std::uint32_t milliseconds) {
        platform::SleepMs(milliseconds);
        RunMenuMusic();
    };
    ASSERT_TRUE(OpenMenuMusic());
    EXPECT_FALSE(PlayMenuTrack(1)) << "holds no music";
    ASSERT_TRUE(PlayMenuTrack(7));
    const std::uint32_t length = front.music.length;
    ASSERT_GT(length, 20'000u);

    pass(10'000);
    PauseMenuMusic();
    pass(length * 2);
    EXPECT_EQ(front.music.pause, MusicPause::Paused) << "no end while it waits";
    ResumeMenuMusicLater();
    // A resumed track waits before it plays: 500 ms are too short, so the next pause comes while
    // it still waits, and 1,001 ms are enough.
    pass(500);
    PauseMenuMusic();
    pass(5'000);
    EXPECT_EQ(front.music.pause, MusicPause::Paused) << "the second pause holds";
    ResumeMenuMusicLater();
    pass(1'001);
    EXPECT_EQ(front.music.pause, MusicPause::None);
    // Just the first 10,000 ms count as played; the pauses and the waits before resuming do not.
    // The end time allows 2,000 ms beyond the music, so a track of 60,000 has 52,000 to go.
    EXPECT_EQ(front.music.end_time - platform::NowMs(), length - 10'000 + 2'000);

    RepeatMenuTracks();
    // This goes past the end, which was length - 8,000 away, so a track that did not repeat would
    // now be done.
    pass(length);
    EXPECT_FALSE(IsMenuTrackDone());
    pass(length + 1'000);
    PauseMenuMusic();
    ResumeMenuMusicLater();
    pass(1'001);
    // The track has begun anew, so its whole length lies ahead, with the same 2,000 ms on top.
    EXPECT_EQ(front.music.end_time - platform::NowMs(), length + 2'000) << "begins only once";
    StopRepeatingMenuTracks();
    // One millisecond beyond the end, and with repeating off the track is now done.
    pass(length + 2'001);
    EXPECT_TRUE(IsMenuTrackDone());
}

}  // namespace
