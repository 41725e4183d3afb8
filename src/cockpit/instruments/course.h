// How the training course is shown. world/mission/training_course.h flies it.
#pragma once

// Draws the lap time that is left and the bonus that it has brought so far.
void DrawCourseClock(int seconds_left, int bonus);

// Draws the course's figures into the target camera's window at (x, y). The words are drawn only
// with a new panel; the numbers go over the old ones.
void DrawCoursePanel(int x, int y, bool new_panel);
