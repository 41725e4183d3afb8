// Whether a model stands between two points. With this test a model throws shadows on itself,
// which is slow: it is off when the program starts.
#pragma once

#include "base/vec3.h"

struct Model;  // model/model.h

void ToggleModelShadowTest();
bool GetModelShadowTest();

// In the model's axes. A start that lies on a face, or up to 40 units off, does not count.
bool IsSegmentBlockedByModel(const Model& model, const Vec3& start, const Vec3& end);
