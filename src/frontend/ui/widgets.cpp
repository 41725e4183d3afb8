/*
 * Draws widgets and works out from this frame's mouse and keys what happened to them. What must
 * outlast the frame lies in the shared front state: the pressed ids, the focus ring, the edit
 * focus, the tooltip and the repeat counters of the scroll arrows. ShowTooltip merely notes a
 * text, and DrawTooltip draws it later, over what the screen has drawn. A scroll bar has two
 * modes: Scroll handles clicks, keys and arrows until the thumb is pressed, then Drag follows the
 * mouse until the capture is released.
 */
#include "frontend/ui/widgets.h"

#include <algorithm>
#include <string>
#include <utility>

#include "frontend/ui/fonts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/front_state.h"
#include "frontend/ui/named_bitmaps.h"
#include "profile/settings.h"

namespace {

constexpr std::size_t kMostInRing = 32;

// Plays the sound in the first frame of a press.
void NotePress(int id, bool pressed, std::string_view sound)
{
    // This refers to the bit itself, so the assignment at the end is what the next frame compares
    // with. The cast keeps the index below 256.
    std::bitset<256>::reference was_pressed = front.widgets.pressed[static_cast<std::uint8_t>(id)];
    if (pressed && !was_pressed) PlayButtonSound(sound);
    was_pressed = pressed;
}

// ---- Tooltips and help labels

void DrawHelpLabel(const ScreenRect& rect, std::string_view text, bool highlighted)
{
    constexpr int kShadowOffset = 2;  // pixels to the right and down
    FrontColor color = front_colors.pale_cyan, shadow = front_colors.teal;
    if (highlighted) std::swap(color, shadow);
    DrawTextCentered(kSmallFont, text, MoveScreenRect(rect, kShadowOffset, kShadowOffset), shadow);
    DrawTextCentered(kSmallFont, text, rect, color);
}

enum class Face { Up, Down };
void DrawImageButton(const ImageButton& button, Face face)
{
    DrawNamedBitmap(face == Face::Down ? button.down : button.up);
    if (settings.help_on && !button.label.empty())
        DrawHelpLabel(button.rect, button.label, face == Face::Down);
    ShowTooltip(button.rect, button.tooltip, button.font);
}

void DrawTextButtonFace(const ScreenRect& rect, std::string_view text, int font, Face face)
{
    FrontColor edge = MakeFrontColor(5, 99, 109), middle = MakeFrontColor(99, 231, 247);
    if (face == Face::Down) std::swap(edge, middle);
    const int margin = rect.bottom - rect.top < 15 ? 1 : 3;
    FillScreenRect(rect, edge);
    FillScreenRect(InsetScreenRect(rect, margin, margin), middle);
    DrawTextCentered(font, text, rect, edge);
}

// ---- Focus

bool HasFocus(int id)
{
    const auto& ring = front.widgets.focus_ring;
    return !ring.empty() && ring.front() == id;
}

// A scroll bar calls this every frame. An id that is in the ring already keeps its place, or the
// order that Tab has made would be lost. When the ring is full, a new id stays out and its bar
// gets no keys.
void AddToFocusRing(int id)
{
    auto& ring = front.widgets.focus_ring;
    if (ring.size() < kMostInRing && std::ranges::count(ring, id) == 0) ring.push_back(id);
}

void RotateFocusRing()
{
    auto& ring = front.widgets.focus_ring;
    if (!ring.empty()) std::rotate(ring.begin(), ring.begin() + 1, ring.end());
}

}  // namespace

void RemoveFromFocusRing(int id)
{
    std::erase(front.widgets.focus_ring, id);
}

void ClearFocusRing()
{
    front.widgets.focus_ring.clear();
}

void SaveFocusRing()
{
    front.widgets.saved_focus_ring = front.widgets.focus_ring;
}

void RestoreFocusRing()
{
    front.widgets.focus_ring = front.widgets.saved_focus_ring;
}

// ---- Buttons

void ShowTooltip(const ScreenRect& rect, std::string_view text, int font)
{
    // A later call in the same frame replaces the text, so where rectangles overlap the widget
    // that runs last wins.
    if (!text.empty() && IsMouseIn(rect)) front.widgets.tooltip = {std::string(text), font};
}

