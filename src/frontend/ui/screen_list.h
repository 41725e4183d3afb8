// The screens of a game, in the order in which players come to them.
#pragma once

bool RunJoinScreen(int frame);
void LeaveJoinScreen();
bool RunCreateGameScreen(int frame);  // leaves by ReleaseScreenBackground
bool OpenGame();                      // with the pilot as its host; true: on to its set-up screen
bool RunGameSetupScreen(int frame);
void LeaveGameSetupScreen();

bool RunTeamSetupScreen(int frame);
void LeaveTeamSetupScreen();
bool RunBattleNextScreen(int frame);
void LeaveBattleNextScreen();
bool RunFlightGroupScreen(int frame);
void LeaveFlightGroupScreen();
bool RunCraftSelectScreen(int frame);
void LeaveCraftSelectScreen();

bool RunWaitScreen(int frame);  // has nothing to leave
bool RunLaunchScreen(int frame);
bool RunDebriefScreen(int frame);
void LeaveDebriefScreen();
