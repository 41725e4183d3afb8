// The session of the menus with the other players of a game, until it is built.
#include "net/lobby_session.h"

void PumpFrontNetwork() {}
bool IsFrontNetMessageQueued(std::uint8_t)
{
    return false;
}
