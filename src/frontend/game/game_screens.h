// The screens of a game, in the order in which players come to them.
#pragma once

bool RunJoinScreen(int frame);
void LeaveJoinScreen();
bool RunCreateGameScreen(int frame);  // leaves by ReleaseScreenBackground
bool RunGameSetupScreen(int frame);
void LeaveGameSetupScreen();
