// Computer pilots who take a player's orders, and whom he asks about.
#pragma once

int FindAttacker(int row, int excluded_row);

bool IsWingmanTarget(int player);  // does his target take his orders?

// To all who follow him: this is your target, or leave it alone. A text of the messages says which.
enum WingmanOrder { kHelpOrder = 150, kAttackOrder = 154, kIgnoreOrder = 155 };
void OrderWingmen(int target_row, WingmanOrder order, int player);
// What the radio says when an order is accepted, by the text that shows it.
int GetOrderSpeech(int order_text);

// A craft that a player had halted goes on with what it was doing. False: it wasn't halted.
bool ReleaseFromWaiting(int row);

bool IsOnAttackRun(int row, int target_row);
bool WasHitLately(int row, int by_row);  // a player's craft, within five seconds