void DrawImageWithTooltip(const ScreenRect& rect, std::string_view bitmap, std::string_view tooltip,
                          int font)
{
    DrawNamedBitmap(bitmap);
    ShowTooltip(rect, tooltip, font);
}

void DrawTooltip()
{
    // Emptying the text here makes the tooltip vanish as soon as no widget asks for it again.
    const auto [text, font] = std::exchange(front.widgets.tooltip, {});
    if (text.empty()) return;
    const ScreenPoint mouse = GetFrontMousePos(), cursor = GetCursorSize();
    const int width = MeasureText(text, font) + 5, height = font + 3;  // of the box
    // The box stays on the screen: with a width of 100, x is at most kScreenWidth - 101, and the
    // right edge falls on kScreenWidth - 1.
    const int x = std::min(mouse.x + cursor.x, kScreenWidth - 1 - width);
    const int y = std::min(mouse.y + cursor.y, kScreenHeight - 3 - height);
    const ScreenRect box{x, y, x + width, y + height};
    FillScreenRect(box, kWhite);
    FrameScreenRect(box, front_colors.grey);
    DrawTextCentered(font, text, box, kBlack);
}

bool DoImageButton(const ImageButton& button)
{
    const bool over = IsMouseIn(button.rect), clicked = over && WasClicked();
    // A click counts as a press even when the button is no longer down, so that a very short one
    // still shows the down face and plays the sound.
    const bool pressed = clicked || (over && IsButtonDown());
    DrawImageButton(button, pressed ? Face::Down : Face::Up);
    NotePress(button.id, pressed, button.sound);
    return clicked;
}

void DrawLitButton(const ImageButton& button)
{
    DrawImageButton(button, Face::Down);
}

Click DoTextButton(const ScreenRect& rect, std::string_view text, int font, int id,
                   std::string_view sound)
{
    const bool over = IsMouseIn(rect), pressed = over && IsButtonDown();
    DrawTextButtonFace(rect, text, font, pressed ? Face::Down : Face::Up);
    NotePress(id, pressed || (over && WasClicked()), sound);
    if (!over) return kNotClicked;
    // The left button wins when both were clicked in one frame.
    return WasLeftClicked() ? kLeftClicked : WasRightClicked() ? kRightClicked : kNotClicked;
}

bool DoListRow(const ScreenRect& row)
{
    if (IsMouseIn(row)) FrameScreenRect(row, front_colors.highlight_green);
    return WasClickedIn(row);
}

// ---- Edit field

void SetEditFocus(int id)
{
    front.widgets.edit_focus = id;
}

namespace {

// Takes the next key, but leaves Escape to the screen. Returns true for Tab and Enter.
bool TypeInto(std::string& text, std::size_t capacity, bool (*accepts)(char))
{
    // The key is only looked at first, because one that is read is gone for the rest of the
    // screen.
    const int key = PeekFrontKey();
    if (key == 0 || key == kEscape) return false;
    ReadFrontKey();
    if (key == kBackspace && !text.empty()) text.pop_back();
    const char character = static_cast<char>(key);
    const bool printable = key >= 32 && key < 127;
    // With a capacity of 13, a text of 11 characters still takes one more (12 < 13), and a text of
    // 12 takes none.
    if (printable && text.size() + 1 < capacity && (!accepts || accepts(character)))
        text += character;
    return key == kTab || key == kEnter;
}

}  // namespace

bool DoEditField(const ScreenRect& rect, std::string& text, std::size_t capacity, int id, int font,
                 bool (*accepts)(char))
{
    if (WasClickedIn(rect)) SetEditFocus(id);
    const bool focused = front.widgets.edit_focus == id;
    const bool committed = focused && TypeInto(text, capacity, accepts);

    // A text that is too long shows its end.
    const int width = MeasureText(text, font), room = rect.right - rect.left + 1;
    // A long text moves left until one font height is free behind it for the caret. With a width
    // of 120, room for 100 and a font of 10, it starts 30 to the left of the field and ends 90
    // into it.
    const int left = rect.left + (width > room ? room - font - width : 0);
    const ScreenRect clip = SetDrawClip({rect.left + 2, rect.top + 2, rect.right, rect.bottom});
    DrawTextAt(font, text, left + 2, rect.top + 2);
    SetDrawClip(clip);

    // The caret shows for five frames and is hidden for the next five.
    const bool caret_shows = GetFrameCounter() % 10 < 5;
    if (focused && caret_shows) {
        const int x = left + width + 1;
        FillScreenRect({x, rect.top + 1, x + 1, rect.top + 1 + font}, kWhite);
    }
    return committed;
}

