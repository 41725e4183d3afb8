// What breaks, burns and drifts: pieces of craft, explosions, and the dust around the player.
#pragma once

void SpawnCraftDebris(int row, bool all);
int TearOffComponent(int row, int component);  // the piece that flies off; the rest burns
int SpawnDebrisPiece(int row, int component);
int SpawnExplosion(int row);
int SpawnBurningPiece(int row);
void SpawnSpaceDust();
