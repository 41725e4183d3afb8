// The program's one window: events in, finished pictures out. A picture is always 5-6-5 colours in
// the caller's memory, or palette indexes with the palette to show them by.
#pragma once

#include <bitset>
#include <cstdint>
#include <deque>
#include <functional>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct SDL_Window;
struct SDL_Renderer;
struct SDL_Texture;
union SDL_Event;

namespace platform {

enum class EventKind : std::uint8_t {
    Close,
    Activate,
    Deactivate,
    KeyDown,
    KeyUp,
    Char,
    PointerMove,
    ButtonDown,
    ButtonUp,
    Expose,
};

struct Event {
    EventKind kind;
    std::uint8_t code = 0;  // keys: scan code (set-1 make code, extended keys + 128);
                            // Char: Windows-1252 byte; buttons: 0 left, 1 right, 2 middle
    bool double_click = false;
    int x = 0, y = 0;  // pointer, in canvas pixels
    bool alt = false;  // keys: held at that moment, on either side
};

// Stands for a Latin letter that Windows-1252 lacks. No character of Windows-1252 has this code.
constexpr std::uint8_t kOtherLatinLetter = 0x81;

struct KeyEvent {
    std::uint8_t scan;
    bool down;
    bool shift, control, alt;    // held at that moment, on either side
    std::uint8_t character = 0;  // typed by it, in Windows-1252; 0 none, or of another script
};

struct Frame {
    const void* pixels;
    int width, height, pitch;                // pitch in bytes
    const std::uint16_t* palette = nullptr;  // 256 colours for 8-bit pixels; null for 5-6-5
};

class Window {
public:
    Window(const std::string& title, bool full_screen);  // throws std::runtime_error
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    std::optional<Event> Poll();  // one event a call
    bool Active() const { return active_; }
    bool VirtualKeyHeld(std::uint8_t virtual_key) const;

    // The keyboard's buffer holds at most 32 events and no repeats. Losing the focus empties it.
    std::optional<KeyEvent> PeekKey();
    void DropKey();
    // Without text no key types a character, and no input method holds one back.
    void TakeText(bool on);

    // Drops the input that waits among the events and in the keyboard's buffer. Menus and flight
    // each read only one of the two, so whichever takes the window over calls this first.
    void ForgetInput();

    // Sets the size in pixels to which frames and pointer positions refer.
    void SetCanvas(int width, int height);
    // Shows the frame scaled to the window, and waits for the display's refresh.
    void Present(const Frame& frame);
    // Switches that wait, which is on at the start.
    void SetVSync(bool on);
    void SetIcon(std::vector<std::uint32_t> pixels, int width, int height);  // 0xAARRGGBB
    void MovePointer(int x, int y);
    void ShowPointer(bool show);
    void MessageBox(const std::string& text);
    bool AskToRetry(const std::string& text);  // false also without an answer

private:
    struct VideoSystem {
        VideoSystem();
        ~VideoSystem();
    };
    struct Destroy {
        void operator()(SDL_Window* window) const;
        void operator()(SDL_Renderer* renderer) const;
        void operator()(SDL_Texture* texture) const;
    };

    void Pump();
    void Translate(const SDL_Event& event);
    void TranslateWindowEvent(const SDL_Event& event);
    void TranslateKey(const SDL_Event& event);
    void TranslateText(const SDL_Event& event);
    void MakeTexture();
    int ShowSystemBox(const std::string& text, std::initializer_list<const char*> buttons);
    void AddPointerEvent(EventKind kind, int x, int y, int button = 0, bool double_click = false);
    bool Alt() const;
    bool HeldEither(std::uint8_t left, std::uint8_t right) const;

    VideoSystem video_;
    std::unique_ptr<SDL_Window, Destroy> window_;
    std::unique_ptr<SDL_Renderer, Destroy> renderer_;
    std::unique_ptr<SDL_Texture, Destroy> texture_;
    int width_ = 0, height_ = 0;                // of the canvas
    int output_width_ = 0, output_height_ = 0;  // of the window
    int enlargement_ = 1;                       // 1 or 2: of the canvas in the texture
    bool active_ = false;
    bool must_end_ = false;  // the system ends the program, so no box may wait for an answer
    std::deque<Event> events_;
    std::deque<KeyEvent> keys_;
    std::bitset<256> held_;
    std::vector<std::uint16_t> converted_;
};

// Scripted runs set these hooks before the window opens. They get the frames as shown, and the
// message boxes that nobody could answer. Frames then follow each other without waiting for a
// display.
struct WindowHooks {
    std::function<void(const std::uint16_t* pixels, int width, int height)> on_present;
    std::function<void(const std::string& text)> on_message_box;
    // Without this hook the text goes to on_message_box, and the answer is no.
    std::function<bool(const std::string& text)> on_retry_box = nullptr;
};
WindowHooks& GetWindowHooks();

}  // namespace platform
