// From the spans of the view's rows to pixels, face by face.
#include "profile/engine_options.h"
#include "render/draw_target.h"
#include "render/hardware/hardware.h"
#include "render/span/mip_level.h"
#include "render/span/scene_frame.h"

namespace {

// LightIntensity at the points of a face that the light grid asks for.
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
        const Viewport& view = scene.viewport;
        const float depth = 1 / q, scale = depth / view.ProjectionScale();
        return LightIntensity(*lights_, scene.light_options, normal_,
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
        const auto& [row, span] = scene.shown_spans[i];
        auto* pixels = reinterpret_cast<Pixel*>(draw_target.At(view.left, view.top + row));
        grid.BeginRow(row);
        DrawTexturedSpan(pixels, row, span.first, span.end, face.planes,
                         {float(span.first), span.light, span.light_slope}, level, grid,
                         scene.lanes);
    }
}

template <class Pixel>
void DrawFaces()
{
    for (std::size_t i = scene.first_new_face; i < scene.faces.size(); ++i) {
        const SceneFace& face = scene.faces[i];
        if (face.first_span == face.end_span) continue;
        const FaceLight light(face);
        if (light.IsEven())
            DrawFace<Pixel>(face, NoLightGrid());
        else
            DrawFace<Pixel>(face, LightGrid(scene.light_columns, light));
    }
}

template <class Visit>
void ForEachNewSpan(const Visit& visit)
{
    for (int row = 0; row < scene.viewport.height; ++row)
        scene.rows.ForEach(row, [&](const RowSpan& span) {
            if (std::size_t(span.face) >= scene.first_new_face) visit(row, span);
        });
}

// Each face's own from top to bottom and from left to right.
void SortSpansByFace()
{
    const auto faces = std::span(scene.faces).subspan(scene.first_new_face);
    for (SceneFace& face : faces) face.end_span = 0;
    ForEachNewSpan(
        [&](int, const RowSpan& span) { ++scene.faces[std::size_t(span.face)].end_span; });
    std::size_t count = 0;
    for (SceneFace& face : faces) {
        face.first_span = count;
        count += face.end_span;
        face.end_span = face.first_span;
    }
    if (scene.shown_spans.size() < count) scene.shown_spans.resize(count);
    ForEachNewSpan([&](int row, const RowSpan& span) {
        scene.shown_spans[scene.faces[std::size_t(span.face)].end_span++] = {row, span};
    });
}

}  // namespace

void DrawSceneSpans()
{
    if (scene.on_device) return;  // that has them already
    SortSpansByFace();
    if (draw_target.bytes_per_pixel == 1)
        DrawFaces<std::uint8_t>();
    else
        DrawFaces<std::uint16_t>();
    scene.first_new_face = scene.faces.size();
}

void EndSceneFrame()
{
    if (scene.on_device) EndHardwareFrame();
}
