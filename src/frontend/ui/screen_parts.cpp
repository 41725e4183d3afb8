/*
 * Holds the pieces that the screens share: backdrop, status lines, side buttons, message boxes,
 * scrolled text and the mission list. The functions with Do in their names are called anew in each
 * frame; one call both draws the piece and returns what the player did with it. Nothing is
 * remembered here between frames, so the caller keeps the current page, career or first line and
 * passes it in again. The lights beside the buttons are worked out from the same rectangles and
 * tops as the buttons.
 */
#include "frontend/ui/screen_parts.h"

#include <algorithm>
#include <string>

#include "base/bytes.h"
#include "base/text_lines.h"
#include "base/text_table.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/text_numbers.h"
#include "frontend/ui/widgets.h"
#include "net/session.h"
#include "profile/pilot_record.h"

namespace {

void DrawEmblem(int faction, int frame, int x)
{
    if (faction == kNoEmblem) return;
    constexpr int kPictures = 16, kFramesOfEach = 2;
    // Sixteen pictures of two frames each make a round of 32 frames. Frame 35 gives 17 % 16 = 1,
    // so "tovtiny1" for Tovan. Any other faction gets the "keltiny" pictures.
    const char* emblem = faction == Faction::Tovan ? "tovtiny" : "keltiny";
    DrawNamedBitmap(emblem + std::to_string(frame / kFramesOfEach % kPictures), x, 453);
}

}  // namespace

void ComposeBackdrop(std::initializer_list<BackdropLayer> layers)
{
    // Keyed and translucent layers let through what lies below, so the old background has to go
    // first. The layers are then drawn in the order of the list, later ones on top.
    ClearBackground();
    BeginBackgroundDrawing();
    for (const BackdropLayer& layer : layers) {
        if (layer.kind == Layer::Opaque) DrawNamedBitmapOpaque(layer.bitmap);
        if (layer.kind == Layer::Keyed) DrawNamedBitmap(layer.bitmap);
        if (layer.kind == Layer::Translucent) DrawNamedBitmapTranslucent(layer.bitmap);
    }
    EndBackgroundDrawing();
    // A screen's first frame has begun as a copy of the old background.
    if (GetFrameCounter() == 0) CopyBackgroundToCanvas();
}

std::string GetVersionText(std::int32_t version)
{
    // The part after the point runs from 0 to 99 and is not padded: 1 gives "v. 1.0", 11 gives "v.
    // 1.10" and 102 gives "v. 2.1".
    const int since_first = version - 1;  // the first one was "v. 1.0"
    return "v. " + std::to_string(since_first / 100 + 1) + '.' + std::to_string(since_first % 100);
}

void DrawVersionLine()
{
    DrawTextCentered(kFont, GetVersionText(kGameVersion), kCornerField);
}

void DrawPilotBetweenEmblems(int frame, int left, int right)
{
    const std::string_view name = GetText(pilot.name);
    // Without a pilot's name the emblems are left out too.
    if (name.empty()) return;
    const std::string line = InColor(TextColor::LightBlue, GetText(pilot.rank_title)) + ' ' +
                             InColor(TextColor::Plain, name);
    DrawTextCentered(kFont, line, {200, 452, 436, 464}, front_colors.yellow);
    DrawEmblem(left, frame, 204);
    DrawEmblem(right, frame, 420);
}

ScreenRect GetSideButtonRect(const SideButton& button)
{
    return {22, button.top, 42, button.top + 24};
}

// The current page's button is only drawn and returns false, so clicking it has no effect.
bool DoPageButton(const SideButton& button, bool current)
{
    if (!current)  // `down` is the picture of the current page, not of a pressed button
        return DoActionButton({button.id, button.top, button.up, button.up, button.tooltip});
    DrawImageWithTooltip(GetSideButtonRect(button), button.down, GetFrontText(button.tooltip));
    return false;
}

bool DoActionButton(const SideButton& button)
{
    return DoImageButton({.rect = GetSideButtonRect(button),
                          .up = button.up,
                          .down = button.down,
                          .tooltip = GetFrontText(button.tooltip),
                          .id = button.id,
                          .sound = "jewelsound"});
}

void SetPageLight(MenuLights& lights, const SideButton& button, bool current)
{
    constexpr int kTop = 114, kPitch = 28;
    // Buttons stand 28 lines apart, so the top gives the light: 306 gives 192 / 28 = 6 and 334
    // gives 7. A button's top must be at least 114 and low enough in number for the index to fit
    // the lights.
    lights[(button.top - kTop) / kPitch] = current ? kLightLit : kLightActive;
}

void SetActionLight(MenuLights& lights, const SideButton& button)
{
    // A click counts like a held button, so that a short press still lights up in the frame that
    // reports it.
    const bool pressed = IsButtonDown() || WasClicked();
    SetPageLight(lights, button, pressed && IsMouseIn(GetSideButtonRect(button)));
}

int DoCareerButtons(int career)
{
    constexpr struct {
        SideButton button;
        int career;
    } kButtons[] = {{{17, 334, "reg7u", "reg7d", 643}, Faction::Kelmarin},
                    {{16, 306, "reg6u", "reg6d", 642}, Faction::Tovan}};
    int chosen = career;
    // Both buttons run in every call, since running is also what draws them. They are compared
    // with the career passed in, so a new choice shows from the next frame on.
    for (const auto& [button, its_career] : kButtons)
        if (DoPageButton(button, its_career == career)) chosen = its_career;
    return chosen;
}

