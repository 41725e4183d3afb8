// The way of drawing a scene without a device: faces become spans of the view's rows (row_spans.h),
// and what stays in front is painted face by face (textured_span.h).
#pragma once

#include <span>

#include "render/scene_frame.h"
#include "render/span/row_spans.h"

struct SceneFace {
    FacePlanes planes;
    int part, index;                           // indexes into scene.parts and that part's faces
    float texel_density;                       // texels of the finest level under a pixel
    std::size_t first_span = 0, end_span = 0;  // its range in the spans, sorted by face
};

void BeginSpanFrame(const SceneView& view);
void AddFaceSpans(const SceneFace& face, const FaceDepth& depth, std::span<const Corner> corners);
void PaintNewSpans();  // Paints the faces that were added since the last call.

const RowSpans& GetSceneRows();  // Returns the rows that sprites and brackets hide behind.
