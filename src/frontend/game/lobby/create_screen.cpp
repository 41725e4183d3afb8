// Where a player names a new game and opens it for others.
#include <string>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/game/lobby/lobby_flow.h"
#include "frontend/game/setup/setup_parts.h"
#include "frontend/pilots/menu_bar.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/text_numbers.h"
#include "frontend/ui/widgets.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"

namespace {

struct {
    std::string name;
    bool named = false;  // the game opens in the next frame, when this one can be seen
} game;

void Arrive()
{
    lobby = {};
    selection = {};
    selection.play_mode = PlayMode::Host;
    game = {.name = std::string(GetText(pilot.selection.default_game_name))};
    SetFrontMousePos({417, 291});
    FlushFrontKeys();
    SetEditFocus(0);
    LoadSetupBackground("frontres\\create.bmp");
    ComposeBackdrop({{"background", Layer::Opaque},
                     {"frame"},
                     {"allactive"},
                     {"createoverlay", Layer::Translucent}});
    StartFadeIn();
}

// The flight engine's launch line sets names between tildes.
bool IsNameCharacter(char character)
{
    return character != '~';
}

void DoNameField()
{
    constexpr int kTextQuestion = 17, kTextCreate = 4, kTextSuffix = 470;
    constexpr std::size_t kLongestName = 22;
    DrawTextCentered(kLargeFont, GetFrontText(kTextQuestion), {245, 225, 445, 245});
    game.named =
        DoEditField({250, 245, 440, 265}, game.name, kLongestName, 0, kFont, IsNameCharacter);
    if (DoTextButton({250, 275, 440, 295}, GetFrontText(kTextCreate), kLargeFont, 20))
        game.named = true;
    if (game.named && game.name.empty())
        game.name = std::string(GetText(pilot.name)) + GetFrontText(kTextSuffix);
}

}  // namespace

bool OpenGame()
{
    const std::string_view addresses[] = {GetText(settings.ipaddress),
                                          GetText(settings.ipaddress),
                                          GetText(settings.phonenumber),
                                          {}};
    if (!OpenLobbySession({.pilot = std::string(GetText(pilot.name)),
                           .rank = pilot.rank,
                           .game = std::string(GetText(pilot.selection.game_name)),
                           .network_type = settings.networktype,
                           .address = std::string(addresses[settings.networktype]),
                           .host = true}))
        return false;
    selection.play_mode = PlayMode::Host;
    lobby.host = true;
    SetPlayerReady(GetLobbyLocalId());
    EnterAlone(GetLobbyLocalId());
    SwitchScreen(RunGameSetupScreen, LeaveGameSetupScreen);
    return true;
}

bool RunCreateGameScreen(int frame)
{
    if (frame == 0) Arrive();
    if (game.named) {
        SetText(pilot.selection.game_name, game.name);
        SetText(pilot.selection.default_game_name, game.name);
        if (!OpenGame()) GoHome();
        return false;
    }
    DoNameField();
    if (game.named && settings.networktype >= kModem) DrawConnectionLines(kTextOpeningLine);
    DrawVersionLine();
    DrawPilotLine(frame, Faction::Tovan, Faction::Kelmarin);
    if (DoLeaveButton(kTextBack, kTextHome)) GoHome();
    return DrawMainMenuBar(MenuBar::Home);
}
