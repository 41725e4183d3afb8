/*
 * Turns the faces of a scene into spans of pixels, row by row, and paints what stays in front.
 * BeginSpanFrame starts the rows with the cockpit's runs; AddFaceSpans then finds where a face
 * begins and ends in each row and hands these spans to the rows. PaintNewSpans collects what is
 * left of the new faces, sorts it by face and draws it, and may be called again after more faces
 * were added. All steps work on the one shared frame, whose rows GetSceneRows lends out.
 */
#include "render/span/scene_spans.h"

#include <cmath>
#include <limits>
#include <tuple>

#include "profile/engine_options.h"
#include "render/covered_runs.h"
#include "render/draw_target.h"
#include "render/mip_level.h"
#include "render/span/light_grid.h"

namespace {

struct ShownSpan {
    int row;
    RowSpan span;
};

struct RowEnds {  // where a face begins and ends in a row
    // The ends start the wrong way round, so the first point sets both. A row that no edge reaches
    // keeps them so; ToPixel then makes its first pixel the width and its end 0, and InsertSpans
    // skips it.
    float left = std::numeric_limits<float>::max(), right = std::numeric_limits<float>::lowest();
    float left_light = 0, right_light = 0;

    void Include(float x, float light)
    {
        if (x < left) left = x, left_light = light;
        if (x > right) right = x, right_light = light;
    }
};

struct SpanFrame {
    RowSpans rows;
    std::vector<SceneFace> faces;    // the first is the cockpit, as in the rows
    std::size_t first_new_face = 1;  // those before were painted
    std::vector<RowEnds> row_ends;   // of the face that is being added

    // It only grows, and each PaintNewSpans fills it from the start again, so the ranges of faces
    // painted earlier no longer hold.
    std::vector<ShownSpan> shown_spans;  // by face
    LightColumns light_columns;
    SpanLanes lanes;
};
SpanFrame frame;

// ---------------------------------------------------------------- from a face to its spans

// Returns the first pixel that begins at the position or after it. std::clamp would check its
// bounds each time, which a frame feels.
int ToPixel(float position, int size)
{
    // Ranges are half-open: a face from 2.3 to 5.0 gets pixels 3 and 4, and a neighbour that
    // begins at 5.0 starts with pixel 5, so a shared edge leaves neither gap nor overlap.
    return int(std::ceil(std::min(std::max(position, 0.f), float(size))));
}

void IncludeEdge(std::span<RowEnds> rows, const Corner& a, const Corner& b)
{
    // Going from the upper corner down, whichever way round a face names them, gives two faces
    // with a common edge the same x in every row.
    const auto& [upper, lower] = a.y <= b.y ? std::tie(a, b) : std::tie(b, a);
    const int first = ToPixel(upper.y, int(rows.size())), end = ToPixel(lower.y, int(rows.size()));
    // A level edge covers no row and ends here, so the height below is never 0.
    if (first >= end) return;
    // Corners may lie millions of pixels outside, where floats are too coarse.
    const double height = double(lower.y) - upper.y, start = upper.y;
    const double slope = (double(lower.x) - upper.x) / height;
    const double light_slope = (double(lower.light) - upper.light) / height;
    for (int row = first; row < end; ++row)
        rows[std::size_t(row)].Include(float(upper.x + (row - start) * slope),
                                       float(upper.light + (row - start) * light_slope));
}

void InsertSpans(int face, std::span<const Corner> corners)
{
    const auto [upper, lower] = std::ranges::minmax(corners, {}, &Corner::y);
    const int height = scene.viewport.height, width = scene.viewport.width;
    const int first_row = ToPixel(upper.y, height), end_row = ToPixel(lower.y, height);
    const std::span<RowEnds> rows = frame.row_ends;
    // Only the face's own rows are reset; IncludeEdge clips to the same height and so touches no
    // others.
    std::fill(rows.begin() + first_row, rows.begin() + end_row, RowEnds{});
    for (std::size_t i = 0; i < corners.size(); ++i)
        IncludeEdge(rows, corners[i], corners[i + 1 < corners.size() ? i + 1 : 0]);

    for (int row = first_row; row < end_row; ++row) {
        if (engine_options.skip_odd_lines && row & 1) continue;
        const RowEnds& ends = rows[std::size_t(row)];
        const int first = ToPixel(ends.left, width), end = ToPixel(ends.right, width);
        if (first >= end) continue;
        // The divisor is above 0: equal ends would have given the same pixel and been skipped.
        const float slope = (ends.right_light - ends.left_light) / (ends.right - ends.left);
        // The light is moved from the exact left end to the first pixel, which also covers what
        // the view cuts off. From 2.25 with light 0.5 to 6.25 with 0.9, the slope is 0.1, and
        // pixel 3 gets 0.575.
        frame.rows.InsertSpan(row, {.first = first,
                                    .end = end,
                                    .face = face,
                                    .light = ends.left_light + (float(first) - ends.left) * slope,
                                    .light_slope = slope});
    }
}

// ---------------------------------------------------------------- from spans to pixels

// AddedLightIntensity at the points of a face that the light grid asks for.
class FaceLight {
public:
    explicit FaceLight(const SceneFace& face)
    {
        const ScenePart& part = scene.parts[std::size_t(face.part)];
        const SceneObject& object = scene.objects[part.object];
        lights_ = &object.lights;
        normal_ = RotateVec3(part.faces->normals[std::size_t(face.index)], part.place.normal_turn);
        is_even_ = object.glows || (!scene.light_options.specular && object.lights.count == 0);
    }
    bool IsEven() const { return is_even_; }  // the corners' light is all there is

