/*
 * Holds the one instance of each shared simulation state and gives the mission clock in seconds.
 */
#include "world/world.h"

World world;
MissionTables mission_tables;
StepContext step;
FlightClock flight_clock;
FrameLoop frame_loop;
LocalFlight local_flight;

int GetMissionClock()
{
    return MissionSeconds(world.clock.hours, world.clock.minutes, world.clock.seconds);
}
