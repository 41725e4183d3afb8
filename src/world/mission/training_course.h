// The training course. It is only flown alone, so its timers need not be saved with the world.
#pragma once

// The course is a ring of twelve gates, in the rows from 1 on.
constexpr int kFirstGate = 1, kGates = 12, kLastGate = kFirstGate + kGates - 1;
constexpr int kLapPointsPerSecond = 10;  // the bonus for the time that is left of a lap
void BuildTrainingCourse();
void SetCourseLevel(int level);
void UpdateTrainingCourse();
int GetPassedGate();  // the one that was passed last
int GetNextGate(int gate);
// Notes where the player's craft is, for ReturnToCourse.
void RecordCoursePosition();
// After a collision, stops the craft where it was three steps ago.
void ReturnToCourse(int row);
