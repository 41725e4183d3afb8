// A crowded scene for tests and benchmarks: fleets, shots, explosions and debris, about 150 objects
// that all lie in the view.
#pragma once

#include "support/flight_scene.h"

class LargeBattle : public FlightScene {
public:
    explicit LargeBattle(int bytes_per_pixel = 2);
    void AddMinesAndRocks();  // Brings it to 200 objects, which cover nearly all of the sky.

private:
    // The objects are of several types in turn, from the first one on.
    void AddObjects(int amount, int first_type, int types, int frame = 0, int object_class = -1);

    int count_ = 0;
};
