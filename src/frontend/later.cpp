// What the front end will answer once it is built.
#include "frontend/game/credits_screen.h"
#include "frontend/pilots/home_screen.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_music.h"
#include "frontend/ui/list_files.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "profile/reports.h"

void ReportPilotFault(std::string_view) {}
void SelectFirstMissions() {}

// The home screen: its backdrop, and that there is no more yet.
void InitFrontEnd()
{
    DisableAutoClear();
    EnableBackgroundRestore();
    ShowSoftCursor();
    LoadFrontFont(12);
    LoadBitmapList("frontres\\top.lst");
    PrepareBitmapAsCursor("cursor");
}
bool RunRegistrationScreen(int frame)
{
    if (frame == 0) {
        LoadNamedBitmap("frontres\\reg0.bmp", "background");
        ComposeBackdrop({{"background", Layer::Opaque}, {"frame"}, {"alloff"}});
    }
    DrawTextCentered(12, "The pilots' pages are still being built.", {84, 90, 434, 106});
    DrawVersionLine();
    return ReadFrontKey() == kEscape;
}
void LeaveRegistrationScreen()
{
    ReleaseScreenBackground();
}

// Music of the menus.
bool OpenFrontCdAudio()
{
    return true;
}
void CloseFrontCdAudio() {}
bool PlayFrontCdTrack(int, int, int)
{
    return false;
}
void StopFrontCdAudio() {}
bool IsFrontCdTrackDone()
{
    return false;
}
void SetFrontCdRepeatOn() {}
void SetFrontCdRepeatOff() {}
void PauseFrontCdAudio() {}
void ResumeFrontCdAudioLater() {}
void SetFrontCdVolume(int) {}
void FadeFrontCdVolume(int, int, std::uint32_t) {}
void RunFrontCdAudio() {}
void FadeOutFrontCdAudio() {}

// The credits: straight to the home screen.
void PrepareCredits() {}
bool RunCreditsScreen(int)
{
    InitFrontEnd();
    SwitchScreen(RunRegistrationScreen, LeaveRegistrationScreen);
    return false;
}
void LeaveCreditsScreen() {}
