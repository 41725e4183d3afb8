// The screen on show and the popups over it, at most nine deep. Only the top level gets frames.
#pragma once

#include <functional>
#include <optional>

#include "frontend/ui/rects.h"

// Draws and runs one frame; frame counts from 0. True leaves: the front end on the main loop, the
// popup inside RunPopup.
using ScreenFrameFn = std::function<bool(int frame)>;
using ScreenLeaveFn = std::function<void()>;  // after the screen's last frame

void SwitchScreen(ScreenFrameFn frame, ScreenLeaveFn leave = {});  // after the current frame
// From now on the current screen sees no keys and no buttons. Boxes over it still do.
void IgnoreInputUntilNextScreen();

// A modal popup: returns when its frame function has returned true or the window is closing.
// False: it was not answered, take it as cancelled.
bool RunPopup(const ScreenFrameFn& frame, const ScreenRect& rect = kWholeScreen);
// Opens after this frame and runs on the main loop. It closes itself with PopPopup and returns
// false. A second one in the same frame replaces the first.
void QueuePopup(ScreenFrameFn frame, const ScreenRect& rect = kWholeScreen);
bool PushPopup(ScreenFrameFn frame, const ScreenRect& rect = kWholeScreen);  // false: no room
void PopPopup();

int GetFrameCounter();  // of the top level

void CopyBackBufferToBackground();
void CopyBackgroundToBackBuffer();

// The leave function of screens that load their backdrop as "background".
void ReleaseScreenBackground();
