/*
 * Shows message boxes and the question for the pilot's name as popups, and keeps the counters of
 * the screen's fades. A popup is driven by a function that gets the frame's number and returns
 * true when it is finished. Frame 0 prepares the background and the pointer; then each frame draws
 * the content again and reads the input. What the player chose is left in the box or the name,
 * where the caller picks it up after the popup.
 */
#include "frontend/ui/dialogs.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "base/text_table.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/front_state.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/reports.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/text_numbers.h"
#include "frontend/ui/widgets.h"
#include "profile/pilot_files.h"

namespace {

constexpr int kOkButton = 20, kCancelButton = 21, kNameField = 0;
constexpr ScreenRect kOkRect{171, 240, 202, 275}, kCancelRect{481, 240, 513, 275};
constexpr ScreenPoint kOverOk{184, 255}, kOverCancel{496, 255};
constexpr ScreenRect kTextArea{166, 225, 518, 285};

struct MessageBox {
    // These are views of the caller's text, which must last until the box has closed.
    std::vector<std::string_view> lines;
    std::string_view ok_tooltip = {}, cancel_tooltip = {};
    bool can_be_interrupted = true;  // by the other players
    int font = kMessageFont;
    // Taken when the box is made, before frame 0 moves the pointer, so that RunMessageBox can put
    // it back.
    ScreenPoint mouse_before = GetFrontMousePos();
    bool accepted = false;

    // The tooltip also decides whether the button exists: an empty one leaves the button out.
    bool HasOk() const { return !ok_tooltip.empty(); }
    bool HasCancel() const { return !cancel_tooltip.empty(); }

    bool RunFrame(int frame);
    bool DoOkButton() const;
    bool DoCancelButton() const;
};

bool MessageBox::DoOkButton() const
{
    const bool pressed =
        DoImageButton({kOkRect, "dialogok", "dialogokd", ok_tooltip, {}, kOkButton});
    // The key is only peeked at, and taken if it is Enter. Any other key stays for DoCancelButton,
    // which runs next and looks for Escape.
    if (PeekFrontKey() != kEnter) return pressed;
    ReadFrontKey();
    return true;
}

bool MessageBox::DoCancelButton() const
{
    const bool pressed = DoImageButton(
        {kCancelRect, "dialogcancel", "dialogcanceld", cancel_tooltip, {}, kCancelButton});
    if (PeekFrontKey() != kEscape) return pressed;
    ReadFrontKey();
    return true;
}

bool MessageBox::RunFrame(int frame)
{
    // The pointer is put on a button. The second click of a double click must not press that.
    constexpr int kDoubleClick = 10;  // frames
    // This covers frames 0 to 9. Keys are not held back that long: they count from frame 1.
    if (frame < kDoubleClick) ForgetFrontButtons();
    if (frame == 0) {
        FlushFrontKeys();
        SetFrontMousePos(HasOk() ? kOverOk : kOverCancel);
        BeginBackgroundDrawing();
        for (int i = 0; i < 3; ++i)  // each time halves what shows through
            DrawNamedBitmapTranslucent("dialogbox");
        EndBackgroundDrawing();
        StartFadeIn();
        return false;
    }
    const bool interrupted = can_be_interrupted && IsLobbyInterruptQueued();

    // The area is 60 high. Up to kMessageLines lines share one fixed pitch; a longer text divides
    // the height by its own number of lines, so that it still fits.
    const int pitch = (kTextArea.bottom - kTextArea.top) /
                      static_cast<int>(std::max(lines.size(), kMessageLines));
    ScreenRect line{kTextArea.left, kTextArea.top, kTextArea.right, kTextArea.top + pitch};
    for (std::string_view text : lines) {
        DrawTextCentered(font, text, line);
        line = MoveScreenRect(line, 0, pitch);
    }
    // Both buttons are handled before anything is decided. If both are pressed at once, or the
    // lobby interrupts, the box closes without being accepted.
    const bool ok = HasOk() && DoOkButton();
    const bool cancelled = HasCancel() && DoCancelButton();
    ReadFrontKey();  // no other key means anything here
    accepted = ok && !cancelled && !interrupted;
    return ok || cancelled || interrupted;
}

bool RunMessageBox(MessageBox box)
{
    // A box that was given no button gets OK, so that the player can close it. Only then does the
    // pointer return to its old place.
    const bool only_tells = !box.HasOk() && !box.HasCancel();
    if (only_tells) box.ok_tooltip = GetFrontText(kTextOk);
    PlayButtonSound("warningsound");
    RunPopup([&box](int frame) { return box.RunFrame(frame); });
    StopFade();
    if (only_tells) SetFrontMousePos(box.mouse_before);
    return box.accepted;
}

}  // namespace