// ---- Scroll bar: two arrows, and between them a track with the thumb

namespace {

constexpr int kPage = 5;          // positions
constexpr int kFirstRepeat = 12;  // frames until a held arrow steps again, and then ever fewer
constexpr int kDragOwner = 1000;  // plus the id: who has the mouse while the thumb is dragged

// Lives for one frame. The sizes are computed from the members above them, so the order of
// declaration matters, and `end` must be at least 1 because it divides. A bar 16 wide and 132 high
// has a track of 100, and with an end of 20 a thumb of 5.
struct ScrollBar {
    ScreenRect rect;
    int position, end, id;
    int arrow_size = rect.right - rect.left;
    int track_height = std::max(rect.bottom - rect.top - 2 * arrow_size, 0);
    int thumb_height = std::max(track_height / end, 1);

    int Limit(int wanted) const { return std::clamp(wanted, 0, end - 1); }
    bool IsDragged() const { return HasMouseCapture(id + kDragOwner); }

    int Drag() const;
    int Scroll() const;
    bool DoArrow(int y, std::string_view up, std::string_view down) const;
    void DrawThumb(const ScreenRect& thumb) const;
};

// All scroll bars share these two counters. At zero, the next arrow that is held steps at once.
void ResetRepeat()
{
    front.widgets.repeat_counter = front.widgets.repeat_interval = 0;
}

// Returns true in the frames in which a held arrow steps.
bool RepeatStep()
{
    // A held arrow steps in frame 0 and then waits 12 frames, then 3 (12 / 4), then 1 each time.
    // So the steps come in frames 0, 13, 17, 19, 21 and so on.
    int& counter = front.widgets.repeat_counter;
    int& interval = front.widgets.repeat_interval;
    if (counter > 0) {
        --counter;
        return false;
    }
    interval = interval == 0 ? kFirstRepeat : std::max(interval / 4, 1);
    counter = interval;
    return true;
}

bool ScrollBar::DoArrow(int y, std::string_view up, std::string_view down) const
{
    const bool pressed =
        IsButtonDown() && IsMouseIn({rect.left, y, rect.left + arrow_size, y + arrow_size});
    DrawNamedBitmap(pressed ? down : up, rect.left, y);
    // RepeatStep also counts down, so it may run for the pressed arrow alone. Both arrows call
    // this function in one frame.
    return pressed && RepeatStep();
}

void ScrollBar::DrawThumb(const ScreenRect& thumb) const
{
    FrameScreenRect(thumb, kWhite);
    if (HasFocus(id))
        FillScreenRect(InsetScreenRect(thumb, 2, 2),
                       IsDragged() ? front_colors.teal : front_colors.pale_cyan);
}

int ScrollBar::Drag() const
{
    ResetRepeat();
    const int top = rect.top + arrow_size, y = GetFrontMousePos().y;
    BlendFillRect(rect, front_colors.navy);
    DrawNamedBitmap("slideuu", rect.left, rect.top);
    DrawNamedBitmap("slidedu", rect.left, rect.bottom - arrow_size);
    // The thumb follows the mouse itself and not the position, so it does not jump from step to
    // step. The inner max keeps the upper limit from falling below the lower one, which std::clamp
    // does not allow.
    const int thumb_top =
        std::clamp(y, top, std::max(rect.bottom - arrow_size - thumb_height - 1, top));
    DrawThumb({rect.left, thumb_top, rect.right, thumb_top + thumb_height});
    if (WasClickedFor(id + kDragOwner)) {
        ReleaseMouseCapture();
        // Otherwise widgets that run later in this frame would take the end of the drag for a
        // click on them.
        ClearClicks();
    }
    // With a track of 100 and an end of 20, a mouse 37 below the upper arrow gives 37 * 20 / 100 =
    // 7. Limit catches a mouse above or below the track.
    return track_height > 0 ? Limit((y - top) * end / track_height) : position;
}

int ScrollBar::Scroll() const
{
    // A click starts the repeat afresh, so that the next hold does not have to sit out what is
    // left of the last wait.
    if (WasClicked()) ResetRepeat();
    // With a track of 100 and an end of 20, position 19 puts the top at 95, and the thumb of 5
    // ends where the track does.
    const int top = rect.top + arrow_size + position * track_height / end;
    const ScreenRect thumb{rect.left, top, rect.right, top + thumb_height};
    const ScreenRect track{rect.left, rect.top + arrow_size, rect.right, rect.bottom - arrow_size};
    BlendFillRect(track, front_colors.navy);

    // Each test below starts from `position` and not from `next`, so the steps do not add up: the
    // last one that applies decides.
    int next = position;
    const int mouse_y = GetFrontMousePos().y;
    if (WasClickedIn(track) && mouse_y < thumb.top) next = Limit(position - kPage);
    if (WasClickedIn(track) && mouse_y > thumb.bottom) next = Limit(position + kPage);
    const bool focused = HasFocus(id);
    if (focused && IsFrontKeyDown(VirtualKey::PageUp)) next = Limit(position - kPage);
    if (focused && IsFrontKeyDown(VirtualKey::PageDown)) next = Limit(position + kPage);
    // DoArrow stands before the key test because it also draws the arrow, which would be missing
    // while the key is held.
    if (DoArrow(rect.top, "slideuu", "slideud") || (focused && IsFrontKeyDown(VirtualKey::Up)))
        next = Limit(position - 1);
    if (DoArrow(rect.bottom - arrow_size, "slidedu", "slidedd") ||
        (focused && IsFrontKeyDown(VirtualKey::Down)))
        next = Limit(position + 1);

    DrawThumb(thumb);
    // Drag takes over in the next frame, when DoScrollBar finds the mouse captured.
    if (IsMouseFree() && IsButtonDown() && IsMouseIn(thumb)) CaptureMouse(id + kDragOwner);
    return next;
}

}  // namespace

