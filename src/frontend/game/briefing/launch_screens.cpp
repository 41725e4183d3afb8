// The way into the flight and back: every machine waits for a moment, then its menus lend window,
// sound and session to the flight engine.
#include <string>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/setup/mission_reader.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_music.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/launch_options.h"
#include "frontend/ui/list_files.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "net/lobby_session.h"
#include "profile/pilot_files.h"
#include "profile/pilot_record.h"
#include "shell/flight_engine.h"

namespace {

std::uint32_t wait_start;

// Text between two tildes is one field, whatever else it holds.
std::string MakeField(std::string_view text)
{
    std::string field(text);
    std::erase(field, '~');
    return '~' + field + "~ ";
}

// ReadLaunchLine takes the line apart. The field "0" and the words at the end have no use there.
std::string MakeLaunchCommandLine(const MissionListEntry& mission)
{
    return MakeField(GetMissionPath(pilot.selection.game_type, mission.file)) +
           MakeField(GetText(pilot.slots[lobby.own_slot].launch_text)) +
           MakeField(GetText(pilot.name)) + (lobby.host ? "1 " : "0 ") +
           MakeField(GetText(pilot.selection.game_name)) + "0 " +
           std::to_string(pilot.launch.player_count) +
           (launch_options.windowed ? " nopageflip nofullscreen" : " pageflip fullscreen");
}

bool Fly()
{
    LoadSelectedList();
    const MissionListEntry* mission = FindSelectedMission();
    return mission && RunFlightEngine(MakeLaunchCommandLine(*mission));
}

// When the player has closed the window in flight, a victory is stored but a defeat is not.
void StoreOutcome()
{
    const auto team = static_cast<std::size_t>(pilot.selection.team);
    if (!IsFrontEndClosing() || pilot.teams[team].won) StoreSequence();
}

// Shows the pointer while saving, because a failure opens a message box.
void LendToFlight()
{
    ShowSoftCursor();
    SavePilotAndConfig();
    HideSoftCursor();
    FadeDownMenuMusic();
    LendWindowToFlight();
}

void TakeBackFromFlight()
{
    TakeWindowBack();
    LoadFrontSoundList("sfx\\sfx.lst");
    SetText(pilot.rank_title, GetRankTitle(pilot.rank));
    ShowSoftCursor();
    SavePilotAndConfig();
    StartMenuMusic();
}

// The flight has already reported its own faults, but not that the game with the others is over.
void GiveUpLaunch()
{
    const bool host_gone = HasHostGone();
    CloseLobbySessionNoHandshake();  // players who still load would not answer
    ShowSoftCursor();
    if (host_gone)
        TellHostHasGone();
    else if (!IsSolo())
        TellNoLongerInGame();
    GoHome();
}

}  // namespace

bool RunWaitScreen(int frame)
{
    constexpr int kTextStandBy = 205;
    // Guests wait longer, so that the host's flight is there when theirs call it.
    constexpr std::uint32_t kHostsWait = 2000, kGuestsWait = 4000;
    if (frame == 0) {
        HideSoftCursor();
        if (IsSolo()) lobby.host = true;
        pilot.launch.player_count = CountPlayers();
        wait_start = GetFrontTicks();
        LoadSetupBackground("frontres\\wait.bmp");
        ComposeBackdrop({{"background", Layer::Opaque}, {"frame"}, {"alloff"}});
        StopFade();
    }
    if (HasHostGone()) {
        FreeNamedBitmap("background");
        GiveUpLaunch();
        return false;
    }
    DrawTextCentered(kLargeFont, GetFrontText(kTextStandBy), kWholeScreen);
    if (GetFrontTicks() - wait_start <= (lobby.host ? kHostsWait : kGuestsWait)) return false;
    FreeNamedBitmap("background");
    SwitchScreen(RunLaunchScreen);
    return false;
}

bool RunLaunchScreen(int)
{
    lobby.launched = true;
    LendToFlight();
    const bool has_flown = Fly();
    if (has_flown) StoreOutcome();
    TakeBackFromFlight();
    lobby.launched = false;
    if (has_flown)
        SwitchScreen(RunDebriefScreen, LeaveDebriefScreen);
    else
        GiveUpLaunch();
    return false;
}
