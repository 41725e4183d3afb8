/*
 * Carries out the manoeuvre whose code stands in the craft's record, by looking that code up in a
 * table of start and tick handlers. Starting one first clears what the last one left in the
 * record, then runs the start handler; from then on each UpdateCourseOrder runs the tick handler
 * and passes on its answer. The record is the only link between the two, so a changed code takes
 * effect at the next lookup.
 */
#include "ai/manoeuvre_handlers.h"

#include "world/objects/craft_motion.h"

namespace {

void StartNothing(AiContext&) {}
// Manoeuvres with this tick never report an end, so they last until other code changes the record.
bool NeverDone(AiContext&)
{
    return false;
}

// Rows must follow the order of Manoeuvre: a missing last row would still compile and leave null
// pointers.
struct ManoeuvreHandlers {
    void (*start)(AiContext&);
    bool (*tick)(AiContext&);
};
// By the codes of the manoeuvres. Those that fly like another one have its handlers.
constexpr ManoeuvreHandlers ManoeuvreTables[kManoeuvres] = {
    {StartNothing, NeverDone},
    {StartTurnInsideManoeuvre, TickTurnInsideManoeuvre},
    {StartSplitSManoeuvre, TickSplitSManoeuvre},
    {StartImmelmannManoeuvre, TickImmelmannManoeuvre},
    {StartScissorsManoeuvre, TickScissorsManoeuvre},
    {StartRendezvousManoeuvre, TickRendezvousManoeuvre},
    {StartCruiseManoeuvre, TickCruiseManoeuvre},
    {StartHeadTowardFullManoeuvre, TickHeadTowardFullManoeuvre},
    {StartRunAwayManoeuvre, TickRunAwayManoeuvre},
    {StartHeadOnAttackManoeuvre, TickHeadOnAttackManoeuvre},
    {StartNothing, TickFollowLeaderManoeuvre},
    {StartAttackManoeuvre, TickSetUpAttackManoeuvre},
    {StartAttackManoeuvre, TickAttackManoeuvre},
    {StartZoomManoeuvre, TickUntilTimerEnds},
    {StartDiveManoeuvre, TickUntilTimerEnds},
    {StartSplitSDiveManoeuvre, TickSplitSManoeuvre},
    {StartSpeedAwayManoeuvre, TickSpeedAwayManoeuvre},
    {StartNothing, TickEscortManoeuvre},
    {StartBoardManoeuvre, TickBoardManoeuvre},
    {StartAwaitBoardManoeuvre, TickAwaitBoardManoeuvre},
    {StartHeadTowardManoeuvre, TickHeadTowardManoeuvre},
    {StartIntoHyperspaceManoeuvre, TickIntoHyperspaceManoeuvre},
    {StartOutOfHyperspaceManoeuvre, TickOutOfHyperspaceManoeuvre},
    {StartAttackManoeuvre, TickAttackManoeuvre},  // RocketAttack
    {StartTurnAwayManoeuvre, TickTurnAwayManoeuvre},
    {StartAwaitBoardManoeuvre, TickAwaitBoardManoeuvre},  // Stop
    {StartOutOfHangarManoeuvre, TickOutOfHangarManoeuvre},
    {StartSplitSDiveManoeuvre, TickSplitSManoeuvre},  // Evasive
    {StartAvoidStarshipManoeuvre, NeverDone},
    {StartWaitManoeuvre, NeverDone},
    {StartDropOffManoeuvre, TickDropOffManoeuvre},
    {StartSteerToTargetPointManoeuvre, TickSteerToTargetPointManoeuvre},  // Kamikaze
    {StartJinkManoeuvre, TickJinkManoeuvre},
    {StartSteerToTargetPointManoeuvre, TickSteerToTargetPointManoeuvre},
};

const ManoeuvreHandlers& GetHandlers(const CraftRecord& craft)
{
    // The index is unchecked, so the code must be below kManoeuvres; RocketAttack, 23, gets the
    // 24th row.
    return ManoeuvreTables[static_cast<int>(craft.manoeuvre)];
}

}  // namespace

void StartManoeuvre(AiContext& ai)
{
    CraftRecord& craft = ai.craft;
    craft.push = {};
    craft.hits_taken = 0;
    craft.warheads_this_run = 0;
    craft.lock_ticks = 0;
    // An order's top_speed of 20 gives 100 here.
    craft.full_throttle_speed = 5 * ai.Order().top_speed;
    craft.roll_mode = kRollReached;
    // Zero is the first phase of boarding, attack runs and jumps alike; it is set before the start
    // handler, which may then choose another.
    craft.manoeuvre_phase = 0;
    GetHandlers(craft).start(ai);
}

void StartManoeuvre(AiContext& ai, Manoeuvre manoeuvre)
{
    // Must come first, since the call below finds its handler through the record.
    ai.craft.manoeuvre = manoeuvre;
    StartManoeuvre(ai);
}

bool UpdateCourseOrder(AiContext& ai)
{
    return GetHandlers(ai.craft).tick(ai);
}
