/*
 * Gathers window events into front.input and answers the menus' questions about keys, mouse,
 * cursor and joysticks. RecordInput takes the events one at a time; characters wait in a ring
 * until ReadFrontKey takes them, and clicks wait as flags until ClearClicks. The mouse has two
 * positions: `pointer` follows the events, while `mouse`, which the menus test, is held back as
 * long as a click waits. Held keys are asked of the window directly, and PollFrontJoysticks
 * refreshes the joysticks.
 */
#include "frontend/ui/front_input.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "frontend/ui/front_display.h"
#include "frontend/ui/front_state.h"
#include "frontend/ui/named_bitmaps.h"

namespace {

constexpr std::size_t kMostJoysticks = 2;
constexpr int kArrowSize = 10;
constexpr FrontColor kArrowEdge = 0x001F;  // blue
// '#' is the edge, 'o' is the white inside, and '.' is not drawn. The top left corner lies on the
// pointer.
constexpr std::string_view kArrow[kArrowSize] = {
    "#########.",  //
    "#oooooo#..",  //
    "#ooooo#...",  //
    "#oooo#....",  //
    "#ooooo#...",  //
    "#oo#ooo#..",  //
    "#o#.#ooo#.",  //
    "##...#ooo#",  //
    "#.....#oo#",  //
    ".......##.",  //
};

void DrawArrow(ScreenPoint at)
{
    for (int row = 0; row < kArrowSize; ++row) {
        for (int column = 0; column < kArrowSize; ++column) {
            const char code = kArrow[row][column];
            if (code == '.') continue;
            DrawHLine(at.x + column, at.x + column, at.y + row, code == '#' ? kArrowEdge : kWhite);
        }
    }
}

ScreenPoint HoldOnScreen(ScreenPoint point)
{
    return {std::clamp(point.x, 0, kScreenWidth), std::clamp(point.y, 0, kScreenHeight)};
}

void RecordCharacter(std::uint8_t character)
{
    FrontInput& input = front.input;
    const int size = static_cast<int>(input.typed.size());
    // Equal indexes mean an empty ring, so it holds one character less than its size. With 8
    // places, a write at 7 wraps to 0.
    const int next = (input.typed_write + 1) % size;
    // A full ring loses its oldest character.
    if (next == input.typed_read) input.typed_read = (input.typed_read + 1) % size;
    input.typed[input.typed_write] = character;
    input.typed_write = next;
}

// A press or release also counts for the other button if that is held. A release without a press
// does not count: the trigger of a flight may still be held when the menus come back.
void RecordButton(std::size_t number, bool pressed, bool double_click)
{
    auto& buttons = front.input.buttons;
    if (number >= buttons.size()) return;
    FrontInput::Button &button = buttons[number], &other = buttons[1 - number];
    // Kept up to date even for a double click, whose press is otherwise passed over, so that its
    // release counts as a click.
    const bool was_held = std::exchange(button.held, pressed);
    if (double_click || !(pressed || was_held)) return;
    // With left held, a press and release of right marks both as clicked, though left is still
    // held.
    for (FrontInput::Button* each : {&button, &other}) {
        if (each == &other && !other.held) continue;
        each->down = pressed;
        each->clicked |= !pressed;
    }
}

bool HasClick()
{
    return std::ranges::any_of(front.input.buttons, &FrontInput::Button::clicked);
}

const FrontInput::Joystick* FindJoystick(int joystick)
{
    const auto& found = front.input.joysticks;
    return joystick >= 0 && joystick < static_cast<int>(found.size()) ? &found[joystick] : nullptr;
}

}  // namespace

void RecordInput(const platform::Event& event)
{
    using enum platform::EventKind;
    if (event.kind == Char) RecordCharacter(event.code);
    if (event.kind == PointerMove) front.input.pointer = HoldOnScreen({event.x, event.y});
    if (event.kind == ButtonDown || event.kind == ButtonUp)
        RecordButton(event.code, event.kind == ButtonDown, event.double_click);
    // A click released at x 100 is still tested there after the pointer has gone on to 140.
    if (!HasClick()) front.input.mouse = front.input.pointer;
}

void ForgetFrontInput()
{
    FlushFrontKeys();
    ForgetFrontButtons();
}

void ForgetFrontButtons()
{
    ClearClicks();
    // Clearing `held` as well makes the later release of a button that is still down count for
    // nothing. The capture stays.
    front.input.buttons = {};
}

// ---- Keyboard

bool IsFrontKeyDown(std::uint8_t virtual_key)
{
    return GetMainWindow().VirtualKeyHeld(virtual_key);
}

bool AreFrontKeysDown(std::initializer_list<VirtualKey::Code> keys)
{
    return std::ranges::all_of(keys, IsFrontKeyDown);
}

int PeekFrontKey()
{
    const FrontInput& input = front.input;
    if (input.typed_read == input.typed_write) return 0;
    return input.typed[input.typed_read];
}

int ReadFrontKey()
{
    FrontInput& input = front.input;
    const int key = PeekFrontKey();
    // The indexes are compared, not the key, so that a stored 0 is also taken out and cannot block
    // the characters behind it.
    if (input.typed_read != input.typed_write)
        input.typed_read = (input.typed_read + 1) % static_cast<int>(input.typed.size());
    return key;
}

void FlushFrontKeys()
{
    front.input.typed_read = front.input.typed_write = 0;
}

// ---- Mouse

ScreenPoint GetFrontMousePos()
{
    return front.input.mouse;
}

