// Everything that the front end's framework remembers while it runs, cleared as a whole when it
// starts. Only the files of this folder touch `front`; screens use the functions of the other
// headers.
#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "frontend/ui/blit.h"
#include "frontend/ui/font_file.h"
#include "frontend/ui/list_files.h"
#include "frontend/ui/screens.h"
#include "platform/joystick.h"
#include "platform/window.h"
#include "sound/music_tracks.h"
#include "sound/sample_bank.h"

// Room for the screen's pixels. A word holds one colour or two indexes.
using Canvas = std::vector<std::uint16_t>;

struct FrontDisplay {
    std::unique_ptr<platform::Window> window;
    PixelFormat format = PixelFormat::Rgb565;
    std::array<ImageColor, 256> palette{};  // of indexed pixels
    Canvas canvas, background;
    Canvas shown;  // the canvas as the window has it; empty when that shows something else
    bool draw_on_background = false;
    ScreenRect clip = kWholeScreen;
    FrontColor clear_color = 0;
    bool auto_clear = true, restore_background = false;
};

struct ScreenLevel {
    ScreenFrameFn frame;
    ScreenLeaveFn leave{};
    bool switched = false;  // in this frame
    bool ignores_input = false;
    // What the level was like when a popup opened over it:
    int frame_counter = 0;
    ScreenRect clip{};
    Canvas canvas{}, background{};
};

struct ScreenStack {
    std::array<ScreenLevel, 10> levels;
    int depth = 0;
    int frame_counter = 0;   // of the top level
    Canvas last_frame{};     // as it was drawn, without tooltip and cursor
    ScreenFrameFn queued{};  // a popup that opens after the frame
    ScreenRect queued_rect{};
};

struct FrontInput {
    std::array<std::uint8_t, 1024> typed;  // a ring of characters
    int typed_write = 0, typed_read = 0;

    ScreenPoint pointer{};  // where the mouse is now
    ScreenPoint mouse{};    // where the frame sees it: after a click, where that was
    struct Button {
        // `held` is the button's true state; `down` leaves out the second press of a double click.
        bool held = false;
        bool down = false, clicked = false;
    };
    std::array<Button, 2> buttons;  // left, right
    int capture = 0;                // widget that holds the mouse, 0 for none

    bool cursor_shown = false;
    std::string cursor_bitmap;  // empty: the arrow
    ScreenPoint cursor_size{};

    struct Joystick {
        int id = 0;
        platform::JoystickInfo info{};
        platform::JoystickState state{};
    };
    std::vector<Joystick> joysticks;
};

struct FrontFonts {
    std::vector<FrontFont> loaded;
    std::array<FrontColor, 7> text_colors{};  // by TextColor
};

struct FrontFade {
    int frames_left = 0, frames = 0;
    int suspended = 0;  // the frames left, while the fade is suspended
};

struct Tooltip {
    std::string text;  // empty: none
    int font = 0;
};

struct FrontWidgets {
    Tooltip tooltip;  // of this frame
    std::vector<int> focus_ring, saved_focus_ring;
    int edit_focus = 0;        // the id of the field that takes the typed characters
    std::bitset<256> pressed;  // by id of button
    int repeat_counter = 0, repeat_interval = 0;  // in frames, of the arrow that is held
};

enum class MusicPause { None, Paused, ResumeDue };
struct FrontMusic {
    bool open = false, repeat = false;
    int track = 0;                           // 0: none
    bool finished = false;                   // the track, with the silence after it
    std::uint32_t length = 0, end_time = 0;  // of the track, in milliseconds
    MusicPause pause = MusicPause::None;
    // The milliseconds left of a paused track, and the time at which it goes on.
    std::uint32_t left = 0, resume_time = 0;
    int volume = kFullMusicVolume;
};

struct FrontEndState {
    FrontDisplay display;
    ScreenStack screens;
    FrontInput input;
    FrontFade fade;
    std::map<std::string, NamedBitmap, std::less<>> bitmaps;
    FrontFonts fonts;
    FrontWidgets widgets;
    std::vector<CutsceneEntry> cutscenes;
    SampleBank sounds{128, 12};  // room for sounds, and voices that play them
    FrontMusic music;

    std::uint32_t last_present = 0, last_joystick_poll = 0;
    bool closing = false;
};
extern FrontEndState front;

// Whether a popup that was queued in a frame opens at its end.
enum class QueuedPopup { Opens, Waits };

// ---- front_display.cpp

void InitFrontWindowAndVideo(bool full_screen, PixelFormat format);  // throws std::runtime_error
void ShowCanvas();
// Returns nothing for a rectangle that lies wholly outside the screen.
std::optional<ScreenRect> CutToScreen(const ScreenRect& rect);

// ---- front_shell.cpp

void ShutdownFrontEnd();
void HandleFrontEvent(const platform::Event& event);
// Shows the last frame when its time is over, and returns when the next one may be drawn, or false
// when the window is closing.
bool WaitForNextFrame();
void FinishFrame();

// ---- rects.cpp

void MakeFrontColorSet();

// ---- fonts.cpp

enum class TextShades { BeforeFlights, AfterFlight };
void SetTextColors(TextShades shades);

// ---- front_input.cpp

void PollFrontJoysticks();
void InitSoftCursor();
void DrawSoftCursor();
void RecordInput(const platform::Event& event);
// Drops the typed keys, the clicks and the buttons that are held.
void ForgetFrontInput();
void ForgetFrontButtons();  // the same, but keeps the typed keys

// ---- widgets.cpp

void DrawTooltip();

// ---- dialogs.cpp

void AdvanceFade();

// ---- screens.cpp

// Runs the top level's frame function, and returns true when that has left.
bool RunOneFrame(QueuedPopup queued);
