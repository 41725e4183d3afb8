// Where a craft belongs, and how it leaves the world.
#pragma once

#include "ai/ai_context.h"

struct Mothership {
    int row;          // kNoRow: none
    GroupEvent dock;  // what docking with it counts as
};
Mothership FindMothership(const AiContext& ai);

// The pilot reports turning for home, and a craft that only waited to be boarded starts its
// systems.
void TurnForHome(AiContext& ai);

// Takes the craft, and what it carries, out of the world and settles what that means for the goals:
// which group has finished its mission, and which craft was carried away by which.
void SettleDeparture(int row, GroupEvent removal);
