// What breaks, burns and drifts: pieces of craft, explosions, and the dust around the player.
#pragma once

// Lets the next component that can break away fly off a craft. Returns whether one did.
bool ShedComponent(int row);
// Returns the row of the piece that flies off, or kNoRow. From then on the craft's hull burns.
int TearOffComponent(int row, int component);
// These make a flame that flies off an object, and an ember that a jamming craft leaves behind.
void SpawnFlame(int row);
void SpawnEmber(int row);
void SpawnSpaceDust();
