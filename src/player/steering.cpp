// From the stick to the craft, or to the camera through which a player watches it.
#include <algorithm>
#include <cstdlib>

#include "player/camera.h"
#include "player/commands/hand.h"
#include "player/controls.h"
#include "player/views.h"
#include "world/combat/craft_systems.h"
#include "world/objects/objects.h"

namespace {

// Returns the step's share of what happens in a second.
int ScaleToStep(int per_second)
{
    return MulDiv64(per_second, step.ticks, kTicksPerSecond);
}

// Says whether the stick rolls instead of turning: while the second button is held for longer than
// a tap.
bool IsRolling()
{
    return flight_controls.buttons & kSecondHeld;
}

// ---- The craft

// A craft turns best at a third of its speed.
std::uint16_t GetAgility(const CraftRecord& craft)
{
    constexpr int kThird = kFullThrottle / 3, kBest = 0xffff;
    const int throttle = craft.systems_working & kEngineBit ? craft.throttle : 0;
    return static_cast<std::uint16_t>(throttle < kThird ? 2 * throttle + kThird
                                                        : kBest - (throttle - kThird) / 2);
}

// Energy that shields and guns don't draw makes the craft more agile.
std::uint16_t GetTopRate(const CraftRecord& craft, std::uint16_t rate)
{
    constexpr int kNeutralDraw = 2 * kRechargeNeutral, kShare = 3072;
    const bool has_shields = craft.systems_fitted & kShieldBit;
    // Without shields the guns count twice, so that a neutral setting stays neutral.
    const int drawn =
        craft.gun_recharge + (has_shields ? craft.shield_recharge : craft.gun_recharge);
    const int spare = kNeutralDraw - drawn;
    const std::uint16_t top = ScaleByFraction(rate, GetAgility(craft));
    const int change = ScaleByFraction(top, static_cast<std::uint16_t>(std::abs(spare) * kShare));
    return static_cast<std::uint16_t>(spare > 0 ? top + change : top - change);
}

// Returns the rate that the stick asks for. That is `top_rate` at the position `unit`, and grows
// evenly with the stick's way.
int GetWantedRate(int stick, std::uint16_t top_rate, std::uint16_t unit)
{
    const auto position = static_cast<std::uint16_t>(std::abs(stick));
    const int rate = position * (top_rate / unit) +
                     ScaleByFraction(position, DivToFraction(top_rate % unit, unit));
    return stick < 0 ? -rate : rate;
}

// The craft's rate follows the stick with a delay of about a quarter of a second.
std::int16_t ApproachRate(std::int16_t rate, int wanted)
{
    constexpr int kGapsPerSecond = 4, kSmallGap = 8;
    const int gap = std::abs(wanted - rate);
    const int change = gap < kSmallGap || step.per_second <= kGapsPerSecond
                           ? gap
                           : kGapsPerSecond * std::max(1, gap / step.per_second);
    return static_cast<std::int16_t>(wanted > rate ? rate + change : rate - change);
}

bool ObeysStick(int row)
{
    const CraftRecord& craft = world.craft[row];
    return (craft.systems_working & kControlsBit) &&
           (craft.beam_effects[kHoldingBeam] == 0 || IsJamming(row));
}

void RotatePlayerCraft(int row, int pitch_step, int turn_step)
{
    Basis basis = GetObjectBasis(row);
    TurnBasis(basis, static_cast<std::uint16_t>(pitch_step), static_cast<std::uint16_t>(turn_step));
    const Attitude attitude = GetAttitude(basis);
    // The motion step will take the pitch from the command, but that is too late: at the vertical,
    // heading and roll flip, and with the old pitch the picture would jump.
    world.objects[row].heading = attitude.heading;
    world.objects[row].pitch = attitude.pitch;
    world.objects[row].roll = attitude.roll;
    world.craft[row].pitch_command = static_cast<std::int16_t>(attitude.pitch);
}

// Moved to the side, the stick banks the craft into its turn, or only rolls it.
void SteerCraft(PlayerRecord& player, int x, int y)
{
    constexpr std::uint16_t kTurnUnit = 14336, kPitchUnit = 5120;
    const int row = player.craft_row;
    const CraftRecord& craft = world.craft[row];
    const bool obeys = ObeysStick(row), rolls = IsRolling();
    if (player.roll_mode == rolls) {
        const std::uint16_t top_turn = GetTopRate(craft, craft.heading_rate);
        const std::uint16_t top_pitch = GetTopRate(craft, craft.pitch_rate);
        player.turn_rate_x =
            ApproachRate(player.turn_rate_x, obeys ? GetWantedRate(x, top_turn, kTurnUnit) : 0);
        player.turn_rate_y =
            ApproachRate(player.turn_rate_y, obeys ? GetWantedRate(y, top_pitch, kPitchUnit) : 0);
    } else {
        player.turn_rate_x = player.turn_rate_y = 0;
        player.roll_mode = rolls;
    }
    const int turn = ScaleToStep(player.turn_rate_x), pitch = ScaleToStep(player.turn_rate_y);
    if (!obeys || (turn == 0 && pitch == 0)) return;
    if (pitch != 0 || !rolls) RotatePlayerCraft(row, pitch, rolls ? 0 : -turn);
    world.objects[row].roll -= static_cast<std::uint16_t>(rolls ? 2 * turn : turn);
    world.extensions[row].MarkTurned();
}

// ---- The camera

constexpr std::int32_t kCameraReach = 1 << 24;
constexpr int kZoomAtRest = 32;  // the speed with which it begins

// The free camera stays where distances can still be computed.
void MoveFreeCamera(PlayerRecord& player, const Vector32& place)
{
    player.camera_position = {std::clamp(place.x, -kCameraReach, kCameraReach),
                              std::clamp(place.y, -kCameraReach, kCameraReach),
                              std::clamp(place.z, -kCameraReach, kCameraReach)};
}

void TurnCamera(PlayerRecord& player, int x, int y)
{
    constexpr int kHeightUnit = 16384;
    if (player.map_mode & kMapReturnsFlat) {
        const int scale = player.camera_position.z / kHeightUnit + 1;
        MoveFreeCamera(player,
                       Vector32(player.camera_position) + Vector32{x * scale, y * scale, 0});
    } else if (player.view_object != kNoRow) {
        player.look_yaw = static_cast<std::int16_t>(player.look_yaw + x);
        player.look_pitch = static_cast<std::int16_t>(player.look_pitch + y);
    } else {
        RotateMapView(player, y, -x, IsRolling());
    }
}

// The zoom is faster from farther away. With nothing to measure the distance to, it speeds up the
// longer it lasts.
int GetZoomSpeed(const PlayerRecord& player)
{
    constexpr int kTopSpeed = 0x7000;
    const int speed = player.zoom_speed + kZoomAtRest;
    if (!player.map_mode) return std::min(speed, 1024);
    if (player.map_mode != kTiltedMap)
        return std::clamp(player.camera_position.z / 2, 2048, kTopSpeed);
    if (player.view_object != kNoRow) return std::clamp(player.camera_distance / 2, 256, kTopSpeed);
    if (player.watched_object == kNoRow) return std::min(speed + speed / 8, 0x4000);
    const Vector32 way =
        world.objects[player.watched_object].position - Vector32(player.camera_position);
    return std::clamp(ApproxDistance(way), 1024, kTopSpeed);
}

void FlyCamera(PlayerRecord& player, int way)
{
    constexpr std::int32_t kLowest = 48;
    const Vector32 ahead = GetMapCameraRows(player).depth;
    Vector32 place = GoAlong(player.camera_position, ahead, way);
    if (way > 0 && player.watched_object != kNoRow) {
        const int short_of = GetNearestDistance(player.watched_object) -
                             ApproxDistance(world.objects[player.watched_object].position - place);
        if (short_of > 0) place = GoAlong(place, ahead, -short_of);
    }
    if (way > 0 && player.map_mode != kTiltedMap) place.z = std::max(place.z, kLowest);
    MoveFreeCamera(player, place);
}

void Zoom(PlayerRecord& player, bool in)
{
    constexpr int kNearest = 48, kFarthest = 5120;
    const int way = ScaleToStep(player.zoom_speed);
    if (!player.map_mode)
        player.camera_distance =
            std::clamp(player.camera_distance + (in ? -way : way), kNearest, kFarthest);
    else if (player.view_object == kNoRow)
        FlyCamera(player, in ? way : -way);
    else if (in)
        player.camera_distance =
            std::max(player.camera_distance - way, GetNearestDistance(player.view_object));
    else
        player.camera_distance = std::min(player.camera_distance + way, kCameraReach);
}

void SlowZoom(PlayerRecord& player)
{
    constexpr int kSlow = 256;
    const int speed = player.zoom_speed;
    player.zoom_speed = static_cast<std::uint16_t>(
        player.map_mode && speed > kSlow ? speed - speed / 8 - kZoomAtRest : kZoomAtRest);
}

void SteerCamera(PlayerRecord& player, int x, int y)
{
    constexpr int kMapDeadZoneX = 128, kMapDeadZoneY = 48;
    constexpr int kZoomIn = kFireHeld, kZoomOut = kSecondHeld;
    if (player.map_mode) {
        if (std::abs(x) < kMapDeadZoneX) x = 0;
        if (std::abs(y) < kMapDeadZoneY) y = 0;
        const bool holds_look = (x != 0 || y != 0) && !(player.map_mode & kMapReturnsFlat);
        if (!step.predicting) MoveMapTransition(player, step.ticks, holds_look);
    }
    TurnCamera(player, ScaleToStep(x), ScaleToStep(y));
    const int buttons = flight_controls.buttons;
    if (buttons != kZoomIn && buttons != kZoomOut) return SlowZoom(player);
    player.zoom_speed = static_cast<std::uint16_t>(GetZoomSpeed(player));
    Zoom(player, buttons == kZoomIn);
}

}  // namespace

void ApplyFlightInput(int slot)
{
    PlayerRecord& player = world.players[slot];
    ApplyDeadZones();
    const int x = flight_controls.x;
    const int y = 2 * flight_controls.y;  // then it reaches about as far as x
    if (player.steers_camera || player.map_mode)
        SteerCamera(player, x, y);
    else if (!player.hyperspace_stage && IsCraft(player.craft_row))
        SteerCraft(player, x, y);
}
