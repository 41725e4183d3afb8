// Where a player names a new game and opens it for others.
#include <string>

#include "base/bytes.h"
#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/pilots/menu_bar.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/text_numbers.h"
#include "profile/pilot_files.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"

namespace {

struct {
    std::string name;
    bool named = false;  // the game opens in the next frame, once this one is on the screen
} game;

void Arrive()
{
    // Both resets come first, because clearing the selection would also wipe out the play mode set
    // after it.
    lobby = {};
    selection = {};
    selection.play_mode = PlayMode::Host;
    game = {.name = std::string(GetText(pilot.selection.default_game_name))};
    LoadSetupBackground("frontres\\create.bmp");
    OpenNameQuestion("background");
    StartFadeIn();
}

// The flight engine's launch line sets names between tildes.
bool IsNameCharacter(char character)
{
    return character != '~';
}

void DoGameName()
{
    constexpr int kTextAskName = 17, kTextOpen = 4;
    constexpr NameQuestion kQuestion{
        .question = kTextAskName, .button = kTextOpen, .capacity = 22, .accepts = IsNameCharacter};
    game.named = DoNameQuestion(kQuestion, game.name);
    // An empty answer is allowed, and a made-up name takes its place.
    if (game.named && game.name.empty()) game.name = MakeGameName();
}

}  // namespace

// MakeSessionOpening fills in a guest's opening with no game name, so the name and the host's role
// are added here. When no session opens, it returns false with the play mode and lobby untouched.
// The host needs admission like any guest, since the lobby drops players who are not admitted.
bool OpenGame()
{
    SessionOpening opening = MakeSessionOpening();
    opening.game = GetText(pilot.selection.game_name);
    opening.host = true;
    if (!OpenLobbySession(opening)) return false;
    selection.play_mode = PlayMode::Host;
    lobby.host = true;
    AdmitPlayer(GetLobbyLocalId());
    EnterAlone(GetLobbyLocalId());
    SwitchScreen(RunGameSetupScreen, LeaveGameSetupScreen);
    return true;
}

bool RunCreateGameScreen(int frame)
{
    if (frame == 0) Arrive();
    if (game.named) {
        // The name must be stored before the call, because OpenGame reads it from the pilot's
        // selection and not from here. The default is what Arrive offers the next time. OpenGame
        // switches the screen itself when it succeeds, so both outcomes end this one.
        SetText(pilot.selection.game_name, game.name);
        SetText(pilot.selection.default_game_name, game.name);
        if (!OpenGame()) GoHome();
        return false;
    }
    DoGameName();
    if (game.named && settings.networktype >= kModem) DrawConnectionLines(kTextOpeningLine);
    DrawVersionLine();
    DrawPilotBetweenEmblems(frame, Faction::Tovan, Faction::Kelmarin);
    if (DoLeaveButton(kTextBack, kTextHome)) GoHome();
    return DoMenuBar(MenuBar::Home);
}
