// From the faces of a model's part to the spans of the view's rows.
#include <cmath>
#include <limits>
#include <tuple>

#include "profile/engine_options.h"
#include "render/flight_display.h"
#include "render/hardware/hardware.h"
#include "render/span/covered_runs.h"
#include "render/span/scene_frame.h"

SceneFrame scene;

namespace {

constexpr std::size_t kMostParts = 500, kMostFaces = 5000;

int ToPixel(float position, int size)
{
    // Rounding up gives the first pixel at or past the position. Used for starts and ends alike,
    // it leaves neither gap nor overlap between neighbours: 2.3 to 5 covers pixels 3 and 4, and
    // what starts at 5 begins with pixel 5.
    return int(std::ceil(std::clamp(position, 0.f, float(size))));
}

void FitBuffers()
{
    const auto width = static_cast<std::size_t>(scene.viewport.width);
    scene.row_ends.resize(static_cast<std::size_t>(scene.viewport.height));
    if (scene.lanes.texel.size() >= width + kSegment) return;
    scene.lanes = SpanLanes(scene.viewport.width);
    scene.light_columns = LightColumns(scene.viewport.width);
}

// ---------------------------------------------------------------- a part's corners and planes

class PartProjection {
public:
    explicit PartProjection(const ScenePart& part)
        : part_(part),
          focal_(scene.viewport.ProjectionScale()),
          centre_x_(float(scene.viewport.CentreX())),
          centre_y_(float(scene.viewport.CentreY() + scene.viewport.vertical_offset)),
          lights_(MoveLights(scene.objects[part.object].lights, part.place))
    {
        // A new number makes the vertices of the part before invalid at once, without clearing
        // them.
        ++scene.vertex_use;
        if (scene.vertices.size() < part.points.size()) scene.vertices.resize(part.points.size());
    }

    // Drops faces seen from behind, whose distance is negative, and those seen edge-on. AddFace
    // relies on this, because FindPlanes divides by the distance.
    bool IsVisible(std::size_t index) const { return FindDistance(index) > kFlat; }
    void AddFace(std::size_t index);

private:
    // A face seen under a smaller distance of its plane from the eye is but a line.
    static constexpr double kFlat = 1e-3;

    double FindDistance(std::size_t index) const
    {
        const Vec3& n = part_.faces->normals[index];
        const Vec3& corner = part_.points[Point(index, 0)];
        return (double(part_.place.eye.x) - corner.x) * n.x +
               (double(part_.place.eye.y) - corner.y) * n.y +
               (double(part_.place.eye.z) - corner.z) * n.z;
    }
    std::size_t Point(std::size_t face, int corner) const
    {
        return static_cast<std::size_t>(part_.faces->faces[face].vertex[corner]);
    }

    static Lights MoveLights(const Lights& lights, const Placement& place);
    const SceneVertex& FindVertex(const ModelFace& face, int corner);
    FacePlanes FindPlanes(std::size_t index) const;
    Vec3 Spread(const Vec3& part_vector) const;
    float FindTexelDensity(const FacePlanes& planes, float depth) const;
    Corner MeetNearPlane(const SceneVertex& hidden, const SceneVertex& visible) const;
    void InsertSpans(int face, std::span<const Corner> corners);

