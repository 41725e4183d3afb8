// What a mission's goals want of the craft that a player sees.
#pragma once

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
