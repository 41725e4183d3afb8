// A thread beside the game that serves one socket or device, so that the line is answered while the
// game loads or draws. It needs the system's clock: the manual one belongs to a single thread.
#pragma once

#include <functional>
#include <thread>

namespace platform {

// Calls the function whenever the handle can be read, and otherwise every few milliseconds, until
// the returned thread is destroyed.
std::jthread StartServiceThread(int handle, std::function<void()> serve);

}  // namespace platform
