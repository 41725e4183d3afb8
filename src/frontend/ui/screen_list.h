// All screens, in the order in which players come to them. They lead to each other in circles, so
// they are declared in this layer and defined in higher ones, each in the file of its name.
#pragma once

// ---- The credits follow the opening film, and end on the home screen (game/credits_screen.cpp)

void PrepareCredits();  // once, before the first frame
bool RunCreditsScreen(int frame);
void LeaveCreditsScreen();

// ---- The home screen (pilots/front_start.cpp, pilots/home_screen.cpp)

void InitFrontEnd();  // once, before the first frame
bool RunHomeScreen(int frame);
void LeaveHomeScreen();

// ---- All craft with their figures, a popup over any screen (game/craft/craft_review.cpp)

bool RunCraftReviewScreen(int frame);
void CloseCraftReview();

// ---- A game (game/lobby, game/setup, game/briefing, game/craft, game/debriefing)

bool RunJoinScreen(int frame);
void LeaveJoinScreen();
bool RunCreateGameScreen(int frame);  // leaves by ReleaseScreenBackground
// Opens a game with the pilot as its host. Returns true when its set-up screen may follow.
bool OpenGame();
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

bool RunWaitScreen(int frame);  // this and the next need no leave function
bool RunLaunchScreen(int frame);
bool RunDebriefScreen(int frame);
void LeaveDebriefScreen();
