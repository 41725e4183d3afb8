/*
 * Reads subtitles from memory, and plays films against scripted input to check picture and sound
 * at given times. A script holds the keys, clicks and focus changes, the moments for pictures and
 * the spans that must be loud or silent. PlayScriptText returns the faults it found and the
 * pictures by name, which the tests then look into.
 */
#include <gtest/gtest.h>

#include "frontend/ui/front_shell.h"
#include "frontend/ui/movie_player.h"
#include "frontend/ui/subtitles.h"
#include "platform/files.h"
#include "program.h"
#include "support/scripted_player.h"

namespace {

TEST(Subtitles, ShowUntilTheirEnd)
{
    // Each entry is the frame at which it ends, then up to three lines, where a dot stands for an
    // empty one. The first lasts through frame 19, the second from 20 to 34, and the third from 35
    // to 39.
    constexpr std::string_view kFile = "20\n.\n.\n.\n\n35\r\n.\r\nOne\r\nTwo\r\n40\nalone";
    const auto subtitles =
        ReadSubtitles({reinterpret_cast<const std::uint8_t*>(kFile.data()), kFile.size()});
    ASSERT_EQ(subtitles.size(), 3u);
    const struct {
        int frame;
        std::array<std::string, 3> lines;
    } cases[] = {
        {0, {}}, {19, {}}, {20, {"", "One", "Two"}}, {34, {"", "One", "Two"}}, {35, {"alone"}}};
    for (const auto& [frame, lines] : cases)
        EXPECT_EQ(FindSubtitle(subtitles, frame)->lines, lines) << frame;
    EXPECT_EQ(FindSubtitle(subtitles, 40), nullptr);
}

// What ends a film, and what doesn't.
TEST(Movies, EndWhenThePlayerWants)
{
    // Each "after" counts from the event before it. Key X at 6700 leaves the film running, so the
    // picture at 7700 still shows it; the right click then ends it, and the picture at 8200 must
    // differ.
    constexpr std::string_view kScript = R"(
at 6700 picture subtitle
after 0 key X
after 1000 picture later
after 0 click right 20 20
after 500 picture home
expect picture later unlike home
expect sound 4000 7000
expect silence 8500 9000
)";
    const auto show_film = [](int frame) {
        if (frame == 0) PlayMovie("Opening");
        return false;
    };
    const ScriptedRun run = PlayScriptText(kScript, "build/pictures/film", [&](auto) {
        return RunFrontShell({.frame = show_film, .init = InitOpeningScreen});
    });
    for (const std::string& fault : run.faults) ADD_FAILURE() << fault;
    const ScreenPicture& picture = run.pictures.at("subtitle");
    int ink = 0;
    for (int y = 440; y < 460; ++y)
        for (int x = 0; x < picture.width; ++x) ink += picture.At(x, y) != 0;
    EXPECT_GT(ink, 200) << "the line below the film";
}

TEST(Movies, SoundAgainWhenTheFocusComesBack)
{
    // The spans begin half a second after each change of focus, which leaves the sound time to
    // stop and return. The wait at 9000 keeps the run going to the end of the last span.
    constexpr std::string_view kScript = R"(
at 4000 focus away
at 6000 focus back
at 9000 wait
expect silence 4500 5900
expect sound 6500 9000
)";
    const ScriptedRun run = PlayScriptText(kScript, "build/pictures/film_focus", RunProgram);
    for (const std::string& fault : run.faults) ADD_FAILURE() << fault;
}

// Nobody could answer a question yet.
TEST(Movies, AreSkippedWhenTheOpeningIsDamaged)
{
    constexpr std::string_view kScript = R"(
at 1000 key Return             # past the credits
after 4000 picture question
)";
    const ScriptedRun run =
        PlayScriptText(kScript, "build/pictures/damaged_film", [](auto arguments) {
            // Replaces the film before the program starts. Return at 1000 passes the credits, and
            // the question must be up 4000 later, at 5000.
            platform::WriteFile("movies/Opening.smk", std::vector<std::uint8_t>(5000, 7));
            return RunProgram(arguments);
        });
    for (const std::string& fault : run.faults) ADD_FAILURE() << fault;
    EXPECT_NE(run.pictures.at("question").At(20, 20), 0) << "the menus' frame";
}

}  // namespace
