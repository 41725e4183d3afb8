// The computer pilots who take a player's orders, and the questions about who attacks whom.
#pragma once

// Finds the nearest craft that attacks an object.
int FindAttacker(int object_row, int excluded_row);

// Says whether the player's target takes the player's orders.
bool IsWingmanTarget(int player);

// The orders to computer pilots, by the number of the text that shows them. OrderWingmen gives
// three to all who follow a player: help, attack this target, and ignore it.
enum WingmanOrder {
    kGoHomeOrder = 149,
    kHelpOrder = 150,
    kFightAtWillOrder = 151,
    kWaitOrder = 152,
    kGoOnOrder = 153,
    kAttackOrder = 154,
    kIgnoreOrder = 155,
};
void OrderWingmen(int target_row, WingmanOrder order, int player);
// Returns what the radio says when the order with this text is accepted.
int GetOrderSpeech(int order_text);

// Lets a craft go on with what it did before a player halted it. Returns false if none had.
bool ReleaseFromWaiting(int row);

bool IsOnAttackRun(int row, int target_row);
// Says whether a player's craft has hit this one within the last five seconds.
bool WasHitLatelyBy(int row, int by_row);