bool DoLeaveButton(int label, int tooltip)
{
    return DoImageButton({.rect = {85, 447, 176, 471},
                          .up = "leaveup",
                          .down = "leavedown",
                          .tooltip = tooltip ? GetFrontText(tooltip) : "",
                          .label = GetFrontText(label),
                          .id = 8});
}

// A box takes three texts with successive numbers: 827 as first_text shows 827, 828 and 829. They
// must stay together in the text table.
bool AskToConfirm(int first_text)
{
    return ShowMessageBox(GetFrontText(first_text), GetFrontText(first_text + 1),
                          GetFrontText(first_text + 2), GetFrontText(kTextOk),
                          GetFrontText(kTextCancel));
}

void ShowNotice(int first_text)
{
    ShowMessageBox(GetFrontText(first_text), GetFrontText(first_text + 1),
                   GetFrontText(first_text + 2));
}

void ShowNotice(std::string_view text)
{
    constexpr int kWidth = 270;  // pixels between the buttons
    const auto break_for = [text](int font) {
        return BreakIntoLines(
            text, [font](std::string_view line) { return MeasureText(line, font) <= kWidth; });
    };
    std::vector<std::string> lines = break_for(kMessageFont);
    // The text is broken again for the small print, because its font has other widths and the
    // lines found before no longer fit.
    if (lines.size() > kMessageLines) return ShowSmallPrint(break_for(kSmallPrintFont));
    // Fills up with empty lines, so that the three below exist even for a text of one line.
    lines.resize(kMessageLines);
    ShowMessageBox(lines[0], lines[1], lines[2]);
}

int DoScrolledText(const ScreenRect& rect, std::string_view text, int first_line, int id)
{
    constexpr int kGap = 4, kBarWidth = 10;
    // The font number also serves as the height of a line here.
    const int rows = (rect.bottom - rect.top) / (kFont + kGap);
    // Measured at full width, without a bar. A text that fits returns 0, which also resets the
    // caller's first line.
    if (CountWrappedLines(kFont, text, rect) <= rows) {
        DrawWrappedText(kFont, text, rect, kWhite, kGap);
        return 0;
    }
    ScreenRect column = rect, bar = rect;
    column.right -= kBarWidth;
    bar.left = column.right + 1;
    // Draws with the first line passed in; the one that the bar returns takes effect when the
    // caller passes it back.
    const int last_line = DrawWrappedText(kFont, text, column, kWhite, kGap, first_line);
    return DoScrollBar(bar, first_line, last_line + 1, id);
}

// ---- The list of missions

namespace {

constexpr int kRowPitch = 15, kAwardWidth = 37;

// Draws the box and returns what is left inside its edges.
ScreenRect DrawListBox(int rows, bool scrolls)
{
    // The rows get 15 lines each, and both insets take 4 from every side. Ten rows end the box at
    // 289 and leave 135 to 285 inside. With a scroll bar the box stops at 423, as the bar begins
    // at 424.
    ScreenRect box{84, 131, scrolls ? 423 : 434, 139 + kRowPitch * rows};
    FillScreenRect(box, MakeFrontColor(0, 0, 64));
    FrameScreenRect(box, kWhite);
    box = InsetScreenRect(box, 2, 2);
    FrameScreenRect(box, kBlack);
    return InsetScreenRect(box, 2, 2);
}

bool DoMissionRow(const MissionRow& row, const ScreenRect& place)
{
    ScreenRect title = place;
    // Headings have no award column, so their title starts at the left edge.
    if (!row.heading) title.left += kAwardWidth;
    DrawTextInRect(kFont, row.title, title, TextAlign::Left, row.color);
    DrawNamedBitmap(row.award, place.left, place.top);
    if (row.heading) return false;

    const bool clicked = DoListRow(place);
    ScreenRect award = place;
    award.right = place.left + kAwardWidth - 1;
    ShowTooltip(award, row.award_tooltip);
    if (!clicked) return false;
    PlayButtonSound("jewelsound");
    // A locked row still answers with the sound, but is not reported as clicked.
    return !row.locked;
}

}  // namespace

int DoMissionList(std::span<const MissionRow> rows, int& first_row)
{
    const int count = static_cast<int>(rows.size()), shown = std::min(count, kShownMissions);
    const bool scrolls = count > kShownMissions;
    // Runs before the rows are drawn, so they follow the bar in the same frame. Without a bar
    // first_row is left as it is, so the caller has to start a short list at 0. The bar ends at
    // 424, where DrawListBox ends with 19 rows (139 + 15 * 19); the two must stay in step.
    if (scrolls) first_row = DoScrollBar({424, 131, 434, 424}, first_row, count, kMissionListBar);
    const ScreenRect box = DrawListBox(shown, scrolls);

    int clicked = kNoMission;
    ScreenRect place{box.left, box.top, box.right, box.top + kRowPitch - 1};
    for (int row = first_row; row < std::min(first_row + shown, count); ++row) {
        if (DoMissionRow(rows[row], place)) clicked = row;
        place = MoveScreenRect(place, 0, kRowPitch);
    }
    // Grows the inside back to the outer edge and reaches right to 434 or beyond in either case,
    // so that a click on the scroll bar is not taken for one outside the list.
    const ScreenRect all = InsetScreenRect({box.left, box.top, 434, box.bottom}, -4, -4);
    return WasClicked() && !IsMouseIn(all) ? kOutsideList : clicked;
}
