// What the front end will answer once it is built.
#include "frontend/pilots/home_screen.h"
#include "frontend/ui/front_music.h"
#include "frontend/ui/movie_player.h"
#include "profile/reports.h"

void ReportPilotFault(std::string_view) {}
void SelectFirstMissions() {}

void InitFrontEnd() {}
bool RunRegistrationScreen(int)
{
    return false;
}
void LeaveRegistrationScreen() {}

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

// Films.
MovieResult PlayMovie(std::string_view, bool)
{
    return MovieResult::Missing;
}
