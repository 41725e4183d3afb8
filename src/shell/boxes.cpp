/*
 * Draws message boxes, the loading bar and the wait box over the flight's picture. Message boxes
 * and the bar are drawn in the view, which ShowView copies to the back buffer and presents, while
 * the wait box goes straight into the back buffer. A message box puts back the pixels it covered
 * before it returns. The wait box keeps them in under_wait_box from OpenWaitBox to CloseWaitBox,
 * so its text must be shown between these two calls.
 */
#include "shell/boxes.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "base/text_lines.h"
#include "cockpit/panel_numbers.h"
#include "platform/clock.h"
#include "render/flight_display.h"
#include "render/pixel_draw.h"
#include "render/text_output.h"
#include "shell/engine_texts.h"
#include "shell/flight_window.h"
#include "shell/netplay/network_play.h"
#include "world/reports.h"

namespace {

constexpr int kBoxBorder = 249, kBoxGround = 0;

// Prepares the drawing of a box, and brings back the state of the text after it.
class BoxDrawing {
public:
    // The target is switched before the body runs, because the clip rectangle takes the size of
    // the new target.
    explicit BoxDrawing(FlightBuffer buffer) : target_(buffer)
    {
        SetClipRect(0, 0, draw_target.width, draw_target.height);
        SetTextWrap(false);
        SetClearToEol(false);
        text_state.shadow_on = false;
        SetTextFont(kReadingFont);
    }

private:
    FlightTargetScope target_;
    TextStateScope text_;
};

void Fill(const PixelWindow& window, int color)
{
    SetTextBackColor(color);
    FillRect(window.left, window.top, window.right, window.bottom);
}

void ShowView()
{
    CopyViewToBackBuffer();
    PresentFrame();
}

// Shows texts below each other in the middle of the view, until a key is pressed.
std::uint8_t ShowBox(std::initializer_list<std::string_view> texts)
{
    constexpr int kLineGap = 4, kMargin = 4;  // pixels
    const BoxDrawing drawing(FlightBuffer::View);
    const int width = draw_target.width, middle = draw_target.height / 2, left = width / 16;
    const int line_height = text_state.font->line_height, pitch = line_height + kLineGap;
    // A view 320 pixels wide gives left = 20, so a line may take 320 - 2 * (20 + 4) = 272 pixels.
    const auto fits = [&](std::string_view line) {
        return GetTextWidth(line) <= width - 2 * (left + kMargin);
    };
    std::vector<std::string> lines;
    for (const std::string_view text : texts)
        std::ranges::move(BreakIntoLines(text, fits), std::back_inserter(lines));
    // The last line has no gap below it. With a line height of 10, three lines give (3 * 14 - 4) /
    // 2 = 19, and the box reaches 19 + 8 = 27 pixels up and down from the middle, or less where
    // the view ends.
    const int half = (static_cast<int>(lines.size()) * pitch - kLineGap) / 2;
    const int padding = line_height - 2, reach = std::min(half + padding, middle);
    const PixelWindow box{left, middle - reach, width - left, middle + reach};
    const PixelBlock under = ReadBlock(0, box.top, width, box.bottom - box.top);

    Fill(box, kBoxBorder);
    Fill(Grow(box, -1), kBoxGround);
    SetTextColor(kBoxBorder);
    for (int top = middle - half; const std::string& line : lines) {
        text_state.cursor_y = std::exchange(top, top + pitch);
        DrawStringCentered(line);
    }
    ShowView();
    const std::uint8_t key = WaitKey();

    WriteBlock(under);
    ShowView();
    return key;
}

}  // namespace

bool CanShowFlightBoxes()
{
    const TextStateScope text;
    SetTextFont(kReadingFont);
    return IsFlightDisplayOpen() && text_state.font->loaded;
}

std::uint8_t ShowRetryFailBox(std::string_view file_name, std::string_view fault)
{
    const std::string heading =
        std::string(file_name) + ": " + std::string(GetEngineText(EngineText::CannotRead));
    return ShowBox({heading, fault, GetEngineText(EngineText::RetryOrFail)});
}

