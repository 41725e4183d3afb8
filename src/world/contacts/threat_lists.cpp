/*
 * Keeps lists of the objects that could reach a row soonest, sorted by an estimated time.
 * BuildThreatLists chooses a rule by the kind of object, and the rule hands pairs to
 * UpdateThreatEntry, which estimates the time and puts the entry in its place. Depending on the
 * pair, the entry goes into the row's own list, the other's, or both. RefreshThreatLists does not
 * build anything for a row with an extension: it empties the list and sets its rebuild countdown
 * to 0.
 */
#include "world/contacts/threat_lists.h"

#include <algorithm>

#include "ai/manoeuvres.h"
#include "world/combat/shots.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

bool IsRock(int row)
{
    const int type = world.objects[row].type;
    return type >= kFirstRock && type <= kLastRock;
}

int FindEntry(const ThreatList& list, int row)
{
    for (int i = 0; i < list.count; ++i)
        if (list.rows[i] == row) return i;
    return -1;
}

// The entry must be a valid index. With four entries and entry 1 removed, the count falls to 3
// first, then 2 moves to 1 and 3 to 2, so nothing behind the old last entry is read.
void CloseGap(ThreatList& list, int entry)
{
    --list.count;
    for (int i = entry; i < list.count; ++i) {
        list.times[i] = list.times[i + 1];
        list.rows[i] = list.rows[i + 1];
    }
}

// A full list drops its last entry, and is built anew by the time that the dropped object may come.
void InsertEntry(ThreatList& list, int row, std::int32_t time)
{
    // The search goes from the end and stops at an equal time, so a new entry stands behind older
    // ones of the same time.
    int place = list.count;
    while (place > 0 && list.times[place - 1] > time) --place;
    // Either the new object or the last entry has to go. If the last time is 900 and the new one
    // 500, the entry with 900 is dropped and the rebuild countdown becomes at most 900. It is
    // never lengthened here, as an object dropped earlier may come sooner.
    if (list.count == kThreats) {
        const std::int32_t lost = place == kThreats ? time : list.times[kThreats - 1];
        list.rebuild_countdown = std::min<std::int32_t>(list.rebuild_countdown, lost);
        if (place == kThreats) return;
        --list.count;
    }
    for (int i = list.count; i > place; --i) {
        list.times[i] = list.times[i - 1];
        list.rows[i] = list.rows[i - 1];
    }
    list.times[place] = time;
    list.rows[place] = row;
    ++list.count;
}

// Craft count with the greater of top speed and present speed, so that a slow craft which speeds
// up is not looked at too late. What has no extension counts as standing still.
std::int32_t GetContactSpeed(int row)
{
    constexpr int kScale = 4096;
    const ObjectExtension* extension = GetExtension(row);
    if (!extension) return 0;
    if (extension->kind == ObjectKind::Craft && GetCraft(row))
        return std::max<int>(GetCraftType(world.craft[row]).top_speed, extension->speed) * kScale;
    if (extension->kind == ObjectKind::Shot)
        return (GetShot(row) ? GetShot(row)->top_speed : extension->speed) * kScale;
    return 0;
}

// Says whether the row is a large craft that keeps others in its list.
bool LooksOut(int row)
{
    return IsCraft(row) && IsLargeCraftClass(world.objects[row].object_class) && !IsTiedUp(row);
}

enum class Obstacles { All, Rocks };
void AddObstacles(int row, Obstacles which)
{
    for (int other = kExtraBase; other < kObjectRows; ++other)
        if (IsInUse(other) && (which == Obstacles::All || IsRock(other)))
            UpdateThreatEntry(row, other);
}

// A small craft's own list holds rocks alone. Other craft that it may meet have it in theirs.
void ListForSmallCraft(int row)
{
    // On a training course small craft are put into no lists at all, and the rocks are left out
    // too.
    if (world.mission.course_on) return;
    for (int other = 0; other < kCraftRows; ++other)
        if (IsLive(other) && world.objects[other].flight_group != world.objects[row].flight_group &&
            (world.objects[other].IsFlownByPlayer() || LooksOut(other)))
            UpdateThreatEntry(other, row);
    AddObstacles(row, Obstacles::Rocks);
}

void ListForLargeCraft(int row)
{
    if (!LooksOut(row)) return;
    for (int other = 0; other < kCraftRows; ++other) {
        if (other == row || !IsLive(other)) continue;
        // Two large craft end up in each other's lists. A small craft stands in the ship's list,
        // and the ship stands in the list of a player's craft but not the other way round.
        if (!world.objects[other].IsFlownByPlayer()) UpdateThreatEntry(row, other);
        if (world.objects[other].IsFlownByPlayer() || LooksOut(other))
            UpdateThreatEntry(other, row);
    }
}

