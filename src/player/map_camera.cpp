// The camera over the map. It flies freely, follows an object, or looks straight down; on the way
// between these it tilts for half a second.
#include <algorithm>
#include <cstdlib>

#include "player/camera.h"
#include "player/views.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

// Turns the camera itself to where the player looks, so that he looks straight ahead again.
void FoldLookAngles(PlayerRecord& player)
{
    // With no look angles there is nothing to fold, and the way through a vector and back could
    // round the camera's pitch and heading.
    if (player.look_pitch == 0 && player.look_yaw == 0) return;
    const Vector32 ahead = GetCameraRows(player).depth;
    const Direction direction = VectorToAngles(ahead);
    player.camera_pitch = direction.pitch;
    player.camera_heading = direction.heading;
    // The angles are cleared after the direction has been taken from them; now the camera's own
    // pitch and heading hold their share.
    player.look_pitch = player.look_yaw = 0;
}

void TurnNorth(PlayerRecord& player)
{
    player.camera_roll = player.camera_heading = 0;
    player.camera_pitch = kLevel;
}

std::int16_t GetTilt(const PlayerRecord& player)
{
    // The low bits of map_mode count the transition: none set gives 0, half the count an eighth of
    // a turn down, and the full count a quarter turn, straight down. Multiplying before dividing
    // keeps the steps between.
    return static_cast<std::int16_t>((player.map_mode & kMapTransition) * -kQuarterTurn /
                                     kMapTransition);
}

// Tilts a free camera by how far its transition has come. A camera that follows an object eases its
// look angles instead.
void TiltCamera(PlayerRecord& player)
{
    TurnNorth(player);
    player.look_pitch = GetTilt(player);
    player.look_yaw = 0;
}

// Turns the angle about halfway to the goal, the shorter way round.
std::int16_t EaseAngle(std::int16_t angle, int goal)
{
    constexpr int kLeast = 16, kMost = 4096;
    // The cast to 16 bits picks the shorter way round: from 32000 to -32000 the difference of
    // -64000 becomes 1536, so the angle goes 768 onward across the wrap.
    const int rest = static_cast<std::int16_t>(goal - angle);
    // The way is at least 16, at most 4096 and never past the goal: a rest of 20 goes 16 and then
    // the last 4, while a rest of 20000 goes 4096.
    const int way = std::min(std::clamp(std::abs(rest) / 2, kLeast, kMost), std::abs(rest));
    return static_cast<std::int16_t>(rest < 0 ? angle - way : angle + way);
}

Viewport GetViewport(int picture_size)
{
    if (picture_size == k320Picture) return {320, 240, 0, 0, 8};
    if (picture_size == k480Picture) return {480, 360};
    return {640, 480};
}

}  // namespace

// Works from the player's record alone and changes nothing, so FindNearestInView can use it for a
// player whose picture is not the one in camera. A free camera in transition looks north by its
// tilt whatever its recorded angles are, and a watched object sets the direction on a tilted map
// without the look angles.
CameraRows GetMapCameraRows(const PlayerRecord& player)
{
    if (player.map_mode != kTiltedMap && player.view_object == kNoRow)
        return MakeViewRows(0, kLevel, 0, static_cast<std::uint16_t>(GetTilt(player)));
    if (player.map_mode == kTiltedMap && player.watched_object != kNoRow) {
        const Direction direction = VectorToAngles(world.objects[player.watched_object].position -
                                                   Vector32(player.camera_position));
        return MakeViewRows(0, direction.pitch, direction.heading);
    }
    return GetCameraRows(player);
}

int GetNearestDistance(int row)
{
    constexpr int kMargin = 512;
    return object_types[world.objects[row].type].size + kMargin;
}

// The order matters: the angles are set first, the position behind a followed object is derived
// from them, and the turn towards a watched object comes after that, as it is measured from the
// new position. The rows are made last.
void UpdateMapCamera(int slot)
{
    PlayerRecord& player = world.players[slot];
    if (player.view_object != kNoRow) {
        TurnCameraLike(player, player.view_object);
        // Replaces the angles just copied from the object, so that its turns do not turn a map
        // that is going flat or is flat.
        if (player.map_mode & kMapReturnsFlat) TurnNorth(player);
        player.camera_position = GoAlong(world.objects[player.view_object].position,
                                         GetCameraRows(player).depth, -player.camera_distance);
    } else if (player.map_mode != kTiltedMap) {
        TiltCamera(player);
    } else {
        FoldLookAngles(player);
    }
    if (player.map_mode == kTiltedMap && player.watched_object != kNoRow)
        TurnCameraTowards(player, player.watched_object);
    camera.rows = GetMapCameraRows(player);
}

