// Tests whether a model stands between two points. With this test a model throws shadows on itself,
// which is slow: it is off, and no key of the game switches it on.
#pragma once

#include "base/vec3.h"

struct Model;  // model/model.h

void ToggleModelShadowTest();
bool GetModelShadowTest();

// Both points are in the model's axes. A face within 40 units of the start does not block.
bool IsSegmentBlockedByModel(const Model& model, const Vec3& start, const Vec3& end);
