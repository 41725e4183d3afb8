// One copy of the program at a time, for each writable root.
#pragma once

#include <string>
#include <vector>

namespace platform {

// True when another copy of this user holds the name; it has then been asked to come to the front.
// Otherwise this copy holds the name until it ends.
bool RaiseRunningInstance(const std::string& name);
bool RaiseRequested();  // a later copy asked; the window looks here
void EndInstance();     // the next copy is the first again

// Once it has given everything back, the program may start again with these arguments (one at
// least).
void AskForRestart(std::vector<std::string> arguments);
bool IsRestartAsked();
void Restart();  // runs this same executable in place of the process; returns only when that fails

}  // namespace platform
