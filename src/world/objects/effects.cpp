/*
 * Makes the small objects that come off craft, and the dust around the local player's. Pieces
 * start in CopyInto as copies of their source, which gives them its place and motion, and then get
 * angles, a speed or a lifetime of their own. ShedComponent chooses a part, TearOffComponent makes
 * it a separate object and marks it as gone, and ThrowPiece sends it off spinning. When no slot is
 * free, the functions give up. Dust goes its own way, with reserved rows and local random numbers.
 */
#include "world/objects/effects.h"

#include "model/queries.h"
#include "world/objects/object_motion.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

// Makes an object of the class with the place and the motion of another one. Returns its row, or
// kNoRow when there is no room.
int CopyInto(int object_class, int from, int type)
{
    const int row = AllocObjectSlot(object_class);
    if (row == kNoRow) return kNoRow;
    const std::uint8_t source_type = world.objects[from].type;
    CopyObject(row, from);
    SpaceObject& object = world.objects[row];
    // CopyObject has brought the source's fields along, so what must differ is set after it.
    // Without a player of -1, a piece of a player's craft would keep that player's number.
    object.object_class = static_cast<std::uint8_t>(object_class);
    object.type = static_cast<std::uint8_t>(type);
    object.player = -1;
    object.frame = object_types[type].start_frame;
    ObjectExtension& extension = world.extensions[row];
    extension.kind = object_types[type].kind;
    extension.explosion_size = 0;
    extension.source_type = source_type;
    extension.age = 0;
    return row;
}

void SetAngles(int row, int heading, int pitch)
{
    SpaceObject& object = world.objects[row];
    object.heading = static_cast<std::uint16_t>(heading);
    object.pitch = static_cast<std::uint16_t>(pitch);
    // A pitch of 0x8100 becomes 0x7f00, and one of -0x100 becomes 0x100, each with the heading
    // reversed.
    if (object.pitch >= kHalfTurn) {  // past the vertical: the same direction, the opposite heading
        object.pitch = static_cast<std::uint16_t>(-object.pitch);
        object.heading += kHalfTurn;
    }
    world.extensions[row].MarkTurned();
}

// Returns a random turn to either side, of 256 to 256 + `spread`.
int DrawDeviation(int spread)
{
    // The spread serves as a mask, so it must be a run of low one bits such as 0x7ff. The 256
    // keeps the piece from flying straight on.
    return GiveRandomSign((GetGameRandom() & spread) + 256);
}

void ThrowPiece(int row)
{
    int spin = (GetGameRandom() & 0x3fff) + 0x4000;
    int turn = (GetGameRandom() & 0x7ff) + 0x400;
    const int climb = (GetGameRandom() & 0xfff) + 0x400;
    // One draw reverses both, so the piece spins toward the side to which it veers. The climb gets
    // a sign of its own.
    if (GetGameRandom() & 1) {
        spin = -spin;
        turn = -turn;
    }
    const SpaceObject& object = world.objects[row];
    SetAngles(row, object.heading + turn, object.pitch + GiveRandomSign(climb));
    world.extensions[row].spin = static_cast<std::int16_t>(spin);
    // One or two seconds, in place of the 4 to 11 that SpawnTornPart has given.
    world.extensions[row].lifetime =
        static_cast<std::int16_t>(kTicksPerSecond * (1 + (GetGameRandom() & 1)));
    world.objects[row].counter = 2;  // nothing reads it
}

int SpawnTornPart(int row, int component)
{
    const int piece = CopyInto(kDebrisClass, row, kTornPart);
    if (piece == kNoRow) return kNoRow;
    world.extensions[piece].lifetime =
        static_cast<std::int16_t>(kTicksPerSecond * (4 + (GetGameRandom() & 7)));
    // AnimateObject leaves the frame of a torn part alone, so the component can be told from it
    // for as long as the piece exists.
    world.objects[piece].frame = static_cast<std::uint8_t>(2 * component);
    world.objects[piece].counter = 0;
    return piece;
}

}  // namespace

bool ShedComponent(int row)
{
    const int type = world.objects[row].type;
    const int count = CountCraftComponents(type);
    CraftRecord* craft = GetCraft(row);
    // The last remaining kind of hull, one with a single component, has nothing to shed.
    if (!craft || count < 2) return false;
    for (int component = 0; component < count; ++component) {
        if (craft->component_state[component] != kComponentIntact ||
            !IsComponentDestructible(type, component))
            continue;
        // Takes the first part that is intact and can be destroyed, so parts go in the order of
        // their numbers, one a call.
        const int piece = TearOffComponent(row, component);
        if (piece != kNoRow) ThrowPiece(piece);
        return piece != kNoRow;
    }
    return false;
}

