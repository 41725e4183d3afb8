// The computer pilots who take a player's orders, and the questions about who attacks whom.
#pragma once

int FindAttacker(int row, int excluded_row);

// Says whether the player's target takes the player's orders.
bool IsWingmanTarget(int player);

// An order to all who follow a player: attack this target, or leave it alone. Its value is the
// number of the text that shows it.
enum WingmanOrder { kHelpOrder = 150, kAttackOrder = 154, kIgnoreOrder = 155 };
void OrderWingmen(int target_row, WingmanOrder order, int player);
// Returns what the radio says when the order with this text is accepted.
int GetOrderSpeech(int order_text);

// A craft that a player had halted goes on with what it was doing. False: it wasn't halted.
bool ReleaseFromWaiting(int row);

bool IsOnAttackRun(int row, int target_row);
// Says whether a player's craft has hit this one within the last five seconds.
bool WasHitLately(int row, int by_row);
