// The home screen: the pilots, and the records of the current one.
#pragma once

void InitFrontEnd();  // once, before the first frame
bool RunRegistrationScreen(int frame);
void LeaveRegistrationScreen();
