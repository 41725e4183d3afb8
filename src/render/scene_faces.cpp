/*
 * Takes the faces of a model part that look towards the eye, projects and lights their corners,
 * cuts them at the near plane, and passes them on to the graphics device or to the span lists.
 * AddPartToScene first stores the part in the scene, then runs a PartProjection over its faces.
 * Corners are kept in scene.vertices, which all parts share, so one projection must be finished
 * before the next is made. Culling, lighting and texture gradients are worked out in the part's
 * own axes, with the eye and the lights moved there.
 */
#include "render/scene_faces.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "render/hardware/hardware.h"
#include "render/span/scene_spans.h"

namespace {

struct FaceCorner : SceneVertex {
    TexturePoint texture;

    bool IsInFront() const { return place.z >= kNearPlane; }
};

// Returns false if a value is infinite or no number. The nodes of a model may scale or move its
// faces that far, and its file may hold such normals and texture points.
bool IsFinite(std::span<const Corner> corners, const FacePlanes& planes)
{
    // One sum tests everything: an infinity or NaN stays in it, and opposite infinities add up to
    // NaN.
    const Values all = planes.dx + planes.dy + planes.origin;
    float sum = all[kU] + all[kV] + all[kQ];
    for (const auto& [x, y, light, q, uq, vq] : corners) sum += x + y + light + q + uq + vq;
    return std::isfinite(sum);
}

class PartProjection {
public:
    explicit PartProjection(const ScenePart& part)
        : part_(part),
          focal_(scene.viewport.ProjectionScale()),
          centre_x_(float(scene.viewport.CentreX())),
          centre_y_(float(scene.viewport.CentreY() + scene.viewport.vertical_offset)),
          lights_(MoveLights(scene.objects[part.object].lights, part.place))
    {
        // A new number makes all stored vertices stale at once, without clearing them.
        ++scene.vertex_use;
        if (scene.vertices.size() < part.points.size()) scene.vertices.resize(part.points.size());
    }

    // Must hold before AddFace is called, because FindPlanes divides by this distance.
    bool FacesEye(std::size_t index) const { return FindEyeDistance(index) > kEdgeOn; }
    void AddFace(std::size_t index);

private:
    // A face whose plane passes the eye at a smaller distance looks like a line.
    static constexpr double kEdgeOn = 1e-3;

    // Returns the distance from the face's plane to the eye, below 0 behind the face.
    double FindEyeDistance(std::size_t index) const
    {
        // With the eye at 0, a corner at z = 10 and the normal (0, 0, -1), the result is 10: the
        // face looks at the eye.
        const Vec3& n = part_.faces->normals[index];
        const Vec3& corner = GetFirstCorner(index);
        return (double(part_.place.eye.x) - corner.x) * n.x +
               (double(part_.place.eye.y) - corner.y) * n.y +
               (double(part_.place.eye.z) - corner.z) * n.z;
    }
    const Vec3& GetFirstCorner(std::size_t index) const
    {
        return part_.points[static_cast<std::size_t>(part_.faces->faces[index].vertex[0])];
    }
    TexturePoint GetTexturePoint(const ModelFace& face, int corner) const
    {
        // A part without texture points has no valid indices, so its corners share a default
        // point.
        if (part_.texture_points.empty()) return {};
        return part_.texture_points[std::size_t(face.texture_point[corner])];
    }

    static Lights MoveLights(const Lights& lights, const Placement& place);
    const SceneVertex& FindVertex(const ModelFace& face, int corner);
    FacePlanes FindPlanes(std::size_t index) const;
    Vec3 MakeViewPlane(const Vec3& part_vector) const;
    float FindTexelDensity(const FacePlanes& planes, float depth) const;
    FaceCorner FindCorner(const ModelFace& face, int corner);
    Corner MeetNearPlane(const FaceCorner& hidden, const FaceCorner& visible) const;

