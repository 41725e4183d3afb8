// The frames of a flight: the scene of the local player's view, the cockpit over it, and the whole
// on the window.
#pragma once

#include <functional>

// Places the cameras of all players and shows one whole frame.
void RenderAllViews();
// Draws only the local player's view, as the cameras stand.
void RenderScene();
// Shows one more frame of the same step, with something drawn over the scene.
void ShowFrame(const std::function<void()>& draw_over_it);
