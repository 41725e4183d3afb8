/*
 * Tests how screens follow one another, how popups lie on top of them, and how the boxes for
 * messages and names answer to input. The tests of screens and queued popups call RunFrame
 * themselves, frame by frame. Those of the boxes plan their input with After beforehand, because
 * the call that opens a box comes back with the answer.
 */
#include "frontend/ui/screens.h"

#include <gmock/gmock.h>

#include "front_test.h"
#include "frontend/ui/dialogs.h"

namespace {

using platform::EventKind;
using testing::ElementsAre;

class Screens : public FrontTest {
protected:
    static bool RunFrame()
    {
        const bool left = RunOneFrame(QueuedPopup::Opens);
        FinishFrame();
        return left;
    }
};

TEST_F(Screens, SwitchCountAndLeave)
{
    std::vector<std::string> log;
    auto note = [&](std::string what) { log.push_back(std::move(what)); };
    // Ends on its second frame by returning true, which is what stops the loop below.
    auto second = [&](int frame) {
        note("second " + std::to_string(frame));
        return frame == 1;
    };
    SwitchScreen(
        [&](int frame) {
            note("first " + std::to_string(frame));
            // Switching in the middle of a frame does not cut it short: the log has the first
            // screen leave after this frame, and the second begins again at 0.
            if (frame == 1) SwitchScreen(second, [&] { note("second leaves"); });
            return false;
        },
        [&] { note("first leaves"); });
    // Makes the first screen count as already running, with its next frame as number 0.
    front.screens.levels[0].switched = false;
    front.screens.frame_counter = 0;
    while (!RunFrame()) {}
    EXPECT_THAT(log, ElementsAre("first 0", "first 1", "first leaves", "second 0", "second 1",
                                 "second leaves"));
}

TEST_F(Screens, PopupsLieOnTheFrozenScreenAndGiveItBack)
{
    constexpr FrontColor kBackdrop = 0x1111, kDrawn = 0x2222, kPopup = 0x3333;
    EnableBackgroundRestore();
    DisableAutoClear();
    SetClearColor(kBackdrop);
    ClearBackground();
    SetDrawClip({0, 0, 300, 300});
    std::vector<int> frames;
    SwitchScreen([&](int frame) {
        frames.push_back(frame);
        FillScreenRect({10, 10, 20, 20}, kDrawn);
        if (frame != 1) return false;
        // This popup gets no frame of its own: seven frames are run and the seven in the log
        // belong to the screen and the second popup, which was queued after it.
        QueuePopup([](int) { return true; });
        QueuePopup(
            [&](int popup_frame) {
                frames.push_back(100 + popup_frame);
                EXPECT_EQ(GetPixel(15, 15), kDrawn);
                // The popup may draw just within its own rectangle, which begins at 50, 50, so the
                // point at 15, 15 must keep the screen's colour.
                FillScreenRect({0, 0, 200, 200}, kPopup);
                EXPECT_EQ(GetPixel(15, 15), kDrawn) << "outside of the popup";
                if (popup_frame == 2) PopPopup();
                return false;
            },
            {50, 50, 900, 100});
        return false;
    });
    front.screens.frame_counter = 0;
    for (int i = 0; i < 7; ++i) {
        PresentFrontFrame();
        RunFrame();
    }
    // The screen stands still while the popup is open and then goes on with frame 2, not from the
    // start.
    EXPECT_THAT(frames, ElementsAre(0, 1, 100, 101, 102, 2, 3));
    EXPECT_EQ(GetDrawClip(), (ScreenRect{0, 0, 300, 300}));
    PresentFrontFrame();
    EXPECT_EQ(GetPixel(15, 15), kBackdrop);
    EXPECT_EQ(GetPixel(60, 60), kBackdrop);
}

// Each popup opens the next from within its own frame, until RunPopup refuses with false. The
// refused call gives 0, the popup around it 1 + 0, the next one 2, and so on outwards.
int OpenPopups(int depth)
{
    int deeper = 0;
    const bool answered = RunPopup([&](int) {
        deeper = OpenPopups(depth + 1);
        return true;
    });
    return answered ? 1 + deeper : 0;
}

TEST_F(Screens, PopupsNestNineDeep)
{
    EXPECT_EQ(OpenPopups(0), 9);
    EXPECT_EQ(front.screens.depth, 0);
}

TEST_F(Screens, MessageBoxesAnswerToKeysAndMouse)
{
    constexpr int kLater = 200;  // the box forgets what was typed before it opened
    struct {
        int key;
        const char *ok, *cancel;
        bool answer;
    } cases[] = {{kEnter, "", "", true},
                 {kEnter, "Yes", "No", true},
                 {kEscape, "Yes", "No", false},
                 {kEscape, "", "No", false}};
    for (const auto& [key, ok, cancel, answer] : cases) {
        // An Enter that comes too early: if it counted, the two cases with Escape would answer
        // true.
        After(0, MakeKey(kEnter));
        After(kLater, MakeKey('x'));
        After(kLater, MakeKey(key));
        EXPECT_EQ(ShowMessageBox("Leave?", {}, {}, ok, cancel), answer) << key << ok << cancel;
    }
    constexpr int kDoubleClick = 150, kClick = 600, kEnd = 1200;
    for (const bool answers : {false, true}) {
        // The click at 150 ms comes too soon after opening and must be ignored, so that Escape
        // ends the box with false. The one at 600 ms answers true.
        After(answers ? kClick : kDoubleClick, {.kind = EventKind::ButtonDown});
        After(answers ? kClick : kDoubleClick, {.kind = EventKind::ButtonUp});
        After(kEnd, MakeKey(kEscape));
        EXPECT_EQ(ShowMessageBox("The mouse waits over the button", {}, {}, "Yes", "No"), answers);
    }
}

TEST_F(Screens, ClosingTheWindowEndsEveryPopup)
{
    After(300, {.kind = EventKind::Close});
    // Both start with values that the calls must change, so a box that does not answer is noticed.
    std::string name = "?";
    bool answer = true;
    RunPopup([&](int) {
        answer = ShowMessageBox("One", {}, {}, "Yes", "No");
        name = AskPilotName();
        // The popup does not ask to end, so it is the closing window that has to end it.
        return false;
    });
    EXPECT_FALSE(answer);
    EXPECT_EQ(name, "");
    EXPECT_TRUE(IsFrontEndClosing());
}

TEST_F(Screens, WarnOfAMissingSoundCard)
{
    std::string warnings;
    // The texts are strung together, so a second warning would fail the comparison as well.
    platform::GetWindowHooks().on_message_box = [&](const std::string& text) { warnings += text; };
    // SDL finds no driver of this name and cannot open the sound.
    setenv("SDL_AUDIODRIVER", "none of this name", 1);
    platform::SetSoundOutput(platform::SoundDevice::Output::Card);
    LendWindowToFlight();
    TakeWindowBack();
    EXPECT_EQ(warnings, "Sound not available.");
    unsetenv("SDL_AUDIODRIVER");
    platform::GetWindowHooks() = {};
}

TEST_F(Screens, AskNameWantsAName)
{
    // Enter without a name and Escape must both leave the box open; it ends with the Enter after
    // the two letters.
    After(200, MakeKey(kEnter));
    After(250, MakeKey(kEscape));
    for (int i = 0; i < 2; ++i) After(300, MakeKey("Jo"[i]));
    After(600, MakeKey(kEnter));
    EXPECT_EQ(AskPilotName(), "Jo");
}

}  // namespace