// Moves the count in map_mode by the ticks and stops at either end; kMapReturnsFlat tells the
// direction and is kept. A free camera takes its tilt straight from the count, while a following
// one eases its look angles and is set free on reaching the flat map.
void MoveMapTransition(PlayerRecord& player, int ticks, bool holds_look)
{
    constexpr int kTicksPerEase = 8, kStraightDown = -kQuarterTurn;
    const bool rises = player.map_mode & kMapReturnsFlat;
    const int risen = player.map_mode & kMapTransition;
    const int next = rises ? std::min<int>(risen + ticks, kMapTransition)
                           : std::max<int>(risen - ticks, kTiltedMap);
    player.map_mode = static_cast<std::uint8_t>(next | (rises ? kMapReturnsFlat : 0));
    if (player.view_object == kNoRow) {
        if (player.map_mode != kTiltedMap) TiltCamera(player);
        // Clears what is left of the tilt on arrival. The test of risen leaves the look angles
        // alone on a map that was tilted already.
        if (next == kTiltedMap && risen != kTiltedMap) player.look_pitch = 0;
        return;
    }
    // Counts the multiples of 8 ticks that were passed, so the pace does not depend on the length
    // of a step: from 6 to 10 gives one ease, from 10 to 14 none.
    const int eases = holds_look ? 0 : std::abs(next / kTicksPerEase - risen / kTicksPerEase);
    for (int i = 0; i < eases; ++i) {
        player.look_yaw = EaseAngle(player.look_yaw, 0);
        player.look_pitch = EaseAngle(player.look_pitch, rises ? kStraightDown : 0);
    }
    if (player.map_mode != kFlatMap) return;
    // The camera lets go of the object right above it, at the distance it had. The object's row is
    // read before it is cleared, and since it is cleared this happens once.
    player.camera_position = world.objects[player.view_object].position;
    player.camera_position.z += player.camera_distance;
    player.view_object = kNoRow;
    TiltCamera(player);
}

void RotateMapView(PlayerRecord& player, int pitch_step, int turn_step, bool rolls)
{
    Basis basis = MakeObjectBasis(player.camera_roll, player.camera_pitch, player.camera_heading);
    // Negative steps wrap to the same angle in 16 bits: -16 becomes 65520. When turn_step is meant
    // as a roll, the basis gets no turn and the step is added to the finished roll instead.
    TurnBasis(basis, static_cast<std::uint16_t>(pitch_step),
              static_cast<std::uint16_t>(rolls ? 0 : turn_step));
    const Attitude attitude = GetAttitude(basis);
    player.camera_heading = attitude.heading;
    player.camera_pitch = attitude.pitch;
    player.camera_roll = static_cast<std::uint16_t>(attitude.roll + (rolls ? turn_step : 0));
}

// Takes a place in the camera's own axes, with z ahead, and accepts 45 degrees to each side plus a
// margin. The margin is the radius or a sixteenth of the reach, whichever is larger: at z 16000
// and radius 100 the reach is 16100, the margin 1006, and x may go up to 17106. The sums are in 64
// bits so that far places do not overflow.
bool IsInMapView(const Vector32& place, int radius)
{
    const std::int64_t reach = std::int64_t{place.z} + radius;
    if (reach < 0) return false;
    const std::int64_t size = std::max<std::int64_t>(radius, reach / 16);
    return reach >= std::abs(place.x) - size && reach >= std::abs(place.y) - size;
}

// Measures in the pixels of the player's own picture, so that every machine finds the same row.
int FindNearestInView(int slot)
{
    const PlayerRecord& player = world.players[slot];
    const CameraRows rows = GetMapCameraRows(player);
    const Viewport view = GetViewport(player.display_mode);
    // What the camera already follows or watches counts as farther off, so that others are picked.
    const int handicap =
        view.width / 16 * (view.width / 16) + view.height / 16 * (view.height / 16);
    // An object must lie near the middle: a picture of 320 by 240 gives 160000 / 8 = 20000, about
    // 141 pixels.
    const int reach = (view.width * view.width + view.height * view.height) / 8;
    Nearest nearest{kNoRow, static_cast<std::uint32_t>(reach)};  // by the square of the distance
    for (int row = 0; row < kObjectRows; ++row) {
        if (row == kCraftRows) row = kExtraBase;  // shots and debris have no icons
        const SpaceObject& object = world.objects[row];
        const bool is_shown = GetCraft(row) ? IsCraftClass(object.object_class)
                                            : object.object_class == kMineClass ||
                                                  object.object_class == kStationaryClass;
        if (!IsInUse(row) || !is_shown) continue;
        const Vector32 place = ToCamera(rows, object.position - Vector32(player.camera_position));
        // IsInMapView also accepts an object whose centre is a little behind the camera. The test
        // of z keeps those out, as in_pixels divides by it.
        if (place.z <= 0 || !IsInMapView(place, object_types[object.type].size)) continue;
        const auto in_pixels = [&](std::int64_t part) {
            return (part << view.projection_shift) / place.z;
        };
        const std::int64_t x = in_pixels(place.x), y = in_pixels(place.y);
        // At 320 by 240 the handicap is 20 * 20 + 15 * 15 = 625, as if the object were 25 pixels
        // from the middle when it is right there.
        const bool is_watched = row == player.view_object || row == player.watched_object;
        const std::int64_t distance = x * x + y * y + (is_watched ? handicap : 0);
        // Held to 32 bits, as a larger square would wrap round and could pass for a near one.
        nearest.Offer(row,
                      static_cast<std::uint32_t>(std::min<std::int64_t>(distance, 0xffffffff)));
    }
    return nearest.row;
}
