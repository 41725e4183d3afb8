// Projects and lights the faces of a model's part, cuts them at the near plane, and hands them to
// the spans or to the 3-D device.
#pragma once

#include "render/scene_frame.h"

// A part that would exceed kMostParts or kMostFaces is left out.
void AddPartToScene(const ScenePart& part);
