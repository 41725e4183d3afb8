#include "platform/window.h"

#include <SDL.h>
#include <algorithm>
#include <clocale>
#include <cmath>
#include <csignal>
#include <cstring>
#include <iostream>
#include <pthread.h>
#include <stdexcept>
#include <string_view>
#include <sys/prctl.h>
#include <unistd.h>

#include "platform/instance.h"
#include "platform/key_table.h"
#include "platform/windows1252.h"

namespace platform {
namespace {

constexpr SDL_Rect kFirstCanvas{0, 0, 640, 480};
constexpr std::size_t kBufferedKeys = 32;
constexpr std::uint8_t kLeftAlt = 56, kRightAlt = 184, kLeftControl = 29, kRightControl = 157,
                       kLeftShift = 42, kRightShift = 54;

void Require(bool succeeded)
{
    if (!succeeded)
        throw std::runtime_error(std::string("cannot open a window: ") + SDL_GetError());
}

bool IsDriver(std::string_view name)
{
    const char* driver = SDL_GetCurrentVideoDriver();
    return driver && name == driver;
}

// Returns the largest whole multiple of the canvas that fits on the desktop under a title bar.
SDL_Rect FindLargestWindow()
{
    constexpr int kTitleBar = 40;
    SDL_Rect desktop = kFirstCanvas;
    SDL_GetDisplayUsableBounds(0, &desktop);
    const int fits = std::min(desktop.w / kFirstCanvas.w, (desktop.h - kTitleBar) / kFirstCanvas.h);
    const int scale = std::max(fits, 1);
    return {0, 0, kFirstCanvas.w * scale, kFirstCanvas.h * scale};
}

std::uint8_t FindScanCode(SDL_Scancode code)
{
    for (const KeyCodes& key : GetKeyTable())
        if (key.system_code == code) return key.scan;
    return 0;
}

// Returns the character of a key that the system doesn't deliver as text, or 0.
std::uint8_t FindControlCharacter(SDL_Keycode key, bool control)
{
    if (key == SDLK_KP_ENTER) return SDLK_RETURN;
    if (key == SDLK_BACKSPACE || key == SDLK_TAB || key == SDLK_RETURN || key == SDLK_ESCAPE)
        return static_cast<std::uint8_t>(key);
    if (control && key >= SDLK_a && key <= SDLK_z)
        return static_cast<std::uint8_t>(key - SDLK_a + 1);
    return 0;
}

char32_t TakeUtf8(const char*& text)
{
    const auto lead = static_cast<std::uint8_t>(*text++);
    int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : lead >= 0xC0 ? 1 : 0;
    char32_t character = more ? lead & (0x3F >> more) : lead;
    for (; more && *text; --more) character = character << 6 | (*text++ & 0x3F);
    return character;
}

int FindButtonNumber(int system_button)
{
    return system_button == SDL_BUTTON_LEFT ? 0 : system_button == SDL_BUTTON_RIGHT ? 1 : 2;
}

// Doubles a row in both directions, and returns where the next row goes.
std::uint16_t* DoubleRow(std::uint16_t* row, int width)
{
    for (int x = width - 1; x >= 0; --x) row[2 * x] = row[2 * x + 1] = row[x];
    return std::copy_n(row, 2 * width, row + 2 * width);
}

void CopyInColours(const Frame& frame, bool doubled, std::uint16_t* out)
{
    const auto* row = static_cast<const std::uint8_t*>(frame.pixels);
    for (int y = 0; y < frame.height; ++y, row += frame.pitch) {
        if (frame.palette)
            std::transform(
                row, row + frame.width, out,
                [palette = frame.palette](std::uint8_t index) { return palette[index]; });
        else
            std::memcpy(out, row, static_cast<std::size_t>(frame.width) * 2);
        out = doubled ? DoubleRow(out, frame.width) : out + frame.width;
    }
}

// When its server has gone, libX11 ends the program from within a drawing call. SDL would then wait
// for ever, so nothing of it is destroyed.
bool is_exiting = false;

}  // namespace

WindowHooks& GetWindowHooks()
{
    static WindowHooks hooks;
    return hooks;
}

Window::VideoSystem::VideoSystem()
{
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    SDL_SetHint(SDL_HINT_MOUSE_RELATIVE_SCALING, "0");  // the mouse stick ignores the window's size
    // Closing the window then sends no SDL_QUIT. One that comes is the system's, and always counts.
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");
    SDL_SetHint(SDL_HINT_VIDEO_WAYLAND_EMULATE_MOUSE_WARP, "0");  // it would lock the pointer
    Require(SDL_InitSubSystem(SDL_INIT_VIDEO) == 0);
    std::atexit([] { is_exiting = true; });
    // When the terminal that the game was started from closes, the game ends as by SIGTERM.
    struct sigaction on_hangup = {};
    sigaction(SIGHUP, nullptr, &on_hangup);
    if (on_hangup.sa_handler == SIG_DFL) std::signal(SIGHUP, [](int) { std::raise(SIGTERM); });
    std::signal(SIGPIPE, SIG_IGN);  // perhaps nobody reads the error stream any more
}

Window::VideoSystem::~VideoSystem()
{
    if (!is_exiting) SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::Destroy::operator()(SDL_Window* window) const
{
    SDL_DestroyWindow(window);
}

void Window::Destroy::operator()(SDL_Renderer* renderer) const
{
    SDL_DestroyRenderer(renderer);
}

void Window::Destroy::operator()(SDL_Texture* texture) const
{
    SDL_DestroyTexture(texture);
}

Window::Window(const std::string& title, bool full_screen)
{
    // Without a display the system offers a driver that shows nothing.
    if (IsDriver("offscreen"))
        throw std::runtime_error("cannot open a window: there is no display");
    const bool scripted = GetWindowHooks().on_present != nullptr;  // nobody sees it: no scaling
    const bool fills_screen = full_screen && !scripted;
    // Without a window manager nothing else gives the window the screen's size.
    SDL_Rect size = scripted ? kFirstCanvas : FindLargestWindow();
    if (fills_screen) SDL_GetDisplayBounds(0, &size);
    window_.reset(SDL_CreateWindow(
        title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.w, size.h,
        fills_screen ? SDL_WINDOW_FULLSCREEN_DESKTOP : SDL_WINDOW_RESIZABLE));
    Require(window_ != nullptr);
    renderer_.reset(
        SDL_CreateRenderer(window_.get(), -1, scripted ? 0 : SDL_RENDERER_PRESENTVSYNC));
    Require(renderer_ != nullptr);
    SetCanvas(kFirstCanvas.w, kFirstCanvas.h);
    // With SDL 3, libX11 counts the letters that an input method shows, and in the locale "C" it
    // never finishes with Vietnamese ones. Set before the window opens, this would alter its title.
    std::setlocale(LC_CTYPE, "C.UTF-8");

    // The first focus may come before the first pump, or never, without a desktop.
    active_ = true;
    events_.push_back({EventKind::Activate});
}

Window::~Window()
{
    if (!is_exiting) return;
    texture_.release();
    renderer_.release();
    window_.release();
}

void Window::Pump()
{
    if (TakeRaiseRequest()) {
        SDL_RestoreWindow(window_.get());
        SDL_RaiseWindow(window_.get());
    }
    SDL_Event event;
    while (SDL_PollEvent(&event)) Translate(event);
}

void Window::Translate(const SDL_Event& event)
{
    switch (event.type) {
        case SDL_QUIT:
            must_end_ = true;
            events_.push_back({EventKind::Close});
            break;
        case SDL_WINDOWEVENT:
            TranslateWindowEvent(event);
            break;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            TranslateKey(event);
            break;
        case SDL_TEXTINPUT:
        case SDL_USEREVENT:  // a script types: SDL 3 takes no SDL_TEXTINPUT from a program
            TranslateText(event);
            break;
        case SDL_MOUSEMOTION:
            AddPointerEvent(EventKind::PointerMove, event.motion.x, event.motion.y);
            break;
        case SDL_MOUSEBUTTONDOWN:  // of four quick clicks, the second and the fourth are double
            AddPointerEvent(EventKind::ButtonDown, event.button.x, event.button.y,
                            FindButtonNumber(event.button.button), event.button.clicks % 2 == 0);
            break;
        case SDL_MOUSEBUTTONUP:
            AddPointerEvent(EventKind::ButtonUp, event.button.x, event.button.y,
                            FindButtonNumber(event.button.button));
            break;
        default:
            break;
    }
}

void Window::TranslateWindowEvent(const SDL_Event& event)
{
    if (event.window.event == SDL_WINDOWEVENT_CLOSE && !Alt())  // not by Alt+F4
        events_.push_back({EventKind::Close});
    if (event.window.event == SDL_WINDOWEVENT_EXPOSED) events_.push_back({EventKind::Expose});
    if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED && !active_) {
        active_ = true;
        events_.push_back({EventKind::Activate});
    }
    if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST && active_) {
        active_ = false;
        held_.reset();
        keys_.clear();
        events_.push_back({EventKind::Deactivate});
    }
}

