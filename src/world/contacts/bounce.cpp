#include "world/contacts/bounce.h"

#include <algorithm>
#include <cstdlib>

#include "base/matrix.h"
#include "world/objects/object_motion.h"
#include "world/objects/objects.h"
#include "world/reports.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

constexpr int kMaxSpin = 32767;

Vector32 GetStart(int row)  // where its last step began
{
    const ObjectExtension* extension = GetExtension(row);
    return extension ? extension->previous : world.objects[row].position;
}

int GetClosingSpeed(int row, int other)
{
    const int speed = world.extensions[row].speed;
    if (!IsCraft(other)) return speed;
    const std::uint16_t angle = world.objects[other].heading - world.objects[row].heading;
    return std::abs(speed - MulCosFixed(world.extensions[other].speed, angle));
}

// Returns what a contact adds to the object's direction: the nearer and faster the two, the more.
Vector32 GetDeflection(int row, int other, int speed)
{
    Vector32 way = GetStart(row) - GetStart(other);
    const std::int64_t square =
        std::int64_t{way.x} * way.x + std::int64_t{way.y} * way.y + std::int64_t{way.z} * way.z;
    if (square < 51) return {0, 100, 0};  // both are in one place
    const auto part = [&](std::int64_t length) {
        return static_cast<std::int32_t>(
            std::clamp<std::int64_t>(length * speed * 1000 / square, -0x7fff, 0x7fff));
    };
    return {part(way.x), part(way.y), part(way.z)};
}

// Returns the direction after the contact. It is bent aside, never thrown back.
Vector32 BendWay(const Vector32& forward, const Vector32& deflection)
{
    const std::int32_t along = DotSaturated(forward, deflection);
    const std::int32_t back = std::min(along, 0);
    const auto bend = [&](std::int32_t way, std::int32_t aside) {
        return way + aside - (way * back >> 15);
    };
    return {bend(forward.x, deflection.x), bend(forward.y, deflection.y),
            bend(forward.z, deflection.z)};
}

void TurnAside(int row, const Vector32& deflection)
{
    const Vector32 way = BendWay(GetWayAhead(row, 0x7fff), deflection);
    const Direction direction = VectorToAngles(way);
    SpaceObject& object = world.objects[row];
    object.heading = direction.heading;
    object.pitch = direction.pitch;
    if (CraftRecord* craft = GetCraft(row)) {
        craft->pitch_command = object.pitch;
        craft->heading_copy = object.heading;
    }
    world.extensions[row].MarkTurned();
}

void Spin(int row, int speed, bool to_the_left)
{
    const int spin = std::min(100 * speed, kMaxSpin);
    world.extensions[row].spin = to_the_left ? -spin : spin;
}

// A late input takes its player's craft back to the saved state, which must hold the turn that the
// contact has made. The saved roll is the present one without the spin since then.
void KeepTurn(int row)
{
    const SpaceObject& object = world.objects[row];
    if (!object.IsFlownByPlayer()) return;
    const ObjectExtension& extension = world.extensions[row];
    PlayerRecord& player = world.players[object.player];
    constexpr int kMost = 0x7fff;  // ticks: a damaged world may name any
    const int ticks = std::clamp(extension.own_clock - player.last_input_tick, 0, kMost);
    player.saved_heading = object.heading;
    player.saved_pitch = object.pitch;
    player.saved_roll =
        static_cast<std::uint16_t>(object.roll - GetSpinTurn(extension.spin, ticks));
}

// The impact of a shot turns the craft further to the side to which the contact has turned it.
void AddKnock(int row, int shot, std::uint16_t old_heading)
{
    SpaceObject& object = world.objects[row];
    const int knock = 8 * world.extensions[shot].speed;
    const auto turned = static_cast<std::int16_t>(object.heading - old_heading);
    object.heading += turned < 0 ? -knock : knock;
}

}  // namespace

void BounceObjects(int row, int other)
{
    if (!IsSmallCraftClass(world.objects[row].object_class)) return;
    world.craft[row].last_contact = other;
    const int speed = GetClosingSpeed(row, other);
    const Vector32 deflection = GetDeflection(row, other, speed);
    const std::uint16_t old_heading = world.objects[row].heading;
    const int player = world.objects[row].player;

    TurnAside(row, deflection);
    if (IsShotClass(world.objects[other].object_class)) AddKnock(row, other, old_heading);
    std::uint16_t reference = old_heading;
    if (IsCraft(other)) {
        reference = world.objects[other].heading;
        world.craft[other].last_contact = row;
        TurnAside(other, Vector32{} - deflection);
        Spin(other, speed, old_heading < reference);
        KeepTurn(other);
        PlaySoundEffect(kSoundHardHullBlow, other, player);
    }
    Spin(row, speed, world.objects[row].heading > reference);
    KeepTurn(row);
    PlaySoundEffect(kSoundHullBlow, row, player);
}
