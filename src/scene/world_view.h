// The view from a craft, or of one.
#pragma once

#include <cstdint>
#include <vector>

#include "render/scene_renderer.h"

void DrawWorldView();

// What the panel of the local player's view leaves of it (render/window_mask.h); empty: all.
extern std::vector<std::uint8_t> view_mask;
SceneView GetMainView();
