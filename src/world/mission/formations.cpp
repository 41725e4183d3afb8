/*
 * Turns a formation number and a member number into an offset from the leader's place.
 * GetFormationSlot looks the member up in a fixed table of steps, and GetFormationOffset scales
 * those steps by the craft type's size and the spacing. The result still has to be divided by
 * GetFormationDivisor for the same formation. Nothing is kept between calls, and slot and divisor
 * are both read through GetFormation, so they belong to the same shape.
 */
#include "world/mission/formations.h"

#include <algorithm>
#include <array>

namespace {

constexpr int kMembers = 6;

// The leader stands at the origin and has no entry, so followers[0] is member 1. The divisor
// allows broken steps: {4, -2, 0} with divisor 3 means 4/3 of a step to the right and 2/3 of a
// step behind.
struct Formation {
    FormationSlot followers[kMembers - 1];
    int divisor = 1;
};

// clang-format off
constexpr std::array<Formation, kFormations> kTable = {{
    // wedges and lines
    {{{1, -1, 0}, {-1, -1, 0}, {2, -2, 0}, {-2, -2, 0}, {3, -3, 0}}},           // wedge
    {{{4, -2, 0}, {-4, -2, 0}, {8, -4, 0}, {-8, -4, 0}, {0, -5, 0}}, 3},        // flat wedge
    {{{1, 0, 0}, {-1, 0, 0}, {2, 0, 0}, {-2, 0, 0}, {3, 0, 0}}},                // abreast
    {{{1, -1, 0}, {2, -2, 0}, {3, -3, 0}, {4, -4, 0}, {5, -5, 0}}},             // right file
    {{{-1, -1, 0}, {-2, -2, 0}, {-3, -3, 0}, {-4, -4, 0}, {-5, -5, 0}}},        // left file
    {{{0, -1, 0}, {0, -2, 0}, {0, -3, 0}, {0, -4, 0}, {0, -5, 0}}},             // column
    {{{1, 0, 0}, {0, -1, 0}, {1, -1, 0}, {0, -2, 0}, {1, -2, 0}}},              // two columns
    {{{1, -1, 0}, {-1, -1, 0}, {0, -2, 0}, {1, -3, 0}, {-1, -3, 0}}},           // diamonds
    {{{1, 0, 0}, {0, -1, 0}, {1, -1, 0}, {2, 0, 0}, {2, -1, 0}}},               // two ranks
    {{{1, 1, 0}, {-1, 1, 0}, {2, 2, 0}, {-2, 2, 0}, {3, 3, 0}}},                // horns
    // stacked ones
    {{{0, 0, 1}, {0, 0, -1}, {0, 0, 2}, {0, 0, -2}, {0, 0, 3}}},                // pillar
    {{{0, -1, 1}, {0, -2, 2}, {0, -3, 3}, {0, -4, 4}, {0, -5, 5}}},             // stair, rising
    {{{0, -1, -1}, {0, -2, -2}, {0, -3, -3}, {0, -4, -4}, {0, -5, -5}}},        // and falling
    {{{1, 0, 1}, {-1, 0, 1}, {2, 0, 2}, {-2, 0, 2}, {3, 0, 3}}},                // open fan
    {{{1, 0, -1}, {-1, 0, -1}, {2, 0, -2}, {-2, 0, -2}, {3, 0, -3}}},           // roof
    {{{1, 0, 0}, {0, 0, -1}, {1, 0, -1}, {0, 0, -2}, {1, 0, -2}}},              // window
    {{{1, -1, 0}, {-1, -1, 0}, {0, -1, 1}, {0, -1, -1}, {0, -2, 0}}},           // star
    {{{1, 0, 0}, {0, 0, 1}, {-1, 0, 0}, {0, 0, -1}, {0, -1, 0}}},               // cross
    {{{1, -1, 1}, {-1, -1, 1}, {2, -2, 2}, {-2, -2, 2}, {3, -3, 3}}},           // wedge, rising
    {{{1, -1, -1}, {-1, -1, -1}, {2, -2, -2}, {-2, -2, -2}, {3, -3, -3}}},  // and falling
    // pairs and sections
    {{{1, -1, 0}, {3, 0, 0}, {4, -1, 0}, {6, 0, 0}, {7, -1, 0}}},               // pairs
    {{{1, 0, 0}, {0, -2, 0}, {1, -2, 0}, {0, -4, 0}, {1, -4, 0}}},              // pairs astern
    {{{1, -1, 0}, {-1, -1, 0}, {0, -4, 0}, {1, -5, 0}, {-1, -5, 0}}},           // two wedges
    {{{1, -1, 0}, {-1, -1, 0}, {4, 0, 0}, {5, -1, 0}, {3, -1, 0}}},             // wedges abreast
    {{{1, 0, 0}, {-1, 0, 0}, {0, -2, 1}, {1, -2, 1}, {-1, -2, 1}}},             // steps
    {{{2, 0, 0}, {-2, 0, 0}, {1, -2, 0}, {-1, -2, 0}, {0, -4, 0}}},             // arrow
    {{{2, -1, 0}, {-2, -1, 0}, {2, -3, 0}, {-2, -3, 0}, {0, -4, 0}}},           // ring
    {{{1, -1, 0}, {-1, -2, 0}, {1, -3, 0}, {-1, -4, 0}, {1, -5, 0}}},           // stagger
    // close ones
    {{{4, 0, 0}, {-4, 0, 0}, {8, 0, 0}, {-8, 0, 0}, {12, 0, 0}}, 3},            // close abreast
    {{{0, -4, 0}, {0, -8, 0}, {0, -12, 0}, {0, -16, 0}, {0, -20, 0}}, 3},       // close column
    {{{4, -4, 0}, {-4, -4, 0}, {0, -8, 0}, {4, -12, 0}, {-4, -12, 0}}, 3},      // close diamonds
    // wide ones
    {{{5, -5, 0}, {-5, -5, 0}, {10, -10, 0}, {-10, -10, 0}, {15, -15, 0}}, 2},
    {{{5, 0, 0}, {-5, 0, 0}, {10, 0, 0}, {-10, 0, 0}, {15, 0, 0}}, 2},
    {{{0, -4, 0}, {0, -8, 0}, {0, -12, 0}, {0, -16, 0}, {0, -20, 0}}, 2},
}};
// clang-format on

const Formation& GetFormation(int formation)
{
    // A number outside the table takes the nearest end of it: -1 gives shape 0, and 40 gives shape
    // 33.
    return kTable[std::clamp(formation, 0, kFormations - 1)];
}

}  // namespace