void Window::TranslateKey(const SDL_Event& event)
{
    const bool down = event.type == SDL_KEYDOWN;
    if (const std::uint8_t scan = FindScanCode(event.key.keysym.scancode)) {
        held_[scan] = down;
        events_.push_back(
            {.kind = down ? EventKind::KeyDown : EventKind::KeyUp, .code = scan, .alt = Alt()});
        if (!event.key.repeat && keys_.size() < kBufferedKeys)
            keys_.push_back({scan, down, HeldEither(kLeftShift, kRightShift),
                             HeldEither(kLeftControl, kRightControl), Alt()});
    }
    if (!down || Alt()) return;
    const bool control = HeldEither(kLeftControl, kRightControl);
    if (const std::uint8_t character = FindControlCharacter(event.key.keysym.sym, control))
        events_.push_back({EventKind::Char, character});
}

void Window::TranslateText(const SDL_Event& event)
{
    // Only the left Alt key: the right one types characters on many keyboards.
    if (held_[kLeftAlt] || !SDL_IsTextInputActive()) return;
    constexpr char32_t kEndOfLatin = 0x250;
    for (const char* text = event.text.text; *text;) {
        const char32_t typed = TakeUtf8(text);
        const std::uint8_t character = ToWindows1252(typed);
        if (character) events_.push_back({EventKind::Char, character});
        if (!keys_.empty() && keys_.back().down)
            keys_.back().character =
                character || typed >= kEndOfLatin ? character : kOtherLatinLetter;
    }
}

