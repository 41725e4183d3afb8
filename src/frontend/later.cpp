// What the front end will answer once it is built.
#include "frontend/game/game_screens.h"
#include "frontend/game/game_setup.h"
#include "frontend/pilots/home_screen.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"

namespace {

// A screen that isn't there yet says so and leads back to the pilots.
bool TurnBack(std::string_view reason)
{
    NoticeBox(reason);
    game_setup.play_mode = PlayMode::Home;
    SwitchScreen(RunRegistrationScreen, LeaveRegistrationScreen);
    return false;
}

}  // namespace

// Games.
bool RunGameSetupScreen(int)
{
    return TurnBack("The hangars are still being built. Your pilot is on the Register and waits.");
}
void LeaveGameSetupScreen() {}
bool RunJoinScreen(int)
{
    return TurnBack("No line to other pilots has been laid yet.");
}
void LeaveJoinScreen() {}
bool RunCreateGameScreen(int)
{
    return TurnBack("No line to other pilots has been laid yet.");
}
