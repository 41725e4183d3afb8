// The frames of a flight: the scene of the local player's view, the cockpit over it, and the whole
// on the window.
#pragma once

#include <functional>

void RenderAllViews();  // once a frame; places the cameras of all players
void RenderScene();     // the local player's view alone, as the cameras stand
void ShowFrame(const std::function<void()>& draw_over_it);  // between two steps: nobody has moved
