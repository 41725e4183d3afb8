// Who gets the credit for a kill. Not the last shot counts, but the damage that each player and
// each team has dealt.
#pragma once

void AwardKillCredit(int killer_row, int victim_row);
void CountWeaponHit(int shot_row);
// Takes half of a lost craft's worth from its team and its player. Returns the player who did most
// of the damage to the craft, or -1. One that was given up when it was nearly shot down counts as a
// kill.
enum class Loss { ShotDown, GivenUp };
int ChargeLossPenalty(int row, Loss loss);
