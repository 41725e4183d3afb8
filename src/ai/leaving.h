// How craft go home and leave the world.
#pragma once

#include "ai/ai_context.h"

// The pilot reports turning for home, and a craft that only waited to be boarded starts its
// systems.
void TurnForHome(AiContext& ai);
