// Objects of the world in the scene that is being drawn: their models, and the sprites that go with
// them.
#pragma once

#include "scene/object_view.h"

void DrawSceneObject(int row);  // as its class wants it

// A craft or anything else that has a model, with the fires on its hull.
void DrawObjectModel(const ObjectView& view);
// One part, as it was built.
constexpr int kOwnPaint = -1;
void DrawObjectModelNode(const ObjectView& view, int component, int paint = kOwnPaint);
// A flat shot, which shows its broad side to whoever looks at it.
void DrawObjectFacingCamera(int row);
void DrawObject(const ObjectView& view);  // what never moves: mines, buoys, rocks
void DrawCourseSegment(int row);
