// 32 craft from fighters to a flagship, shots, explosions, debris, mines and rocks, 200 objects in
// all, in front of the player's eyes: as much as a frame ever has to draw.
#pragma once

#include "support/flight_scene.h"

struct LargeBattle : FlightScene {
    explicit LargeBattle(int bytes_per_pixel = 2);
};
