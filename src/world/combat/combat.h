// Systems, weapons, contacts, hits and damage, and who gets the credit.
#pragma once

#include <cstdint>

#include "base/fixmath.h"
#include "world/mission/mission_records.h"
#include "world/records.h"

struct CraftTypeRecord;

constexpr int kTurretHardpoint = 2;             // kind of a hardpoint that aims by itself
constexpr int kTimedJammer = 1;                 // kind of countermeasure; others are decoys
enum { kHoldingBeam = 1, kDisablingBeam = 2 };  // places of a craft's beam effects

void UpdateCraftSystems();
void HoldFire(CraftRecord& craft);  // its bursts end, and its turrets let go of their targets
void AddShieldEnergy(CraftRecord& craft, int side, int amount);
std::int32_t GetShieldMaximum(int row);  // of a side
bool IsJamming(int row);

inline std::int32_t GetShield(const CraftRecord& craft, int side)  // 0 front, 1 rear
{
    return side == 0 ? craft.shield_a : craft.shield_b;
}
inline void SetShield(CraftRecord& craft, int side, std::int32_t value)
{
    (side == 0 ? craft.shield_a : craft.shield_b) = value;
}

struct WeaponKind {
    std::int32_t damage;
    std::int16_t speed;
    std::uint16_t seconds, fraction;
    std::int16_t muzzle_offset;
    std::uint16_t point_cost;
    std::uint8_t warhead_class;  // 0 bolts, 1 and 2 warheads
};
const WeaponKind& GetWeaponKind(int type);  // object types 137 to 160; all zero for others
int WeaponTicks(int type);
int CountWarheads(const CraftRecord& craft, int bank);
inline bool HasWarheads(const CraftRecord& craft, int bank)
{
    return CountWarheads(craft, bank) != 0;
}
int GetWarheadLoad(int flight_group, const CraftTypeRecord& type, int launcher);  // of a hardpoint
Vector32 GetGunPosition(int row, int slot);                                       // in the world
void FirePrimaryForPlayer(int player);
void FireLasers(int row, int bank);
void FireWarheadBank(int row, int bank);
int LaunchWarheadFromSlot(int row, int slot, int type, int bank);  // the shot's row, or -1
int LaunchProjectile(int row, int slot, int type);
int LaunchFlightGroupWarhead(int row, int target_row);
int LaunchCountermeasure(int row, int type);

void RefreshThreatLists(int row);
void RefreshThreatListsOfGroup(int row);
void ObjectInteractionPass();

// What was hit: component + 1, 0xffff the object without a component, 0 nothing.
using HitCode = int;
constexpr HitCode kNoComponentHit = 0xffff;
HitCode WeaponPathTest(int row, int target_row, int slot);  // would a shot fired now meet it?
int PredictCollision(int row, int seconds);                 // the row it would meet, or kNoRow

int DamageComponent(int row, HitCode hit, int damage, int source_row);  // what is left for the hull
// A small explosion somewhere on a hull, now and then; forced: a great one in its middle.
void SpawnDebris(int row, bool force);

constexpr int kNoSource = -1, kProximitySource = -2;  // of the latter, side is the damage
bool ApplyDamage(int row, HitCode hit, int source_row, int side);  // is the blow itself heard?
void DestroyObject(int row, int impact_type);

void FireFromHardpoint(int row, int slot, int target_row);
void ApplyProximityDamage(int player_row, int source_row);
void CheckHangarZone(int player_row, int zone_row);  // its hangar silences his guns

// What happened to a craft, or (-1) no longer holds, in its group's statistics; and for the group's
// special craft in its flags. Objects without a craft record can be nobody special.
void CountGroupEvent(int row, GroupEvent event, int change = 1);
bool IsSpecialCraft(int row);
// A craft is out of the mission: destroyed, jumped out, or aboard a carrier. Counts once.
void RecordCraftRemoved(int row, GroupEvent how);
// Craft that have not come yet never will: they count as gone in this way, and as out of reach of
// whatever might have happened to them. How many they are.
int CountNeverArriving(int flight_group, GroupEvent how);
void AwardKillCredit(int killer_row, int victim_row);
void CountWeaponHit(int shot_row);
int ChargeLossPenalty(int row, bool given_up);  // the player who is charged, or -1

// Bonus goals that pay for each event, to a player's score or (-1) to his team's kills. The level
// is 1 for the first or only one to whom the event is due; later ones get less. Returns the points.
int AwardGoalBonusPoints(int condition, int flight_group, int player, int level, bool special,
                         int team);
void PayGroupBonusGoals(int condition, int flight_group, bool special);
void PayTeamBonusGoals(int condition, int flight_group, bool special, int team);
int GetCraftValue(int row);      // of any object of a group
int ComputeCraftValue(int row);  // of a craft, with the warheads that it still has
