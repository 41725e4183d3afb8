// The credits, which follow the opening film. They end on the home screen.
#pragma once

void PrepareCredits();  // once, before the first frame
bool RunCreditsScreen(int frame);
void LeaveCreditsScreen();
