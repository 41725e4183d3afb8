// The screen on show and the popups over it, at most nine deep. Only the top level gets frames.
#pragma once

#include <functional>

#include "frontend/ui/rects.h"

// Draws and runs one frame; frame counts from 0. Returning true ends the menus, or inside
// RunPopup the popup.
using ScreenFrameFn = std::function<bool(int frame)>;
using ScreenLeaveFn = std::function<void()>;  // after the screen's last frame

// The switch takes effect after the current frame.
void SwitchScreen(ScreenFrameFn frame, ScreenLeaveFn leave = {});
// From now on the current screen sees no keys and no buttons. Boxes over it still do.
void IgnoreInputUntilNextScreen();

// Runs a modal popup until its frame function returns true or the window is closing. Returns false
// when it was not answered, which counts as cancelled.
bool RunPopup(const ScreenFrameFn& frame, const ScreenRect& rect = kWholeScreen);
// The popup opens after this frame and runs on the main loop. It closes itself with PopPopup and
// returns false. A second one in the same frame replaces the first.
void QueuePopup(ScreenFrameFn frame, const ScreenRect& rect = kWholeScreen);
// Returns false when there is no room for another level.
bool PushPopup(ScreenFrameFn frame, const ScreenRect& rect = kWholeScreen);
void PopPopup();

// Returns the number of the top level's current frame.
int GetFrameCounter();

void CopyBackBufferToBackground();
void CopyBackgroundToBackBuffer();

// The leave function of screens that load their backdrop as "background".
void ReleaseScreenBackground();
