// What the menus will answer once they exist.
#include <cstdlib>

#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_music.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/list_files.h"
#include "frontend/ui/movie_player.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/rects.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/widgets.h"
#include "profile/reports.h"

void ReportPilotFault(std::string_view) {}
void SelectFirstMissions() {}

int RunFrontEnd(std::span<const std::string>)
{
    return {};
}
void CloseFrontEnd() {}
bool IsFrontEndClosing()
{
    return {};
}
std::uint32_t GetFrontTicks()
{
    return {};
}
void ParseLaunchParams(std::span<const std::string>) {}
void ReleaseFrontVideo() {}
void ReacquireFrontVideo() {}
void LockBackgroundSurface() {}
void UnlockBackgroundSurface() {}
void ClearFrontBackBuffer() {}
void ClearBackgroundSurface() {}
void SetClearColor(FrontColor) {}
void EnableBackgroundRestore() {}
void DisableBackgroundRestore() {}
void DisableAutoClear() {}
void* GetDrawPixels()
{
    return {};
}
int GetDrawPitch()
{
    return {};
}
ScreenRect GetDrawClip()
{
    return {};
}
ScreenRect SetDrawClip(const ScreenRect&)
{
    return {};
}
void PresentFrontFrame() {}
bool SaveFrontScreenshot()
{
    return {};
}
void ShowWarningBox(std::string_view) {}
bool RunPopup(const ScreenFrameFn&, const ScreenRect&)
{
    return {};
}
void QueuePopup(ScreenFrameFn, const ScreenRect&) {}
bool PushPopup(ScreenFrameFn, const ScreenRect&)
{
    return {};
}
void PopPopup() {}
int GetFrameCounter()
{
    return {};
}
void CopyBackBufferToBackground() {}
void CopyBackgroundToBackBuffer() {}
void ReleaseScreenBackground() {}
bool IsFrontKeyDown(std::uint8_t)
{
    return {};
}
int PeekFrontKey()
{
    return {};
}
int ReadFrontKey()
{
    return {};
}
void FlushFrontKeys() {}
ScreenPoint GetFrontMousePos()
{
    return {};
}
void SetFrontMousePos(int, int) {}
bool IsLeftButtonDown()
{
    return {};
}
bool IsRightButtonDown()
{
    return {};
}
bool WasLeftClicked()
{
    return {};
}
bool WasRightClicked()
{
    return {};
}
bool WasClicked()
{
    return {};
}
bool WasClickedFor(int)
{
    return {};
}
void ClearClicks() {}
void CaptureMouse(int) {}
void ReleaseMouseCapture() {}
bool HasMouseCapture(int)
{
    return {};
}
bool IsMouseFree()
{
    return {};
}
void ShowSoftCursor() {}
void HideSoftCursor() {}
void PrepareBitmapAsCursor(std::string_view) {}
ScreenPoint GetCursorSize()
{
    return {};
}
int CountFrontJoysticks()
{
    return {};
}
int GetFrontJoystickId(int)
{
    return {};
}
int GetJoystickButtonCount(int)
{
    return {};
}
int GetHeldJoystickButton(int)
{
    return {};
}
bool HasJoystickPov(int)
{
    return {};
}
int GetJoystickPov(int)
{
    return {};
}
bool IsLobbyInterruptQueued()
{
    return {};
}
std::string AskName()
{
    return {};
}
void StartFadeIn(int) {}
void StopFade() {}
void SuspendFade() {}
void ResumeFade() {}
bool LoadNamedBitmap(std::string_view, std::string_view, bool)
{
    return {};
}
void FreeNamedBitmap(std::string_view) {}
void FreeAllNamedBitmaps() {}
const NamedBitmap* FindNamedBitmap(std::string_view)
{
    return {};
}
ScreenRect GetNamedBitmapRect(std::string_view)
{
    return {};
}
int DrawNamedBitmap(std::string_view, int, int)
{
    return {};
}
int DrawNamedBitmapOpaque(std::string_view, int, int)
{
    return {};
}
int DrawNamedBitmapTranslucent(std::string_view, int, int)
{
    return {};
}
int DrawNamedBitmapRect(std::string_view, const ScreenRect&, int, int)
{
    return {};
}
int DrawNamedBitmapRectTinted(std::string_view, const ScreenRect&, int, int, FrontColor)
{
    return {};
}
ScreenRect MoveScreenRect(const ScreenRect&, int, int)
{
    return {};
}
ScreenRect InsetScreenRect(const ScreenRect&, int, int)
{
    return {};
}
bool IsPointInScreenRect(const ScreenRect&, ScreenPoint)
{
    return {};
}
int ClipToDrawArea(ScreenRect&)
{
    return {};
}
FrontColor MakeFrontColor(int, int, int)
{
    return {};
}
FrontColor GetFadedColor(FrontColor)
{
    return {};
}
FrontColor BlendColors(FrontColor, FrontColor)
{
    return {};
}
void FillScreenRect(const ScreenRect&, FrontColor) {}
void BlendFillRect(const ScreenRect&, FrontColor) {}
void FrameScreenRect(const ScreenRect&, FrontColor) {}
void DrawHLine(int, int, int, FrontColor) {}
void DrawVLine(int, int, int, FrontColor) {}
bool LoadFrontFont(int)
{
    return {};
}
int GetFontHeight(int)
{
    return {};
}
int MeasureText(std::string_view, int)
{
    return {};
}
int DrawTextAt(int, std::string_view, int, int, FrontColor)
{
    return {};
}
int DrawTextCentered(int, std::string_view, const ScreenRect&, FrontColor)
{
    return {};
}
int DrawTextInRect(int, std::string_view, const ScreenRect&, TextAlign, FrontColor)
{
    return {};
}
int DrawWrappedText(int, std::string_view, const ScreenRect&, FrontColor, int, int)
{
    return {};
}
bool DoImageButton(const ImageButton&)
{
    return {};
}
void DrawLitButton(const ImageButton&) {}
void DrawImageWithTooltip(const ScreenRect&, std::string_view, std::string_view, int) {}
Click DoTextButton(const ScreenRect&, std::string_view, int, int, std::string_view)
{
    return {};
}
int DoScrollBar(const ScreenRect&, int, int, int)
{
    return {};
}
void SetEditFocus(int) {}
void DrawMenuLights(const std::array<int, 8>&) {}
void RemoveFromFocusRing(int) {}
void ClearFocusRing() {}
void SaveFocusRing() {}
void RestoreFocusRing() {}
bool LoadBitmapList(std::string_view)
{
    return {};
}
bool UnloadBitmapList(std::string_view)
{
    return {};
}
bool LoadFrontSoundList(std::string_view)
{
    return {};
}
bool LoadCutsceneList(std::string_view)
{
    return {};
}
std::span<const CutsceneEntry> GetCutscenes()
{
    return {};
}
bool PlayMissionCutscene(int)
{
    return {};
}
bool InitFrontSound()
{
    return {};
}
void ShutdownFrontSound() {}
bool LoadFrontSound(std::string_view, std::string_view)
{
    return {};
}
void UnloadFrontSound(std::string_view) {}
void UnloadAllFrontSounds() {}
void PlayButtonSound(std::string_view) {}
bool OpenFrontCdAudio()
{
    return true;
}
void CloseFrontCdAudio() {}
bool PlayFrontCdTrack(int, int, int)
{
    return {};
}
void StopFrontCdAudio() {}
bool IsFrontCdTrackDone()
{
    return {};
}
void SetFrontCdRepeatOn() {}
void SetFrontCdRepeatOff() {}
void PauseFrontCdAudio() {}
void ResumeFrontCdAudioLater() {}
void SetFrontCdVolume(int) {}
void FadeFrontCdVolume(int, int, std::uint32_t) {}
void RunFrontCdAudio() {}
void FadeOutFrontCdAudio() {}
MovieResult PlayMovie(std::string_view, bool)
{
    return {};
}
void InitOpeningScreen() {}
bool RunOpeningScreen(int)
{
    return {};
}
void ComposeBackdrop(std::initializer_list<BackdropLayer>) {}
void DrawVersionLine() {}
void DrawPilotLine(int, int, int) {}
bool DoLeaveButton(int, int)
{
    return {};
}
bool ConfirmBox(int)
{
    return {};
}
void NoticeBox(int) {}
int DrawScrolledText(const ScreenRect&, std::string_view, int, int, int)
{
    return {};
}
int DrawMissionPopup(std::span<const MissionRow>, int&)
{
    return {};
}

void SwitchScreen(ScreenFrameFn, ScreenLeaveFn) {}
bool ShowMessageBox(std::string_view, std::string_view, std::string_view, std::string_view,
                    std::string_view)
{
    return false;
}
bool ShowMessageBoxOffline(std::string_view, std::string_view, std::string_view, std::string_view,
                           std::string_view)
{
    return false;
}
bool PlayFrontSound(std::string_view, const SoundRequest&)
{
    return false;
}
platform::Window& GetMainWindow()
{
    std::abort();
}
