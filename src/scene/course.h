// How the training course is shown. world/mission.h flies it.
#pragma once

// The lap time that is left, and the bonus that it has brought so far, over the cockpit.
void DrawCourseClock(int seconds_left, int bonus);
