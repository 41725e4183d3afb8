// Messages on the screen, and the name of the player's own craft.
#include <array>

#include "cockpit/cockpit.h"
#include "cockpit/flight_texts.h"
#include "cockpit/messages/messages.h"
#include "cockpit/pages/pages.h"
#include "cockpit/panel.h"
#include "player/camera.h"
#include "player/pages.h"
#include "player/reports.h"
#include "player/views.h"
#include "profile/engine_options.h"
#include "render/flight_display.h"
#include "render/text_output.h"
#include "world/world.h"

namespace {

// Set by RepaintMessages and cleared once the text has been redrawn on the page target. In
// between, each frame merely copies the finished picture.
std::array<bool, kMessagePlaces> must_repaint;

// Brackets brighten what is between them.
bool IsBracket(char c)
{
    return c == '[' || c == ']';
}

// Normally the brighter colour is the next index, so '[' adds one and ']' takes it off again. The
// pair below runs the other way: '[' turns 212 into 211, and ']' turns it back.
void StepBrightness(bool brighter)
{
    constexpr std::uint8_t kDim = 212, kBright = 211;  // the one pair with the bright colour first
    std::uint8_t& color = text_state.text_color;
    if (color == (brighter ? kDim : kBright))
        color = brighter ? kBright : kDim;
    else
        color = static_cast<std::uint8_t>(color + (brighter ? 1 : -1));
}

bool NeedsFullStop(std::string_view words)
{
    constexpr std::string_view kEnds = "?!: .";
    return !words.empty() && kEnds.find(words.back()) == kEnds.npos;
}

// Has to agree with what DrawMessagePart draws, with brackets left out and the full stop added, or
// the message would stand off centre.
int MessageTextWidth(std::string_view words)
{
    int width = NeedsFullStop(words) ? GetTextWidth(".") : 0;
    for (const char c : words)
        if (!IsBracket(c)) width += GetTextWidth({&c, 1});
    return width;
}

void DrawMessage(MessagePlace place)
{
    const PixelWindow area = GetMessageArea(place);
    // The fill below covers exactly this clip area, and it happens before the test for a message,
    // so that a message that has ended is wiped away.
    SetClipRect(area.left, area.top, area.right, area.bottom);
    SetTextFont(kReadingFont);
    SetTextShadowColor(kDarkText);
    text_state.shadow_on = place == kMessageLine;
    SetTextBackColor(flight_display.background_index);
    FillClipWindow();
    const FlightMessage& message = GetShownMessage(place);
    if (!message.IsThere()) return;
    // For an area from 42 to 277 the middle is 42 + 117 = 159, and words 100 pixels wide begin at
    // 109.
    const int middle = area.left + (area.right - area.left) / 2;
    SetTextPos(middle - MessageTextWidth(message.GetWords()) / 2, area.top);
    SetTextColor(message.color);
    DrawMessagePart(message.GetWords(), true);
}

void DrawMessages()
{
    // Drawing goes to the page target, not straight to the view; CopyMessage brings it over later.
    const DrawTargetScope target(GetPageTarget());
    for (const MessagePlace place : {kMessageLine, kNoticePlace, kChatPlace}) {
        // While the log has this place, the flag stays set, so the line is repainted as soon as
        // the log is gone.
        const bool has_log = place == kMessageLine && IsPageShown(kMessageLogPage);  // in its place
        if (must_repaint[place] && !has_log) {
            DrawMessage(place);
            must_repaint[place] = false;
        }
    }
}

void CopyMessage(MessagePlace place, int x, int y)
{
    // Pixels of the background colour are left out of the copy, so only the letters and their
    // shadows cover the view. DrawMessage must therefore clear the area with that same colour.
    const PixelWindow area = GetMessageArea(place);
    BlitKeyedRect(GetPageTarget(), flight_display.background_index, area.left, area.top, x, y,
                  area.right - area.left, area.bottom - area.top);
}

// The state of the network, at both ends of the line. The two lights have their bright red at
// different levels.
void DrawNetworkLights(const PixelWindow& line)
{
    constexpr char kLossColors[] = {0, kYellowText, kBrightRedText, kRedText},
                   kLagColors[] = {0, kYellowText, kRedText, kBrightRedText};
    constexpr int kLossText = 16, kLagText = 17;
    if (IsSinglePlayer()) return;
    SetTextFont(kLabelFont);
    SetClipRect(line.left, line.top, line.right, line.bottom);
    SetTextBackColor(kDimGreyText);
    text_state.shadow_on = false;
    // Level 0 has colour 0, which reads as false, so a good connection shows no light.
    if (const char color = kLossColors[frame_loop.loss_level]) {
        SetTextColor(color);
        SetTextPos(line.left, line.top);
        DrawString(GetFlightText(TextSection::Panel, kLossText));
    }
    if (const char color = kLagColors[frame_loop.lag_level]) {
        SetTextColor(color);
        SetTextPos(line.left, line.top);
        DrawStringRight(GetFlightText(TextSection::Panel, kLagText));
    }
}

void DrawMessageLine()
{
    // The panel's place has room for a light at each end.
    const PanelElement& place = GetElement(InBank(kMessageLineElement));
    // The margin is measured in this font's characters, so the font must be set first.
    SetTextFont(kLabelFont);
    const int margin = 2 * text_state.font->char_width;
    const PixelWindow area = GetMessageArea(kMessageLine);
    CopyMessage(kMessageLine, place.x + margin, place.y);
    // The line spans the message plus both margins. With a width of 420 and characters 6 wide,
    // each margin is 12 and the right edge lies 445 from the left.
    DrawNetworkLights({place.x, place.y, place.x + area.right - area.left + 2 * margin + 1,
                       place.y + area.bottom - area.top});
}

// The view from outside has no panel: there the messages stand above its lower edge.
void DrawOtherMessage(MessagePlace place, PageElement element, int height_outside)
{
    if (!GetShownMessage(place).IsThere()) return;
    const PanelElement& at = GetElement(InBank(element));
    const bool outside = GetOwnPlayer().view_mode == PlayerView::Outside;
    // Only the height changes outside; the horizontal place still comes from the panel. The notice
    // starts 11 pixels above the lower edge and the chat 22, so they don't overlap.
    CopyMessage(place, at.x, outside ? camera.viewport.height - height_outside : at.y);
}

// Draws two frame rates: that of the last frame, and the average.
void DrawFrameRate()
{
    TextBuffer figures;
    // The caller must have checked that step_length is above zero. Both rates are whole numbers
    // with the fraction cut off.
    figures.AppendInt(kTicksPerSecond / frame_loop.step_length);
    figures.AppendChar(' ');
    figures.AppendInt(kTicksPerSecond * frame_loop.measured_frames / frame_loop.measured_ticks);
    SetTextColor(kYellowText);
    DrawStringCentered(figures);
}

}  // namespace

