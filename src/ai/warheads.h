// Warheads on their way, and what a pilot does with and against them.
#pragma once

#include "ai/ai_context.h"

bool IsHomingOn(int shot_row, int target_row);
bool CanCrewFire(const CraftRecord& craft);  // turrets and launchers

// Finds the first warhead that is aimed at the craft and near enough to be noticed. Missiles,
// and swift ones too if the pilot is on guard, are noticed from three times as far.
int FindIncomingWarhead(const AiContext& ai, bool swift_ones_too = true);
void UseCountermeasure(AiContext& ai, bool prolong_jammer = false);  // else a running one is enough
void DefendAgainstWarheads(AiContext& ai);                           // without a dodge

// By how much the craft points past its target, and how far away that is.
struct AimErrors {
    std::uint16_t heading, pitch;
    std::uint32_t distance;
    bool IsBelow(int angle) const { return heading < angle && pitch < angle; }
};
void FireWarheads(AiContext& ai, const AimErrors& aim);  // at the target, when it is worth it
