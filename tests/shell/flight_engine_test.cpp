/*
 * Runs whole flights through RunFlightEngine, and parts of its start on their own, and checks
 * timing, options, cleanup and the handling of damaged or absent files. A test first puts files
 * into its home folder and schedules key presses and checks with After and PressAfter; the flight
 * then runs them while it blocks the caller. FlyFor also schedules the end of the mission, so it
 * has to come after the rest of the schedule. What remains is read from the global world,
 * flight_clock and display state, from `shown` and from files written to the home folder.
 */
#include "shell/flight_engine.h"

#include <malloc.h>

#include "base/palette.h"
#include "cockpit/cockpit_files.h"
#include "cockpit/flight_texts.h"
#include "flight_test.h"
#include "frontend/ui/front_display.h"
#include "net/player_table.h"
#include "player/keys.h"
#include "profile/engine_options.h"
#include "scene/map_labels.h"
#include "shell/boxes.h"
#include "shell/flight_graphics.h"
#include "shell/frame_loop.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/world.h"

namespace {

constexpr char kMission[] = "train\\2loosecorks.zun ~~ Issa 1 Game 0 1 nopilot";

class FlightEngine : public FlightTest {
protected:
    // Flies, and ends the mission this long after its clock began to run.
    bool FlyFor(std::uint32_t milliseconds, const std::string& launch_line = kMission)
    {
        // Scheduled before the engine starts, because RunFlightEngine does not return until
        // something ends the flight.
        After(milliseconds, [] { world.mission.over = 1; });
        return RunFlightEngine(launch_line);
    }
};

TEST_F(FlightEngine, StepsTheWorldWithTheClock)
{
    int frames = 0;
    std::uint32_t shown_at = 0, longest = 0;
    on_frame = [&] {
        ++frames;
        // The exchange yields the time of the previous frame and stores this one. Before the first
        // frame that time is 0, so gaps count only once the simulation has ticked; otherwise the
        // start would pass for one very long frame.
        const std::uint32_t last = std::exchange(shown_at, platform::NowMs());
        if (flight_clock.last_sim_tick > 0) longest = std::max(longest, shown_at - last);
    };
    ASSERT_TRUE(FlyFor(10'000));
    EXPECT_LE(longest, 40u);                            // from the first frame on
    EXPECT_NEAR(flight_clock.last_sim_tick, 2500, 40);  // 250 ticks a second
    // Between 25 and 40 frames a second over ten seconds, while the world keeps its own fixed
    // rate.
    EXPECT_GT(frames, 250);
    EXPECT_LT(frames, 400);
    EXPECT_FALSE(IsFlightDisplayOpen());
    EXPECT_TRUE(messages.empty());
}

TEST_F(FlightEngine, LeavesTheSceneInSightBehindABox)
{
    After(2000, [this] {
        // A copy, since opening and closing the box presents new pictures into `shown`.
        const ScreenPicture frame = shown;
        OpenWaitBox();
        CloseWaitBox();
        EXPECT_EQ(FindDifference(frame, shown), 0);
    });
    ASSERT_TRUE(FlyFor(2500));
}

TEST_F(FlightEngine, FliesWithThePlayersGameOptions)
{
    for (const int level : {0, 2}) {
        // The value brings its own space and line end. Level 2 thus writes "difficulty 2",
        // "craft_waves 2" and "collisions 1", each on its own line, and the flight must turn the
        // waves into endless ones.
        const std::string value = ' ' + std::to_string(level) + '\n';
        home.Put("home/config2.cfg", "difficulty" + value + "craft_waves" + value + "collisions " +
                                         std::to_string(level / 2) + '\n');
        ASSERT_TRUE(FlyFor(100));
        EXPECT_EQ(world.mission.difficulty, level);
        EXPECT_EQ(world.mission.collisions, level / 2);
        EXPECT_EQ(world.groups[world.players[0].flight_group].waves, level ? kEndlessWaves : 0);
    }
}

TEST_F(FlightEngine, StartsTheTrainingCourseByItsLaunchLine)
{
    // The additional last word selects the course, which brings its own craft, gates and starting
    // score.
    ASSERT_TRUE(FlyFor(100, "train\\1traincourse.zun ~~ Issa 1 Game 0 1 nopilot traincourse"));
    EXPECT_EQ(world.objects[world.players[0].craft_row].type, kDredge);
    EXPECT_EQ(world.objects[1].type, kCourseGate);
    EXPECT_EQ(world.mission.level, 4);
    EXPECT_EQ(world.mission.course_score, 30000);
}

TEST_F(FlightEngine, NeverSeedsASoloFlightOnAShortCycle)
{
    // True if 2047 draws lead back to the seed, which also catches cycles whose length divides
    // 2047.
    const auto comes_back = [](std::uint16_t seed) {
        RandomRegister random{seed};
        for (int draw = 0; draw < 2047; ++draw) random.Next();
        return random.state == seed;
    };
    // The seed is the time of the start with some of its bits turned.
    constexpr std::uint16_t kTurned = 0xbeef;
    // Waits for a moment whose time would give such a seed, so the flight starts just when a plain
    // seed from the clock would be a bad one.
    while (!comes_back(static_cast<std::uint16_t>(platform::NowMs() ^ kTurned)))
        platform::SleepMs(1);
    ASSERT_TRUE(FlyFor(100));
    // The state after the flight is enough to judge the seed: a register that starts on a short
    // cycle never leaves it by drawing.
    EXPECT_FALSE(comes_back(world.random.state));
}

TEST_F(FlightEngine, StartsAgainWithoutGrowing)
{
    const auto fly = [this](int times) {
        while (times--) EXPECT_TRUE(FlyFor(100));
        return mallinfo2().uordblks;
    };
    // Three flights first let the program allocate what it keeps for good. The next hundred may
    // then add less than 100000 bytes together, under 1000 for each.
    const std::size_t before = fly(3);
    EXPECT_LT(fly(100), before + 100'000);
}

TEST_F(FlightEngine, UndoesAStartThatFails)
{
    // This line stops before the last two words of kMission, so the start must be refused.
    EXPECT_FALSE(RunFlightEngine("train\\2loosecorks.zun ~~ Issa 1 Game 0"));

    home.Put("home/train/broken.zun", "no mission");
    // The space answers the message about the broken file. It must be used up there, or the next
    // flight would find a key waiting.
    PressAfter(50, ' ');
    EXPECT_FALSE(RunFlightEngine("train\\broken.zun ~~ Issa 1 Game 0 1 nopilot"));
    EXPECT_FALSE(IsFlightDisplayOpen());
    EXPECT_TRUE(GetNetPlayerTable().empty());
    EXPECT_FALSE(IsKeyPressWaiting());

    // A normal flight shows that the two failed starts left nothing behind that blocks a new one.
    EXPECT_TRUE(FlyFor(100));
}

TEST_F(FlightEngine, ServesTheWishesOfItsPlayer)
{
    home.Put("home/config2.cfg", "bpp1 0\nbrightness1 7\n");
    // The pause lasts from here to the 'x' at 5000, which leaves 4000 of the 8000 milliseconds for
    // the clock.
    After(1000, [] { WishFor(FlightWish::PauseBox); });
    PressAfter(5000, 'x');
    // The configuration starts at the brightest step, so one more step wraps around to the plain
    // factor of 256.
    After(5500, [] { WishFor(FlightWish::Brightness); });
    After(6000, [] {
        EXPECT_EQ(brightness_factor, 256u);  // plain again after the brightest
        WishFor(FlightWish::Screenshot);
    });
    ASSERT_TRUE(FlyFor(8000));
    EXPECT_NEAR(flight_clock.last_sim_tick, 4000 / kTickMs, 40);  // nobody flew for 4 seconds

    const std::string picture = home.Get("home/flightscreen0.bmp");
    // The two headers of a BMP file, 14 and 40 bytes. Three bytes for each pixel follow, without
    // padding, since 640 * 3 is divisible by four.
    constexpr std::size_t kHeader = 54;
    ASSERT_EQ(picture.size(), kHeader + 640 * 480 * 3);
    for (const int y : {180, 240}) {  // bottom row first, blue first, without the brightness
        // For y 240 the row is 239 from the bottom, so the pixel starts at 54 + (239 * 640 + 320)
        // * 3 = 459894.
        const int at = static_cast<int>(kHeader) + ((479 - y) * 640 + 320) * 3;
        const auto part = [&](int i) { return static_cast<std::uint8_t>(picture[at + i]); };
        const std::uint16_t pixel = shown.At(320, y);
        // Shifting the 5-bit and 6-bit parts up to 8 bits leaves their lowest bits zero, which
        // accounts for a difference of up to 7.
        EXPECT_NEAR(part(0), (pixel & 31) << 3, 8);
        EXPECT_NEAR(part(1), (pixel >> 5 & 63) << 2, 8);
        EXPECT_NEAR(part(2), (pixel >> 11) << 3, 8);
    }
}

TEST_F(FlightEngine, StepsThroughItsDetailByAKey)
{
    std::string backdrops;
    for (const std::uint32_t time : {500, 1000, 1500, 2000}) {
        After(time, [this] {
            Devices().PressKey(*FindKeyStroke("Alt+D"));
            Devices().ReleaseKey(*FindKeyStroke("Alt+D"));
        });
        After(time + 300, [&] { backdrops += engine_options.backdrop_on ? '+' : '-'; });
    }
    ASSERT_TRUE(FlyFor(2500));
    // The backdrop is off after the first three presses, and the fourth brings it back.
    EXPECT_EQ(backdrops, "---+");
}

// A mission's colours that somebody has changed since its table was made.
TEST_F(FlightEngine, MatchesColorsToTheMissionsPalette)
{
    home.Put("home/config2.cfg", "bpp1 0\n");
    // 191 equal greys and one darker colour at the end. Black must find that last one, index 255;
    // for white the greys are equally near, and the first of them wins.
    home.Put("home/train/2loosecorks.pal", std::string(192 * 3 - 3, 40) + std::string(3, 9));
    ASSERT_TRUE(FlyFor(100));
    const std::string table = home.Get("home/train/2loosecorks.inv");
    ASSERT_EQ(table.size(), 65536u);
    EXPECT_EQ(static_cast<std::uint8_t>(table[0]), 255);  // the only dark one
    EXPECT_EQ(static_cast<std::uint8_t>(table[0xffff]), kFirstMissionColor);
}

TEST_F(FlightEngine, AsksAgainForADamagedCockpit)
{
    constexpr char kLayout[] = "CP640/tovcab.INT";
    // Offset of the third panel element, which follows the views and two other elements.
    constexpr std::size_t kTargetWindow =
        kCockpitViews * sizeof(CockpitView) + 2 * sizeof(PanelElement);
    const auto sound = platform::ReadFile(kLayout).value();
    // Starts from the intact bytes each time, so a case has only its own damage.
    const auto change = [&](std::size_t at, std::uint8_t byte) {
        auto file = sound;
        file[at] = byte;
        return file;
    };
    const std::pair<std::vector<std::uint8_t>, const char*> cases[] = {
        {{sound.begin(), sound.end() - 1}, "is too short"},
        {change(0, kSharedView + kCockpitViews), "has a view without a panel"},
        {change(kTargetWindow + 1, 100), "has a window outside of the screen"},
        {sound, nullptr},
    };
    ASSERT_TRUE(platform::WriteFile(kLayout, cases[0].first));
    // The first file is in place before the flight starts. Each later one is written 100 before
    // the 'r' that makes the flight read again, so the complaints come in the order of `cases`,
    // and the last, intact file lets the flight go on.
    for (std::uint32_t i = 1; i < std::size(cases); ++i) {
        After(500 * i, [&, i] { EXPECT_TRUE(platform::WriteFile(kLayout, cases[i].first)); });
        PressAfter(500 * i + 100, 'r');
    }
    testing::internal::CaptureStderr();
    EXPECT_TRUE(FlyFor(2500));
    const std::string errors = testing::internal::GetCapturedStderr();
    // The intact file has no reason and passes at once. The message is built only on failure, so a
    // null reason is never printed.
    for (const auto& [file, reason] : cases)
        EXPECT_TRUE(!reason || errors.find(reason) != errors.npos) << reason << ": " << errors;
}

TEST_F(FlightEngine, EndsWithTheWindow)
{
    // Closing the window ends the flight as a success and also tells the front end to close. Half
    // a second is about 125 ticks.
    After(500, [this] { CloseWindow(); });
    EXPECT_TRUE(RunFlightEngine(kMission));
    EXPECT_TRUE(IsFrontEndClosing());
    EXPECT_LT(flight_clock.last_sim_tick, 200);
}

// A flight whose files are only those that the test gives it.
class MissingFiles : public FlightEngine {
protected:
    // The folder of the built data is remembered before the constructor body points the roots to a
    // new one, since Give copies from it. Display and keyboard are opened here because these tests
    // call InitFlightGraphics without the engine around it.
    MissingFiles() : built_(platform::GetDataRoots().own)
    {
        platform::DataRoots roots = platform::GetDataRoots();
        roots.own = home.Folder() / "own";
        platform::SetDataRoots(roots);
        flight_display = {};
        OpenFlightDisplay(GetMainWindow());
        InitKeyboardInput(GetMainWindow());
    }
    ~MissingFiles() override
    {
        FreeFlightGraphics();
        ShutdownKeyboardInput();
    }
    // copy_file throws if the target exists, so a test can give each file only once.
    void Give(const std::string& file) const
    {
        const auto target = home.Folder() / "own" / file;
        std::filesystem::create_directories(target.parent_path());
        std::filesystem::copy_file(built_ / file, target);
    }

private:
    std::filesystem::path built_;
};

TEST_F(MissingFiles, AreAskedForUntilTheyAreThere)
{
    for (auto file : {"strings.txt", "MICRO32.FNT", "MICRO64.FNT"}) Give(file);
    // Without its fonts the flight asks through the system, in words that name the file.
    on_retry = [this] {
        // Supplies the font and asks for another try. The later questions about the icons are
        // answered by the scheduled keys, as the flight can draw its own box by then.
        Give("MICRO48.FNT");
        return true;
    };
    PressAfter(100, 'x');  // no answer
    PressAfter(200, 'r');  // still missing
    After(250, [this] {
        Give("RESOURCE/icons640.ico");
        // The file in the home folder goes before the one just given, so the 'r' at 300 reads
        // three bytes. Deleting it at 350 uncovers the good file for the last try.
        home.Put("home/RESOURCE/icons640.ico", "\xff\xff\xff");
    });
    PressAfter(300, 'r');  // too short
    After(350, [] { platform::DeleteFile("RESOURCE/icons640.ico"); });
    PressAfter(400, 'r');
    testing::internal::CaptureStderr();
    InitFlightGraphics();
    const std::string errors = testing::internal::GetCapturedStderr();
    EXPECT_GE(std::ssize(map_icons), kIconBlocks * kIconsInBlock);
    // Only the font may have gone through a system message.
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_NE(messages[0].find("MICRO48.FNT"), std::string::npos);
    EXPECT_NE(errors.find("MICRO48.FNT: not found"), std::string::npos) << errors;
    EXPECT_NE(errors.find("RESOURCE\\icons640.ico: not found"), std::string::npos) << errors;
}

TEST_F(MissingFiles, EndTheProgramWhenThePlayerGivesUp)
{
    // EXPECT_EXIT runs the call in a child process, so the test itself survives and can give the
    // next file.
    EXPECT_EXIT(InitFlightGraphics(), testing::ExitedWithCode(2), "strings.txt: not found");
    Give("strings.txt");
    EXPECT_EXIT(InitFlightGraphics(), testing::ExitedWithCode(2), "MICRO32.FNT: not found");
    // The comment line does not count, which leaves 2 texts of the 11 that the first section
    // needs.
    home.Put("home/strings.txt", "Engines\n// a comment\nGuns\n");
    EXPECT_EXIT(InitFlightGraphics(), testing::ExitedWithCode(3),
                "strings.txt: section 1 ends after 2 of 11 texts");
}

TEST_F(FlightEngine, ReadsItsTexts)
{
    LoadStringTable();
    EXPECT_EQ(GetFlightText(TextSection::Engine, 3), "Press a key");
    EXPECT_EQ(GetFlightText(TextSection::Engine, 36), "");
    EXPECT_EQ(GetFlightText(TextSection::DamagePage, 10), "Damage");
    EXPECT_LT(GetFlightText(TextSection::Messages, 133)[0], ' ');  // its mark
    EXPECT_FALSE(GetGoalPhrase('m', 187, 13).empty());
    EXPECT_FALSE(craft_types[1].long_name.empty());

    // A name without its gender.
    const std::string name = craft_types[1].long_name;
    const auto file = platform::ReadFile("strings.txt");
    std::string text(file->begin(), file->end());
    // The character before the space is the gender mark. Searching with the space and the line end
    // around the name keeps a longer name that contains it from matching.
    text.replace(text.find(" " + name + "\n") - 1, 1, "x");
    home.Put("home/strings.txt", text);
    EXPECT_EXIT(LoadStringTable(), testing::ExitedWithCode(4), name);
}

}  // namespace
