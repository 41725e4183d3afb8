// What the flight's messages will tell the menus once there are any.
#include "net/lobby_session.h"

bool FlightQuitReceived()
{
    return false;
}
