/*
 * Plays short scripts of timed events against the front end and the whole program, and checks that
 * both end properly when the window closes or a folder fails. Each test hands PlayScriptText a
 * script and a function to run, and reports the faults that come back.
 */
#include <filesystem>
#include <gtest/gtest.h>

#include "frontend/ui/dialogs.h"
#include "frontend/ui/front_shell.h"
#include "platform/files.h"
#include "profile/pilot_files.h"
#include "profile/pilot_record.h"
#include "program.h"
#include "support/scripted_player.h"

namespace {

// The window closes while a question lies over another popup over the screen.
TEST(FrontShell, SavesThePilotWhereverTheWindowCloses)
{
    constexpr std::string_view kScript = R"(
at 500 close window
expect exit 0
expect file Issa0.pl2 296238
)";
    // It starts as true, so false at the end proves that the closing window has answered the
    // question with no.
    bool answer = true;
    int frames_after = 0;
    const auto screen = [&](int) {
        if (IsFrontEndClosing()) ++frames_after;
        RunPopup([&](int) {
            answer = ShowMessageBox("Go on?", {}, {}, "Yes", "No");
            // The score changes after the box has gone, while the popup is still ending. Finding
            // 77 in the file shows that the pilot is saved only after that.
            pilot.career_score = 77;
            return false;
        });
        return false;
    };
    int score = 0;
    const ScriptedRun run = PlayScriptText(kScript, "build/pictures/closing", [&](auto) {
        const int status =
            RunFrontShell({.frame = screen, .init = [] { ASSERT_TRUE(CreatePilot("Issa")); }});
        // The pilot in memory is wiped, so the score can only come from the file.
        pilot = {};
        EXPECT_TRUE(LoadPilotByName("Issa"));
        score = pilot.career_score;
        return status;
    });
    for (const std::string& fault : run.faults) ADD_FAILURE() << fault;
    EXPECT_FALSE(answer);
    EXPECT_EQ(frames_after, 0);
    EXPECT_EQ(score, 77);
    ClearPilot();
}

TEST(FrontShell, StartsThoughThePlayersFolderCannotBeLookedUp)
{
    constexpr std::string_view kScript = R"(
arguments skipintro
at 2000 picture fault
key Return                # the settings' fault
after 1000 key Return     # the pilots'
after 1000 close window
expect exit 0
)";
    const ScriptedRun run = PlayScriptText(kScript, "build/pictures/lost_home", [](auto arguments) {
        platform::DataRoots roots = platform::GetDataRoots();
        const std::filesystem::path link = roots.writable / "itself";
        // A link that points to itself can never be resolved, so every lookup through it fails
        // with an error instead of simply finding nothing. It has to become the writable root
        // before the program starts.
        std::filesystem::create_symlink(link, link);
        roots.writable = link;
        platform::SetDataRoots(roots);
        return RunProgram(arguments);
    });
    for (const std::string& fault : run.faults) ADD_FAILURE() << fault;
}

}  // namespace
