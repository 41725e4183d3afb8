// The front end's picture. Screens draw on the canvas, which PresentFrontFrame shows at the start
// of the next frame. Whatever does not change is drawn once, on the background: while background
// restore is on, every frame starts as a copy of that.
#pragma once

#include <string_view>

#include "frontend/ui/rects.h"
#include "platform/window.h"

platform::Window& GetMainWindow();
// False while a flight shows its pictures in the window.
bool AreMenusShown();

// These give the window to the flight and take it back. The sound device goes with it, so the
// front end's sounds must be loaded again. Its fonts and bitmaps stay.
void LendWindowToFlight();
void TakeWindowBack();

// Between these two, everything is drawn on the background instead of the canvas.
void BeginBackgroundDrawing();
void EndBackgroundDrawing();

void ClearFrontCanvas();
void ClearBackground();
void CopyCanvasToBackground();
void CopyBackgroundToCanvas();
void SetClearColor(FrontColor color);
void EnableBackgroundRestore();
void DisableBackgroundRestore();
// Until this is called, every frame starts in the clear colour, also with background restore on.
void DisableAutoClear();

// These return the rows of pixels that are being drawn on, and their pitch in bytes.
void* GetDrawPixels();
int GetDrawPitch();

ScreenRect GetDrawClip();
// Sets the clip, cut to the screen, and returns the one before. A rectangle that lies wholly
// outside changes nothing.
ScreenRect SetDrawClip(const ScreenRect& clip);

void PresentFrontFrame();
// Writes the first of frontscreen0.bmp, frontscreen1.bmp and so on that does not exist yet.
bool SaveFrontScreenshot();
// These show the system's own boxes, for when the menus cannot draw theirs.
void ShowWarningBox(std::string_view message);
// Returns true when the player wants to try again.
bool ShowRetryBox(std::string_view message);
