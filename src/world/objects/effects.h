// What breaks, burns and drifts: pieces of craft, explosions, and the dust around the player.
#pragma once

// Lets the next component that can break away fly off a craft, or all of them.
void SpawnCraftDebris(int row, bool all);
// Returns the row of the piece that flies off, or kNoRow. From then on the craft's hull burns.
int TearOffComponent(int row, int component);
void SpawnFlame(int row);  // flies off an object, ahead of it
void SpawnEmber(int row);  // is left behind by a craft that drops burning chaff
void SpawnSpaceDust();
