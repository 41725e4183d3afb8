// The frames of a flight: the scene of the local player's view, the cockpit over it, and the whole
// on the window.
#pragma once

#include <cstdint>
#include <vector>

#include "render/scene_renderer.h"

void RenderAllViews();  // once a frame; places the cameras of all players
void RenderFrame();     // the first picture, before the clock runs

// What the panel of the local player's view leaves of it (cockpit/window_mask.h); empty: all.
extern std::vector<std::uint8_t> view_mask;
SceneView GetMainView();
