/*
 * Keeps a stack of screen levels in the shared front state and gives frames to the top one. A
 * frame pumps the network, calls the level's function, keeps a copy of the canvas, may open a
 * queued popup, and draws tooltip and cursor last, so that the kept picture has neither. PushPopup
 * stores the counter, clip, canvas and background in the level below, and PopPopup puts them back.
 * RunPopup loops inside its caller's frame, while a queued popup gets its frames from the ordinary
 * loop.
 */
#include "frontend/ui/screens.h"

#include <utility>

#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_state.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/reports.h"
#include "frontend/ui/widgets.h"
#include "net/lobby_session.h"

namespace {

ScreenLevel& GetTopLevel()
{
    return front.screens.levels[front.screens.depth];
}

bool RunTopLevel()
{
    ScreenLevel& level = GetTopLevel();
    if (!level.frame) return false;
    if (level.ignores_input) ForgetFrontInput();
    // These are copies, for the function may replace itself: by another screen, or with its popup.
    const ScreenFrameFn frame = level.frame;
    const ScreenLeaveFn leave = level.leave;
    const bool left = frame(front.screens.frame_counter);
    // The exchange stands first in the condition, so that the flag is cleared even when `left` is
    // true.
    if ((std::exchange(level.switched, false) || left) && leave) leave();
    return left;
}

}  // namespace

void SwitchScreen(ScreenFrameFn frame, ScreenLeaveFn leave)
{
    ScreenLevel& level = GetTopLevel();
    level.frame = std::move(frame);
    level.leave = std::move(leave);
    level.switched = true;
    level.ignores_input = false;
    front.screens.frame_counter = -1;  // the end of this frame makes it 0
}

void IgnoreInputUntilNextScreen()
{
    GetTopLevel().ignores_input = true;
    ForgetFrontInput();
}

int GetFrameCounter()
{
    return front.screens.frame_counter;
}

bool RunOneFrame(QueuedPopup queued)
{
    PumpFrontNetwork();
    const bool left = RunTopLevel();
    if (front.screens.depth > 0) ServeLobby();
    front.screens.last_frame = front.display.canvas;
    if (queued == QueuedPopup::Opens)
        if (auto popup = std::exchange(front.screens.queued, {}))
            PushPopup(std::move(popup), front.screens.queued_rect);
    DrawTooltip();
    DrawSoftCursor();
    ++front.screens.frame_counter;
    return left;
}

// ---- Popups

bool PushPopup(ScreenFrameFn frame, const ScreenRect& rect)
{
    ScreenStack& screens = front.screens;
    // `depth` is the index of the top level: with ten levels the stack is full at 9.
    const bool full = static_cast<std::size_t>(screens.depth) + 1 == screens.levels.size();
    if (full || !CutToScreen(rect)) return false;

    ScreenLevel& below = GetTopLevel();
    // The end of RunOneFrame adds 1, so a popup opened during a frame starts at 0.
    below.frame_counter = std::exchange(screens.frame_counter, -1);
    below.clip = SetDrawClip(rect);
    // The popup lies on a whole picture, though its screen may be in the middle of a frame.
    if (below.frame_counter > 0) front.display.canvas = screens.last_frame;
    below.canvas = front.display.canvas;
    below.background = front.display.background;
    if (front.display.restore_background) CopyCanvasToBackground();
    front.widgets.tooltip = {};
    ++screens.depth;
    GetTopLevel() = {std::move(frame)};
    return true;
}

void PopPopup()
{
    ScreenStack& screens = front.screens;
    if (screens.depth == 0) return;
    --screens.depth;
    ScreenLevel& level = GetTopLevel();
    // A popup that opens later in this frame must lie on the screen's picture, not on that of the
    // popup just closed.
    screens.last_frame = level.canvas;
    front.display.canvas = std::exchange(level.canvas, {});
    front.display.background = std::exchange(level.background, {});
    SetDrawClip(level.clip);
    screens.frame_counter = level.frame_counter;
}

void QueuePopup(ScreenFrameFn frame, const ScreenRect& rect)
{
    front.screens.queued = std::move(frame);
    front.screens.queued_rect = rect;
}

bool RunPopup(const ScreenFrameFn& frame, const ScreenRect& rect)
{
    if (front.closing || !PushPopup(frame, rect)) return false;
    // No frame ends between PushPopup and the loop below, so the -1 has to be replaced here.
    front.screens.frame_counter = 0;
    AdvanceFade();
    ClearClicks();
    bool answered = false;
    while (!answered && WaitForNextFrame()) {
        answered = RunOneFrame(QueuedPopup::Waits);
        if (!answered) FinishFrame();
    }
    FlushFrontKeys();
    PopPopup();
    // The click that answered must not reach the screen below, whose frame goes on after this.
    ClearClicks();
    return answered;
}

void ReleaseScreenBackground()
{
    FreeNamedBitmap("background");
    ClearFocusRing();
}
