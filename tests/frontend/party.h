// Three players, each at a separate machine, and what they do in the menus. The pictures stay in
// build/pictures/lobby/.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "frontend/shared/lobby.h"
#include "frontend/ui/rects.h"
#include "machines.h"
#include "profile/pilot_record.h"

using Screen = bool (*)(int frame);

inline constexpr int kHost = 0, kPerrin = 1, kTamsin = 2;
inline constexpr ScreenPoint kGoOn{40, 437}, kLeave{130, 459}, kHostButton{320, 20},
    kJoinButton{440, 20}, kFirstGame{150, 121};

// What a machine shows and knows.
struct Sight {
    Screen screen;
    int popups, frame;
    bool film, flies;
    std::int32_t id, players, game_type, mission, seed;
    std::int32_t craft_group;  // for which the player has chosen the craft
    TeamTable teams;
    FlightGroupChoiceTable groups;
    std::array<LaunchSlot, 8> slots;
};

class Party : public Machines {
public:
    Party();

    Sight See(int player);
    bool IsOn(int player, Screen screen);  // which has begun, with nothing over it
    bool IsTold(int player, int text);     // by a box that begins with this text
    void TakePicture(int player, const std::string& name);

    // These throw when over a minute of the game has passed in vain.
    void Until(std::string_view what, const std::function<bool()>& condition);
    void UntilOn(int player, Screen screen);
    void UntilAllOn(Screen screen);

    void Press(int player, ScreenPoint at);
    void Release(int player, ScreenPoint at);
    void Click(int player, ScreenPoint at);
    void Drag(int player, ScreenPoint from, ScreenPoint to);
    void Strike(int player, const KeyStroke& stroke);
    void Type(int player, std::string_view keys);  // '\r' is Enter, '\t' Tab

    void OpenGame();
    void AskToJoin(int guest);
    void Gather();  // from the home screen to the set-up screen of one game
    void Choose(GameType::Code type, int mission);
    void Start();
    void Leave(int guest);  // by the button; the guest's machine is then turned off
    // Everybody agrees to what is offered, until all are on this screen. Films are skipped.
    void GoOnTo(Screen screen);
    // Expects that all stand by for the same flight, each in a group of his own. Returns the
    // host's view of it.
    Sight ExpectSameLaunch();
    // Leads from the wait screen to the debriefing as if this team had won.
    void PretendFlight(int winner);
};
