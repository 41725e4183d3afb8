// What happens between a trigger and a shot: which guns of a bank fire, which warhead leaves which
// tube, and what it costs.
#pragma once

#include <cstdint>

#include "world/objects/type_tables.h"
#include "world/records.h"

constexpr int kTurretHardpoint = 2;  // kind of a hardpoint that aims by itself

// Returns the type of bolt that a gun fires now. A bank names the weaker type; a gun with more than
// half of its charge fires the stronger one, which comes next.
constexpr int GetBoltType(int bank_kind, const Hardpoint& gun)
{
    return bank_kind + (gun.charge > kFullCharge / 2);
}
// The guns of two craft use less charge than others, and regain it faster.
constexpr bool HasThriftyGuns(int object_type)
{
    return object_type == kFinial || object_type == kCorbel;
}

// The bits of a launcher's `launcher_mode`.
constexpr std::uint8_t kSecondTubeNext = 0x80, kFireModeBits = 0x7f;
constexpr std::uint8_t kOneTube = 1, kBothTubes = 3;

struct WeaponKind {
    std::int32_t damage;
    std::int16_t speed;
    std::uint16_t lifetime_seconds, lifetime_fraction;  // the latter of one more second
    std::int16_t muzzle_offset;                         // how far ahead of its muzzle a shot begins
    std::uint16_t point_cost;                           // of a launch; a hit gives it back
    std::uint8_t warhead_class;  // 0 a bolt, 1 a light warhead, 2 a heavy one
};
const WeaponKind& GetWeaponKind(int type);  // all zero for what is no shot
int GetShotLifetime(int type);              // in ticks
int CountWarheads(const CraftRecord& craft, int launcher);
inline bool HasWarheads(const CraftRecord& craft, int launcher)
{
    return CountWarheads(craft, launcher) != 0;
}
// Returns how many warheads one hardpoint of the launcher is loaded with.
int GetWarheadLoad(int flight_group, const CraftTypeRecord& type, int launcher);

void FirePrimaryForPlayer(int player);
void FireGuns(int row, int bank);
void FireLauncher(int row, int launcher);
// Fires a single tube. Returns the shot's row, or kNoRow. With kNoLauncher neither lock-on nor the
// sequence of the tubes counts: so ships defend themselves.
constexpr int kNoLauncher = -1;
int LaunchWarheadFromSlot(int row, int slot, int type, int launcher);
