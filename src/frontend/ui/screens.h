// The screen on show and up to nine popups over it. Only the top level gets frames.
#pragma once

#include <functional>

#include "frontend/ui/rects.h"

// Draws and runs one frame; `frame` counts from 0. True ends the menus or, in RunPopup, the popup.
using ScreenFrameFn = std::function<bool(int frame)>;
using ScreenLeaveFn = std::function<void()>;  // after the screen's last frame

// The switch takes effect after the current frame.
void SwitchScreen(ScreenFrameFn frame, ScreenLeaveFn leave = {});
// From now on the current screen sees no keys and no buttons. Boxes over it still do.
void IgnoreInputUntilNextScreen();

// Runs a popup, and returns when its frame function has returned true or the window is closing. In
// the second case it returns false: the player has not answered.
bool RunPopup(const ScreenFrameFn& frame, const ScreenRect& rect = kWholeScreen);
// Returns at once. The popup opens after this frame, and its frames take the place of the screen's.
// Its frame function closes it with PopPopup and returns false. A second popup that is queued in
// the same frame replaces the first.
void QueuePopup(ScreenFrameFn frame, const ScreenRect& rect = kWholeScreen);
// Opens a popup at once. Returns false when there is no room for another level.
bool PushPopup(ScreenFrameFn frame, const ScreenRect& rect = kWholeScreen);
void PopPopup();

// Returns the number of the top level's current frame.
int GetFrameCounter();

// The leave function of screens that load their backdrop as "background".
void ReleaseScreenBackground();