std::uint8_t ShowFlightMessageBox(std::string_view text)
{
    return ShowBox({text, GetEngineText(EngineText::PressAKey)});
}

// ---- Loading bar

namespace {

struct {
    int steps = 0;
    std::uint32_t drawn_at = 0;
} loading_bar;
constexpr int kFullBar = 128;

void DrawLoadingBar()
{
    constexpr int kFirstColor = 48, kColors = 9;
    const BoxDrawing drawing(FlightBuffer::View);
    const int width = draw_target.width, top = draw_target.height / 2;
    // A bar takes 128 steps and the colours go round after nine bars. Step 127 fills the first bar
    // in colour 48, and step 128 starts the next one in colour 49 with one part of 128.
    const int color = kFirstColor + loading_bar.steps / kFullBar % kColors;
    const int progress = loading_bar.steps % kFullBar + 1;
    const PixelWindow bar{width / 4, top, width - width / 4, top + text_state.font->line_height};
    Fill(Grow(bar, 2), color);
    Fill(Grow(bar, 1), kBoxGround);
    Fill({bar.left, bar.top, bar.left + width * progress / (2 * kFullBar), bar.bottom}, color);
}

}  // namespace

void StartLoadingBar()
{
    loading_bar = {0, platform::NowMs()};
}

void StepLoadingBar()
{
    constexpr std::uint32_t kShownMs = 200;
    constexpr int kMostUndrawn = 64;  // steps
    // Each 64th step sends the keep-alive, even while the display is closed, and draws whatever
    // the clock says. Other steps draw only when 200 ms have passed since the last drawing; the
    // unsigned difference stays right when the clock wraps.
    const bool must_draw = ++loading_bar.steps % kMostUndrawn == 0;
    if (must_draw) BroadcastKeepAlive();
    const std::uint32_t now = platform::NowMs();
    if (!IsFlightDisplayOpen() || (!must_draw && now - loading_bar.drawn_at < kShownMs)) return;
    loading_bar.drawn_at = now;
    DrawLoadingBar();
    ShowView();
    ServiceMessages();
}

// Goes on to the end of the current bar and so keeps its colour: 130 steps become 255, which is
// still colour 49.
void FinishLoadingBar()
{
    while (loading_bar.steps % kFullBar != kFullBar - 1) ++loading_bar.steps;
    DrawLoadingBar();
    ShowView();
}

// ---- Waiting

namespace {

constexpr int kWaitLines = 5;
PixelBlock under_wait_box;

// Depends on the draw target and the font of the moment. Callers choose the back buffer and the
// large font first, or the saved rectangle would not match the drawn one.
PixelWindow GetWaitBox()
{
    const int width = draw_target.width / 2, height = kWaitLines * text_state.font->line_height;
    const int left = (draw_target.width - width) / 2, top = (draw_target.height - height) / 2;
    return {left, top, left + width, top + height};
}

}  // namespace

void OpenWaitBox()
{
    const BoxDrawing drawing(FlightBuffer::Back);
    UseLargeFont();
    const PixelWindow border = Grow(GetWaitBox(), 1);
    under_wait_box =
        ReadBlock(border.left, border.top, border.right - border.left, border.bottom - border.top);
}

void ShowWaitBoxText(WaitBoxLine line, std::string_view text, int color)
{
    const BoxDrawing drawing(FlightBuffer::Back);
    UseLargeFont();
    const int line_height = text_state.font->line_height;
    PixelWindow box = GetWaitBox();
    const int text_top = box.top + static_cast<int>(line) * line_height;
    const int border = color + 2;
    if (line == WaitBoxLine::Heading)
        Fill(Grow(box, 1), border);
    else
        box.top = text_top;
    Fill(box, color);
    SetTextColor(kBoxBorder);
    text_state.cursor_y = text_top;
    DrawStringCentered(text);
    PresentFrame();
}

void CloseWaitBox()
{
    const FlightTargetScope target(FlightBuffer::Back);
    WriteBlock(under_wait_box);
    under_wait_box = {};
    PresentFrame();
}