int TearOffComponent(int row, int component)
{
    constexpr std::uint8_t kBurning = 2;  // the first frame of the hull fires' pictures
    const int piece = SpawnTornPart(row, component);
    // The craft is changed only once the piece exists. If there was no room, the part stays on and
    // can be torn off later.
    if (piece == kNoRow) return kNoRow;
    CraftRecord& craft = world.craft[row];
    craft.component_state[component] = kComponentTornOff;
    const int count = GetModelComponentCount(world.objects[row].type);
    // The slot after the components holds the hull fire's position, which StepHullFire moves on.
    // Each further loss starts the fire anew.
    if (count < kComponents) craft.component_state[count] = kBurning;
    return piece;
}

void SpawnFlame(int row)
{
    // The type is drawn before it is known whether there is room, so a random number is used up
    // either way.
    const int flame = CopyInto(kExplosionClass, row, kFirstFlame + (GetGameRandom() & 1));
    if (flame == kNoRow) return;
    constexpr int kSpread = 0x7ff;
    // Drawn one after the other into variables, because C++ does not fix the order in which
    // arguments are evaluated.
    const int turn = DrawDeviation(kSpread), climb = DrawDeviation(kSpread);
    SetAngles(flame, world.objects[row].heading + turn, world.objects[row].pitch + climb);
    ObjectExtension& extension = world.extensions[flame];
    // Added to the craft's own speed, so the flame is 50 to 305 faster.
    extension.speed += (GetGameRandom() & 0xff) + 50;
    extension.lifetime = static_cast<std::int16_t>(kTicksPerSecond * (1 + (GetGameRandom() & 3)));
}

void SpawnEmber(int row)
{
    const int piece = CopyInto(kExplosionClass, row, kEmber);
    if (piece == kNoRow) return;
    constexpr int kSpread = 0x1fff, kStepsBehind = 4;  // where it appears
    const int turn = DrawDeviation(kSpread), climb = DrawDeviation(kSpread);
    // Half a turn of heading and the mirrored pitch point straight back: a pitch of 0x3000 becomes
    // 0x5000. The deviation comes on top.
    SetAngles(piece, world.objects[row].heading + kHalfTurn + turn,
              kHalfTurn - world.objects[row].pitch + climb);
    ObjectExtension& extension = world.extensions[piece];
    extension.explosion_size = 2;
    // Unlike a flame's, this speed replaces the copied one, and it lies between 35 and 50.
    extension.speed = 35 + (GetGameRandom() & 15);
    extension.lifetime = static_cast<std::int16_t>(kTicksPerSecond / 6 + (GetGameRandom() & 3));
    extension.previous = world.objects[piece].position;
    // Uses the new angles and speed, so it must come after them. The ember appears four steps of
    // its own travel away from the craft's position.
    MoveObjectBy(piece, GetWayAhead(piece, kStepsBehind * GetTravel(extension.speed, step.ticks)));
}

// Dust is different on every machine: it may neither draw from the game's random numbers nor depend
// on more of the world than where the local player's craft is.
void SpawnSpaceDust()
{
    constexpr int kAhead = 2047, kNear = 2049, kAside = 512;
    const int craft = GetOwnPlayer().craft_row;
    // When a step is only repeated, the dust has drifted already.
    const bool is_new = flight_clock.last_sim_tick + step.ticks >= flight_clock.tick_counter;
    if (!IsInUse(craft) || !is_new) return;
    const int row = kDustBase + local_flight.next_dust;
    // Moves on even if this row is then left alone, so the rows are looked at in turn, one a call.
    local_flight.next_dust = (local_flight.next_dust + 1) % kDustRows;

    SpaceObject& dust = world.objects[row];
    const Vector32 centre = world.objects[craft].position, away = dust.position - centre;
    // Dust that is still near is kept; only an empty row or one left behind is filled again.
    if (dust.type && ApproxDistance(away) < kNear) return;
    dust = {};
    dust.type = static_cast<std::uint8_t>(kFirstDust + (GetLocalRandom() & 3));
    dust.object_class = kDebrisClass;
    dust.flight_group = kNoFlightGroup;
    dust.player = -1;
    dust.frame = object_types[dust.type].start_frame;
    dust.extension = row + 1;
    world.extensions[row].kind = ObjectKind::Debris;
    // Gives -512 to 511.
    const auto draw_aside = [] { return GetLocalRandom() % (2 * kAside) - kAside; };
    const int right = draw_aside(), up = draw_aside();
    // The offsets are in the craft's own axes, so new dust appears ahead of its nose whichever way
    // it points.
    dust.position = centre + ObjectLocalToWorld(craft, right, up, kAhead);
}
