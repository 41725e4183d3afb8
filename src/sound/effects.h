// How loud the player has the cockpit and the world around it: 0 for a switch that is off.
#pragma once

int GetInteriorVolume();  // 0 to 127
int GetExteriorVolume();  // in tenths

// An effect's volume from 0 to 127, by the settings and by the distance of the object in that row.
inline constexpr int kInCockpit = -1;  // in place of a row
int GetEffectVolume(int row, int slot);