void SetFrontMousePos(ScreenPoint point)
{
    point = HoldOnScreen(point);
    front.input.pointer = front.input.mouse = point;
    // Without the focus the desktop's pointer is at work in another window.
    if (GetMainWindow().Active()) GetMainWindow().MovePointer(point.x, point.y);
}

bool IsMouseIn(const ScreenRect& rect)
{
    return IsPointInScreenRect(rect, GetFrontMousePos());
}

bool IsLeftButtonDown()
{
    // While the mouse is captured this is false for the owner too; WasClickedFor is what lets the
    // owner see clicks.
    return front.input.buttons[0].down && IsMouseFree();
}

bool IsRightButtonDown()
{
    return front.input.buttons[1].down && IsMouseFree();
}

bool IsButtonDown()
{
    return IsLeftButtonDown() || IsRightButtonDown();
}

bool WasLeftClicked()
{
    // Asking does not use up the click: it stays until ClearClicks.
    return front.input.buttons[0].clicked && IsMouseFree();
}

bool WasRightClicked()
{
    return front.input.buttons[1].clicked && IsMouseFree();
}

bool WasClicked()
{
    return WasLeftClicked() || WasRightClicked();
}

bool WasClickedIn(const ScreenRect& rect)
{
    return WasClicked() && IsMouseIn(rect);
}

bool WasClickedFor(int owner)
{
    const auto& [left, right] = front.input.buttons;
    return (left.clicked || right.clicked) && (IsMouseFree() || HasMouseCapture(owner));
}

void ClearClicks()
{
    for (FrontInput::Button& button : front.input.buttons) button.clicked = false;
    front.input.mouse = front.input.pointer;
}

void CaptureMouse(int owner)
{
    // An owner must not be 0, which means that the mouse is free. A second capture replaces the
    // first.
    front.input.capture = owner;
}

void ReleaseMouseCapture()
{
    front.input.capture = 0;
}

bool HasMouseCapture(int owner)
{
    return front.input.capture == owner;
}

bool IsMouseFree()
{
    return front.input.capture == 0;
}

// ---- Cursor

void InitSoftCursor()
{
    // An empty name stands for the built-in arrow.
    front.input.cursor_bitmap.clear();
    front.input.cursor_size = {kArrowSize, kArrowSize};
}

void ShowSoftCursor()
{
    front.input.cursor_shown = true;
}

void HideSoftCursor()
{
    front.input.cursor_shown = false;
}

void SetCursorBitmap(std::string_view bitmap)
{
    const NamedBitmap* found = FindNamedBitmap(bitmap);
    if (!found) return;
    front.input.cursor_bitmap = bitmap;
    front.input.cursor_size = {found->width + 1, found->height + 1};  // a gap before tooltips
}

ScreenPoint GetCursorSize()
{
    return front.input.cursor_size;
}

void DrawSoftCursor()
{
    const FrontInput& input = front.input;
    // The cursor is drawn at `pointer`, so it keeps moving while `mouse` waits at a click.
    if (!input.cursor_shown || !IsPointInScreenRect(kWholeScreen, input.pointer)) return;
    if (input.cursor_bitmap.empty())
        DrawArrow(input.pointer);
    else
        DrawNamedBitmap(input.cursor_bitmap, input.pointer.x, input.pointer.y);
}

// ---- Joysticks

void InitFrontJoysticks()
{
    auto& joysticks = front.input.joysticks;
    joysticks.clear();
    const int count = platform::FindJoysticks();
    for (int id = 0; id < count && joysticks.size() < kMostJoysticks; ++id) {
        const auto info = platform::GetJoystickInfo(id);
        const auto state = platform::ReadJoystick(id);
        // Devices that cannot be read are left out, so a place in the list is not an id: if device
        // 0 fails, device 1 gets place 0.
        if (info && state) joysticks.push_back({id, *info, *state});
    }
}

void PollFrontJoysticks()
{
    bool look_again = front.input.joysticks.empty();
    for (FrontInput::Joystick& joystick : front.input.joysticks) {
        const auto state = platform::ReadJoystick(joystick.id);
        if (state)
            joystick.state = *state;
        else
            look_again = true;
    }
    // This waits until after the loop, because InitFrontJoysticks clears the list that the loop
    // walks. With no joystick known, every poll looks for one.
    if (look_again) InitFrontJoysticks();
}

int CountFrontJoysticks()
{
    return static_cast<int>(front.input.joysticks.size());
}

int GetJoystickButtonCount(int joystick)
{
    const auto* found = FindJoystick(joystick);
    return found ? found->info.buttons : 0;
}

int GetHeldJoystickButton(int joystick)
{
    const auto* found = FindJoystick(joystick);
    // The lowest button wins: bits 0110 give 1. The test for 0 is needed, since countr_zero would
    // then return the width of the type.
    return found && found->state.buttons ? std::countr_zero(found->state.buttons) : -1;
}

bool HasJoystickHat(int joystick)
{
    const auto* found = FindJoystick(joystick);
    return found && found->info.hat;
}

int GetJoystickHat(int joystick)
{
    const auto* found = FindJoystick(joystick);
    // 0 means centred or no hat, so directions start at 1: a hat at one quarter gives 2, and
    // positions between quarters round down.
    if (!found || !found->info.hat || found->state.hat == platform::kHatCentred) return 0;
    return static_cast<int>(found->state.hat / platform::kHatQuarter + 1);
}
