// One copy of the program at a time, for each writable root.
#pragma once

#include <string>

namespace platform {

// True when another copy of this user holds the name; it has then been asked to come to the front.
// Otherwise this copy holds the name until it ends.
bool RaiseRunningInstance(const std::string& name);
bool RaiseRequested();  // a later copy asked; the window looks here
void EndInstance();     // the next copy is the first again

}  // namespace platform
