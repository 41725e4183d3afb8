// Whether a model stands between two points. Nothing asks yet: shadows are off.
#pragma once

#include "base/vec3.h"

struct Model;  // model/model.h

// In the model's axes. A start that lies on a face, or up to 40 units off, does not count.
bool IsSegmentBlockedByModel(const Model& model, const Vec3& start, const Vec3& end);
