// The front end's picture. Screens draw on the canvas, which PresentFrontFrame shows at the start
// of the next frame. What does not change they draw once on the background: while background
// restore is on, every frame starts as a copy of it.
#pragma once

#include <string_view>

#include "frontend/ui/rects.h"
#include "platform/window.h"

platform::Window& GetMainWindow();
// False while a flight has the window.
bool AreMenusShown();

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
// Stops the clearing of the canvas before each frame, which is on at the start.
void DisableAutoClear();

// These return the rows of pixels that are being drawn on, and their pitch in bytes.
void* GetDrawPixels();
int GetDrawPitch();

ScreenRect GetDrawClip();
// Sets the clip, cut to the screen, and returns the one before. A rectangle that lies wholly
// outside changes nothing.
ScreenRect SetDrawClip(const ScreenRect& clip);

void PresentFrontFrame();
// Writes frontscreen0.bmp, frontscreen1.bmp and so on, and overwrites none.
bool SaveFrontScreenshot();
// These show the system's own boxes, for when the menus cannot draw theirs.
void ShowWarningBox(std::string_view message);
// Returns true when the player wants to try again.
bool ShowRetryBox(std::string_view message);
