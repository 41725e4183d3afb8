// What a mission's goals want of the craft that a player sees.
#pragma once

// What the goals that are still open ask of a craft.
struct WantedTasks {
    bool inspect = false, disable = false, capture = false, board = false, destroy = false,
         attack = false;
};
WantedTasks FindWantedTasks(int row, int team);

// What the mission wants a player to do with a craft, as the number of the text that says so, or
// kMessageEmpty. The task is the player's own when the craft must be looked at first, or when the
// orders of the player's group are about it.
struct TargetTask {
    int text;
    bool is_his_own;
};
TargetTask GetTargetTask(int row, int player);
// Finds the nearest craft or other object that a goal of the player's team is about. The player's
// own tasks come first.
int FindGoalTarget(int goal_set, int player);

// Returns the number of the text that says what a computer pilot does under the plan in this slot,
// or 0.
int GetActivityText(int plan);