void RepaintMessages(MessagePlace place)
{
    must_repaint[place] = true;
}

PixelWindow GetMessageArea(MessagePlace place)
{
    // One row for each view size, with the places in the order message line, notice, chat. These
    // are positions on the page target; where a message lands in the view is decided separately.
    constexpr PixelWindow kAreas[][kMessagePlaces] = {
        {{42, 3, 277, 26}, {42, 32, 277, 37}, {75, 44, 265, 49}},
        {{63, 4, 378, 39}, {63, 48, 415, 56}, {112, 66, 397, 74}},
        {{85, 6, 505, 53}, {85, 64, 555, 75}, {150, 89, 530, 100}},
    };
    return kAreas[GetViewSize()][place];
}

void DrawMessagePart(std::string_view words, bool is_last)
{
    // The brightness lives in the text state, not here, so a bracket opened in one row of a long
    // message still holds in the next. The log page relies on this when it draws row by row.
    for (const char c : words) {
        if (IsBracket(c))
            StepBrightness(c == '[');
        else
            DrawGlyph(static_cast<std::uint8_t>(c));
    }
    if (is_last && NeedsFullStop(words)) DrawGlyph('.');
}

void DrawMessageFrame()
{
    const TextStateScope text;
    SetTextWrap(false);
    // Repainting comes first, so that the copies that follow show this frame's words.
    DrawMessages();
    DrawMessageLine();
    constexpr int kLineHeight = 11;
    DrawOtherMessage(kNoticePlace, kNoticeElement, kLineHeight);
    DrawOtherMessage(kChatPlace, kChatElement, 2 * kLineHeight);
}

void DrawOwnCraftName()
{
    const PlayerRecord& player = GetOwnPlayer();
    if (!IsCockpitView(player.view_mode)) return;
    const TextStateScope text;
    const PanelElement& place = GetElement(InBank(kOwnNameElement));
    SetTextFont(kLabelFont);
    text_state.shadow_on = false;
    SetTextBackColor(kPanelGround);
    // The fill is limited to this rectangle and wipes the previous name before a new one is drawn.
    SetClipRect(place.x, place.y, place.x + place.TextWidth(), place.y + place.TextHeight());
    FillClipWindow();
    SetTextPos(place.x, place.y);
    // The frame rate takes the place of the name. With a step length of zero there is no rate to
    // work out, and the name is drawn instead.
    if (engine_options.tick_counter && frame_loop.step_length > 0) return DrawFrameRate();
    const bool narrow = GetViewSize() == kNarrowView;
    DrawStringCentered(FormatObjectName(player.craft_row, narrow ? kCompactName : kTypeAndGroup));
}