bool ShowMessageBox(std::string_view line1, std::string_view line2, std::string_view line3,
                    std::string_view ok_tooltip, std::string_view cancel_tooltip)
{
    // All three lines are passed even if some are empty, so the others keep their height in the
    // box.
    return RunMessageBox({{line1, line2, line3}, ok_tooltip, cancel_tooltip});
}

bool ShowMessageBoxOffline(std::string_view line1, std::string_view line2, std::string_view line3,
                           std::string_view ok_tooltip, std::string_view cancel_tooltip)
{
    return RunMessageBox({.lines = {line1, line2, line3},
                          .ok_tooltip = ok_tooltip,
                          .cancel_tooltip = cancel_tooltip,
                          .can_be_interrupted = false});
}

// Shows the text four lines at a time: nine lines make boxes of 4, 4 and 1. Each gets the OK
// button of a box that only tells. An interruption by the lobby counts as not accepted and ends
// the whole series.
void ShowSmallPrint(std::span<const std::string> lines)
{
    constexpr std::size_t kLinesInBox = 4;
    while (!lines.empty()) {
        const auto shown = lines.first(std::min(lines.size(), kLinesInBox));
        if (!RunMessageBox({.lines = {shown.begin(), shown.end()}, .font = kSmallPrintFont}))
            return;
        lines = lines.subspan(shown.size());
    }
}

void OpenNameQuestion(std::string_view bitmap)
{
    SetFrontMousePos({417, 291});
    FlushFrontKeys();
    SetEditFocus(kNameField);
    ComposeBackdrop(
        {{bitmap, Layer::Opaque}, {"frame"}, {"allactive"}, {"createoverlay", Layer::Translucent}});
}

bool DoNameQuestion(const NameQuestion& question, std::string& name)
{
    DrawTextCentered(kLargeFont, GetFrontText(question.question), {245, 225, 445, 245});
    const bool typed = DoEditField({250, 245, 440, 265}, name, question.capacity, kNameField, kFont,
                                   question.accepts);
    // The button is handled before the result is put together, so it is also there in the frame in
    // which the field is completed. An empty name is not refused here; that is up to the caller.
    const Click click =
        DoTextButton({250, 275, 440, 295}, GetFrontText(question.button), kLargeFont, kOkButton);
    return typed || click != kNotClicked;
}

std::string AskPilotName()
{
    constexpr int kTextYourName = 716, kTextSignOn = 717;
    constexpr NameQuestion kQuestion{.question = kTextYourName,
                                     .button = kTextSignOn,
                                     .capacity = kPilotNameLength + 1,
                                     .accepts = IsPilotNameCharacter};
    std::string name;
    LoadNamedBitmap("frontres\\create.bmp", "backname");
    RunPopup([&](int frame) {
        if (frame == 0) OpenNameQuestion("backname");
        const bool answered = DoNameQuestion(kQuestion, name);
        const int key = PeekFrontKey();
        if (key == kEnter || key == kEscape) ReadFrontKey();  // Escape does nothing here
        // Enter and the button both finish the question, but only with at least one character
        // typed. Otherwise the popup goes on.
        return (answered || key == kEnter) && !name.empty();
    });
    FreeNamedBitmap("backname");
    StopFade();
    // When the front end is closing, whatever was typed so far is dropped and the caller gets an
    // empty name.
    return IsFrontEndClosing() ? std::string{} : name;
}

// ---- Fades

void StartFadeIn(int frames)
{
    // Both counters start equal; AdvanceFade lowers only frames_left, so frames keeps the full
    // length to measure against.
    front.fade.frames_left = front.fade.frames = frames;
}

void StopFade()
{
    front.fade.frames_left = front.fade.frames = 0;
}

void SuspendFade()
{
    // With 6 of 10 frames left, 6 is put aside and frames_left becomes 0, so AdvanceFade changes
    // nothing until ResumeFade brings the 6 back. Each call needs its ResumeFade before the next
    // one, since a second call would put aside 0.
    front.fade.suspended = std::exchange(front.fade.frames_left, 0);
}

void ResumeFade()
{
    front.fade.frames_left = front.fade.suspended;
}

void AdvanceFade()
{
    // The count stops at 0, so this may be called when no fade runs.
    if (front.fade.frames_left > 0) --front.fade.frames_left;
}
