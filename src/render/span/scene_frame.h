// What the scene's renderer keeps of a frame, from the first part to the last sprite. Nothing is
// allocated once there was a frame as large.
#pragma once

#include <limits>
#include <memory>
#include <vector>

#include "model/model.h"
#include "render/lighting.h"
#include "render/placement.h"
#include "render/scene_renderer.h"
#include "render/span/light_grid.h"
#include "render/span/row_spans.h"

struct ScenePart {  // a list of faces, with what is in effect at it
    Placement place;
    std::span<const Vec3> points, normals;
    std::span<const TexturePoint> texture_points;  // may be missing
    const FaceList* faces;
    const Texture* texture;
    std::size_t object;  // of scene.objects
};

struct SceneObject {
    Lights lights;  // in the camera's axes
    bool glows;     // fully lit everywhere
};

struct SceneFace {
    FacePlanes planes;
    int part, index;
    float texel_density;                       // texels of the finest level under a pixel
    std::size_t first_span = 0, end_span = 0;  // of scene.shown_spans
};

struct Corner {  // of a face, in the view
    float x, y, light;
};

struct SceneVertex {
    Vec3 place;  // for the camera
    float x, y;  // on the view; none in front of the near plane
    float light;
    int normal;    // that the light was found for
    unsigned use;  // of the buffer, that all this was found for
};

struct ShownSpan {
    int row;
    RowSpan span;
};

struct RowEnds {  // where a face begins and ends in a row
    float left = std::numeric_limits<float>::max(), right = std::numeric_limits<float>::lowest();
    float left_light = 0, right_light = 0;

    void Include(float x, float light)
    {
        if (x < left) left = x, left_light = light;
        if (x > right) right = x, right_light = light;
    }
};

struct SceneFrame {
    std::unique_ptr<const Texture> white;  // of faces without a texture
    Viewport viewport;
    LightOptions light_options;
    bool on_device = false;  // a 3-D device draws it (render/hardware); the rows stay empty

    RowSpans rows;
    std::vector<SceneObject> objects;
    std::vector<ScenePart> parts;
    std::vector<SceneFace> faces;    // the first is the cockpit, as in the rows
    std::size_t first_new_face = 1;  // those before were drawn

    std::vector<SceneVertex> vertices;  // of the part that is being added
    unsigned vertex_use = 0;
    std::vector<RowEnds> row_ends;  // of the face that is being added

    std::vector<ShownSpan> shown_spans;  // by face
    LightColumns light_columns;
    SpanLanes lanes;
};
extern SceneFrame scene;

constexpr float kNearPlane = 1;

// There is room for 500 parts and 5000 faces; what is too much is left out.
void AddPartToScene(const ScenePart& part);
