/*
 * Picks a player's target by sight, by cycling through the object rows or by distance, and drops
 * it when it can no longer be held. The searches return a row or kNoRow and leave the player's
 * record alone; SetPlayerTarget stores the choice with the component to aim at and resets the
 * warhead lock. ValidatePlayerTarget tests the stored row again later and clears it when it fails.
 * Two notions of side meet here, the flight group's team and the team in an object's extension,
 * and the two need not agree.
 */
#include "player/target_selection.h"

#include "model/queries.h"
#include "player/reports.h"
#include "player/target_geometry.h"
#include "player/views.h"
#include "world/combat/craft_systems.h"
#include "world/combat/ship_systems.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

// Says whether the player can pick targets. In a craft, its targeting computer must work for that.
bool HasTargeting(const PlayerRecord& player)
{
    return !IsCraft(player.craft_row) ||
           (world.craft[player.craft_row].systems_working & kTargetingBit);
}

// Says whether a cycle through the rows stops at this object.
bool IsPickable(int row)
{
    // Objects without an extension pass at once; the tests for explosions, veils and absent craft
    // apply just to those that have one.
    const ObjectExtension* extension = GetExtension(row);
    if (!extension) return true;
    if (world.objects[row].object_class == kExplosionClass || IsVeiled(row)) return false;
    return extension->kind != ObjectKind::Craft || IsCraftPresent(row);
}

// Goes by the team in the object's extension and falls back on the flight group's, unlike IsFoe,
// which asks for the group's alone. Shots and mines match neither relation, so a cycle on one side
// passes over them. The comparison serves both relations: for Hostile, an unallied object gives
// false == false and is wanted.
bool HasRelation(int row, int slot, Relation relation)
{
    const int object_class = world.objects[row].object_class;
    if (GetShot(row) || object_class == kMineClass) return false;
    const ObjectExtension* extension = GetExtension(row);
    const int team = extension ? extension->team : GetGroupOf(row).team;
    return IsAllied(world.players[slot].team, team) == (relation == Relation::Friendly);
}

// Tries kObjectRows rows and wraps at both ends, so the start row comes last. kNoRow becomes -1:
// upwards the first row tried is 0, downwards -2 wraps to the last row. MayTarget runs before
// is_wanted, which keeps that test away from rows not in use.
template <class Test>
int FindNextTarget(int start_row, int direction, int slot, const Test& is_wanted)
{
    int row = start_row == kNoRow ? -1 : start_row;
    for (int i = 0; i < kObjectRows; ++i) {
        row += direction;
        if (row < 0) row = kObjectRows - 1;
        if (row >= kObjectRows) row = 0;
        if (row != world.players[slot].craft_row && MayTarget(row) && is_wanted(row) &&
            IsPickable(row))
            return row;
    }
    return kNoRow;
}

// Says whether this is an enemy worth a shot: a fighting craft, or a mine that still works.
bool IsFightingEnemy(int row, int slot)
{
    const SpaceObject& object = world.objects[row];
    if (!IsInUse(row) || !IsFoe(row, slot)) return false;
    if (!GetCraft(row)) return object.object_class == kMineClass && object.strength != 0;
    // IsFoe went by the group's team; the extension's team is compared as well, so a craft of a
    // hostile group that now belongs to the player's own team is passed over.
    const CraftRecord& craft = world.craft[row];
    return IsCraft(row) && IsSmallCraftClass(object.object_class) && !IsVeiled(row) &&
           world.extensions[row].team != world.players[slot].team && !craft.IsDisabled() &&
           (craft.state == CraftState::Flying || craft.state == CraftState::JumpingIn);
}

// Returns the part of the hull to aim at. Of a large ship's several parts that is the nearest, or
// on the map the first.
int FindTargetComponent(int row, const PlayerRecord& player)
{
    const int type = world.objects[row].type, object_class = world.objects[row].object_class;
    const bool is_large = IsGiantClass(object_class);
    const bool takes_first = !is_large || player.map_mode || !IsCraft(player.craft_row);
    constexpr std::uint32_t kFarthest = 0x1000000;
    Nearest nearest{kNoRow, kFarthest};
    for (int i = 0; i < GetModelComponentCount(type); ++i) {
        const int kind = GetComponentType(type, i);
        if (kind != kMainHull && kind != kFuselage) continue;
        if (takes_first) return i;
        nearest.Offer(i, GetDistanceToComponent(player.craft_row, row, i));
    }
    // A model with neither a main hull nor a fuselage leaves nothing chosen, and component 0
    // stands in.
    return nearest.row == kNoRow ? 0 : nearest.row;
}

// The new target must already be in the record, since it is read from there. On the map it is
// always described, elsewhere only with a working target display in a view that shows it.
void DescribeNewTarget(int slot)
{
    const PlayerRecord& player = world.players[slot];
    if (!player.map_mode) {
        const bool is_shown =
            player.view_mode == PlayerView::Cockpit ||
            player.view_mode == PlayerView::ReducedCockpit ||
            (player.view_mode == PlayerView::Target && slot == local_flight.player);
        if (!is_shown || !IsCraft(player.craft_row) ||
            !(world.craft[player.craft_row].panel_working &
              GetPanelBits(PanelSystem::TargetDisplay)))
            return;
    }
    DescribeTarget(player.target, slot);
}

}  // namespace

