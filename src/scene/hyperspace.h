// While the local player's craft jumps, streaks rush past it in place of the world.
#pragma once

void ArmHyperspaceEffect();  // the next frame of the effect begins it anew
void DrawHyperspaceEffect();
