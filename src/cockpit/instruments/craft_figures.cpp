/*
 * Works out the shields and the hull of a craft from its row in the world, as fractions that
 * ToPercent turns into per cent.
 */
#include "cockpit/instruments/craft_figures.h"

#include <algorithm>

#include "base/fixmath.h"
#include "base/units.h"
#include "world/combat/craft_systems.h"
#include "world/objects/objects.h"
#include "world/world.h"

int GetShieldPercent(int row)
{
    const CraftRecord& craft = world.craft[row];
    const std::int32_t full = GetShieldMaximum(craft),
                       left = craft.front_shield + craft.rear_shield;
    if (full <= 0 || left <= 0) return 0;
    // Half of the sum is measured and the result doubled: 100 in front and 100 behind, with a
    // maximum of 100, give 100 per cent, then 200.
    const int fraction =
        RatioToFraction(static_cast<std::uint32_t>(left / 2), static_cast<std::uint32_t>(full));
    return 2 * ToPercent(fraction);
}

int GetHullPercent(int row)
{
    const CraftRecord& craft = world.craft[row];
    if (!IsCraftPresent(row)) return 0;
    const std::int32_t left = craft.hull_strength - craft.hull_damage;
    // Damage that reaches the strength still reads 1 while the craft is present.
    if (left <= 0) return 1;
    const int fraction = RatioToFraction(static_cast<std::uint32_t>(left),
                                         static_cast<std::uint32_t>(craft.hull_strength));
    return std::max(ToPercent(fraction), 1);
}
