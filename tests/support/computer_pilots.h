// Missions that the computer pilots fly.
#pragma once

#include "support/battle.h"
#include "support/flight_story.h"

class ComputerPilots : public Battle {
protected:
    static void StartPilots(std::string_view source, int seed = 0)
    {
        StartMission(source, {.whole = true, .seed = TestGame{}.seed + 97 * seed});
    }
};
