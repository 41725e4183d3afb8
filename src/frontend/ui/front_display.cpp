/*
 * Keeps the front end's window and the two pictures that are drawn on, canvas and background, in
 * front.display. Drawing code asks GetDrawPixels, GetDrawPitch and GetDrawClip where it may write;
 * PresentFrontFrame then shows the canvas if it differs from the last picture shown, and prepares
 * it for the next frame. InitFrontWindowAndVideo has to run before anything is drawn.
 * LendWindowToFlight and TakeWindowBack bracket a flight, and `shown` is empty in between.
 */
#include "frontend/ui/front_display.h"

#include <algorithm>
#include <iostream>
#include <stdexcept>
#include <string>
#include <utility>

#include "base/bmp_file.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_music.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/front_state.h"
#include "platform/files.h"

FrontEndState front;

namespace {

// No text has this size. Loading it at the start shows whether there are fonts at all.
constexpr int kTestFont = 20;

int GetPixelSize()
{
    return front.display.format == PixelFormat::Indexed ? 1 : 2;
}

// Gives an index 3 bits of red, 3 of green and 2 of blue. The first colour is black, the last
// white.
std::array<ImageColor, 256> MakeDefaultPalette()
{
    // Index 0xB5 is 101 101 01 in bits, so red and green are 5 * 255 / 7 = 182 and blue is 1 * 255
    // / 3 = 85.
    std::array<ImageColor, 256> palette;
    for (int i = 0; i < 256; ++i)
        palette[i] = {static_cast<std::uint8_t>((i >> 5) * 255 / 7),
                      static_cast<std::uint8_t>((i >> 2 & 7) * 255 / 7),
                      static_cast<std::uint8_t>((i & 3) * 255 / 3), 0};
    return palette;
}

void StartSound()
{
    if (!InitFrontSound()) ShowWarningBox("Sound not available.");
}

void SetWindowIcon(platform::Window& window)
{
    const auto file = platform::ReadFile("frontres\\gameicon.bmp");
    const std::optional<Bitmap> icon = file ? ReadBmpFile(*file) : std::nullopt;
    if (!icon) return;  // the desktop shows an icon of its own
    std::vector<std::uint32_t> pixels;
    for (const std::uint8_t index : icon->pixels) {
        const ImageColor& color = icon->palette[index];
        // Index 0 becomes fully transparent, and the others opaque.
        pixels.push_back(index ? 0xFF000000 | color.red << 16 | color.green << 8 | color.blue : 0);
    }
    window.SetIcon(std::move(pixels), icon->width, icon->height);
}

void FillWithClearColor(Canvas& canvas)
{
    const int color = front.display.clear_color;
    // The canvas is made of words. With palette indexes a word holds two pixels, so 0x12 becomes
    // 0x1212.
    const int two_indexes = color << 8 | (color & 0xFF);
    std::ranges::fill(canvas,
                      static_cast<std::uint16_t>(GetPixelSize() == 1 ? two_indexes : color));
}

}  // namespace

void InitFrontWindowAndVideo(bool full_screen, PixelFormat format)
{
    FrontDisplay& display = front.display;
    // The window comes first, because the icon, the first picture and the pointer need it. The
    // format has to be set before the colours that are made for it.
    display.window = std::make_unique<platform::Window>("Dravolis", full_screen);
    SetWindowIcon(*display.window);
    display.window->ShowPointer(false);
    display.format = format;
    display.palette = MakeDefaultPalette();
    // One word for each pixel, of which palette indexes use only the first half.
    display.canvas.resize(kScreenWidth * kScreenHeight);
    display.background.resize(kScreenWidth * kScreenHeight);

    MakeFrontColorSet();
    SetTextColors(TextShades::BeforeFlights);
    PresentFrontFrame();
    if (!LoadFrontFont(kTestFont))
        throw std::runtime_error("cannot make the menus' font: no roman typeface is installed");
    InitFrontJoysticks();
    InitSoftCursor();
    SetFrontMousePos({0, 0});
    StartSound();
}

void LendWindowToFlight()
{
    // Makes AreMenusShown false, and makes the next PresentFrontFrame show its canvas whatever is
    // on it.
    front.display.shown.clear();
    ShutdownFrontSound();
    CloseMenuMusic();
}

