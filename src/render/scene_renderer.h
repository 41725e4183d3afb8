// The 3-D drawing of a view, without a depth for every pixel. Objects hand in their models; their
// faces become spans, of which each row keeps what lies in front, and only then is anything
// painted: each pixel once. The rows stay until the next frame begins, so that whatever is drawn
// later at a single depth (sprites, brackets) hides behind them.
//
// A frame: BeginSceneFrame, DrawModel for every object, DrawSceneSpans, then sprites and brackets,
// EndSceneFrame. A 3-D device (render/hardware) can take all of it over; what it draws may come to
// the target as late as the end.
#pragma once

#include <cstdint>
#include <span>

#include "base/vec3.h"
#include "player/camera.h"

struct Model;

// Once a flight's palette and depth are set, before its first frame.
void AllocSceneBuffers();

struct SceneView {
    Viewport viewport;  // on the draw target
    // What the panel leaves of it (render/window_mask.h, as in memory); empty: everything.
    std::span<const std::uint8_t> mask;
};
// With clear, the scene is empty. Else the faces so far stay painted, and still cover.
void BeginSceneFrame(const SceneView& view, bool clear = true);
void FillSceneGround(int color);  // where nothing is yet: for views that do not look at the sky
void DrawSceneSpans();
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
    Vec3 sun;                            // the way to it, in the axes of the model
    std::span<const SceneLight> lights;  // of explosions nearby; copied
    bool glows = false;                  // fully lit on all sides
    bool filters = true;        // a 3-D device smooths its textures, if the player wants that
    std::uint8_t markings = 0;  // which of its paints it wears
    // By component. Empty: all are there, and none is turned.
    std::span<const std::uint8_t> lost, angles;
    int detail = 0;  // 1 for the finest; 0: as the distance asks
};
void DrawModel(const ModelInView& model);
void DrawModelPart(const ModelInView& model, int component);  // as it was built, if it has one
