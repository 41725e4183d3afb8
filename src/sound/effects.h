// How loud the player has his cockpit and the world around it: 0 when he wants none of it.
#pragma once

int GetInteriorVolume();         // 0 to 127
int GetCockpitVolume(int slot);  // an effect's own, at that setting
int GetExteriorVolume();         // in tenths
