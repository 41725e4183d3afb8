/*
 * Turns the input a script describes into what SDL would report from real devices. Keys, text,
 * mouse, focus and closing become events on SDL's queue through one helper, while the stick calls
 * set the state of a virtual joystick. Names and single characters become a KeyStroke first, and
 * pressing a key uses the character lookup backwards to find the text it types. Moves and buttons
 * share the remembered pointer position, so a move has to come before the click that relies on it.
 */
#include "support/scripted_devices.h"

#include <SDL.h>
#include <algorithm>
#include <cctype>
#include <stdexcept>
#include <string>

#include "platform/joystick.h"

namespace {

// Paired by position: '!' at index 0 is what Shift makes of the '1' at index 0. Both strings must
// keep the same length and order.
constexpr std::string_view kPlain = "1234567890-=[]\\;'`,./", kShifted = "!@#$%^&*()_+{}|:\"~<>?";

// Fields that fill leaves alone stay zero. SDL copies the event into its queue, so a local one
// will do.
void Push(std::uint32_t type, auto fill)
{
    SDL_Event event{};
    event.type = type;
    fill(event);
    SDL_PushEvent(&event);
}

void PushKey(int key, bool down)
{
    const auto code = static_cast<SDL_Scancode>(key);
    Push(down ? SDL_KEYDOWN : SDL_KEYUP, [&](SDL_Event& event) {
        event.key.state = down ? SDL_PRESSED : SDL_RELEASED;
        event.key.keysym.scancode = code;
        event.key.keysym.sym = SDL_GetKeyFromScancode(code);
    });
}

void PushModifiers(const KeyStroke& stroke, bool down)
{
    if (stroke.shift) PushKey(SDL_SCANCODE_LSHIFT, down);
    if (stroke.control) PushKey(SDL_SCANCODE_LCTRL, down);
    if (stroke.alt) PushKey(SDL_SCANCODE_LALT, down);
}

// Shortens the caller's view on a match and leaves it alone otherwise.
bool TakePrefix(std::string_view& name, std::string_view prefix)
{
    if (!name.starts_with(prefix)) return false;
    name.remove_prefix(prefix.size());
    return true;
}

std::uint8_t ToSystemButton(MouseButton button)
{
    return button == MouseButton::Left ? SDL_BUTTON_LEFT : SDL_BUTTON_RIGHT;
}

}  // namespace

std::optional<KeyStroke> FindKeyStroke(std::string_view name)
{
    KeyStroke stroke{};
    // Goes round until a pass finds no prefix, so their order is free: "Alt+Shift+A" gives up Alt
    // in the first pass and Shift in the second.
    for (bool more = true; more;) {
        more = false;
        if (TakePrefix(name, "Shift+")) more = stroke.shift = true;
        if (TakePrefix(name, "Ctrl+")) more = stroke.control = true;
        if (TakePrefix(name, "Alt+")) more = stroke.alt = true;
    }
    stroke.key = SDL_GetScancodeFromName(std::string(name).c_str());
    if (stroke.key == SDL_SCANCODE_UNKNOWN) return {};
    return stroke;
}

std::optional<KeyStroke> FindKeyStroke(char character)
{
    // SDL calls this key "Space", so a lookup by the character itself would find nothing.
    if (character == ' ') return KeyStroke{SDL_SCANCODE_SPACE};
    const std::size_t shifted = kShifted.find(character);
    // '!' becomes '1' with Shift. A letter keeps its own character, since SDL compares key names
    // without regard to case, and only its case decides about Shift.
    const bool shift = shifted != std::string_view::npos || std::isupper(character);
    const char plain = shifted != std::string_view::npos ? kPlain[shifted] : character;
    auto stroke = FindKeyStroke(std::string_view(&plain, 1));
    if (stroke) stroke->shift = shift;
    return stroke;
}

void ScriptedDevices::Close::operator()(void* stick) const
{
    SDL_JoystickClose(static_cast<SDL_Joystick*>(stick));
}

ScriptedDevices::ScriptedDevices(bool with_stick)
{
    platform::IgnoreAttachedJoysticks();
    // The subsystem stays on, because the game still holds the last run's stick.
    if (!SDL_WasInit(SDL_INIT_JOYSTICK)) SDL_InitSubSystem(SDL_INIT_JOYSTICK);
    SDL_FlushEvents(SDL_FIRSTEVENT, SDL_LASTEVENT);  // what an earlier program left unread
    if (!with_stick) return;
    constexpr int kAxes = 3, kButtons = 16, kHats = 1;
    stick_index_ =
        SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_FLIGHT_STICK, kAxes, kButtons, kHats);
    stick_.reset(SDL_JoystickOpen(stick_index_));
    // Covers a failed attach too: that gives index -1, which SDL_JoystickOpen refuses.
    if (!stick_) throw std::runtime_error(std::string("cannot make a joystick: ") + SDL_GetError());
}

