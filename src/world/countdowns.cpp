/*
 * Takes the ticks of the step off the timers of players, craft and world, and gathers them into
 * seconds. CountdownTimers is the entry: timers and the target marker run on every call, while the
 * mission clock's full second lets through the time limit, the final period, repairs, ages and
 * message slots. The time limit is counted before the final period is checked, so a limit that the
 * final period has just set does not lose a second at once. Much of it is skipped or cut short
 * while step.predicting is set.
 */
#include "world/countdowns.h"

#include <algorithm>

#include "ai/pilots.h"
#include "world/combat/ship_systems.h"
#include "world/message_numbers.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

template <class T>
T CountDown(T value)
{
    // The difference is taken in 32 bits with a sign. An unsigned timer of 3 less 5 ticks gives -2
    // and is held at 0, where 16 bits without a sign would wrap to a huge value.
    return static_cast<T>(std::max<std::int32_t>(value - step.ticks, 0));
}

void CountCraftTimers(CraftRecord& craft)
{
    // This one may fall below 0: the pilots reset it themselves, and allow for its being late.
    if (craft.decision_countdown != 0) craft.decision_countdown -= step.ticks;
    craft.manoeuvre_timer = CountDown<std::int32_t>(craft.manoeuvre_timer);
    craft.wait_timer = CountDown<std::uint16_t>(craft.wait_timer);
    craft.disabled_timer = CountDown<std::uint16_t>(craft.disabled_timer);
    craft.countermeasure_cooldown = CountDown<std::int16_t>(craft.countermeasure_cooldown);
    // The gun count is capped by the size of the array. A cooldown is lowered only while above 0
    // and may end below it: 2 less 5 ticks stays at -3, which counts as run out.
    for (int i = 0; i < std::min<int>(craft.gun_count, kHardpoints); ++i)
        if (craft.hardpoint_target[i].cooldown > 0)
            craft.hardpoint_target[i].cooldown -= static_cast<std::int16_t>(step.ticks);
}

void CountTimers()
{
    for (std::int16_t& countdown : world.countdowns) countdown = CountDown(countdown);
    for (int player = 0; player < kPlayers; ++player) {
        PlayerRecord& record = world.players[player];
        // The countdowns of local_flight stand still during prediction, whereas those in the
        // player's record run on.
        if (!step.predicting && record.state != PlayerState::Absent)
            for (std::int16_t& countdown : local_flight.player_countdowns[player])
                countdown = CountDown(countdown);
        record.prompt_timer = CountDown<std::int32_t>(record.prompt_timer);
        // A prompt lives as long as its timer, so whoever sets prompt_kind must set prompt_timer
        // too, or the prompt is gone at the next step.
        if (record.prompt_timer == 0) record.prompt_kind = 0;
        record.beam_countdown = CountDown<std::int32_t>(record.beam_countdown);
    }
    for (int row = 0; row < kCraftRows; ++row)
        if (IsInUse(row)) CountCraftTimers(world.craft[row]);
}

// The marker of the local player's target is lit for long when it is near, else it flashes.
void BlinkTarget()
{
    constexpr int kLong = kTicksPerSecond / 2, kShort = 14;
    constexpr int kNear = 32;  // of the target's sizes
    local_flight.target_blink -= static_cast<std::int16_t>(step.ticks);
    if (local_flight.target_blink >= 0) return;
    const PlayerRecord& player = GetOwnPlayer();
    bool near = false;
    if (IsInUse(player.craft_row) && IsInUse(player.target)) {
        const std::uint32_t distance =
            GetDirectionBetween(player.craft_row, player.target).distance;
        const int size = object_types[world.objects[player.target].type].size;
        near = distance < static_cast<std::uint32_t>(kNear * size);
    }
    local_flight.target_blink_on = !local_flight.target_blink_on;
    // One comparison serves both cases. Near, the marker is lit for kLong and dark for 14 ticks;
    // far, it is lit for 14 and dark for kLong.
    local_flight.target_blink = local_flight.target_blink_on == near ? kLong : kShort;
}

// ---- Once a second

// Returns true each time that a second of the game is full.
bool CountMissionSecond()
{
    MissionClock& clock = world.clock;
    clock.countdown -= static_cast<std::int16_t>(step.ticks);
    if (clock.countdown > 0) return false;
    // The full second is added, not set, so that the overshoot is kept: 3 less 5 ticks leaves -2,
    // and the next second is 2 ticks shorter. One call counts one second at most, even after a
    // long step.
    clock.countdown += kTicksPerSecond;
    if (++clock.seconds < 60) return true;
    clock.seconds = 0;
    if (++clock.minutes < 60) return true;
    clock.minutes = 0;
    clock.hours = (clock.hours + 1) % 24;
    return true;
}

void WarnOfTimeLimit(int seconds_left)
{
    const int player = local_flight.player;
    const int row = world.players[player].craft_row;
    // The cases match single seconds exactly. That works because CountTimeLimit lowers the time by
    // one and passes it on once for each second.
    switch (seconds_left) {
        case 120:
            PlaySoundEffect(kSoundTwoMinutesLeft, kInCockpit, player);
            ShowFlightMessage(kMessageTwoMinutesLeft, player);
            break;
        case 60:
            PlaySoundEffect(kSoundOneMinuteLeft, kInCockpit, player);
            ShowFlightMessage(kMessageOneMinuteLeft, player);
            break;
        case 15:
            // The row is tested first, as the player may have no craft at the moment; then the
            // ordinary sound is played.
            if (IsInUse(row) && IsTovanFighter(world.objects[row].type)) {
                PlaySoundEffect(kSoundTovanAlert, kInCockpit, player);
            } else {
                for (int stroke = 0; stroke < 2; ++stroke)
                    PlaySoundEffect(kSoundOneMinuteLeft, kInCockpit, player);
            }
            break;
        case 2:
            ShowFlightMessage(kMessageTimeIsUp, player);
            break;
        default:
            break;
    }
}

