// The screen on which a game is shaped: alone, or by its host while the others look on.
#include <string>

#include "base/text_table.h"
#include "frontend/game/game_screens.h"
#include "frontend/game/launch_slots.h"
#include "frontend/game/lobby_messages.h"
#include "frontend/game/mission_choice.h"
#include "frontend/game/mission_reader.h"
#include "frontend/game/selection.h"
#include "frontend/game/sequences.h"
#include "frontend/game/setup_choices.h"
#include "frontend/game/setup_parts.h"
#include "frontend/game/team_tables.h"
#include "frontend/pilots/menu_bar.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/widgets.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"

namespace {

bool options_shown;  // instead of the players

// Runs on the screen's first frame and resets what an earlier game may have left: the flags of the
// selection and the lobby, the launch slots and the ready marks.
void Arrive()
{
    SetFrontMousePos({37, 445});
    CompactPlayerTable();
    RecallSelection();
    LoadMissionHeader();
    selection.connection_open = selection.quick_fly = selection.under_way = false;
    lobby.started = lobby.stopped = false;
    options_shown = false;
    settings.continue_stored = 1;
    ResetLaunchSlots();
    lobby.ready = {};
    if (IsSolo()) {
        // The lone player counts as host, which also brings up the mission list button in
        // RunGameSetupScreen.
        lobby.host = true;
        EnterAlone(kSoloPlayerId);
    }
    OpenGameChoices();
    StartFadeIn();
}

void DrawHeadings()
{
    // The names of the game types are consecutive texts in the order of the type's values, so a
    // type with the value 2 is shown with text 196.
    constexpr int kTextType = 193, kTextTypes = 194;
    const std::string type =
        std::string(GetFrontText(kTextType)) + ' ' +
        InColor(kTextYellow, GetFrontText(kTextTypes + pilot.selection.game_type));
    DrawTextCentered(15, type, {84, 90, 434, 108});
    DrawSelectedMission();
}

void DrawPilot(int frame)
{
    // The pilot's own career faction appears only in solo games outside tournaments; otherwise
    // both factions are passed.
    const std::int32_t career = pilot.career_faction;
    if (!IsSolo() || GetSequenceType(pilot.selection.game_type) == GameType::Tournament)
        DrawPilotLine(frame, Faction::Tovan, Faction::Kelmarin);
    else
        DrawPilotLine(frame, career, kNoEmblem);
}

// ---- On to the flight

void StartGame(bool quick_fly)
{
    // A sequence is seeded before it starts, and if it can't start, the player stays on this
    // screen. For a single mission, a fault in the selection is shown and likewise stops the
    // start.
    if (IsSequence(pilot.selection.game_type)) {
        settings.random_seed = static_cast<std::int32_t>(GetFrontTicks());
        if (!StartMissionSequence()) return;
    } else if (!selection.fault.empty()) {
        NoticeBox(selection.fault);
        return;
    }
    // Set only after the checks, so a refused start leaves the flag as Arrive cleared it.
    selection.quick_fly = quick_fly;
    SwitchScreen(RunTeamSetupScreen, LeaveTeamSetupScreen);
}

void DoStartButtons()
{
    constexpr int kTextStart = 705, kTextQuickFly = 659;
    if (!IsSolo()) return;
    // A click on quick fly skips the other button for that frame, so StartGame can't run twice.
    if (DoImageButton({.rect = {85, 447, 176, 471},
                       .up = "quickflyup",
                       .down = "quickflydown",
                       .tooltip = GetFrontText(kTextQuickFly),
                       .label = GetFrontText(kTextQuickFly),
                       .id = 8}))
        StartGame(true);
    else if (DoNextButton(kTextStart, kTextStart))
        StartGame(false);
}

}  // namespace

bool RunGameSetupScreen(int frame)
{
    // Frame 0 must set everything up before the drawing below reads the selection and the lobby.
    if (frame == 0) Arrive();
    DrawHeadings();
    DrawMissionInfo();
    DrawVersionLine();
    DrawPilot(frame);
    // A lone player has no list of others to look at, so the options always show, whatever
    // options_shown says.
    if (IsSolo() || options_shown)
        DrawGameOptionsPage();
    else
        DrawLobbyPlayerList(frame);
    if (!IsSolo()) {
        PollLobbyMessage();
        DoChatPanel(frame);
    }
    DoStartButtons();
    if (lobby.host) DoMissionListButton(RunMissionChoiceList);
    DrawGameOptionButtons(options_shown);
    // The menu bar's answer is passed on as the result of the whole screen.
    return DrawMainMenuBar(MenuBar::Setup);
}

void LeaveGameSetupScreen()
{
    LeaveSetupScreen();
}
