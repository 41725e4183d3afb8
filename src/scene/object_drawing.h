// Adds objects of the world to the scene that is being drawn: their models, and the sprites that go
// with them.
#pragma once

#include "scene/object_view.h"

void DrawSceneObject(int row);  // Chooses one of the ways below by the object's class.

// Draws a craft or anything else that has a model, with the fires on its hull.
void DrawObjectModel(const ObjectView& view);
// DrawObjectModelNode draws one component, unturned, in the given paint or in the object's own.
constexpr int kOwnPaint = -1;
void DrawObjectModelNode(const ObjectView& view, int component, int paint = kOwnPaint);
// Draws a flat shot, rolled so that its broad side faces the eye.
void DrawObjectFacingCamera(int row);
void DrawObject(const ObjectView& view);  // Draws what never moves: mines, buoys and rocks.
void DrawCourseSegment(int row);