ScriptedDevices::~ScriptedDevices()
{
    UnplugStick();
}

void ScriptedDevices::PressKey(const KeyStroke& stroke)
{
    // Modifiers go down before the key and, in ReleaseKey, come up after it, as on a real
    // keyboard.
    PushModifiers(stroke, true);
    PushKey(stroke.key, true);
    // No character's stroke has Ctrl or Alt, so the search below could find nothing.
    if (stroke.control || stroke.alt) return;
    // Tries each printable ASCII character for one made by this very stroke, Shift included. F5
    // matches none and types nothing.
    for (char character = ' '; character <= '~'; ++character)
        if (FindKeyStroke(character) == stroke) TypeText({&character, 1});
}

void ScriptedDevices::ReleaseKey(const KeyStroke& stroke)
{
    PushKey(stroke.key, false);
    PushModifiers(stroke, false);
}

void ScriptedDevices::TypeText(std::string_view text)
{
    // The game takes this for SDL_TEXTINPUT, which SDL 3 accepts from no program.
    Push(SDL_USEREVENT, [&](SDL_Event& event) {
        // Text too long for the event's array is cut to fit.
        SDL_strlcpy(event.text.text, std::string(text).c_str(), sizeof event.text.text);
    });
}

void ScriptedDevices::MovePointer(int x, int y)
{
    Push(SDL_MOUSEMOTION, [&](SDL_Event& event) {
        event.motion.x = x;
        event.motion.y = y;
        // Relative to the last move, so the stored position changes only after the push: from 10,
        // 20 to 15, 18 gives 5, -2.
        event.motion.xrel = x - pointer_x_;
        event.motion.yrel = y - pointer_y_;
    });
    pointer_x_ = x;
    pointer_y_ = y;
}

void ScriptedDevices::PressButton(MouseButton button, int clicks)
{
    Push(SDL_MOUSEBUTTONDOWN, [&](SDL_Event& event) {
        event.button.button = ToSystemButton(button);
        event.button.clicks = static_cast<std::uint8_t>(clicks);
        event.button.x = pointer_x_;
        event.button.y = pointer_y_;
    });
}

void ScriptedDevices::ReleaseButton(MouseButton button)
{
    Push(SDL_MOUSEBUTTONUP, [&](SDL_Event& event) {
        event.button.button = ToSystemButton(button);
        event.button.x = pointer_x_;
        event.button.y = pointer_y_;
    });
}

void ScriptedDevices::RollWheel(int notches)
{
    Push(SDL_MOUSEWHEEL, [&](SDL_Event& event) { event.wheel.y = notches; });
}

void ScriptedDevices::MoveStickAxis(int axis, int percent)
{
    // 50 gives 16384 and -100 gives -32768, but 100 would give 32768, one more than 16 bits hold,
    // hence the clamp.
    const int value = std::clamp(percent * 32768 / 100, -32768, 32767);
    SDL_JoystickSetVirtualAxis(static_cast<SDL_Joystick*>(stick_.get()), axis,
                               static_cast<std::int16_t>(value));
}

void ScriptedDevices::SetStickButton(int number, bool down)
{
    // Scripts count buttons from 1, SDL from 0.
    SDL_JoystickSetVirtualButton(static_cast<SDL_Joystick*>(stick_.get()), number - 1, down);
}

void ScriptedDevices::UnplugStick()
{
    // Closes the stick before its device goes. The index of -1 afterwards lets the destructor call
    // this again after a script has unplugged it.
    stick_.reset();
    if (stick_index_ >= 0) SDL_JoystickDetachVirtual(stick_index_);
    stick_index_ = -1;
}

void ScriptedDevices::SetStickHat(int directions)
{
    SDL_JoystickSetVirtualHat(static_cast<SDL_Joystick*>(stick_.get()), 0,
                              static_cast<std::uint8_t>(directions));
}

void ScriptedDevices::SetFocus(bool has_focus)
{
    Push(SDL_WINDOWEVENT, [&](SDL_Event& event) {
        event.window.event = has_focus ? SDL_WINDOWEVENT_FOCUS_GAINED : SDL_WINDOWEVENT_FOCUS_LOST;
    });
}

void ScriptedDevices::CloseWindow()
{
    Push(SDL_QUIT, [](SDL_Event&) {});
}
