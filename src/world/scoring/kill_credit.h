// Who gets the credit for a kill. Not the last shot counts, but the damage that each player and
// each team has dealt.
#pragma once

void AwardKillCredit(int killer_row, int victim_row);
void CountWeaponHit(int shot_row);
// Returns the player who did most of the damage to the craft, or -1.
int ChargeLossPenalty(int row, bool given_up);
