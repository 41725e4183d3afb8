// What breaks, burns and drifts: pieces of craft, explosions, and the dust around the player.
#pragma once

void SpawnCraftDebris(int row, bool all);
// Returns the row of the piece that flies off. What is left of the component burns.
int TearOffComponent(int row, int component);
int SpawnExplosion(int row);
int SpawnBurningPiece(int row);
void SpawnSpaceDust();
