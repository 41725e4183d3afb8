// The camera of each player, once a frame: in the craft, outside of it, or over the map.
#include <algorithm>
#include <cstdlib>

#include "player/camera.h"
#include "player/views.h"
#include "world/jump_stage.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

// The camera stays where it is and turns after the player's craft, which has left it behind.
void WatchCraft(PlayerRecord& player)
{
    // Without a craft the camera keeps its last angles.
    if (player.craft_row >= 0) TurnCameraTowards(player, player.craft_row);
    camera.rows = GetCameraRows(player);
}

// The angles are copied first, as the rows come from them and the position from the rows. The
// object's size is added to the distance, so a large object does not swallow the camera.
void Chase(PlayerRecord& player)
{
    const int row = player.view_object;
    TurnCameraLike(player, row);
    camera.rows = GetCameraRows(player);
    const int size = object_types[world.objects[row].type].size;
    player.camera_position =
        GoAlong(world.objects[row].position, camera.rows.depth, -(player.camera_distance + size));
}

void Ride(PlayerRecord& player, int slot)
{
    const SpaceObject& object = world.objects[player.view_object];
    TurnCameraLike(player, player.view_object);
    camera.rows = GetCameraRows(player);
    player.camera_position = object.position;
    // The offset of the eye counts in the player's own craft and not in another object he rides
    // with. It is added unturned, so it must already be in the directions of the world.
    if (object.player == slot)
        player.camera_position = Vector32(player.camera_position) + Vector32(player.eye_offset);
}

// A craft that jumps out runs away from its pilot's eye, which falls behind and rolls.
void FallBehind(PlayerRecord& player, int slot)
{
    constexpr int kRollBegins = 590, kRollPerTick = 8;
    const int ticks = player.hyperspace_ticks;
    if (player.hyperspace_stage != kJumping || ticks < kLeftBehind) return;
    // Runs once for a jump as long as view_object stays empty; from then on PlaceCamera goes
    // through WatchCraft. The row is cleared after SetPlayerView, so it ends empty whatever that
    // call does to it.
    if (player.view_object != kNoRow) {
        player.external_view = 1;
        SetPlayerView(PlayerView::Outside, slot);
        player.view_object = kNoRow;
    }
    if (!IsCraft(player.craft_row)) return;
    // Ten ticks after the roll begins, at 600, it is 10 * 8 = 80.
    const int roll = ticks < kRollBegins ? 0 : (ticks - kRollBegins) * kRollPerTick;
    camera.rows = MakeViewRows(static_cast<std::uint16_t>(roll), kLevel, 0);
    const SpaceObject& craft = world.objects[player.craft_row];
    // The lag grows with the square of the ticks, 100 after 10 and 400 after 20, and stays the
    // same after one second. Since just y is set, the eye keeps its place to the side and in
    // height.
    const int way = std::min(ticks - kLeftBehind, kTicksPerSecond);
    player.camera_position.y = craft.position.y - object_types[craft.type].size - way * way;
}

// ---- Looking at an object

// Keeps the direction, and brings each part within 16 bits.
Vector32 Shorten(Vector32 way)
{
    const auto is_long = [](std::int32_t part) { return part != static_cast<std::int16_t>(part); };
    // All three parts are halved together: a part of 100000 takes two rounds to reach 25000.
    // Negative parts settle at -1 at the least, so the loop ends.
    while (is_long(way.x) || is_long(way.y) || is_long(way.z))
        way = {way.x >> 1, way.y >> 1, way.z >> 1};
    return way;
}

int GetApparentSize(int row)
{
    if (!IsCraft(row)) return object_types[world.objects[row].type].size;
    const CraftTypeRecord& type = GetCraftType(world.craft[row]);
    const std::int16_t(&size)[3] = type.formation_size;
    const int smallest = std::min({size[0], size[1], size[2]});
    // Takes the mean of the two larger measures and then scales it: 100, 40 and 60 with a shift of
    // 1 give 160 / 2 = 80, then 160.
    return (size[0] + size[1] + size[2] - smallest) / 2 << type.size_shift;
}

// Returns the distance from which the object is about as high as the window, or without one as a
// quarter of the view.
int GetViewDistance(int row, int mode, int window_height)
{
    // A window height of 0 means no window, so the division below never meets a zero from here.
    const int height = window_height         ? window_height
                       : mode == k320Picture ? 60
                       : mode == k480Picture ? 100
                                             : 144;
    const int projection_shift = mode == k640Picture || mode == k480Picture ? 9 : 8;
    // Size 400 without a window gives 204800 / 144 = 1422 in the largest picture, and with the
    // added quarter 1777. In the 480 picture it gives 2048.
    const std::int64_t distance = (std::int64_t{GetApparentSize(row)} << projection_shift) / height;
    // The largest picture shows the object a fifth smaller.
    return static_cast<int>(mode == k640Picture ? distance + distance / 4 : distance);
}

}  // namespace

