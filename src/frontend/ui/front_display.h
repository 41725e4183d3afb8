// The front end's picture. Screens draw on the canvas, which PresentFrontFrame shows at the start
// of the next frame. What does not change they draw once on the background: while background
// restore is on, every frame starts as a copy of it.
#pragma once

#include <cstdint>
#include <string_view>

#include "frontend/ui/rects.h"
#include "platform/window.h"

platform::Window& GetMainWindow();
bool AreMenusShown();  // and no film or flight has the window

// The flight uses the same window. In between, the front end's window, fonts and bitmaps stay;
// its sounds go and must be loaded again.
void ReleaseFrontVideo();
void ReacquireFrontVideo();

// Between the two, everything draws on the background instead of the canvas.
void LockBackgroundSurface();
void UnlockBackgroundSurface();

void ClearFrontBackBuffer();
void ClearBackgroundSurface();
void SetClearColor(FrontColor color);
void EnableBackgroundRestore();
void DisableBackgroundRestore();
void DisableAutoClear();  // of the canvas before each frame, which is on at the start

// What is being drawn on: rows of pixels, pitch in bytes.
void* GetDrawPixels();
int GetDrawPitch();

ScreenRect GetDrawClip();
// Cut to the screen; one that lies wholly outside changes nothing. Returns the clip so far.
ScreenRect SetDrawClip(const ScreenRect& clip);

void PresentFrontFrame();
bool SaveFrontScreenshot();  // frontscreen0.bmp and so on, none overwritten
// The system's own boxes, for when ours cannot show.
void ShowWarningBox(std::string_view message);
bool ShowRetryBox(std::string_view message);  // true: try again
