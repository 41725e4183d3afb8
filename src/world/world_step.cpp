/*
 * Brings the world from `last_sim_tick` to a target tick in sub-steps no longer than a server
 * frame. Each sub-step sets its length, applies the inputs due up to its end, runs the passes in a
 * fixed order and only then moves the tick on. ObjectStep lends the shared step another length for
 * one object and puts the old one back when it dies.
 */
#include "world/world_step.h"

#include <algorithm>

#include "ai/pilots.h"
#include "player/seats.h"
#include "player/target_selection.h"
#include "world/combat/craft_systems.h"
#include "world/contacts/interaction.h"
#include "world/countdowns.h"
#include "world/mission/arrivals.h"
#include "world/objects/animation.h"
#include "world/objects/craft_motion.h"
#include "world/objects/effects.h"
#include "world/objects/object_motion.h"
#include "world/reports.h"
#include "world/rollback/timed_inputs.h"
#include "world/scoring/goals.h"
#include "world/world.h"

namespace {

void BeginSubStep(int target_tick)
{
    const int left = target_tick - flight_clock.last_sim_tick;
    SetStepTicks(std::min(left, flight_clock.server_frame_step));
}

// A predicted step never ends the mission: the host decides that.
bool IsOver()
{
    return !step.predicting && world.mission.over;
}

// Returns false when the mission has ended within the sub-step.
bool RunSubStep()
{
    const bool on_course = world.mission.course_on;
    if (IsOver()) return false;
    if (!on_course) {
        CheckFlightGroupArrivals();
        UpdatePilots();
    }
    CountdownTimers();
    UpdateCraftSystems();
    UpdateCraftMotion();
    if (local_flight.space_dust_on && !on_course) SpawnSpaceDust();
    UpdateContacts();
    if (IsOver()) return false;

    MoveObjects();
    AnimateObjects();
    if (IsOver()) return false;

    ValidateAllTargets();
    CheckPlayersForRespawn();
    if (IsOver()) return false;

    UpdateGoalsAndMessages();
    UpdateMessageArea();
    UpdateMusicCue();
    PlayNextVoiceMessage();
    UpdateCockpitSounds();
    return true;
}

}  // namespace

void SetStepTicks(int ticks)
{
    step.ticks = static_cast<std::uint16_t>(ticks);
    // At 236 ticks a second, 4 ticks give 59 steps. Zero ticks are divided as one, and a step
    // longer than a second still gives 1.
    step.per_second = static_cast<std::uint16_t>(std::max(kTicksPerSecond / std::max(ticks, 1), 1));
}

// An own clock of 0 means that the object keeps the world's step. With the world at 1000, a step
// of 29 and an own clock of 1010, the end is 1029 and 19 ticks are left. From 1029 on, the object
// is done and the step is 0.
ObjectStep::ObjectStep(int row)
    : old_ticks_(step.ticks), end_tick_(flight_clock.last_sim_tick + step.ticks), done_(false)
{
    const int own_clock = world.extensions[row].own_clock;
    if (own_clock == 0) return;
    done_ = own_clock >= end_tick_;
    SetStepTicks(done_ ? 0 : end_tick_ - own_clock);
}

ObjectStep::~ObjectStep()
{
    SetStepTicks(old_ticks_);
}

void WorldStep(int target_tick)
{
    // Inputs of the present tick count even when no time passes.
    if (target_tick == flight_clock.last_sim_tick) ApplyInputsUpTo(target_tick);
    while (flight_clock.last_sim_tick < target_tick) {
        BeginSubStep(target_tick);
        ApplyInputsUpTo(flight_clock.last_sim_tick + step.ticks);
        // When the mission ends, `last_sim_tick` stays at the start of the unfinished sub-step.
        if (!RunSubStep()) return;
        flight_clock.last_sim_tick += step.ticks;
    }
}
