/*
 * Feeds mouse, keyboard and joystick input to the widgets and checks what they return. A widget is
 * called once per frame with its current value and gives back the new one, while clicks, mouse
 * capture, focus and waiting keys live in shared front-end state. That state outlasts a call, so
 * the tests clear clicks after a frame and give back the capture and the focus when they are done.
 */
#include "frontend/ui/widgets.h"

#include <gtest/gtest.h>

#include "front_test.h"
#include "frontend/ui/front_state.h"
#include "support/scripted_devices.h"

namespace {

class Widgets : public FrontTest {
protected:
    // Left, top, right and bottom: the bar is 10 pixels wide and 200 high.
    static constexpr ScreenRect kBar{100, 100, 110, 300};

    // Runs the bar for some frames, feeding each result into the next. The clicks are cleared
    // every time, so after the first frame only the held button can move the bar.
    static int HoldFor(int frames, int position, int end)
    {
        for (int i = 0; i < frames; ++i) {
            position = DoScrollBar(kBar, position, end, 1);
            ClearClicks();
        }
        return position;
    }
};

TEST_F(Widgets, ScrollBarsRepeatFasterAndFaster)
{
    // From 20 the first step comes at once, the next after 13 more frames, then after 4 and after
    // 2. From frame 20 to 30 the bar moves five steps, one every second frame.
    const struct {
        int frames, position;
    } cases[] = {{1, 19}, {13, 19}, {14, 18}, {17, 18}, {18, 17}, {19, 17}, {20, 16}, {30, 11}};
    for (auto [frames, position] : cases) {
        PressButton({105, 105});
        EXPECT_EQ(HoldFor(frames, 20, 100), position) << frames << " frames";
        ReleaseButton();
        // One frame without a button ends the repeating, so the next case starts slowly again.
        HoldFor(1, 20, 100);
    }
}

TEST_F(Widgets, ScrollBarsPageAndAreDragged)
{
    auto click = [&](int y, int position) {
        PressButton({105, y});
        ReleaseButton();
        return HoldFor(1, position, 20);
    };
    // A click beside the thumb moves by a page of 5. From 17 that would be 22, but the last
    // position is 19, and from 3 upwards it stops at 0.
    EXPECT_EQ(click(280, 0), 5);
    EXPECT_EQ(click(280, 17), 19);
    EXPECT_EQ(click(112, 3), 0);

    PressButton({105, 112});  // on the thumb
    // Pressing on the thumb captures the mouse, so the bar follows it even outside.
    HoldFor(1, 0, 20);
    EXPECT_FALSE(IsMouseFree());
    SetFrontMousePos({400, 479});
    EXPECT_EQ(HoldFor(1, 0, 20), 19) << "the mouse may leave the bar";
    SetFrontMousePos({400, 200});
    ReleaseButton();
    // Position 0 is passed in each time, so the result comes from the mouse alone: the middle of
    // the bar at 200 gives 10 of 20. The frame of the release still moves the thumb, and then the
    // mouse is free.
    EXPECT_EQ(HoldFor(1, 0, 20), 10);
    EXPECT_TRUE(IsMouseFree());

    EXPECT_EQ(DoScrollBar({0, 0, 20, 20}, 7, 9, 2), 7) << "no room for anything";
    EXPECT_EQ(DoScrollBar(kBar, 0, 0, 3), 0) << "nothing to scroll";
}

TEST_F(Widgets, EditFieldsTakeWhatIsAllowed)
{
    std::string name;
    auto accepts = [](char character) { return character != '*' && character != '~'; };
    auto run = [&] {
        bool committed = false;
        // The field leaves Escape in the queue, so the loop has to stop there or it would never
        // end.
        while (PeekFrontKey() && PeekFrontKey() != kEscape)
            committed |= DoEditField({0, 0, 100, 20}, name, 13, 0, 12, accepts);
        return committed;
    };
    // The star and the tilde are refused, which leaves Issa. Two backspaces make it Is, and the
    // rest is cut off at 12 characters.
    Type("Is*s~a\b\ba Cork and more");
    EXPECT_FALSE(run());
    EXPECT_EQ(name, "Isa Cork and");
    Type("\r");
    EXPECT_TRUE(run());
    Type("\x1B");
    EXPECT_FALSE(DoEditField({0, 0, 100, 20}, name, 13, 0));
    EXPECT_EQ(PeekFrontKey(), kEscape) << "left for the screen";

    // The field below is number 0, so with the focus on 5 it must not take the key.
    SetEditFocus(5);
    FlushFrontKeys();
    Type("x");
    DoEditField({0, 0, 100, 20}, name, 20, 0);
    EXPECT_EQ(name, "Isa Cork and") << "another field has the focus";
    SetEditFocus(0);
}

TEST_F(Widgets, ButtonsAnswerTheRelease)
{
    const ImageButton button{.rect = {10, 10, 30, 30}, .id = 4};
    PressButton({20, 20});
    EXPECT_FALSE(DoImageButton(button));
    ReleaseButton();
    // The mouse moves away before the button is drawn. The click still counts where the button was
    // released.
    HandleFrontEvent({.kind = platform::EventKind::PointerMove, .x = 99, .y = 20});
    EXPECT_TRUE(DoImageButton(button)) << "the mouse was over it";
    // Asking does not use up the click, so a second widget in the same place sees it too.
    EXPECT_EQ(DoTextButton(button.rect, "OK", 12, 4), kLeftClicked);
    CaptureMouse(9);
    EXPECT_FALSE(DoImageButton(button)) << "another widget holds the mouse";
    EXPECT_TRUE(WasClickedFor(9));
    ReleaseMouseCapture();
    // The button ends at 30, so 31 is just outside.
    SetFrontMousePos({31, 20});
    EXPECT_FALSE(DoImageButton(button));
    ClearClicks();

    // Releasing one of two buttons counts for both; a double click's second press holds nothing.
    using enum platform::EventKind;
    HandleFrontEvent({.kind = ButtonDown, .code = 0});
    HandleFrontEvent({.kind = ButtonDown, .code = 1});
    HandleFrontEvent({.kind = ButtonUp, .code = 0});
    EXPECT_TRUE(WasLeftClicked() && WasRightClicked() && !IsRightButtonDown());
    HandleFrontEvent({.kind = ButtonUp, .code = 1});
    ClearClicks();
    HandleFrontEvent({.kind = ButtonDown, .code = 0, .double_click = true});
    EXPECT_FALSE(IsLeftButtonDown());
    HandleFrontEvent({.kind = ButtonUp, .code = 0});
    EXPECT_TRUE(WasLeftClicked());
}

TEST_F(Widgets, TheJoystickIsTheOneThatIsPluggedInNow)
{
    // This must come before the joysticks are set up, or the count would depend on what is plugged
    // into the machine.
    platform::IgnoreAttachedJoysticks();
    InitFrontJoysticks();
    const int without = GetJoystickButtonCount(0);
    {
        ScriptedDevices devices(true);
        // The first poll takes in the new stick and the second sees its button. The device counts
        // buttons from 1 and the front end from 0, hence the difference of one.
        PollFrontJoysticks();
        devices.SetStickButton(without + 1, true);
        PollFrontJoysticks();
        EXPECT_EQ(GetHeldJoystickButton(0), without);
        EXPECT_GT(GetJoystickButtonCount(0), without);
    }
    // The scripted stick went with its block, and a poll is needed to notice it.
    PollFrontJoysticks();
    EXPECT_EQ(GetHeldJoystickButton(0), -1);
    EXPECT_EQ(GetJoystickButtonCount(0), without);
}

TEST_F(Widgets, TypedKeysWaitInARing)
{
    EXPECT_EQ(ReadFrontKey(), 0);
    // These are 1024 keys and the ring keeps 1023, so the a is overwritten and the first b is now
    // the oldest. Reading ends at the 0 that an empty ring gives.
    Type("a" + std::string(1022, 'b') + "c");
    int count = 0;
    EXPECT_EQ(PeekFrontKey(), 'b') << "the oldest is lost";
    while (ReadFrontKey()) ++count;
    EXPECT_EQ(count, 1023);
}

}  // namespace
