// Keyboard, mouse and joysticks as the frames see them. Typed characters wait until they are read.
// A click is the release of a button, and lasts for the one frame after it.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string_view>

#include "frontend/ui/rects.h"

enum FrontKey { kBackspace = 8, kTab = 9, kEnter = 13, kEscape = 27, kSpace = 32 };

// The keys that can be held. Letters and digits have the codes of their characters: 'A', '0'. The
// other keypad digits and function keys follow the first.
struct VirtualKey {
    enum Code : std::uint8_t {
        Shift = 0x10,
        Control,
        Alt,
        CapsLock = 0x14,
        PageUp = 0x21,
        PageDown,
        End,
        Home,
        Left,
        Up,
        Right,
        Down,
        PrintScreen = 0x2C,
        Insert,
        Delete,
        Keypad0 = 0x60,
        KeypadMultiply = 0x6A,
        KeypadPlus,
        KeypadMinus = 0x6D,
        KeypadPoint,
        KeypadDivide,
        F1,
        F9 = F1 + 8,
        F12 = F1 + 11,
        NumLock = 0x90,
        ScrollLock,
    };
};
bool IsFrontKeyDown(std::uint8_t virtual_key);
// True when all of the keys are held.
bool AreFrontKeysDown(std::initializer_list<VirtualKey::Code> keys);
// These return the next typed character, or 0. Only ReadFrontKey takes it away.
int PeekFrontKey();
int ReadFrontKey();
void FlushFrontKeys();

ScreenPoint GetFrontMousePos();  // x from 0 to 640, y from 0 to 480, both included
void SetFrontMousePos(ScreenPoint point);
bool IsMouseIn(const ScreenRect& rect);

// A widget that holds the capture is the only one that sees buttons and clicks.
bool IsLeftButtonDown();
bool IsRightButtonDown();
bool IsButtonDown();  // either one
bool WasLeftClicked();
bool WasRightClicked();
bool WasClicked();  // with either button
bool WasClickedIn(const ScreenRect& rect);
bool WasClickedFor(int owner);  // with either button, even if `owner` has captured the mouse
void ClearClicks();
void CaptureMouse(int owner);
void ReleaseMouseCapture();
bool HasMouseCapture(int owner);
bool IsMouseFree();

void ShowSoftCursor();
void HideSoftCursor();
void SetCursorBitmap(std::string_view bitmap);
ScreenPoint GetCursorSize();

// At most two joysticks, 0 and 1.
void InitFrontJoysticks();  // looks for them anew
int CountFrontJoysticks();
int GetJoystickButtonCount(int joystick);
// Returns the lowest button that is held, or -1.
int GetHeldJoystickButton(int joystick);
bool HasJoystickHat(int joystick);
int GetJoystickHat(int joystick);  // 0 centred, 1 forward, 2 right, 3 back, 4 left