bool IsFoe(int row, int slot)
{
    return !IsAllied(world.players[slot].team, GetGroupOf(row).team);
}

// Only craft carry a note of the teams that know them, so any other foe stays concealed unless the
// mission locates players.
bool IsConcealed(int row, int slot)
{
    const int team = world.players[slot].team;
    const bool is_known =
        world.mission.locate_players || (IsCraft(row) && world.craft[row].known_to_team[team]);
    return !is_known && IsFoe(row, slot);
}

bool MayTarget(int row)
{
    return IsInUse(row) && (object_types[world.objects[row].type].group_flags & kPlayersMayTarget);
}

// FindTargetUnderSight can pass kNoRow, so IsCraft has to be asked before the row is read. At
// beam_energy 0 the craft shows again, even if beam_active is still set.
bool IsVeiled(int row)
{
    if (!IsCraft(row) || !world.objects[row].IsFlownByPlayer()) return false;
    const CraftRecord& craft = world.craft[row];
    return (craft.systems_working & kBeamBit) && craft.beam_active && craft.beam_fitted == kVeil &&
           craft.beam_energy != 0;
}

// An object under the sight wins over one beside it, even if the latter is nearer. Those beside it
// compete by aim_offset, where 50 is about a fifth of the way ahead. Rows that LookAlongSight
// rejects keep 0xffff, beyond either limit; the widest offset it computes is 160 + (100 * 59578 >>
// 16) = 250.
int FindTargetUnderSight(int slot)
{
    constexpr int kVeiledCraft = 257;
    constexpr std::uint32_t kNearSight = 50, kNearSightOnMap = 250;
    const PlayerRecord& player = world.players[slot];
    Nearest under_sight, beside_sight{kNoRow, player.map_mode ? kNearSightOnMap : kNearSight};
    for (int row = 0; row < kObjectRows; ++row) {
        if (row == player.craft_row || !MayTarget(row)) continue;
        const SightView view = LookAlongSight(row, AimTest::Strict, slot);
        if (view.in_view)
            under_sight.Offer(row, view.distance);
        else
            beside_sight.Offer(row, view.aim_offset);
    }
    const int row = under_sight.row != kNoRow ? under_sight.row : beside_sight.row;
    // Only the winner is tested, so a veiled craft under the sight is not replaced by the next
    // best object.
    if (player.map_mode || !IsVeiled(row)) return row;
    ShowFlightMessage(kVeiledCraft, slot);
    return kNoRow;
}

int NextTarget(int start_row, int direction, int slot)
{
    return FindNextTarget(start_row, direction, slot, [](int) { return true; });
}

int NextTargetOnSide(int start_row, int direction, int slot, Relation relation)
{
    return FindNextTarget(start_row, direction, slot,
                          [=](int row) { return HasRelation(row, slot, relation); });
}

int FindNearestEnemy(int slot, int excluded_row)
{
    Nearest nearest;
    for (int row = 0; row < kObjectRows; ++row) {
        if (row == kCraftRows) row = kExtraBase;  // the mines
        if (row != excluded_row && row != world.players[slot].craft_row &&
            IsFightingEnemy(row, slot))
            nearest.Offer(row, GetDistanceToObject(slot, row));
    }
    return nearest.row;
}

// Choosing the present target again returns before LoseLock, so a lock in progress survives it.
// The computer is tested earlier, so with a broken one the player gets the report even then.
void SetPlayerTarget(int row, int slot)
{
    PlayerRecord& player = world.players[slot];
    if (!IsLive(row) || row == player.craft_row) return;
    if (!HasTargeting(player)) return ReportSystem(GetSystemText(kTargetingBit), slot);
    if (row == player.target) return;

    PlaySoundEffect(kSoundPicked, kInCockpit, slot);
    player.target = static_cast<std::uint16_t>(row);
    player.target_component =
        static_cast<std::uint16_t>(GetCraft(row) ? FindTargetComponent(row, player) : 0);
    if (player.target_view) player.view_object = player.target;
    LoseLock(slot);
    DescribeNewTarget(slot);
}

// The lock lies in two records and both must be cleared: IsPlayerAttacking takes any lock_ticks
// other than 0 as an attack on the player's target.
void LoseLock(int slot)
{
    PlayerRecord& player = world.players[slot];
    player.warhead_lock_state = 0;
    if (IsCraft(player.craft_row)) world.craft[player.craft_row].lock_ticks = 0;
}

// On the map a broken targeting computer does not cost the target. The lost row stays in
// last_target. Outside the Target view the target goes without a message.
void ValidatePlayerTarget(int slot)
{
    constexpr int kTargetLost = 224;
    PlayerRecord& player = world.players[slot];
    const int row = player.target;
    if (row == kNoRow) return;
    if (IsLive(row) && !IsVeiled(row) && (player.map_mode || HasTargeting(player))) return;
    player.last_target = player.target;
    player.target = kNoRow;
    if (player.view_mode != PlayerView::Target) return;
    ReturnToCockpit(slot);
    ShowFlightMessage(kTargetLost, slot);
}

void ValidateAllTargets()
{
    for (int slot = 0; slot < kPlayers; ++slot)
        if (world.players[slot].state != PlayerState::Absent) ValidatePlayerTarget(slot);
}
