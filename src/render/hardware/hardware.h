// The other way of drawing a scene: as triangles for a 3-D device (render/std3d), which filters
// textures and hides what lies behind by a depth for every pixel. Models are walked, lit and
// projected in one place for both ways; here begins what a device does instead of the rows of spans
// (render/span).
#pragma once

#include <span>

#include "render/draw_target.h"
#include "render/pixel_draw.h"
#include "render/scene_frame.h"
#include "render/sprites.h"

// Draws on the target from now on. False: no device suits, and the scene is drawn without one.
bool StartHardware3D(const DrawTarget& target);
void StopHardware3D();

void BeginHardwareFrame(const SceneView& view);

// With corners as the view shows them, cut at the near plane.
void DrawFaceHardware(const ScenePart& part, float texel_density, std::span<const Corner> corners);
void DrawSpriteQuadHardware(const SpriteImage& image, const SpritePlace& place);
void DrawBracketHardware(const PixelWindow& rectangle, int color, int depth);

void EndHardwareFrame();  // from here on the target shows all of it
