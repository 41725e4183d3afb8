// What a player's craft meets besides things to collide with: the exhaust of large ships, a target
// close enough to be identified, and the carrier that could take it home.
#pragma once

void CheckPlayerSurroundings(int row);  // `row` is that of a player's craft
