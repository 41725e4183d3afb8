// The craft of the local player, as its instruments read it.
#pragma once

#include "world/combat/ship_systems.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

struct OwnCraft {
    int row;
    const SpaceObject& object;
    const ObjectExtension& extension;
    const CraftRecord& craft;
    const CraftTypeRecord& type;
    const PlayerRecord& player;
    bool is_tovan;  // The craft has the instruments of a Tovan fighter.

    bool Shows(PanelSystem system) const { return craft.panel_working & GetPanelBits(system); }
    bool IsFitted(SystemBit system) const { return craft.systems_fitted & system; }
    bool Works(SystemBit system) const { return craft.systems_working & system; }
};

inline bool HasLocalCraft()
{
    return IsCraft(GetOwnPlayer().craft_row);
}
inline OwnCraft GetOwnCraft()  // Call it only if HasLocalCraft is true.
{
    const PlayerRecord& player = GetOwnPlayer();
    const int row = player.craft_row;
    const CraftRecord& craft = world.craft[row];
    return {row,
            world.objects[row],
            world.extensions[row],
            craft,
            GetCraftType(craft),
            player,
            IsTovanFighter(world.objects[row].type)};
}

// Warning lamps and figures blink together, twice a second.
inline bool IsBlinkOn()
{
    return world.clock.countdown / (kTicksPerSecond / 4) & 1;
}