FormationSlot GetFormationSlot(int formation, int member)
{
    const Formation& shape = GetFormation(formation);
    const int place = member % kMembers, block = member / kMembers;
    FormationSlot slot = place ? shape.followers[place - 1] : FormationSlot{};
    if (block) {
        // Starts at the leader's own row, so a shape whose followers all fly ahead of him counts 0
        // as its rearmost row.
        int last = 0;
        for (const FormationSlot& follower : shape.followers)
            last = std::min<int>(last, follower.ahead);
        // A further block starts two whole steps behind the rearmost row of the block before. In
        // the wedge that row is -3, so member 7 (place 1, block 1) flies at -1 - 5 = -6. The
        // margin is multiplied by the divisor because the caller divides it away again.
        slot.ahead += block * (last - 2 * shape.divisor);
    }
    return slot;
}

int GetFormationDivisor(int formation)
{
    return GetFormation(formation).divisor;
}

Vector32 GetFormationOffset(const CraftTypeRecord& type, int formation, int member, int spacing,
                            int closest)
{
    const FormationSlot slot = GetFormationSlot(formation, member);
    const auto along = [&](int factor, int size, int part) {
        // For a size of 100, spacing 0 gives a step of 150 with part 2 or 125 with part 4, spacing
        // 1 gives 200 and spacing 2 gives 300.
        return factor * (size * (spacing + 1) + (spacing ? 0 : size / part));
    };
    // The result runs right, up, ahead, whereas a slot holds `ahead` before `above`.
    return {along(slot.right, type.formation_size[0], 2),
            along(slot.above, type.formation_size[1], 2),
            along(slot.ahead, type.formation_size[2], closest)};
}
