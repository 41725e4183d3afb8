/*
 * Builds a camera's rows from angles, turns world offsets into camera space and projects them to
 * pixels. The projection, and the shorter form of ToCamera, read the shared current camera, so it
 * must be set first. A point whose depth is not above 0 has to be clipped before it is projected.
 */
#include "player/camera.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

Camera camera;

namespace {

std::int32_t DotWide(const Vector32& row, const Vector32& offset)
{
    const auto term = [](std::int32_t a, std::int32_t b) {
        // The product needs 64 bits. The terms are added unsigned, so a sum that is too large
        // wraps round instead of being a signed overflow.
        return static_cast<std::uint32_t>(std::int64_t{a} * b >> 15);
    };
    return static_cast<std::int32_t>(term(row.x, offset.x) + term(row.y, offset.y) +
                                     term(row.z, offset.z));
}

// Returns how many pixels a point lies from the middle of the view.
std::int64_t Project(int coordinate, int depth)
{
    constexpr std::uint64_t kFarthest = 0x7fffff00;
    const int shift = camera.viewport.projection_shift;
    const std::uint64_t size = static_cast<std::uint64_t>(std::llabs(coordinate)) << shift;
    // With shift 9, coordinate 100 at depth 200 gives (51200 + 256) / 200 = 257. The sign is put
    // back afterwards, so both sides of the middle round alike.
    const std::uint64_t distance = (size + (1u << shift) / 2) / static_cast<std::uint32_t>(depth);
    const auto held = static_cast<std::int64_t>(std::min(distance, kFarthest));
    return coordinate < 0 ? -held : held;
}

int ToPixel(std::int64_t position)
{
    // Project stops 255 short of the largest int, so adding the centre can still pass it.
    return static_cast<int>(std::min<std::int64_t>(position, std::numeric_limits<int>::max()));
}

}  // namespace

CameraRows MakeViewRows(std::uint16_t roll, std::uint16_t pitch, std::uint16_t yaw,
                        std::uint16_t look_pitch, std::uint16_t look_turn)
{
    Basis view = MakeObjectBasis(roll, pitch, yaw);
    // Turning two axes round together is a half turn about `right`, so the basis stays a rotation
    // and is not mirrored.
    view.back = view.back * -1;  // from here on, `back` points forward and `up` down
    view.up = view.up * -1;
    RotateAboutAxis(view, view.up, look_turn);
    RotateAboutAxis(view, view.right, look_pitch);
    return {view.right, view.up, view.back};
}

Vector32 ToCamera(const CameraRows& rows, const Vector32& world_offset)
{
    return {DotWide(rows.x, world_offset), DotWide(rows.y, world_offset),
            DotWide(rows.depth, world_offset)};
}

Vector32 ToCamera(const Vector32& world_offset)
{
    return ToCamera(camera.rows, world_offset);
}

CameraRows GetCameraRowsInObject(const Basis& object)
{
    const auto turn = [&object](const Vector32& row) {
        return Vector32{DotSaturated(row, object.right), DotSaturated(row, object.back),
                        DotSaturated(row, object.up)};
    };
    return {turn(camera.rows.x), turn(camera.rows.y), turn(camera.rows.depth)};
}

int ProjectScreenX(int x, int depth)
{
    return ToPixel(Project(x, depth) + camera.viewport.CentreX());
}

int ProjectScreenY(int y, int depth)
{
    return ToPixel(Project(y, depth) + camera.viewport.CentreY() + camera.viewport.vertical_offset);
}

Vector32 ClipToNearPlane(const Vector32& point, const Vector32& other)
{
    const auto move = [&](std::int32_t from, std::int32_t to) {
        // The crossing is worked out for depth 0 and then given depth 1, because projection
        // divides by depth. From z -100 to 300 and x 0 to 400, the way is 100 * 400 / 400 = 100.
        // `other` must lie at a greater depth than `point`.
        const std::int32_t way = MulDiv64(-point.z, std::abs(to - from), other.z - point.z);
        return from < to ? from + way : from - way;
    };
    return {move(point.x, other.x), move(point.y, other.y), 1};
}
