// The other way of drawing a scene: as triangles for a 3-D device (render/std3d), which filters
// textures and hides what lies behind by a depth for every pixel. Both ways share the code
// that walks, lights and projects models; only then does a device take over from the rows of spans
// (render/span).
#pragma once

#include <span>

#include "render/draw_target.h"
#include "render/pixel_draw.h"
#include "render/scene_frame.h"
#include "render/sprites.h"

// Opens a device that draws on the target. Returns false if none suits; spans are used then.
bool StartHardware3D(const DrawTarget& target);
void StopHardware3D();

void BeginHardwareFrame(const SceneView& view);

// The face's corners are in pixels of the view, and already cut at the near plane.
void DrawFaceHardware(const ScenePart& part, float texel_density, std::span<const Corner> corners);
void DrawSpriteQuadHardware(const SpriteImage& image, const SpritePlace& place);
void DrawBracketHardware(const PixelWindow& rectangle, int color, int depth);

void EndHardwareFrame();  // Only after this does the target show the whole frame.