void TakeWindowBack()
{
    front.display.window->ShowPointer(false);
    // Input is dropped in the window first and then in the front end's own records, so that no key
    // or click of the flight acts on a menu.
    front.display.window->ForgetInput();
    ForgetFrontInput();
    SetTextColors(TextShades::AfterFlight);
    SetFrontMousePos({0, 0});
    ClearBackground();
    ClearFrontCanvas();
    PresentFrontFrame();
    StartSound();
}

platform::Window& GetMainWindow()
{
    return *front.display.window;
}

bool AreMenusShown()
{
    return !front.display.shown.empty();
}

void BeginBackgroundDrawing()
{
    front.display.draw_on_background = true;
}

void EndBackgroundDrawing()
{
    front.display.draw_on_background = false;
}

void ClearFrontCanvas()
{
    FillWithClearColor(front.display.canvas);
}

void ClearBackground()
{
    FillWithClearColor(front.display.background);
}

void SetClearColor(FrontColor color)
{
    front.display.clear_color = color;
}

void EnableBackgroundRestore()
{
    front.display.restore_background = true;
}

void DisableBackgroundRestore()
{
    front.display.restore_background = false;
}

void DisableAutoClear()
{
    front.display.auto_clear = false;
}

void* GetDrawPixels()
{
    FrontDisplay& display = front.display;
    return (display.draw_on_background ? display.background : display.canvas).data();
}

int GetDrawPitch()
{
    return kScreenWidth * GetPixelSize();
}

ScreenRect GetDrawClip()
{
    return front.display.clip;
}

std::optional<ScreenRect> CutToScreen(const ScreenRect& rect)
{
    // Right and bottom belong to the rectangle, so one with left equal to right is still one pixel
    // wide.
    const ScreenRect cut{std::max(rect.left, 0), std::max(rect.top, 0),
                         std::min(rect.right, kScreenWidth - 1),
                         std::min(rect.bottom, kScreenHeight - 1)};
    if (cut.left > cut.right || cut.top > cut.bottom) return {};
    return cut;
}

ScreenRect SetDrawClip(const ScreenRect& clip)
{
    // value_or keeps the present clip when nothing of the new one is on the screen. The caller
    // gets the old clip either way and can put it back.
    return std::exchange(front.display.clip, CutToScreen(clip).value_or(front.display.clip));
}

void ShowCanvas()
{
    FrontDisplay& display = front.display;
    platform::Frame frame{display.canvas.data(), kScreenWidth, kScreenHeight, GetDrawPitch()};
    // Has to live until Present returns, because the frame only points to these colours.
    std::vector<std::uint16_t> colors;
    if (display.format == PixelFormat::Indexed) {
        colors = ConvertImagePalettes16(display.palette);
        frame.palette = colors.data();
    }
    display.window->Present(frame);
    display.shown = display.canvas;
}

void PresentFrontFrame()
{
    // Menus mostly stand still, and showing a picture costs more than drawing it.
    if (front.display.canvas != front.display.shown) ShowCanvas();
    // With neither flag set, the next frame is drawn over the last one.
    if (front.display.auto_clear)
        ClearFrontCanvas();
    else if (front.display.restore_background)
        CopyBackgroundToCanvas();
}

void CopyCanvasToBackground()
{
    front.display.background = front.display.canvas;
}

void CopyBackgroundToCanvas()
{
    front.display.canvas = front.display.background;
}

bool SaveFrontScreenshot()
{
    // Saves the canvas as drawn so far, so the call belongs before PresentFrontFrame, which may
    // clear it for the next frame.
    return SaveBmp(platform::FindFreeName("frontscreen", ".bmp"), front.display.canvas.data(),
                   kScreenWidth, kScreenHeight, GetDrawPitch(), front.display.format,
                   front.display.palette);
}

void ShowWarningBox(std::string_view message)
{
    if (front.display.window)
        front.display.window->MessageBox(std::string(message));
    else
        std::cerr << message << '\n';
}

bool ShowRetryBox(std::string_view message)
{
    // Without a window there is no way to ask, and the answer is no.
    return front.display.window && front.display.window->AskToRetry(std::string(message));
}