    const ScenePart& part_;
    float focal_, centre_x_, centre_y_;
    Lights lights_;  // in the part's axes
};

Lights PartProjection::MoveLights(const Lights& lights, const Placement& place)
{
    // normal_turn is divided by each scale that turn is multiplied by, so its transpose undoes
    // turn, scaling included. The sun is a direction and is only rotated; the other lights have
    // positions and lose the origin first.
    const Mat3 back = Transpose(place.normal_turn);
    Lights moved = lights;
    moved.sun = RotateVec3(lights.sun, back);
    for (SceneLight& light : std::span(moved.lights).first(moved.count))
        light.position = RotateVec3(light.position - place.origin, back);
    return moved;
}

// Projects a corner once for all faces, and lights it once for all that share its normal.
const SceneVertex& PartProjection::FindVertex(const ModelFace& face, int corner)
{
    const auto point = static_cast<std::size_t>(face.vertex[corner]);
    const int normal = face.normal[corner];
    SceneVertex& vertex = scene.vertices[point];
    const bool is_new = vertex.use != scene.vertex_use;
    if (is_new) {
        vertex.use = scene.vertex_use;
        vertex.place = part_.place.ToCamera(part_.points[point]);
        // z may be 0 or negative here. AddFace uses x and y only for corners in front of the near
        // plane.
        const float scale = focal_ / vertex.place.z;
        vertex.x = centre_x_ + scale * vertex.place.x;
        vertex.y = centre_y_ + scale * vertex.place.y;
    }
    // A point shared by faces with normals 3 and 7 is projected once but lit again whenever the
    // normal changes.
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

// The product of a vector of the part with the line of sight through a pixel, which is (x, y, 1) in
// the camera's axes, changes evenly over the view. Returns its steps to the right and down, and its
// value at the top left corner.
Vec3 PartProjection::MakeViewPlane(const Vec3& part_vector) const
{
    // Gradients turn like normals, hence normal_turn. With focal length 200, centre 100 and w =
    // (2, 0, 1), dx is 0.01 and the value at the left edge 0, which gives w.z = 1 again at the
    // centre column.
    const Vec3 w = RotateVec3(part_vector, part_.place.normal_turn);
    const float dx = w.x / focal_, dy = w.y / focal_;
    return {dx, dy, w.z - centre_x_ * dx - centre_y_ * dy};
}

FacePlanes PartProjection::FindPlanes(std::size_t index) const
{
    const ModelFace& face = part_.faces->faces[index];
    const Vec3& normal = part_.faces->normals[index];
    const auto& [u_axis, v_axis] = part_.faces->axes[index];
    const Vec3 to_eye = part_.place.eye - GetFirstCorner(index);

    // The gradients of u and v on the face: their products with the two axes are 1 and 0.
    const Vec3 cross = Cross3(u_axis, v_axis);
    const float area = Dot3(cross, cross);
    // If the axes are parallel or zero, the gradients stay 0 and the whole face shows the texture
    // point of its first corner.
    const Vec3 u_gradient = area == 0 ? Vec3{} : Cross3(v_axis, cross) / area;
    const Vec3 v_gradient = area == 0 ? Vec3{} : Cross3(cross, u_axis) / area;
    const TexturePoint start = GetTexturePoint(face, 0);

    // Along a line of sight this gives q = 1 / z, which is even over the view, as u and v
    // themselves are not.
    const Vec3 q_gradient = normal * float(-1 / FindEyeDistance(index));
    // u at a point is start.u plus the gradient times its offset from the first corner. Going by
    // way of the eye splits that offset into to_eye and the line of sight, and dividing by z
    // leaves this sum for u * q.
    const Vec3 u = MakeViewPlane(u_gradient + q_gradient * (start.u + Dot3(u_gradient, to_eye)));
    const Vec3 v = MakeViewPlane(v_gradient + q_gradient * (start.v + Dot3(v_gradient, to_eye)));
    const Vec3 q = MakeViewPlane(q_gradient);
    return {Values{u.x, v.x, q.x}, Values{u.y, v.y, q.y}, Values{u.z, v.z, q.z}};
}

float PartProjection::FindTexelDensity(const FacePlanes& planes, float depth) const
{
    // Texels per pixel, taking q as constant over the face. Steps of 0.001 in both directions at
    // depth 10 on a 64 x 64 texture give 0.000001 * 100 * 4096, about 0.41.
    const float area = planes.dx[kU] * planes.dy[kV] - planes.dy[kU] * planes.dx[kV];
    return std::abs(area) * depth * depth * float(part_.texture->width * part_.texture->height);
}

FaceCorner PartProjection::FindCorner(const ModelFace& face, int corner)
{
    // Returns a copy, because a later FindVertex with another normal overwrites the light of the
    // shared vertex.
    return {FindVertex(face, corner), GetTexturePoint(face, corner)};
}

Corner PartProjection::MeetNearPlane(const FaceCorner& hidden, const FaceCorner& visible) const
{
    // The arguments must keep their order: hidden lies before the plane and visible on or behind
    // it, so the divisor is above 0 and part lies between 0 and 1.
    const float part = (kNearPlane - hidden.place.z) / (visible.place.z - hidden.place.z);
    const auto between = [part](auto from, auto to) { return from + (to - from) * part; };
    const Vec3 place = between(hidden.place, visible.place);
    constexpr float kNearest = 1 / kNearPlane;
    return {centre_x_ + focal_ * place.x,
            centre_y_ + focal_ * place.y,
            between(hidden.light, visible.light),
            kNearest,
            between(hidden.texture.u, visible.texture.u) * kNearest,
            between(hidden.texture.v, visible.texture.v) * kNearest};
}

void PartProjection::AddFace(std::size_t index)
{
    const ModelFace& face = part_.faces->faces[index];
    const int count = face.Corners();
    std::array<Corner, kMostCorners> corners;
    std::size_t used = 0;
    float nearest = 0, farthest = std::numeric_limits<float>::max(), q_sum = 0;
    // Starting from the last corner makes the closing edge go through the same test as the others.
    FaceCorner before = FindCorner(face, count - 1);
    for (int i = 0; i < count; ++i) {
        const FaceCorner corner = FindCorner(face, i);
        // Corners before the near plane count as lying on it, which keeps q finite and positive
        // for the range and the mean.
        const float q = 1 / std::max(corner.place.z, kNearPlane);
        // The crossing goes in ahead of the corner to keep the outline in order. A triangle with
        // one hidden corner becomes four corners, with two hidden it stays at three.
        if (corner.IsInFront() != before.IsInFront())
            corners[used++] =
                corner.IsInFront() ? MeetNearPlane(before, corner) : MeetNearPlane(corner, before);
        if (corner.IsInFront())
            corners[used++] = {
                corner.x, corner.y, corner.light, q, corner.texture.u * q, corner.texture.v * q};
        nearest = std::max(nearest, q);
        farthest = std::min(farthest, q);
        q_sum += q;
        before = corner;
    }
    // A face wholly before the near plane leaves no corners.
    if (used < 3) return;

    const FacePlanes planes = FindPlanes(index);
    const auto outline = std::span(corners).first(used);
    if (!IsFinite(outline, planes)) return;
    // The depth is the harmonic mean of the corners: depths 10, 10, 20 and 20 give 4 / 0.3, about
    // 13.3.
    const float density = FindTexelDensity(planes, float(count) / q_sum);
    // Faces drawn on the device are not counted, so AddPartToScene takes their part off the list
    // again.
    if (scene.on_device) return DrawFaceHardware(part_, density, outline);
    ++scene.face_count;
    // The face refers to its part by index, so the part must be the last in the list while its
    // faces are added.
    AddFaceSpans({planes, int(scene.parts.size()) - 1, int(index), density},
                 {planes.dx[kQ], planes.dy[kQ], planes.origin[kQ], nearest, farthest}, outline);
}

}  // namespace

void AddPartToScene(const ScenePart& part)
{
    const std::size_t count = part.faces->faces.size();
    // Counts all faces, even those turned away, so the limit cannot be passed halfway; a part that
    // might not fit is left out whole.
    if (scene.parts.size() == kMostParts || scene.face_count + count > kMostFaces) return;
    const std::size_t faces_before = scene.face_count;
    scene.parts.push_back(part);
    // The projection keeps a reference to the stored part, so nothing may be added to scene.parts
    // while it works.
    PartProjection projection(scene.parts.back());
    for (std::size_t face = 0; face < count; ++face)
        if (projection.FacesEye(face)) projection.AddFace(face);
    if (scene.face_count == faces_before) scene.parts.pop_back();
}
