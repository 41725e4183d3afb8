// The volumes of sound effects, by the player's settings for the cockpit and for the world outside.
// A volume is 0 while its switch is off. world/reports.h declares the functions that play effects.
#pragma once

int GetInteriorVolume();  // 0 to 127

inline constexpr int kOwnPriority = 125;  // of the sounds of the player's own craft
// Returns an effect's volume from 0 to 127, by the settings and by the distance of the object in
// that row.
int GetEffectVolume(int row, int slot);
