// The main view of a flight, from a cockpit or from outside: sky, objects, sprites and markers.
#pragma once

#include <cstdint>
#include <vector>

#include "render/scene_renderer.h"

void DrawWorldView();

// Tells which pixels of the view the panel leaves open (render/window_mask.h). Empty means all.
extern std::vector<std::uint8_t> view_mask;
SceneView GetMainView();