    const ScenePart& part_;
    float focal_, centre_x_, centre_y_;
    Lights lights_;  // in the part's axes
};

// Brings the lights into the part's axes, so that its points and normals can be lit unturned. The
// transpose undoes the turn. The sun is a direction and needs no shift, while a position first
// loses the part's origin.
Lights PartProjection::MoveLights(const Lights& lights, const Placement& place)
{
    const Mat3 back = Transpose(place.normal_turn);
    Lights moved = lights;
    moved.sun = RotateVec3(lights.sun, back);
    for (SceneLight& light : std::span(moved.lights).first(moved.count))
        light.position = RotateVec3(light.position - place.origin, back);
    return moved;
}

// The same corner of other faces is mostly the same vertex, with the same normal.
const SceneVertex& PartProjection::FindVertex(const ModelFace& face, int corner)
{
    const auto point = static_cast<std::size_t>(face.vertex[corner]);
    const int normal = face.normal[corner];
    SceneVertex& vertex = scene.vertices[point];
    const bool is_new = vertex.use != scene.vertex_use;
    if (is_new) {
        vertex.use = scene.vertex_use;
        vertex.place = part_.place.ToCamera(part_.points[point]);
        // For a vertex at or behind the eye this gives no usable pixel, but AddFace reads x and y
        // only from the near plane on.
        const float scale = focal_ / vertex.place.z;
        vertex.x = centre_x_ + scale * vertex.place.x;
        vertex.y = centre_y_ + scale * vertex.place.y;
    }
    // The place is found once for a part, while the light is found again when a face asks for the
    // same point with another normal.
    if (is_new || vertex.normal != normal) {
        vertex.normal = normal;
        vertex.light = scene.objects[part_.object].glows
                           ? 1
                           : VertexLightIntensity(lights_, scene.light_options,
                                                  part_.normals[std::size_t(normal)],
                                                  part_.points[point], part_.place.eye);
    }
    return vertex;
}

// A vector w of the part stands for the values w r along the lines of sight r, which are (x, y, 1)
// for the camera: here are their changes along both sides of the view, and the one at its corner.
Vec3 PartProjection::Spread(const Vec3& part_vector) const
{
    // A pixel's line of sight is ((x - centre_x) / focal, (y - centre_y) / focal, 1). With a focal
    // length of 200, centre_x 160 and w = (2, 0, 1), dx is 0.01 and the corner's value -0.6, so at
    // x = 160 the value is 1, which is w.z.
    const Vec3 w = RotateVec3(part_vector, part_.place.normal_turn);
    const float dx = w.x / focal_, dy = w.y / focal_;
    return {dx, dy, w.z - centre_x_ * dx - centre_y_ * dy};
}

FacePlanes PartProjection::FindPlanes(std::size_t index) const
{
    const ModelFace& face = part_.faces->faces[index];
    const Vec3& normal = part_.faces->normals[index];
    const auto& [u_axis, v_axis] = part_.faces->axes[index];
    const Vec3 to_eye = part_.place.eye - part_.points[Point(index, 0)];

    // Vectors whose products with the axes are 1 and 0: how u and v grow on the face.
    const Vec3 cross = Cross3(u_axis, v_axis);
    // The square of the cross product's length. If the axes are parallel or zero it is 0, and the
    // whole face then takes the texture's place at its first corner.
    const float area = Dot3(cross, cross);
    const Vec3 u_way = area == 0 ? Vec3{} : Cross3(v_axis, cross) / area;
    const Vec3 v_way = area == 0 ? Vec3{} : Cross3(cross, u_axis) / area;
    const TexturePoint start = part_.texture_points.empty()
                                   ? TexturePoint{}
                                   : part_.texture_points[std::size_t(face.texture_point[0])];

    // A point of the plane at depth t along r obeys normal * r * t = -distance, so 1 / t is r
    // times normal * (-1 / distance). Being linear in r, it changes evenly over the view.
    const Vec3 q_way = normal * float(-1 / FindDistance(index));
    // u is start.u plus u_way times the way from the first corner to the point, which is to_eye +
    // r * depth. Multiplying by q cancels the depth and leaves one vector times r, so u q changes
    // evenly too.
    const Vec3 u = Spread(u_way + q_way * (start.u + Dot3(u_way, to_eye)));
    const Vec3 v = Spread(v_way + q_way * (start.v + Dot3(v_way, to_eye)));
    const Vec3 q = Spread(q_way);
    return {Values{u.x, v.x, q.x}, Values{u.y, v.y, q.y}, Values{u.z, v.z, q.z}};
}

float PartProjection::FindTexelDensity(const FacePlanes& planes, float depth) const
{
    const float area = planes.dx[kU] * planes.dy[kV] - planes.dy[kU] * planes.dx[kV];
    // The planes hold the changes of u q and v q. Multiplying each by the depth turns them into
    // changes of u and v, with q taken as even around the pixel.
    return std::abs(area) * depth * depth * float(part_.texture->width * part_.texture->height);
}

// ---------------------------------------------------------------- a face's spans

Corner PartProjection::MeetNearPlane(const SceneVertex& hidden, const SceneVertex& visible) const
{
    // The hidden end is nearer than the plane and the visible one is not, so the divisor is above
    // 0. Callers pass the hidden end first, whichever way the edge runs.
    const float part = (kNearPlane - hidden.place.z) / (visible.place.z - hidden.place.z);
    const Vec3 place = hidden.place + (visible.place - hidden.place) * part;
    return {centre_x_ + focal_ * place.x, centre_y_ + focal_ * place.y,
            hidden.light + (visible.light - hidden.light) * part};
}

void PartProjection::AddFace(std::size_t index)
{
    const ModelFace& face = part_.faces->faces[index];
    const int count = face.Corners();
    std::array<Corner, 5> corners;
    std::size_t used = 0;
    float nearest = 0, farthest = std::numeric_limits<float>::max(), q_sum = 0;
    // Starting from the last corner covers the edge that closes the outline. These are copies, as
    // FindVertex may change the light of a shared vertex.
    SceneVertex before = FindVertex(face, count - 1);
    for (int i = 0; i < count; ++i) {
        const SceneVertex vertex = FindVertex(face, i);
        const bool is_visible = vertex.place.z >= kNearPlane;
        if (is_visible != (before.place.z >= kNearPlane))
            corners[used++] =
                is_visible ? MeetNearPlane(before, vertex) : MeetNearPlane(vertex, before);
        if (is_visible) corners[used++] = {vertex.x, vertex.y, vertex.light};
        // Hidden corners count as lying on the near plane, where the face is cut, so the range
        // from farthest to nearest fits the part that shows.
        const float q = 1 / std::max(vertex.place.z, kNearPlane);
        nearest = std::max(nearest, q);
        farthest = std::min(farthest, q);
        q_sum += q;
        before = vertex;
    }
    if (used < 3) return;

    const FacePlanes planes = FindPlanes(index);
    // The part is the last one, as AddPartToScene adds it before its faces. The depth is one over
    // the mean q: corners at 2, 2, 4 and 4 give 4 / 1.5, about 2.7.
    const SceneFace shown{planes, int(scene.parts.size()) - 1, int(index),
                          FindTexelDensity(planes, float(count) / q_sum)};
    const auto outline = std::span(corners).first(used);
    if (scene.on_device) {
        DrawFaceHardware(shown, *part_.texture, scene.objects[part_.object].glows, outline);
        return;
    }
    // Both lists begin with the cockpit and grow together here, so a span's face number fits
    // either.
    scene.faces.push_back(shown);
    InsertSpans(
        scene.rows.AddFace({planes.dx[kQ], planes.dy[kQ], planes.origin[kQ], nearest, farthest}),
        outline);
}

void IncludeEdge(std::span<RowEnds> rows, const Corner& a, const Corner& b)
{
    const auto& [upper, lower] = a.y <= b.y ? std::tie(a, b) : std::tie(b, a);
    const int first = ToPixel(upper.y, int(rows.size())), end = ToPixel(lower.y, int(rows.size()));
    // Level edges end here, so the height is never 0 below.
    if (first >= end) return;
    // Corners may lie millions of pixels outside.
    const double height = double(lower.y) - upper.y, start = upper.y;
    const double slope = (double(lower.x) - upper.x) / height;
    const double light_slope = (double(lower.light) - upper.light) / height;
    for (int row = first; row < end; ++row)
        rows[std::size_t(row)].Include(float(upper.x + (row - start) * slope),
                                       float(upper.light + (row - start) * light_slope));
}

void PartProjection::InsertSpans(int face, std::span<const Corner> corners)
{
    const auto [upper, lower] = std::ranges::minmax(corners, {}, &Corner::y);
    const int height = scene.viewport.height, width = scene.viewport.width;
    const int first_row = ToPixel(upper.y, height), end_row = ToPixel(lower.y, height);
    const std::span<RowEnds> rows = scene.row_ends;
    std::fill(rows.begin() + first_row, rows.begin() + end_row, RowEnds{});
    for (std::size_t i = 0; i < corners.size(); ++i)
        IncludeEdge(rows, corners[i], corners[i + 1 < corners.size() ? i + 1 : 0]);

    for (int row = first_row; row < end_row; ++row) {
        if (engine_options.skip_odd_lines && row & 1) continue;
        const RowEnds& ends = rows[std::size_t(row)];
        const int first = ToPixel(ends.left, width), end = ToPixel(ends.right, width);
        // Rows that no edge reached end here, as their left is still beyond their right. In what
        // passes, right is greater than left, so the slope's divisor is not 0.
        if (first >= end) continue;
        const float slope = (ends.right_light - ends.left_light) / (ends.right - ends.left);
        // The light is moved from the edge to the first column shown: with the left end at -20,
        // column 0 gets 20 steps of the slope.
        scene.rows.InsertSpan(row, {.first = first,
                                    .end = end,
                                    .face = face,
                                    .light = ends.left_light + (float(first) - ends.left) * slope,
                                    .light_slope = slope});
    }
}

}  // namespace