void CountTimeLimit()
{
    int left = world.time_limit.InSeconds();
    // Zero stands for no limit, so after the time has run out nothing is counted or ended a second
    // time.
    if (left == 0) return;
    --left;
    world.time_limit = MakeTimeLimit(left);
    // A training course has lap times even where the host of several players has set no limit.
    if (world.mission.time_limit == 0) return;
    if (left > 0) return WarnOfTimeLimit(left);
    // A predicted step must not end the mission, since that changes the state of all players.
    if (step.predicting) return;
    for (PlayerRecord& player : world.players) player.state = PlayerState::Out;
    world.mission.over = 1;
}

// ---- The last minutes, once only one team is left

int FindOnlyTeam()
{
    bool present[kTeams] = {};
    for (const PlayerRecord& player : world.players)
        if (player.state == PlayerState::Flying) present[player.team] = true;
    if (world.header.IsMelee())  // there the computer's pilots in players' groups count, too
        for (int row = 0; row < kCraftRows; ++row) {
            if (!IsCraft(row)) continue;
            const FlightGroupRecord& group = GetGroupOf(row);
            if (group.player_group) present[group.team] = true;
        }
    // Returns -1 both when no team is left and when there are several.
    if (std::count(present, present + kTeams, true) != 1) return -1;
    return static_cast<int>(std::find(present, present + kTeams, true) - present);
}

bool MayFinalPeriodBegin()
{
    const MissionState& mission = world.mission;
    const auto has_won = [&](int team) {
        return mission.outcome[team][kPrimaryGoals] == GoalOutcome::Complete;
    };
    const bool combat = world.header.IsCombat();
    // In combat a victory of team 0 or 1 is enough, however many teams still fly and however much
    // time is left.
    if (combat && (has_won(0) || has_won(1))) return true;
    // Whole minutes are compared: with five final minutes, a limit that stands at 5:40 already
    // rules the period out.
    if (world.time_limit.InSeconds() != 0 && world.time_limit.minutes <= mission.final_minutes)
        return false;  // hardly more than that is left anyway
    const int team = FindOnlyTeam();
    if (team < 0) return false;
    // In a melee it is enough to be the only team. In combat that team's primary goals must be
    // decided as well, or its failure conditions met.
    return !combat || mission.outcome[team][kPrimaryGoals] != GoalOutcome::Undecided ||
           mission.outcome[team][kFailureConditions] == GoalOutcome::Complete;
}

void CheckFinalPeriod()
{
    MissionState& mission = world.mission;
    // The final period begins once at most, in a melee or combat that has had at least two
    // players, and only if the mission gives it a length.
    if (mission.most_players < 2 || !mission.final_minutes || mission.final_period ||
        (!world.header.IsMelee() && !world.header.IsCombat()) || !MayFinalPeriodBegin())
        return;
    mission.final_period = 1;
    // Both limits are needed. CountTimeLimit counts world.time_limit, but neither warns nor ends
    // the mission while mission.time_limit is 0.
    mission.time_limit = mission.final_minutes;
    world.time_limit = {mission.final_minutes, 0};
}

// ---- Repairs

// Players choose the order of their repairs. One system is repaired at a time.
void RepairSystems(int player)
{
    const int row = world.players[player].craft_row;
    if (world.players[player].state == PlayerState::Absent || !IsCraft(row)) return;
    CraftRecord& craft = world.craft[row];
    if (craft.IsDisabled()) return;

    int next = -1;
    // The lowest repair_order among the waiting systems wins, and of equal ones the first in the
    // table. The choice is made anew each second, so a changed order takes effect at once and the
    // time already spent on another system is kept.
    for (int system = 0; system < std::ssize(kShipSystems); ++system)
        if (WaitsForRepair(craft, system) &&
            (next < 0 || craft.repair_order[system] < craft.repair_order[next]))
            next = system;
    if (next < 0) return;
    // The countdown is in seconds, as this runs once a second. From 3, three calls bring it to 0
    // and the fourth puts the system back to work.
    if (craft.repair_countdown[next] > 0) {
        --craft.repair_countdown[next];
        return;
    }
    craft.repair_marker[next] = kSystemWorks;
    craft.systems_working |= kShipSystems[next].bit;
    ReportSystem(kShipSystems[next].text, player, kSystemRepairedText);
}

}  // namespace

void CountdownTimers()
{
    CountTimers();
    BlinkTarget();
    if (!CountMissionSecond()) return;
    CountTimeLimit();
    CheckFinalPeriod();
    for (int player = 0; player < kPlayers; ++player) RepairSystems(player);
    // Ages are therefore in seconds. OfferDocking relies on that when it leaves a new craft in
    // peace.
    for (int row = 0; row < kExtendedRows; ++row)
        if (IsInUse(row)) ++world.extensions[row].age;
    AgeMessageSlots();
}