void Window::AddPointerEvent(EventKind kind, int x, int y, int button, bool double_click)
{
    events_.push_back({kind, static_cast<std::uint8_t>(button), double_click,
                       std::clamp(x, 0, width_ - 1), std::clamp(y, 0, height_ - 1)});
}

bool Window::Alt() const
{
    return HeldEither(kLeftAlt, kRightAlt);
}

bool Window::HeldEither(std::uint8_t left, std::uint8_t right) const
{
    return held_[left] || held_[right];
}

std::optional<Event> Window::Poll()
{
    if (events_.empty()) Pump();
    if (events_.empty()) return {};
    const Event event = events_.front();
    events_.pop_front();
    return event;
}

std::optional<KeyEvent> Window::PeekKey()
{
    Pump();
    if (keys_.empty()) return {};
    return keys_.front();
}

void Window::DropKey()
{
    if (!keys_.empty()) keys_.pop_front();
}

void Window::TakeText(bool on)
{
    if ((SDL_IsTextInputActive() == SDL_TRUE) == on) return;
    on ? SDL_StartTextInput() : SDL_StopTextInput();
}

void Window::ForgetInput()
{
    Pump();
    keys_.clear();
    std::erase_if(events_, [](const Event& event) {
        return event.kind != EventKind::Close && event.kind != EventKind::Activate &&
               event.kind != EventKind::Deactivate;
    });
}

bool Window::VirtualKeyHeld(std::uint8_t virtual_key) const
{
    return std::ranges::any_of(GetKeyTable(), [&](const KeyCodes& key) {
        return key.virtual_key == virtual_key && held_[key.scan];
    });
}

void Window::SetCanvas(int width, int height)
{
    int output_width = 0, output_height = 0;
    SDL_GetRendererOutputSize(renderer_.get(), &output_width, &output_height);
    if (width == width_ && height == height_ && output_width == output_width_ &&
        output_height == output_height_)
        return;
    width_ = width;
    height_ = height;
    output_width_ = output_width;
    output_height_ = output_height;
    MakeTexture();
    SDL_RenderSetLogicalSize(renderer_.get(), width, height);
}

// At a fractional scale, sharp pixels would differ in width. The canvas is then doubled sharply,
// and fitted to the window smoothly.
void Window::MakeTexture()
{
    SDL_RendererInfo info{};
    SDL_GetRendererInfo(renderer_.get(), &info);
    const float scale = std::min(static_cast<float>(output_width_) / static_cast<float>(width_),
                                 static_cast<float>(output_height_) / static_cast<float>(height_));
    const bool smooth = info.flags & SDL_RENDERER_ACCELERATED && scale != std::floor(scale);
    enlargement_ = smooth ? 2 : 1;
    texture_.reset(SDL_CreateTexture(renderer_.get(), SDL_PIXELFORMAT_RGB565,
                                     SDL_TEXTUREACCESS_STREAMING, width_ * enlargement_,
                                     height_ * enlargement_));
    Require(texture_ != nullptr);
    SDL_SetTextureScaleMode(texture_.get(), smooth ? SDL_ScaleModeLinear : SDL_ScaleModeNearest);
}