void AllocSceneBuffers()
{
    auto white = LoadTextureImage({});
    FitTextureToDisplay(*white);
    scene.white = std::move(white);
    scene.parts.reserve(kMostParts);
    scene.faces.reserve(kMostFaces + 1);
    scene.vertices.resize(static_cast<std::size_t>(model_max_vertices));
}

void BeginSceneFrame(const SceneView& view, bool clear)
{
    // Without `clear` the rows and faces stay, so new faces still meet the old ones, and only the
    // mark between old and new moves.
    scene.first_new_face = scene.faces.size();
    if (!clear) return;
    scene.viewport = view.viewport;
    scene.light_options = {engine_options.diffuse_on, engine_options.specular_on,
                           flight_display.hardware_3d};
    scene.on_device = flight_display.hardware_3d;
    FitBuffers();
    scene.objects.clear();
    scene.parts.clear();
    scene.faces.assign(1, SceneFace());
    scene.first_new_face = 1;
    if (scene.on_device) return BeginHardwareFrame(view);
    scene.rows.Begin(view.viewport.height);
    ForEachCoveredRun(
        view, [](int row, int first, int end) { scene.rows.AppendCockpit(row, first, end); });
}

void AddPartToScene(const ScenePart& part)
{
    const std::size_t count = part.faces->faces.size();
    // A part is taken whole or not at all, and its faces that are turned away count as well. The 1
    // is the cockpit.
    if (scene.parts.size() == kMostParts || scene.faces.size() - 1 + count > kMostFaces) return;
    const std::size_t faces_before = scene.faces.size();
    scene.parts.push_back(part);
    PartProjection projection(scene.parts.back());
    for (std::size_t face = 0; face < count; ++face)
        if (projection.IsVisible(face)) projection.AddFace(face);
    // A part without stored faces gives its place back. On a device that is every part, as AddFace
    // stores none there.
    if (scene.faces.size() == faces_before) scene.parts.pop_back();
}
