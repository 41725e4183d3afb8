// The training course. It is only flown alone, so its timers need not be saved with the world.
#pragma once

// The training course: a ring of twelve gates, in the rows from 1 on.
constexpr int kFirstGate = 1, kGates = 12;
constexpr int kLapPointsPerSecond = 10;  // the bonus for the time that is left of a lap
void BuildTrainingCourse();
void SetCourseLevel(int level);
void UpdateTrainingCourse();
int GetCourseGate();        // the row of the gate that was passed last
int GetNextGate(int gate);  // in the ring
bool SegmentPassed(int row);
void RecordCoursePosition();
void ReturnToCourse(int row);  // after a collision: stopped, where it was three steps ago