// A computer pilot's shot can hit only its target and rocks, unless it is aimed at a player.
void ListForShot(int row)
{
    const int launcher = world.extensions[row].launcher;
    const int target = GetShot(row)->target_row;
    const bool meets_all = world.objects[launcher].IsFlownByPlayer() ||
                           (IsInUse(target) && world.objects[target].IsFlownByPlayer());
    for (int other = 0; other < kShotEnd; ++other) {
        if (!IsLive(other) || other == launcher || other == row) continue;
        // Apart from craft, a shot can meet warheads, but not those of its own launcher.
        const bool can_be_hit =
            other < kCraftRows ||
            (IsWarhead(world.objects[other].type) && world.extensions[other].launcher != launcher);
        if (can_be_hit && (meets_all || other == target)) UpdateThreatEntry(row, other);
    }
    if (!world.mission.course_on) AddObstacles(row, Obstacles::All);
}

void ListForPlayerCraft(int row)
{
    if (world.craft[row].IsDisabled()) return;
    for (int other = 0; other < kCraftRows; ++other)
        if (other != row && IsLive(other) &&
            world.objects[other].flight_group != world.objects[row].flight_group)
            UpdateThreatEntry(row, other);
    if (!world.mission.course_on) AddObstacles(row, Obstacles::All);
}

}  // namespace

bool IsTiedUp(int row)
{
    const CraftRecord& craft = world.craft[row];
    return craft.manoeuvre == Manoeuvre::DropOff || craft.docked_to != -1;
}

void UpdateThreatEntry(int row, int other)
{
    ThreatList& list = world.extensions[row].threats;
    const SpaceObject &a = world.objects[row], &b = world.objects[other];
    const Vector32 way = b.position - a.position;
    // The gap lies between the surfaces. A negative one means that the sizes overlap already, and
    // the time stays 0 so that the pair is due at once.
    const std::int64_t gap =
        ApproxDistance(way) - object_types[a.type].size - object_types[b.type].size;
    std::int32_t time = 0;
    if (gap >= 0) {
        const std::int32_t speed = (GetContactSpeed(other) + GetContactSpeed(row)) / 256;
        if (speed == 0) return;
        // A quarter of the ticks they need at full speed, so that they are looked at on the way.
        constexpr int kQuarterTicks = 13275;  // for 256 units at 1 / 16 of the speed 1
        // Speeds arrive here as 16 per unit. With a gap of 25600 and a joint speed of 100, this is
        // 100 * 13275 / 1600, or 829 ticks. The product is taken in 64 bits, because the gap is.
        time = static_cast<std::int32_t>(gap / 256 * kQuarterTicks / speed);
    }
    const int entry = FindEntry(list, other);
    // The old entry goes before the new one is sorted in, otherwise the object would stand in the
    // list twice.
    if (entry >= 0) CloseGap(list, entry);
    InsertEntry(list, other, time);
}

void RemoveThreatEntry(int row, int other)
{
    ThreatList& list = world.extensions[row].threats;
    const int entry = FindEntry(list, other);
    if (entry >= 0) CloseGap(list, entry);
}

void BuildThreatLists(int row)
{
    const SpaceObject& object = world.objects[row];
    // The order matters: shots are no craft, and a player's craft has to be caught before its
    // class is asked for, since the player's rule holds for small and large alike.
    if (IsShotClass(object.object_class))
        ListForShot(row);
    else if (!IsCraft(row))
        return;
    else if (object.IsFlownByPlayer())
        ListForPlayerCraft(row);
    else if (IsSmallCraftClass(object.object_class))
        ListForSmallCraft(row);
    else if (IsLargeCraftClass(object.object_class))
        ListForLargeCraft(row);
}

void RefreshThreatLists(int row)
{
    if (ObjectExtension* extension = GetExtension(row)) {
        extension->threats.count = 0;
        extension->threats.rebuild_countdown = 0;
        return;
    }
    // Without an extension there is no list to empty, so the object is entered at once into the
    // lists of craft that players fly.
    for (int other = 0; other < kCraftRows; ++other)
        if (IsCraft(other) && world.objects[other].IsFlownByPlayer()) UpdateThreatEntry(other, row);
}

void RefreshThreatListsNearby(int row)
{
    const ObjectExtension* extension = GetExtension(row);
    if (!extension) return;
    // The walk needs a copy. If this row is a player's craft, refreshing an object without an
    // extension changes this very list.
    const ThreatList list = extension->threats;
    for (int i = 0; i < list.count; ++i) RefreshThreatLists(list.rows[i]);
}
