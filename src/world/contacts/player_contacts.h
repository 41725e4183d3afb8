// What a player's craft meets besides things to collide with: the exhaust of large ships, a target
// close enough to be identified, and the carrier that could take him home.
#pragma once

void CheckPlayerSurroundings(int row);  // of a player's craft: hazards, target, way home
