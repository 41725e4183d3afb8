// The frames of a flight: the scene of the local player's view, the cockpit over it, and the whole
// on the window.
#pragma once

void RenderAllViews();  // once a frame; places the cameras of all players
void RenderFrame();     // the first picture, before the clock runs
