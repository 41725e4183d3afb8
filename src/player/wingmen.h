// Computer pilots who take a player's orders, and whom he asks about.
#pragma once

#include <cstdint>

#include "world/records.h"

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

// What the goals that are still open ask of a craft.
struct WantedTasks {
    bool inspect = false, disable = false, capture = false, board = false, destroy = false,
         attack = false;
};
WantedTasks FindWantedTasks(int row, int team);

// What the mission wants a player to do with a craft: the text that says so, 331 for nothing. It is
// his own when he must look at the craft first, or his group's orders are about it.
struct TargetTask {
    int text;
    bool is_his_own;
};
TargetTask GetTargetTask(int row, int player);
// The nearest craft that a goal of his team is about, before others one that is his own task.
int FindGoalTarget(int goal_set, int player);

// The text that says what a computer pilot does, by his plan's slot; 0 for none.
int GetActivityText(int plan);
