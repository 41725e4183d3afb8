/*
 * Adds an event to the counters of a craft's flight group and, for its special member, sets or
 * clears the flag of that event.
 */
#include "world/combat.h"
#include "world/world.h"

bool IsSpecialCraft(int row)
{
    const CraftRecord* craft = GetCraft(row);
    return craft && craft->member == world.groups[world.objects[row].flight_group].special_member;
}

void CountGroupEvent(int row, GroupEvent event, int change)
{
    FlightGroupStats& stats = world.group_stats[world.objects[row].flight_group];
    stats.counters[event] += change;
    if (IsSpecialCraft(row)) stats.special[event] = change > 0;
}
