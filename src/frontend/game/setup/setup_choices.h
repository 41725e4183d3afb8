// What is chosen on the set-up screen of a game: its type, its mission, whose career it belongs to,
// and the options. The host chooses, and so does who plays alone; the others only see it.
#pragma once

// Brings back what the pilot chose last in the career, or together with others.
void RecallSelection();
void OpenGameChoices();  // once the pilot's selection stands
void DrawMissionInfo();
void DrawGameOptionButtons(bool& options_shown);  // the buttons at the left
bool RunMissionChoiceList(int frame);             // the popup with all missions

void DrawGameOptionsPage();
void MatchOptionsToGame();  // no option stays that this type of game does not have
void TakeStoredOptions();   // of a battle or campaign that can be taken up again
