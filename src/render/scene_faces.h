// From the faces of a model's part to their corners in the view, for spans and devices alike.
#pragma once

#include "render/scene_frame.h"

// What is more than kMostParts or kMostFaces is left out.
void AddPartToScene(const ScenePart& part);