CameraRows GetCameraRows(const PlayerRecord& player)
{
    return MakeViewRows(player.camera_roll, player.camera_pitch, player.camera_heading,
                        static_cast<std::uint16_t>(player.look_pitch),
                        static_cast<std::uint16_t>(player.look_yaw));
}

void TurnCameraLike(PlayerRecord& player, int row)
{
    const SpaceObject& object = world.objects[row];
    player.camera_roll = object.roll;
    player.camera_pitch = object.pitch;
    player.camera_heading = object.heading;
}

// Measures from camera_position, so the position has to be set before the call. The look angles
// stay and still count in GetCameraRows.
void TurnCameraTowards(PlayerRecord& player, int row)
{
    const Vector32 way = world.objects[row].position - Vector32(player.camera_position);
    const Direction direction = VectorToAngles(way);
    player.camera_roll = 0;
    player.camera_pitch = direction.pitch;
    player.camera_heading = direction.heading;
}

Vector32 GoAlong(const Vector32& from, const Vector32& row, std::int32_t distance)
{
    const auto go = [&](std::int32_t place, std::int32_t part) {
        // The parts of a row have 15 bits after the point, so 32768 would be 1: a distance of 1000
        // along a part of 16384 goes 500. The product needs 64 bits, and a negative distance goes
        // backwards.
        return static_cast<std::int32_t>(place + (std::int64_t{distance} * part >> 15));
    };
    return {go(from.x, row.x), go(from.y, row.y), go(from.z, row.z)};
}

// The first case that fits places the camera: the map goes before all views, and a missing object
// before the views that read its row.
void PlaceCamera(int slot)
{
    PlayerRecord& player = world.players[slot];
    // The view of the target follows it from behind once the stick steers the camera.
    const bool chases = player.target_view ? player.steers_camera : player.external_view;
    if (player.map_mode) {
        UpdateMapCamera(slot);
    } else if (player.view_object == kNoRow) {
        WatchCraft(player);
    } else if (chases) {
        Chase(player);
    } else if (player.target_view) {
        LookAtObject(player.view_object, slot);
    } else {
        Ride(player, slot);
    }
    // Comes after the views because it replaces their rows and position during a jump, and before
    // the eye is copied.
    FallBehind(player, slot);
    camera.eye = player.camera_position;
}

// The players share one camera, so the local player comes last and it is his view that remains in
// it. The others still get their own positions and angles in their records.
void PlaceCameras()
{
    for (int slot = 0; slot < kPlayers; ++slot)
        if (slot != local_flight.player && world.players[slot].state != PlayerState::Absent)
            PlaceCamera(slot);
    PlaceCamera(local_flight.player);
}

void LookAtObject(int row, int slot, int window_height)
{
    PlayerRecord& player = world.players[slot];
    const SpaceObject* craft =
        !player.map_mode && player.craft_row >= 0 ? &world.objects[player.craft_row] : nullptr;
    // The craft's attitude is the base off the map, so the picture rolls with the craft. On the
    // map, or without a craft, the camera's own angles and place serve.
    const Attitude base =
        craft ? Attitude{craft->heading, craft->pitch, craft->roll}
              : Attitude{player.camera_heading, player.camera_pitch, player.camera_roll};
    const Vector32 target = world.objects[row].position;
    const Vector32 eye = craft ? craft->position : player.camera_position;

    const CameraRows ahead = MakeViewRows(base.roll, base.pitch, base.heading);
    const Vector32 way = ToCamera(ahead, Shorten(target - eye));
    // Changes from the camera's axes to those of the angles: ahead, z, takes the place of north,
    // and y is negated because it points down. The result is the look relative to the base.
    const Direction look = VectorToAngles(way.x, way.z, -way.y);
    camera.rows = MakeViewRows(base.roll, base.pitch, base.heading,
                               static_cast<std::uint16_t>(kLevel - look.pitch), look.heading);
    // Backs away from the target along the new line of sight, which puts the target in the middle.
    // The former position has served as the eye by now and may be overwritten.
    player.camera_position = GoAlong(target, camera.rows.depth,
                                     -GetViewDistance(row, player.display_mode, window_height));
    // Set here too, so that a caller other than PlaceCamera gets a complete camera.
    camera.eye = player.camera_position;
}
