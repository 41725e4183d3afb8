// A small program on everything that the platform offers, played twice by one script.
#include <algorithm>
#include <cstdlib>
#include <gmock/gmock.h>

#include "platform/clock.h"
#include "platform/font.h"
#include "platform/joystick.h"
#include "platform/media.h"
#include "platform/window.h"
#include "support/fresh_home.h"
#include "support/scripted_player.h"

namespace {

using namespace platform;

constexpr int kWidth = 640, kHeight = 480;
constexpr std::uint16_t kInk = 0xFFFF;

// Shows three scenes in turn: typing until Enter, up to twenty pictures of a film, then steering
// until Esc. The first two share canvas_, while the steering fills a view of its own in palette
// colours. Two scenes wait for a key without limit, so a script has to press Return and later
// Escape.
class SmallProgram {
public:
    void Run()
    {
        // SteerInEightBits takes the first stick for granted, so the search comes before it.
        FindJoysticks();
        TypeAName();
        PlayAFilm("data/movies/Flyby1a.smk");
        SteerInEightBits();
    }

private:
    // Types until Enter; a click knocks on its side of the room.
    void TypeAName()
    {
        const auto font = *RasteriseTimes(20);
        int x = 20;
        for (;;) {
            while (const auto event = window_.Poll()) {
                if (event->kind == EventKind::ButtonUp) Knock(event->x < kWidth / 2 ? -2000 : 2000);
                if (event->kind != EventKind::Char) continue;
                if (event->code == '\r') return;
                // The character's code is also its place in the font. What is drawn stays on the
                // canvas, so the name grows letter by letter.
                Draw(font[event->code], x, 40);
                x += font[event->code].width;
            }
            Present(32);
        }
    }

    void PlayAFilm(const char* path)
    {
        const auto film = Movie::Open(path);
        const std::uint32_t start = NowMs();
        // Pictures are due counted from start, so a late one does not push back those after it. At
        // 80 ms each the twentieth is due at 19 * 80 = 1520 ms.
        for (int frame = 0; frame < 20 && film->Decode(canvas_.data(), kWidth * 2); ++frame) {
            if (frame == 0) GetSoundDevice().Play(SoundDevice::kMovie, film->Sound());
            while (NowMs() - start < film->DueMs(frame)) SleepMs();
            Present(0);
        }
        // The stream came from the film, so it is taken off the device before film goes at the end
        // of this method.
        GetSoundDevice().Play(SoundDevice::kMovie, nullptr);
    }

    // A bar as long as the stick is to the right, until Esc.
    void SteerInEightBits()
    {
        std::array<std::uint16_t, 256> palette{};
        palette[1] = 0x07E0;
        std::vector<std::uint8_t> view(320 * 240);
        // The film scene polls nothing, so input from its time may still be waiting here.
        window_.ForgetInput();
        while (!window_.VirtualKeyHeld('\x1B')) {
            while (window_.Poll()) {}
            // x runs from 0 to 65535 and becomes 0 to 319 columns of the top row. Half way to the
            // right it is 49152, and 49152 * 320 / 65536 = 240. Nothing clears the view, so the
            // bar keeps its furthest reach.
            std::fill_n(view.begin(), ReadJoystick(0)->x * 320 / 65536, std::uint8_t{1});
            window_.Present({view.data(), 320, 240, 320, palette.data()});
            SleepMs(32);
        }
    }

    // Sets inked pixels and leaves the others as they are. Nothing is clipped, so the glyph must
    // fit: past the right edge it would run on in the next row.
    void Draw(const Glyph& glyph, int x, int y)
    {
        for (int row = 0; row < glyph.height; ++row)
            for (int column = 0; column < glyph.width; ++column)
                if (glyph.ink[static_cast<std::size_t>(row * glyph.width + column)])
                    canvas_[static_cast<std::size_t>((y + row) * kWidth + x + column)] = kInk;
    }

    void Knock(int pan)
    {
        // 1100 samples at 11025 a second last about 100 ms, and a period of 20 makes a square wave
        // of about 551 Hz.
        Samples knock{11025, 1, std::vector<std::int16_t>(1100)};
        for (std::size_t i = 0; i < knock.data.size(); ++i)
            knock.data[i] = i % 20 < 10 ? 9000 : -9000;
        GetSoundDevice().Start(std::make_shared<Samples>(std::move(knock)), 0, pan, false);
    }

    void Present(std::uint32_t milliseconds)
    {
        window_.Present({canvas_.data(), kWidth, kHeight, kWidth * 2});
        SleepMs(milliseconds);
    }

