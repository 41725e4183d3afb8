// The 3-D drawing of a view, without a depth for every pixel. Objects hand in their models; their
// faces become spans, of which each row keeps what lies in front, and only then is anything
// painted: each pixel once. The rows stay until the next frame begins, so that whatever is drawn
// later at a single depth (sprites, brackets) hides behind them.
//
// A frame: BeginSceneFrame, DrawModel for every object, DrawSceneSpans, then sprites and brackets,
// EndSceneFrame. A 3-D device (render/hardware) can take all of it over; what it draws may come to
// the target as late as the end. scene_frame.cpp defines the functions that name no other source.
#pragma once

#include <cstdint>
#include <span>

#include "base/vec3.h"
#include "player/camera.h"

struct Model;

// Call this after a flight's palette and depth are set, before its first frame.
void AllocSceneBuffers();

struct SceneView {
    Viewport viewport;  // on the draw target
    // The pixels that the panel leaves open (render/window_mask.h, memory form). Empty means all.
    std::span<const std::uint8_t> mask;
};
void BeginSceneFrame(const SceneView& view);
// flat_colors.cpp: Fills the pixels where nothing is yet, for views that do not show the sky.
void FillSceneGround(int color);
void DrawSceneSpans();  // Paints the faces that were added since the last call.
void EndSceneFrame();

struct SceneLight {
    Vec3 position;  // from the object that it shines on, in the axes of its model
    float intensity;
};

// A model as the eye sees it. Camera axes: right, down, forward.
struct ModelInView {
    const Model* model = nullptr;
    Vec3 origin;                         // from the eye, in camera axes
    Mat3 to_camera;                      // row i: camera axis i in the axes of the model
    Vec3 sun;                            // the direction to it, in the model's axes
    std::span<const SceneLight> lights;  // of explosions nearby; copied
    bool glows = false;                  // fully lit on all sides
    bool filters = true;        // a 3-D device smooths its textures, if the player wants that
    std::uint8_t markings = 0;  // which of its paints it wears
    // Both have an entry for each component. Empty means that none is lost and none is turned.
    std::span<const std::uint8_t> lost, angles;
    int detail = 0;  // 1 for the finest; 0: as the distance asks
};

// ---- model_walk.cpp

void DrawModel(const ModelInView& model);
// Draws one component, unturned. A number past the last one draws nothing.
void DrawModelPart(const ModelInView& model, int component);
