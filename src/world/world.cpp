#include "world/world.h"

World world;
MissionTables mission_tables;
StepContext step;
FlightClock flight_clock;
FrameLoop frame_loop;
LocalFlight local_flight;

int GetMissionClock()
{
    return (world.clock.hours * 60 + world.clock.minutes) * 60 + world.clock.seconds;
}
