// What the scene's renderer keeps of a frame, from the first part to the last sprite, whether
// spans (render/span) or a 3-D device (render/hardware) draw it. A frame allocates only if it is
// larger than every frame before it.
#pragma once

#include <memory>
#include <vector>

#include "model/model.h"
#include "render/lighting.h"
#include "render/placement.h"
#include "render/scene_renderer.h"

struct ScenePart {  // a list of faces, with what is in effect at it
    Placement place;
    std::span<const Vec3> points, normals;
    std::span<const TexturePoint> texture_points;  // may be missing
    const FaceList* faces;
    const Texture* texture;
    std::size_t object;  // an index into scene.objects
};

struct SceneObject {
    Lights lights;  // in the camera's axes
    bool glows;     // fully lit everywhere
    bool filters;   // a 3-D device may smooth its textures
};

// A corner of a face in the view. All its values change evenly from pixel to pixel.
struct Corner {
    float x, y, light;
    float q;       // 1 / depth
    float uq, vq;  // its place on the texture, in repeats, times q
};
// A warped quad can cross the near plane four times, and keep two corners of its own.
constexpr std::size_t kMostCorners = 6;

struct SceneVertex {
    Vec3 place;  // in the camera's axes
    float x, y;  // pixels of the view; not valid nearer than the near plane
    float light;
    int normal;    // the index of the normal for which `light` was computed
    unsigned use;  // The vertex is valid while this equals scene.vertex_use.
};

struct SceneFrame {
    std::unique_ptr<const Texture> white;  // stands in for a missing texture
    Viewport viewport;
    LightOptions light_options;
    bool on_device = false;  // a 3-D device draws it

    std::vector<SceneObject> objects;
    std::vector<ScenePart> parts;  // those that have spans
    std::size_t face_count = 0;    // of these parts

    std::vector<SceneVertex> vertices;  // of the part that is being added
    unsigned vertex_use = 0;            // counts up with each part
};
extern SceneFrame scene;

constexpr float kNearPlane = 1;
constexpr std::size_t kMostParts = 500, kMostFaces = 5000;
