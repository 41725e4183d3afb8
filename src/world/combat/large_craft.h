// What large craft do to those who come near: turrets that fire by themselves, exhaust that burns,
// and hangars that silence a visitor's guns.
#pragma once

// Lets a turret fire at its target, if it has reloaded and its ship's own hull is not in the way.
void FireTurret(int row, int slot, int target_row);
// Burns a player's craft that flies in the exhaust of a large one.
void BurnInExhaust(int player_row, int source_row);
// Silences the guns of a player's craft if it is in the hangar of this ship or station.
void SilenceInHangar(int player_row, int carrier_row);
