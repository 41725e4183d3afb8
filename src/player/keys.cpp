/*
 * Turns key presses from one window into flight key codes. A table built at compile time gives a
 * scan code four codes, for the plain key and for Shift, Ctrl and Alt; a character supplied with
 * the press goes before the table, except for Alt with a letter or digit. PeekPress clears
 * releases and modifiers from the front of the buffer and leaves the press there, and TakeKeyPress
 * then drops it. Until InitKeyboardInput sets the window, no press is found.
 */
#include "player/keys.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <iterator>
#include <optional>
#include <string_view>

#include "world/objects/type_tables.h"

namespace {

struct KeyCodes {
    std::uint8_t plain = 0, shift = 0, control = 0, alt = 0;
};
using KeyCodeTable = std::array<KeyCodes, 256>;  // by scan code

constexpr KeyCodes Same(int code)
{
    const auto byte = static_cast<std::uint8_t>(code);
    return {byte, byte, byte, byte};
}

constexpr void AddLetters(KeyCodeTable& table)
{
    // Each string runs along neighbouring scan codes from its first one. The s is second in its
    // row, so scan 31 gets 115, 83, then 19 for Ctrl and 128 + 18 = 146 for Alt.
    constexpr std::string_view kRows[] = {"qwertyuiop", "asdfghjkl", "zxcvbnm"};
    constexpr int kFirstScans[] = {16, 30, 44};
    for (std::size_t row = 0; row < std::size(kRows); ++row)
        for (std::size_t i = 0; i < kRows[row].size(); ++i) {
            const int letter = kRows[row][i] - 'a';
            table[kFirstScans[row] + i] = {
                static_cast<std::uint8_t>('a' + letter), static_cast<std::uint8_t>('A' + letter),
                static_cast<std::uint8_t>(1 + letter), static_cast<std::uint8_t>(kAltA + letter)};
        }
}

constexpr void AddDigits(KeyCodeTable& table)
{
    // The 0 stands last because its key follows the 9, yet its Alt code is the lowest: scan 11
    // gets 154, and scan 3, the 2, gets 156.
    constexpr std::string_view kDigits = "1234567890", kShifted = "!@#$%^&*()";
    constexpr int kFirstScan = 2;
    for (std::size_t i = 0; i < kDigits.size(); ++i) {
        const auto shifted = static_cast<std::uint8_t>(kShifted[i]);
        table[kFirstScan + i] = {static_cast<std::uint8_t>(kDigits[i]), shifted, shifted,
                                 static_cast<std::uint8_t>(kAltDigits + kDigits[i] - '0')};
    }
}

// Gives these keys consecutive codes, which no modifier changes.
constexpr void AddKeys(KeyCodeTable& table, std::initializer_list<int> scans, int first_code)
{
    // The order of the scans decides the codes: 14 and 15 become 8 and 9. Moving a scan within a
    // list gives its code to another key.
    for (const int scan : scans) table[scan] = Same(first_code++);
}

constexpr KeyCodeTable MakeKeyCodeTable()
{
    // Scan codes that nothing below fills keep four zeros, which means kNoKey.
    KeyCodeTable table{};
    AddLetters(table);
    AddDigits(table);
    const struct {
        int scan;
        KeyCodes codes;
    } signs[] = {
        // 27 and 29 are the control characters of the brackets.
        {12, {'-', '_', '_', '_'}}, {13, {'=', '+', '+', '+'}},   {26, {'[', '{', 27, '{'}},
        {27, {']', '}', 29, '}'}},  {39, {';', ':', ';', ':'}},   {40, {'\'', '"', '"', '"'}},
        {41, {'`', '~', '`', '~'}}, {43, {'\\', '|', '\\', '|'}}, {51, {',', '<', ',', '<'}},
        {52, {'.', '>', '.', '>'}}, {53, {'/', '?', '/', '?'}}};
    for (const auto& [scan, codes] : signs) table[scan] = codes;
    table[28] = {kEnterKey, kEnterKey, '\n', kEnterKey};
    table[183] = {kPrintScreenKey, kPrintScreenKey, kControlPrintScreen, kControlPrintScreen};
    table[70] = {kScrollLockKey, kScrollLockKey, kControlScrollLock, kScrollLockKey};

    AddKeys(table, {1}, kEscapeKey);
    AddKeys(table, {14, 15}, kBackspaceKey);  // and Tab
    AddKeys(table, {57}, ' ');
    AddKeys(table, {203, 205, 200, 208, 210, 211, 199, 207, 201, 209}, kLeftKey);  // to Page Down
    AddKeys(table, {58}, kCapsLockKey);
    AddKeys(table, {82, 79, 80, 81, 75, 76, 77, 71, 72, 73}, kKeypad0);
    AddKeys(table, {69, 181, 55, 74, 78, 156, 83}, kNumLockKey);  // then / * - + Enter .

    constexpr int kFunctionScans[] = {59, 60, 61, 62, 63, 64, 65, 66, 67, 68, 87, 88};
    for (int i = 0; i < 12; ++i) {
        // All four codes get the value for a modifier, then the plain one is replaced: F3, scan
        // 61, ends with 197 alone and 209 with a modifier.
        table[kFunctionScans[i]] = Same(kShiftF1 + i);
        table[kFunctionScans[i]].plain = static_cast<std::uint8_t>(kF1 + i);
    }
    return table;
}
constexpr KeyCodeTable kKeyCodes = MakeKeyCodeTable();

bool IsModifier(std::uint8_t scan)
{
    constexpr std::uint8_t kModifiers[] = {42, 54, 29, 157, 56, 184};  // Shift, Ctrl, Alt: two each
    return std::ranges::find(kModifiers, scan) != std::end(kModifiers);
}

platform::Window* keyboard = nullptr;

// Returns the next press and leaves it in the buffer. Drops releases and modifiers before it.
std::optional<platform::KeyEvent> PeekPress()
{
    while (keyboard) {
        const auto event = keyboard->PeekKey();
        if (!event || (event->down && !IsModifier(event->scan))) return event;
        keyboard->DropKey();
    }
    return {};
}

}  // namespace

