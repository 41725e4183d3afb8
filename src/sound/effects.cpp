// One-shot effects: how loud and from which side the player hears what happens nearby.
#include "sound/effects.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>

#include "player/camera.h"
#include "profile/engine_options.h"
#include "profile/settings.h"
#include "sound/sound_slots.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

// How far the effects up to a slot carry before they are a quarter as loud, and how loud they are
// nearby.
struct Reach {
    int last_slot, range, volume;
};
constexpr Reach kReaches[] = {
    {5, 8192, 72},    {6, 8192, 96},   {7, 10240, 112}, {11, 10240, 80},         {14, 12288, 96},
    {15, 8192, 72},   {17, 10240, 80}, {19, 8192, 111}, {20, 8192, 127},         {21, 49152, 127},
    {27, 24576, 127}, {28, 8192, 88},  {40, 8192, 127}, {41, 8192, 80},          {42, 8192, 127},
    {43, 8192, 95},   {48, 8192, 56},  {51, 8192, 127}, {52, 8192, 72},          {53, 8192, 56},
    {54, 8192, 88},   {55, 8192, 72},  {56, 8192, 56},  {57, 8192, 72},          {61, 8192, 56},
    {77, 8192, 112},  {79, 8192, 127}, {85, 8192, 112}, {87, 8192, 96},          {89, 8192, 112},
    {91, 8192, 127},  {92, 8192, 64},  {94, 8192, 127}, {kSoundSlots, 8192, 112}};

const Reach& GetReach(int slot)
{
    return *std::ranges::lower_bound(kReaches, slot, {}, &Reach::last_slot);
}

// Measures to where the object was before its last move, because the screen shows it there.
Vector32 GetWayTo(int row)
{
    const ObjectExtension* extension = GetExtension(row);
    const Vector32 place = extension ? extension->previous : world.objects[row].position;
    return place - Vector32(GetOwnPlayer().camera_position);
}

int FadeWithDistance(const Reach& reach, int distance)
{
    const int far_volume = reach.volume / 4;
    if (distance / 4 >= reach.range) return 0;
    if (distance / 2 >= reach.range) return reach.volume / 8;
    if (distance >= reach.range) return far_volume;
    const int full_within = reach.range / 32;
    return far_volume +
           (reach.range - distance) * (reach.volume - far_volume) / (reach.range - full_within);
}

// Returns the side from 0 to 127, and lowers the volume of a sound behind the eye.
int PanEffect(int row, int& volume)
{
    if (row == kInCockpit) return kCentre;
    const Vector32 place = ToCamera(GetWayTo(row));
    int bearing = static_cast<std::int16_t>(Atan2Fixed(place.x, place.z));
    if (std::abs(bearing) >= kQuarterTurn) {
        // A sound behind is placed as if in front, and is fainter the more directly it is behind.
        const auto from_behind = [](int angle) {
            return static_cast<std::int16_t>(kHalfTurn - angle);
        };
        bearing = from_behind(bearing);
        const int above = from_behind(Atan2Fixed(place.y, place.z));
        const int straight = (kQuarterTurn - std::abs(above)) / 256 *
                             ((kQuarterTurn - std::abs(bearing)) / 256) / 64;
        volume -= straight * volume / 128;
    }
    return kCentre + std::clamp(bearing / 128, -64, 63);
}

bool IsHeardNow()
{
    switch (step.sound_gate) {
        case SoundGate::ForGood:
            return !step.predicting;
        case SoundGate::Predicted:
            return step.predicting;
        default:
            return false;
    }
}

int GetPriority(int slot, int row, int volume)
{
    constexpr int kMost = 127, kOthers = 124;
    const int player = local_flight.player;
    if (row == kInCockpit || world.objects[row].player == player)
        return slot == kSoundWarheadWarning ? kMost : kOwnPriority;
    const ObjectExtension* extension = GetExtension(row);
    if (extension && IsInUse(extension->launcher) &&
        world.objects[extension->launcher].player == player)
        return kOwnPriority;
    return std::min(volume, kOthers);
}

// Only tovan cockpits have these warnings.
constexpr int kFirstTovanSound = kSoundDockLine, kLastTovanSound = kSoundShieldFailing;
// These are not started again while they play.
constexpr int kFirstLasting = kSoundFirstPassing, kLastLasting = kSoundWake;
// The end of a jump stops the sound of its beginning.
constexpr struct {
    int begin, end;
} kJumpSounds[] = {{kSoundKelmarinJump, kSoundKelmarinJumpEnd},
                   {kSoundTovanJump, kSoundTovanJumpEnd}};

bool FliesTovan()
{
    const int row = GetOwnPlayer().craft_row;
    return IsCraft(row) && IsTovanFighter(world.objects[row].type);
}

int GetExteriorTenths()  // of the full volume; 0 while the switch is off
{
    return engine_options.sound_effects_on && settings.sfx_exterior ? settings.sfx_exterior_volume
                                                                    : 0;
}

}  // namespace

int GetInteriorVolume()
{
    return engine_options.sound_effects_on && settings.sfx_interior
               ? ScaleVolume(settings.sfx_interior_volume)
               : 0;
}

int GetEffectVolume(int row, int slot)
{
    const Reach& reach = GetReach(slot);
    if (row == kInCockpit) return reach.volume * GetInteriorVolume() / kFullVolume;
    const int volume = FadeWithDistance(reach, ApproxDistance(GetWayTo(row)));
    return std::min(volume * GetExteriorTenths() / 10, kFullVolume);
}

void PlaySoundEffect(int slot, int row, int player)
{
    if (!IsHeardNow() || player != local_flight.player) return;
    if (slot >= kFirstTovanSound && slot <= kLastTovanSound && !FliesTovan()) return;
    for (const auto& jump : kJumpSounds)
        if (slot == jump.end) StopSlotSound(jump.begin);

    int volume = GetEffectVolume(row, slot);
    if (volume == 0) return;
    const int pan = PanEffect(row, volume);
    if (slot >= kFirstLasting && slot <= kLastLasting && CountSlotSounds(slot)) return;
    QueueSound(slot, {.priority = GetPriority(slot, row, volume), .volume = volume, .pan = pan});
}

void PlayProjectileSound(int row, int player)
{
    constexpr int kBoltSound = 4, kTorpedoSound = 10, kSinkerSound = 15, kStunSound = 17;
    constexpr struct {
        int first_type, last_type, first_slot;
        bool all_alike;  // else each type has the next slot
    } kShots[] = {{kTovanBolt, kIonLance, kBoltSound, false},
                  {kLongTorpedo, kSwiftMissile, kTorpedoSound, false},
                  {kSinkerCharge, kSiegeRocket, kSinkerSound, false},
                  {kStunMissile, kDecoy, kStunSound, true}};
    const int type = world.objects[row].type;
    for (const auto& shots : kShots)
        if (type >= shots.first_type && type <= shots.last_type)
            PlaySoundEffect(shots.first_slot + (shots.all_alike ? 0 : type - shots.first_type), row,
                            player);
}

void StopJumpSounds(int player)
{
    if (step.predicting || player != local_flight.player) return;
    for (const auto& jump : kJumpSounds) StopSlotSound(jump.end);
}