int DoScrollBar(const ScreenRect& rect, int position, int end, int id)
{
    AddToFocusRing(id);
    if (rect.bottom - rect.top <= rect.right - rect.left) return position;  // too low for an arrow
    // The first bar that runs takes the key away, so one Tab turns the ring once although every
    // bar looks for it.
    if (PeekFrontKey() == kTab) {
        ReadFrontKey();
        RotateFocusRing();
    }
    // An empty list has an end of 0. It is treated as one position, which keeps the divisions
    // valid and the result at 0.
    const ScrollBar bar{rect, position, std::max(end, 1), id};
    return bar.IsDragged() ? bar.Drag() : bar.Scroll();
}

// ---- Lights

void DrawMenuLights(const MenuLights& lights)
{
    // The sixth light has number 8 here. The pictures of lit ones are numbered from the top.
    constexpr const char* kActive[] = {"active1", "active2", "active3", "active4",
                                       "active5", "active8", "active6", "active7"};
    constexpr std::size_t kLower = 6;  // the first of the last two, which stand apart
    for (std::size_t i = 0; i < lights.size(); ++i)
        if (lights[i] == kLightActive) DrawNamedBitmap(kActive[i]);
    // A second pass, so that the lit pictures lie over the active ones.
    for (std::size_t i = 0; i < lights.size(); ++i) {
        if (lights[i] != kLightLit) continue;
        // The upper and the lower half have a picture for each state of the light beside them.
        const auto draw_half = [&](const char* half, std::size_t neighbour) {
            DrawNamedBitmap(std::to_string(i + 1) + half + std::to_string(lights[neighbour]));
        };
        // With the third light lit, the second active and the fourth off, this draws "3lita1" and
        // "3litb0". A light at the end of its group has no neighbour on that side and gets no such
        // half.
        if (i != 0 && i != kLower) draw_half("lita", i - 1);
        if (i != kLower - 1 && i != lights.size() - 1) draw_half("litb", i + 1);
    }
}