    float operator()(int x, int y, float q) const
    {
        // Undoes the projection. With a projection scale of 256, a pixel 128 to the right of the
        // centre at depth 1000 lies 500 to the right.
        const Viewport& view = scene.viewport;
        const float depth = 1 / q, scale = depth / view.ProjectionScale();
        return AddedLightIntensity(
            *lights_, scene.light_options, normal_,
            {float(x - view.CentreX()) * scale,
             float(y - view.CentreY() - view.vertical_offset) * scale, depth});
    }

private:
    const Lights* lights_;
    Vec3 normal_;
    bool is_even_;
};

template <class Pixel>
const Pixel* GetShades(const Texture& texture)
{
    if constexpr (sizeof(Pixel) == 1)
        return texture.shades->remap.data();
    else
        return texture.shades->hicolor.data();
}

template <class Pixel, class Grid>
void DrawFace(const SceneFace& face, Grid grid)
{
    const Texture& texture = *scene.parts[std::size_t(face.part)].texture;
    const MipLevel size =
        ChooseMipLevel(texture, engine_options.mipmaps_on ? face.texel_density : 0);
    const TextureLevel<Pixel> level(size.texels, GetShades<Pixel>(texture), size.width,
                                    size.height);
    const Viewport& view = scene.viewport;
    for (std::size_t i = face.first_span; i < face.end_span; ++i) {
        const auto& [row, span] = frame.shown_spans[i];
        auto* pixels = reinterpret_cast<Pixel*>(draw_target.At(view.left, view.top + row));
        grid.BeginRow(row);
        DrawTexturedSpan(pixels, row, span.first, span.end, face.planes,
                         {float(span.first), span.light, span.light_slope}, level, grid,
                         frame.lanes);
    }
}

template <class Pixel>
void DrawFaces()
{
    for (std::size_t i = frame.first_new_face; i < frame.faces.size(); ++i) {
        const SceneFace& face = frame.faces[i];
        if (face.first_span == face.end_span) continue;
        const FaceLight light(face);
        if (light.IsEven())
            DrawFace<Pixel>(face, NoLightGrid());
        else
            DrawFace<Pixel>(face, LightGrid(frame.light_columns, light));
    }
}

template <class Visit>
void ForEachNewSpan(const Visit& visit)
{
    for (int row = 0; row < scene.viewport.height; ++row)
        frame.rows.ForEach(row, [&](const RowSpan& span) {
            if (std::size_t(span.face) >= frame.first_new_face) visit(row, span);
        });
}

// Puts the new spans into the order of their faces, and those of a face from top to bottom and from
// left to right.
void SortSpansByFace()
{
    const auto faces = std::span(frame.faces).subspan(frame.first_new_face);
    for (SceneFace& face : faces) face.end_span = 0;  // at first, it counts the face's spans
    ForEachNewSpan(
        [&](int, const RowSpan& span) { ++frame.faces[std::size_t(span.face)].end_span; });
    // The counts become ranges: with 2, 0 and 3 spans, the faces start at 0, 2 and 2. Then
    // end_span serves as the place for a face's next span, and arrives at 2, 2 and 5.
    std::size_t count = 0;
    for (SceneFace& face : faces) {
        face.first_span = count;
        count += face.end_span;
        face.end_span = face.first_span;
    }
    if (frame.shown_spans.size() < count) frame.shown_spans.resize(count);
    ForEachNewSpan([&](int row, const RowSpan& span) {
        frame.shown_spans[frame.faces[std::size_t(span.face)].end_span++] = {row, span};
    });
}

}  // namespace

void BeginSpanFrame(const SceneView& view)
{
    const int width = view.viewport.width, height = view.viewport.height;
    // InsertSpans goes by scene.viewport, so that has to be as high as the view given here.
    frame.row_ends.resize(std::size_t(height));
    // PrepareSegment fills whole groups of lanes past a span's end, hence the extra segment. A
    // narrower view keeps the larger arrays.
    if (frame.lanes.texel.size() < std::size_t(width + kSegment)) {
        frame.lanes = SpanLanes(width);
        frame.light_columns = LightColumns(width);
    }
    frame.faces.reserve(kMostFaces + 1);
    frame.faces.assign(1, SceneFace());
    frame.first_new_face = 1;
    frame.rows.Begin(height);
    ForEachCoveredRun(
        view, [](int row, int first, int end) { frame.rows.AppendCockpit(row, first, end); });
}

void AddFaceSpans(const SceneFace& face, const FaceDepth& depth, std::span<const Corner> corners)
{
    frame.faces.push_back(face);
    // The number from AddFace has to be the index of the face just pushed, since the spans carry
    // it and SortSpansByFace looks faces up by it.
    InsertSpans(frame.rows.AddFace(depth), corners);
}

void PaintNewSpans()
{
    SortSpansByFace();
    if (draw_target.bytes_per_pixel == 1)
        DrawFaces<std::uint8_t>();
    else
        DrawFaces<std::uint16_t>();
    frame.first_new_face = frame.faces.size();
}

const RowSpans& GetSceneRows()
{
    return frame.rows;
}