void Window::Present(const Frame& frame)
{
    SetCanvas(frame.width, frame.height);
    Frame shown = frame;
    const auto& on_present = GetWindowHooks().on_present;
    const bool nobody_sees = IsDriver("dummy");  // then scaling would cost more than the flight
    if (nobody_sees && !on_present) return;
    if (frame.palette || on_present || enlargement_ == 2) {
        const int width = frame.width * enlargement_, height = frame.height * enlargement_;
        converted_.resize(static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
        CopyInColours(frame, enlargement_ == 2, converted_.data());
        shown = {converted_.data(), width, height, width * 2};
    }
    if (on_present) on_present(converted_.data(), shown.width, shown.height);
    if (nobody_sees) return;

    SDL_UpdateTexture(texture_.get(), nullptr, shown.pixels, shown.pitch);
    SDL_RenderClear(renderer_.get());
    SDL_RenderCopy(renderer_.get(), texture_.get(), nullptr, nullptr);
    SDL_RenderPresent(renderer_.get());
}

void Window::SetVSync(bool on)
{
    if (!GetWindowHooks().on_present) SDL_RenderSetVSync(renderer_.get(), on);
}

void Window::SetIcon(std::vector<std::uint32_t> pixels, int width, int height)
{
    constexpr int kLargestSide = 1024;  // 4 MB; at 16 MB an X error ends the program.
    if (std::max(width, height) > kLargestSide) return;
    const std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> icon(
        SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), width, height, 32, width * 4,
                                           SDL_PIXELFORMAT_ARGB8888),
        SDL_FreeSurface);
    if (icon) SDL_SetWindowIcon(window_.get(), icon.get());
}

void Window::MovePointer(int x, int y)
{
    int window_x = 0, window_y = 0;
    SDL_RenderLogicalToWindow(renderer_.get(), static_cast<float>(x), static_cast<float>(y),
                              &window_x, &window_y);
    SDL_WarpMouseInWindow(window_.get(), window_x, window_y);
}

void Window::ShowPointer(bool show)
{
    SDL_ShowCursor(show ? SDL_ENABLE : SDL_DISABLE);
}

namespace {

// No event is read while one of the system's boxes waits for its answer. For that time the signals
// that would close the window end the program, and with it the process that shows the box. That one
// can also end when the X server goes, and destroys nothing then: what it has is the game's.
class EndableWait {
public:
    EndableWait()
    {
        [[maybe_unused]] static const int registered = pthread_atfork(nullptr, nullptr, [] {
            if (!waiting_) return;
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            std::atexit([] { _exit(1); });
        });
        waiting_ = true;
        struct sigaction ends = {};
        ends.sa_handler = SIG_DFL;
        sigaction(SIGINT, &ends, &on_interrupt_);
        sigaction(SIGTERM, &ends, &on_terminate_);
    }
    ~EndableWait()
    {
        sigaction(SIGINT, &on_interrupt_, nullptr);
        sigaction(SIGTERM, &on_terminate_, nullptr);
        waiting_ = false;
    }

private:
    static inline bool waiting_ = false;
    struct sigaction on_interrupt_, on_terminate_;
};

}  // namespace

// Returns the place of the pressed button, or -1. Return presses the first, Escape the last.
int Window::ShowSystemBox(const std::string& text, std::initializer_list<const char*> buttons)
{
    std::vector<SDL_MessageBoxButtonData> shown;
    for (const char* button : buttons) shown.push_back({0, static_cast<int>(shown.size()), button});
    shown.front().flags |= SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT;
    shown.back().flags |= SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT;
    const SDL_MessageBoxData box{SDL_MESSAGEBOX_WARNING,
                                 window_.get(),
                                 SDL_GetWindowTitle(window_.get()),
                                 text.c_str(),
                                 static_cast<int>(shown.size()),
                                 shown.data(),
                                 nullptr};
    const EndableWait wait;
    Pump();
    int pressed = -1;
    // Where nothing can be shown the system would start other programs to try.
    if (must_end_ || IsDriver("dummy") || SDL_ShowMessageBox(&box, &pressed) != 0)
        std::cerr << text << '\n';
    ForgetInput();  // what was clicked beside the box
    return pressed;
}

void Window::MessageBox(const std::string& text)
{
    if (GetWindowHooks().on_message_box) return GetWindowHooks().on_message_box(text);
    ShowSystemBox(text, {"OK"});
}

bool Window::AskToRetry(const std::string& text)
{
    if (GetWindowHooks().on_retry_box) return GetWindowHooks().on_retry_box(text);
    if (GetWindowHooks().on_message_box) {
        GetWindowHooks().on_message_box(text);
        return false;
    }
    return ShowSystemBox(text, {"Retry", "Give up"}) == 0;
}

}  // namespace platform