std::uint8_t GetFlightKeyCode(const platform::KeyEvent& event)
{
    // Alt with a letter or digit is a command; with other keys many keyboards type signs.
    if (event.character && !(event.alt && std::isalnum(event.character)))
        return event.character <= '~' ? event.character : std::uint8_t{kNoKey};

    // This goes by the key's place, so Alt with a letter means the letter that an American
    // keyboard has there.
    const KeyCodes& codes = kKeyCodes[event.scan];
    // Shift goes before Ctrl and Ctrl before Alt, so Shift+Alt+A gives 65 and not 128.
    return event.shift     ? codes.shift
           : event.control ? codes.control
           : event.alt     ? codes.alt
                           : codes.plain;
}

void InitKeyboardInput(platform::Window& window)
{
    // This has to come before TakeKeysAsText, which does nothing while there is no window. The
    // window is not owned here and must last until the shutdown.
    keyboard = &window;
    window.ForgetInput();
    TakeKeysAsText(false);
}

void ShutdownKeyboardInput()
{
    TakeKeysAsText(true);
    keyboard = nullptr;
}

void TakeKeysAsText(bool on)
{
    if (keyboard) keyboard->TakeText(on);
}

bool IsKeyPressWaiting()
{
    return PeekPress().has_value();
}

std::uint8_t TakeKeyPress()
{
    const auto event = PeekPress();
    if (!event) return kNoKey;
    // PeekPress has stopped with this press at the front of the buffer, so no other event is lost.
    keyboard->DropKey();
    return GetFlightKeyCode(*event);
}

int GetWarheadNumber(int warhead_type)
{
    // The place in this list is the number, so the order must stay. A type that is not listed gets
    // 0, the same as kTorpedo.
    constexpr int kTypes[] = {kTorpedo,      kMissile,     kLongTorpedo, kSwiftMissile,
                              kSinkerCharge, kSiegeRocket, kStunMissile};
    const auto found = std::ranges::find(kTypes, warhead_type);
    return found == std::end(kTypes) ? 0 : static_cast<int>(found - std::begin(kTypes));
}
