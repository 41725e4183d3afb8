// What breaks, burns and drifts: pieces of craft, explosions, and the dust around the player.
#pragma once

// Lets a component fly off a craft that still has one, or all of them.
void SpawnCraftDebris(int row, bool all);
// Returns the row of the piece that flies off. What is left of the component burns.
int TearOffComponent(int row, int component);
void SpawnExplosion(int row);
void SpawnBurningPiece(int row);
void SpawnSpaceDust();
