// The interpreter of the plans: who thinks in a step, and what follows from it.
#pragma once

#include "ai/ai_context.h"

void ChoosePlan(AiContext& ai);
void StartPlan(AiContext& ai, int stagger);
