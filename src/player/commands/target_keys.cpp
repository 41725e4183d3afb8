// The keys that pick a target.
#include <algorithm>

#include "ai/ai_context.h"
#include "model/queries.h"
#include "player/commands/hand.h"
#include "player/goal_targets.h"
#include "player/target_geometry.h"
#include "player/target_selection.h"
#include "player/views.h"
#include "player/wingmen.h"
#include "world/combat/shots.h"

namespace {

// Without a target the cycle goes on from the last one, not from the beginning.
int GetCycleStart(const Hand& hand)
{
    return hand.HasTarget() ? hand.player.target : hand.player.last_target;
}

void PickNext(const Hand& hand, int step)
{
    SetPlayerTarget(NextTarget(GetCycleStart(hand), step, hand.slot), hand.slot);
}

void PickNextFriend(const Hand& hand, int step)
{
    SetPlayerTarget(NextTargetOnSide(GetCycleStart(hand), step, hand.slot, Relation::Friendly),
                    hand.slot);
}

void PickNextFoe(const Hand& hand, int step)
{
    SetPlayerTarget(NextTargetOnSide(GetCycleStart(hand), step, hand.slot, Relation::Hostile),
                    hand.slot);
}

void PickNearestEnemy(const Hand& hand, int)
{
    SetPlayerTarget(FindNearestEnemy(hand.slot, kNoRow), hand.slot);
}

void PickAttackerOfTarget(const Hand& hand, int)
{
    SetPlayerTarget(FindAttacker(hand.player.target, hand.player.craft_row), hand.slot);
}

bool CanPick(int row, const Hand& hand)
{
    // Without a craft hand.row is -1, and the second test then excludes nothing.
    return IsCraftPresent(row) && row != hand.row && !IsVeiled(row);
}

// Finds the first craft after the player's target, in the order of rows, that the test accepts.
template <class Test>
int FindNextCraft(const Hand& hand, const Test& test)
{
    // Without a craft as target the search starts behind the last row, so that row 0 comes first.
    const int start = GetCraft(hand.player.target) ? hand.player.target : kCraftRows - 1;
    // The count includes kCraftRows itself, so the starting row is tried last. With 10 rows and
    // target 7 the order is 8, 9, 0 and so on up to 7, and a target that is the only match is
    // picked again.
    for (int i = 1; i <= kCraftRows; ++i) {
        const int row = (start + i) % kCraftRows;
        if (CanPick(row, hand) && test(row)) return row;
    }
    return kNoRow;
}

bool IsAttacking(int row, const Hand& hand)
{
    const CraftRecord& craft = world.craft[row];
    // Nobody can attack a player without a craft. This must be settled before hand.row is used
    // below.
    if (!hand.craft || craft.IsDisabled() || craft.state != CraftState::Flying) return false;
    const int pilot = world.objects[row].player;
    // A craft without a player is judged by its attack run. A player's intentions can't be read
    // that way, so a recent hit counts, from either side, or being a foe with this craft as
    // target.
    if (pilot < 0) return IsOnAttackRun(row, hand.row);
    return WasHitLatelyBy(hand.row, row) ||
           (world.players[pilot].target == hand.row && IsFoe(row, hand.slot));
}

void PickNextAttacker(const Hand& hand, int)
{
    SetPlayerTarget(FindNextCraft(hand, [&](int row) { return IsAttacking(row, hand); }),
                    hand.slot);
}

// Picks the nearest warhead that is aimed at the player, else the nearest that is aimed at a
// friend.
void PickIncomingWarhead(const Hand& hand, int)
{
    Nearest at_me, at_friends;
    for (int row = kShotBase; row < kShotEnd; ++row) {
        const ShotRecord& shot = *GetShot(row);
        // Only homing warheads that follow a craft go further, so target_row can be compared and
        // passed to IsFoe below.
        if (!IsInUse(row) || !IsShotClass(world.objects[row].object_class) || !shot.homing ||
            !IsWarhead(world.objects[row].type) || !IsCraft(shot.target_row))
            continue;
        const std::uint32_t distance = GetDistanceToObject(hand.slot, row);
        // The two groups are kept apart because distance counts only within each: a far warhead
        // aimed at the player goes before a near one aimed at a friend.
        if (shot.target_row == hand.player.craft_row)
            at_me.Offer(row, distance);
        else if (!IsFoe(shot.target_row, hand.slot))
            at_friends.Offer(row, distance);
    }
    SetPlayerTarget(at_me.row != kNoRow ? at_me.row : at_friends.row, hand.slot);
}

void PickGoal(const Hand& hand, int)
{
    int row = FindGoalTarget(kPrimaryGoals, hand.slot);
    // Bonus goals are looked at only when no primary goal offers a target.
    if (row == kNoRow) row = FindGoalTarget(kBonusGoals, hand.slot);
    SetPlayerTarget(row, hand.slot);
}

void PickHostilePlayer(const Hand& hand, int)
{
    // When the mission does not allow this, the present target stays.
    if (!world.mission.locate_players) return;
    Nearest nearest;
    for (int row = 0; row < kCraftRows; ++row)
        if (CanPick(row, hand) && world.objects[row].IsFlownByPlayer() && IsFoe(row, hand.slot))
            nearest.Offer(row, GetDistanceToObject(hand.slot, row));
    SetPlayerTarget(nearest.row, hand.slot);
}

void PickNextPlayer(const Hand& hand, int)
{
    constexpr int kNoOtherPlayer = 225;
    const bool all = world.mission.locate_players;
    const int row = FindNextCraft(hand, [&](int other) {
        // Hostile players are passed over unless the mission lets players be located. The message
        // below is likewise kept to missions that do not.
        return world.objects[other].IsFlownByPlayer() && (all || !IsFoe(other, hand.slot));
    });
    if (row == kNoRow && !all) hand.Say(kNoOtherPlayer);
    SetPlayerTarget(row, hand.slot);
}

// Returns the seconds since this craft last fired or was hit, or else since it arrived.
int GetIdleSeconds(int row)
{
    const ObjectExtension& extension = world.extensions[row];
    // The smaller of the two times counts. With an age of 40 and the clock at 300, a fought_at of
    // 0 gives 40 and one of 290 gives 10.
    return std::min<int>(extension.age, GetMissionClock() - extension.fought_at);
}

void PickBusiestLeader(const Hand& hand, int)
{
    // Nearest keeps the row with the smallest number offered, so idle seconds can take the place
    // of a distance, and the least idle craft wins.
    Nearest busiest;  // by its idle seconds
    for (int row = 0; row < kCraftRows; ++row) {
        const CraftRecord& craft = world.craft[row];
        if (CanPick(row, hand) && craft.leader == kNoLeader && craft.state != CraftState::Slowing &&
            craft.state != CraftState::JumpingOut)
            busiest.Offer(row, static_cast<std::uint32_t>(GetIdleSeconds(row)));
    }
    SetPlayerTarget(busiest.row, hand.slot);
}

void ClearTarget(const Hand& hand, int)
{
    // last_target is left alone, so GetCycleStart still has a place to go on from.
    hand.player.target = kNoRow;
    if (hand.player.target_view) ReturnToCockpit(hand.slot);
}

// ---- Parts of the target

bool CanPickComponent(int row, int component)
{
    const CraftRecord& craft = world.craft[row];
    return craft.component_state[component] == kComponentIntact &&
           craft.component_strength[component] != 0 &&
           CanTargetComponent(world.objects[row].type, component);
}

void PickNextComponent(const Hand& hand, int step)
{
    const int row = hand.player.target;
    if (!IsCraft(row)) return;
    const int count = GetModelComponentCount(world.objects[row].type);
    int component = hand.player.target_component;
    // Steps with wrapping at both ends: of 5 components, 4 is followed by 0 going up and 0 by 4
    // going down. If none can be picked, count steps lead back to the component it began with.
    for (int i = 0; i < count; ++i) {
        component += step;
        if (component >= count) component = 0;
        if (component < 0) component = count - 1;
        if (CanPickComponent(row, component)) break;
    }
    hand.player.target_component = static_cast<std::uint16_t>(component);
    hand.Sound(kSoundDone);
}

// ---- Remembered targets

void RecallTarget(const Hand& hand, int place)
{
    // The memory holds a row number, so the row is tested again now. If it is empty or veiled, the
    // present target stays.
    const int row = hand.player.target_memory[place];
    if (IsInUse(row) && !IsVeiled(row)) SetPlayerTarget(row, hand.slot);
}

void StoreTarget(const Hand& hand, int place)
{
    // Without a target the place keeps what it held.
    if (!hand.HasTarget()) return hand.Sound(kSoundClick);
    hand.player.target_memory[place] = hand.player.target;
    hand.Sound(kSoundPicked);
}

// No row here has kInFlight, so these keys also work on the map and without a craft; a function
// that needs hand.craft must test it. The rows from F(5) and ShiftF(5) span three codes each, for
// memory places 0 to 2.
constexpr KeyCommand kKeys[] = {
    {'t', kNotOnCourse, PickNext, 1},
    {'y', kNotOnCourse, PickNext, -1},
    {F(1), 0, PickNextFriend, 1},
    {F(2), 0, PickNextFriend, -1},
    {F(3), 0, PickNextFoe, 1},
    {F(4), 0, PickNextFoe, -1},
    {'r', kNotOnCourse, PickNearestEnemy},
    {'a', kNotOnCourse, PickAttackerOfTarget},
    {'e', kNotOnCourse, PickNextAttacker},
    {'i', 0, PickIncomingWarhead},
    {'o', 0, PickGoal},
    {'p', 0, PickHostilePlayer},
    {'P', 0, PickNextPlayer},
    {'u', kNotOnCourse, PickBusiestLeader},
    {Alt('C'), 0, ClearTarget},
    {',', 0, PickNextComponent, 1},
    {'<', 0, PickNextComponent, -1},
    {F(5), kNotOnCourse, RecallTarget, 0, 3},
    {ShiftF(5), 0, StoreTarget, 0, 3},
};

}  // namespace

KeyTable GetTargetKeys()
{
    return kKeys;
}
