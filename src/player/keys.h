// The keyboard in flight. Every press becomes one flight key code, which stands for the key and the
// modifier held with it; keys, joystick buttons and throttle steps all speak in these codes.
//
//   1 to 26     Ctrl with a letter; 8, 9, 13, 27 are also Backspace, Tab, Enter and Escape
//   32 to 126   what an American keyboard types
//   128 to 163  Alt with a letter, then with a digit
//   164 to 194  cursor keys, editing keys and the keypad
//   195 to 218  F1 to F12, then the same with any modifier
//   219 to 231  steps of the throttle (controls.h)
//   232, 233    Print Screen with Ctrl or Alt, and Scroll Lock with Ctrl
#pragma once

#include <cstdint>

#include "platform/window.h"

enum FlightKey : std::uint8_t {
    kNoKey = 0,
    kBackspaceKey = 8,
    kTabKey = 9,
    kEnterKey = 13,
    kEscapeKey = 27,
    kAltA = 128,  // + the letter
    kAltDigits = 154,
    // A joystick's button with one of these two codes counts for as long as it is held.
    kPrimaryFireButton = 156,    // Alt+2
    kSecondaryFireButton = 157,  // Alt+3
    kLeftKey = 164,              // the next code is the Right key
    kUpKey = 166,
    kDownKey = 167,
    kInsertKey = 168,
    kDeleteKey = 169,
    kHomeKey = 170,
    kEndKey = 171,
    kPageUpKey = 172,
    kPageDownKey = 173,
    kPrintScreenKey = 174,
    kScrollLockKey = 175,
    kCapsLockKey = 177,
    kKeypad0 = 178,
    kKeypad8 = 186,
    kKeypad9 = 187,
    kNumLockKey = 188,
    kKeypadDivide = 189,
    kKeypadMultiply = 190,
    kKeypadMinus = 191,
    kKeypadPlus = 192,
    kKeypadEnter = 193,
    kKeypadPoint = 194,
    kF1 = 195,
    kShiftF1 = 207,       // or Ctrl or Alt
    kThrottleKeys = 219,  // 13 positions of a joystick's throttle
    kControlPrintScreen = 232,
    kControlScrollLock = 233,
};

constexpr std::uint8_t Alt(char capital_or_digit)
{
    return static_cast<std::uint8_t>(capital_or_digit >= 'A' ? kAltA + capital_or_digit - 'A'
                                                             : kAltDigits + capital_or_digit - '0');
}
constexpr std::uint8_t F(int number)
{
    return static_cast<std::uint8_t>(kF1 + number - 1);
}
constexpr std::uint8_t ShiftF(int number)
{
    return static_cast<std::uint8_t>(kShiftF1 + number - 1);
}

// Keys come from this window until the shutdown; without one there are none.
void InitKeyboardInput(platform::Window& window);
void ShutdownKeyboardInput();

// As text, a key is the character that the player's own keyboard types, if that is ASCII.
void TakeKeysAsText(bool on);

bool IsKeyPressWaiting();
// Takes the waiting press. Returns kNoKey when none waits, or when the key has no code.
std::uint8_t TakeKeyPress();

std::uint8_t GetFlightKeyCode(const platform::KeyEvent& event);

// Returns the number, 0 to 6, by which messages tell the types of warheads apart.
int GetWarheadNumber(int warhead_type);
