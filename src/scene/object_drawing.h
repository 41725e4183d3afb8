// Adds objects of the world to the scene that is being drawn: their models, and the sprites that go
// with them.
#pragma once

#include "scene/object_view.h"

void DrawSceneObject(int row);
// DrawObjectComponent draws one component, unturned, in the given paint or in the object's own.
constexpr int kOwnPaint = -1;
void DrawObjectComponent(const ObjectView& view, int component, int paint = kOwnPaint);
