// What is chosen on the set-up screen of a game: its type, its mission, whose career it belongs to,
// and the options. The host or a lone player chooses; guests only see it.
#pragma once

// Selects what the pilot chose last in the current career, or in games with others.
void RecallSelection();
// Prepares the choices once the pilot's selection is known.
void OpenGameChoices();
void DoMissionInfo();
// Runs the buttons at the left. Among several players two of them switch between the players' list
// and the options.
void DoSetupButtons(bool& options_shown);
// Runs the popup with all missions.
bool RunMissionChoiceList(int frame);

// ---- setup_options.cpp

void DoGameOptionsPage();
// Resets every option value that this type of game does not have.
void MatchOptionsToGame();
// Takes over the options of a stored battle that is to go on.
void TakeStoredOptions();