    Window window_{"Small program", false};
    std::vector<std::uint16_t> canvas_ = std::vector<std::uint16_t>(kWidth * kHeight);
};

// "at" counts milliseconds from the start of the run and "after" from the line before. The click
// at 1000 knocks for 100 ms, hence sound up to 1150 and silence from 1200. Return at 1500 starts
// the film, which ends near 3020, before the stick moves.
constexpr std::string_view kScript = R"(
at 100 picture empty
after 0 type "Jörg"
after 100 picture name
at 1000 click 100 200        # knocks on the left
at 1500 key Return
at 2500 picture film
at 3500 stick 50 0 0
after 100 picture stick
after 0 key Escape
expect silence 0 1000
expect sound 1000 1150
expect silence 1200 1500
expect sound 1600 3000
expect picture name unlike film
)";

TEST(WholeLayer, AScriptedProgramIsTheSameInEveryRun)
{
    const FreshHome folder;
    const auto play = [&] {
        return PlayScriptText(kScript, folder.Folder() / "run", [](std::span<const std::string>) {
            SmallProgram().Run();
            return 0;
        });
    };
    const ScriptedRun run = play();
    ASSERT_THAT(run.faults, testing::IsEmpty());

    const ScreenPicture &empty = run.pictures.at("empty"), &name = run.pictures.at("name");
    EXPECT_THAT(empty.pixels, testing::Each(0));
    // The region is left, top, width and height: typing starts at x 20 and y 40, and a cell of
    // this font is 23 high.
    EXPECT_GT(FindDifference(name, empty, {20, 40, 40, 23}), 0.1) << "four letters";
    EXPECT_EQ(FindDifference(name, empty, {70, 40, 500, 23}), 0) << "and no more";
    // The pan of -2000 takes 20 decibels off the right side, a factor of ten in amplitude, so a
    // factor of five leaves room.
    EXPECT_GT(run.Loudness(1070, 1150, 0), 5 * run.Loudness(1070, 1150, 1)) << "on the left";
    const ScreenPicture& stick = run.pictures.at("stick");
    EXPECT_EQ(stick.width, 320);
    EXPECT_EQ(stick.At(239, 0), 0x07E0);
    EXPECT_EQ(stick.At(240, 0), 0);

    const ScriptedRun again = play();
    EXPECT_TRUE(again.sound == run.sound);
    for (const auto& [title, picture] : run.pictures)
        EXPECT_TRUE(again.pictures.at(title).pixels == picture.pixels) << title;
}

TEST(ScriptedPlayer, NoticesWhatGoesWrong)
{
    const FreshHome folder;
    const auto play = [&](std::string_view script, const ScriptedProgram& program) {
        return PlayScriptText(script, folder.Folder() / "run", program).faults;
    };
    const auto sleep = [](std::uint32_t milliseconds) {
        // Copies milliseconds, as the returned program runs after this call has ended.
        return [=](std::span<const std::string>) {
            SleepMs(milliseconds);
            return 0;
        };
    };
    using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;
    EXPECT_THAT(play("at 100 wait", sleep(200)), IsEmpty());
    EXPECT_THAT(play("\nat 300 key F5", sleep(200)),
                ElementsAre(HasSubstr("script:2: the program had already ended")));
    EXPECT_THAT(play("", sleep(100'000)), ElementsAre(HasSubstr("goes on after the end")));
    EXPECT_THAT(play("expect exit 3", sleep(1)), ElementsAre(HasSubstr("ended with 0")));
    EXPECT_THAT(play("expect file pilot.plt 3", sleep(1)), ElementsAre(HasSubstr("no file pilot")));
    // A part of the text is enough for a match. The line accounts for the first box, so the second
    // is the one complaint.
    EXPECT_THAT(play("expect message \"disc\"",
                     [](std::span<const std::string>) {
                         Window window("Program", false);
                         window.MessageBox("Insert the disc.");
                         window.MessageBox("No sound.");
                         return 0;
                     }),
                ElementsAre(HasSubstr("nobody expected the message box \"No sound.\"")));
}

TEST(ScriptedPlayer, RefusesALineThatItCannotRead)
{
    const std::pair<const char*, const char*> cases[] = {
        {"at 100 jump", "script:1: \"jump\" is no action"},
        {"# comment\nat soon click 1 2", "script:2: \"soon\" is no number"},
        {"click 1", "script:1: the line ends too early"},
        {"click 1 2 3", "script:1: too much in the line"},
        {"key Florb", "script:1: there is no key \"Florb\""},
    };
    const FreshHome folder;
    for (const auto& [script, complaint] : cases) {
        try {
            // No program is given: a bad line has to be refused before one would be started.
            PlayScriptText(script, folder.Folder() / "run", nullptr);
            ADD_FAILURE() << script;
        } catch (const std::runtime_error& error) {
            EXPECT_STREQ(error.what(), complaint);
        }
    }
}

}  // namespace
