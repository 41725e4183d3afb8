// While the local player's craft jumps, streaks rush past it in place of the world.
#pragma once

void ArmHyperspaceEffect();   // Makes the next frame of the effect begin it anew.
void DrawHyperspaceEffect();  // also plays its sounds
