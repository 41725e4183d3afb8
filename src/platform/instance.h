// Keeps the program to one running copy for each writable root, and lets it start itself again.
#pragma once

#include <string>
#include <vector>

namespace platform {

// Holds the name until the end. Returns false when another copy of this user holds it; that one has
// then been asked to come to the front. Scripted runs take no part: containers share the names, but
// not the folders that these stand for.
bool BeginInstance(const std::string& name);
// Tells the window whether a later copy has asked this one to come to the front.
bool TakeRaiseRequest();
// Gives the name up, so that the next copy is the first again.
void EndInstance();

// Asks `main` to start the program again once it has given everything back. There must be at least
// one argument.
void AskForRestart(std::vector<std::string> arguments);
bool IsRestartAsked();
// Runs this same executable in place of the process. Returns only when that fails.
void Restart();

}  // namespace platform
