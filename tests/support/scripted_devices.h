// The keyboard, mouse and joystick of a scripted run: they give the program what the desktop would.
#pragma once

#include <memory>
#include <optional>
#include <string_view>

struct KeyStroke {
    int key;  // SDL_Scancode
    bool shift = false, control = false, alt = false;
    bool operator==(const KeyStroke&) const = default;
};
std::optional<KeyStroke> FindKeyStroke(std::string_view name);  // "F5", "PageUp", "Alt+O"
std::optional<KeyStroke> FindKeyStroke(char character);         // on an American keyboard

enum class MouseButton { Left, Right };

class ScriptedDevices {
public:
    explicit ScriptedDevices(bool with_stick);  // without one the mouse is the joystick
    ~ScriptedDevices();
    ScriptedDevices(const ScriptedDevices&) = delete;
    ScriptedDevices& operator=(const ScriptedDevices&) = delete;

    void PressKey(const KeyStroke& stroke);  // with the text that the key types
    void ReleaseKey(const KeyStroke& stroke);
    void TypeText(std::string_view text);  // without keys

    void MovePointer(int x, int y);
    void PressButton(MouseButton button, int clicks = 1);  // clicks: 2 for a double click's second
    void ReleaseButton(MouseButton button);
    void RollWheel(int notches);  // forward

    void MoveStickAxis(int axis, int percent);   // -100 left, forward or full throttle, to 100
    void SetStickButton(int number, bool down);  // from 1
    void UnplugStick();
    void SetStickHat(int directions);  // SDL_HAT_...

    void SetFocus(bool has_focus);
    void CloseWindow();

private:
    int pointer_x_ = 0, pointer_y_ = 0;
    int stick_index_ = -1;
    struct Close {
        void operator()(void* stick) const;
    };
    std::unique_ptr<void, Close> stick_;
};
