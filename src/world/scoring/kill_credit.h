// Who gets the credit for a kill. Not the last shot counts, but the damage that each player and
// each team has dealt.
#pragma once

void AwardKillCredit(int killer_row, int victim_row);
void CountWeaponHit(int shot_row);
int ChargeLossPenalty(int row, bool given_up);  // the player who is charged, or -1
