// Manoeuvres fly a craft between two decisions. The start handler begins one. The tick handler runs
// at every decision whose plan holds UPDATECOURSEORDR, and says whether the manoeuvre is over. Both
// set goals (angles, throttle, a push) in the craft's record; the motion step turns and moves the
// craft toward them.
#pragma once

#include "ai/ai_context.h"

void StartManoeuvre(AiContext& ai);  // the one in the craft's record
void StartManoeuvre(AiContext& ai, Manoeuvre manoeuvre);
bool UpdateCourseOrder(AiContext& ai);  // runs its tick handler
// Picks the manoeuvre that shakes off an attacker, on the craft's tail or elsewhere.
Manoeuvre ChooseDodge(bool is_on_tail, std::uint16_t random);

// Start and tick handlers follow, for the table in manoeuvre_handlers.cpp.

// manoeuvres_evade.cpp
void StartTurnInsideManoeuvre(AiContext& ai);
bool TickTurnInsideManoeuvre(AiContext& ai);
void StartSplitSManoeuvre(AiContext& ai);
bool TickSplitSManoeuvre(AiContext& ai);
void StartImmelmannManoeuvre(AiContext& ai);
bool TickImmelmannManoeuvre(AiContext& ai);
void StartScissorsManoeuvre(AiContext& ai);
bool TickScissorsManoeuvre(AiContext& ai);
void StartZoomManoeuvre(AiContext& ai);
void StartDiveManoeuvre(AiContext& ai);
void StartSplitSDiveManoeuvre(AiContext& ai);
void StartSpeedAwayManoeuvre(AiContext& ai);
bool TickSpeedAwayManoeuvre(AiContext& ai);
void StartTurnAwayManoeuvre(AiContext& ai);
bool TickTurnAwayManoeuvre(AiContext& ai);
void StartJinkManoeuvre(AiContext& ai);
bool TickJinkManoeuvre(AiContext& ai);
bool TickUntilTimerEnds(AiContext& ai);

// manoeuvres_attack.cpp
void StartHeadOnAttackManoeuvre(AiContext& ai);
bool TickHeadOnAttackManoeuvre(AiContext& ai);
bool TickSetUpAttackManoeuvre(AiContext& ai);
void StartAttackManoeuvre(AiContext& ai);
bool TickAttackManoeuvre(AiContext& ai);
// Returns how soon a pilot who flies at a large target must decide again, or he would fly into it.
int GetTicksToBreakOff(const AiContext& ai);

// manoeuvres_travel.cpp
void StartCruiseManoeuvre(AiContext& ai);
bool TickCruiseManoeuvre(AiContext& ai);
void StartRendezvousManoeuvre(AiContext& ai);
bool TickRendezvousManoeuvre(AiContext& ai);
void StartHeadTowardFullManoeuvre(AiContext& ai);
bool TickHeadTowardFullManoeuvre(AiContext& ai);
void StartRunAwayManoeuvre(AiContext& ai);
bool TickRunAwayManoeuvre(AiContext& ai);
void StartHeadTowardManoeuvre(AiContext& ai);
bool TickHeadTowardManoeuvre(AiContext& ai);
void StartSteerToTargetPointManoeuvre(AiContext& ai);
bool TickSteerToTargetPointManoeuvre(AiContext& ai);
void StartAwaitBoardManoeuvre(AiContext& ai);
bool TickAwaitBoardManoeuvre(AiContext& ai);
void StartWaitManoeuvre(AiContext& ai);
void StartAvoidStarshipManoeuvre(AiContext& ai);

// manoeuvres_company.cpp
bool TickFollowLeaderManoeuvre(AiContext& ai);
bool TickEscortManoeuvre(AiContext& ai);

// arriving.cpp
void StartOutOfHyperspaceManoeuvre(AiContext& ai);
bool TickOutOfHyperspaceManoeuvre(AiContext& ai);
void StartOutOfHangarManoeuvre(AiContext& ai);
bool TickOutOfHangarManoeuvre(AiContext& ai);

// leaving.cpp
void StartIntoHyperspaceManoeuvre(AiContext& ai);
bool TickIntoHyperspaceManoeuvre(AiContext& ai);

// drop_off.cpp
void StartDropOffManoeuvre(AiContext& ai);
bool TickDropOffManoeuvre(AiContext& ai);

// boarding.cpp
void StartBoardManoeuvre(AiContext& ai);
bool TickBoardManoeuvre(AiContext& ai);
