/*
 * Answers mission triggers in three steps: craft are counted from the statistics of matching
 * flight groups or from the craft's present state, the count is judged against the amount asked
 * for, and the verdict becomes a TriggerResult. EvaluateTrigger answers conditions on outcomes,
 * players and calls for help itself and leaves the rest to CountCraft, which fills one Tally over
 * all matching groups and passes it to Judge. Pairs join two such results bit by bit, while
 * IsOutOfReach asks whether a failure is final. Target matching works on a whole group's record or
 * on a single object, whose own side and team come first. All of it only reads the shared world,
 * so an answer holds just for the moment of the call.
 */
#include "world/scoring/triggers.h"

#include <algorithm>
#include <array>
#include <initializer_list>

#include "world/combat/craft_systems.h"
#include "world/combat/ship_systems.h"
#include "world/combat/weapons.h"
#include "world/mission/mission_codes.h"
#include "world/objects/type_tables.h"
#include "world/scoring/group_events.h"
#include "world/world.h"

namespace {

// ---- Conditions that count craft

class Events {  // a set of GroupEvents
public:
    constexpr Events(std::initializer_list<int> events = {})
    {
        // An event's number is its bit position, so numbers must stay below 32, the width of
        // bits_. An empty list leaves no bits set, and such a set counts nothing.
        for (int event : events) bits_ |= 1u << event;
    }
    constexpr bool Has(int event) const { return bits_ >> event & 1; }

private:
    std::uint32_t bits_ = 0;
};

// Says which group counters speak for a condition and which speak against it. Either set may be
// empty: without blocked events AddEvents finds nothing that could make the condition fail.
struct CountedEvents {
    Events done, blocked;  // blocked: it cannot happen to these any more
};

// Built at compile time and indexed by condition. Rows that are not filled in stay empty and add
// neither done nor blocked craft, so a condition that is counted another way, such as Taken, needs
// its own branch in AddGroup.
constexpr std::array<CountedEvents, kConditions> kCounted = [] {
    std::array<CountedEvents, kConditions> table{};
    table[Condition::Arrived] = {{kEventArrived}, {}};
    // A craft that jumps away blocks this condition, unless the caller counts departed craft as
    // destroyed; AddGroup then reads the row of Gone instead.
    table[Condition::Destroyed] = {{kEventDestroyed, kEventLostAboard}, {kEventLeftByHyperspace}};
    table[Condition::Attacked] = {{kEventAttacked}, {kEventNeverAttacked}};
    table[Condition::Captured] = {{kEventCaptured}, {kEventNeverCaptured}};
    table[Condition::Identified] = {{kEventIdentified}, {kEventNeverIdentified}};
    table[Condition::Boarded] = {{kEventBoarded}, {kEventNeverBoarded}};
    table[Condition::HasBoarded] = {{kEventBoardedOther}, {kEventNeverBoardedOther}};
    table[Condition::Disabled] = {{kEventDisabled}, {kEventNeverDisabled}};
    // No event marks survival, so only the losses are listed here and AddGroup works out the done
    // craft from them.
    table[Condition::Survives] = {{}, {kEventDestroyed, kEventLostAboard}};
    table[Condition::Finished] = {{kEventCompletedMission},
                                  {kEventGaveUp, kEventOrderedHome, kEventDestroyed}};
    table[Condition::NotArrived] = {{}, {kEventArrived}};
    table[Condition::NotAttacked] = {{kEventNeverAttacked}, {kEventAttacked}};
    table[Condition::NotDisabled] = {{kEventNeverDisabled}, {kEventDisabled}};
    table[Condition::NotCaptured] = {{kEventNeverCaptured}, {kEventCaptured}};
    table[Condition::NotIdentified] = {{kEventNeverIdentified}, {kEventIdentified}};
    table[Condition::DockedWith] = {{kEventDockedWith}, {}};
    table[Condition::NotBoarded] = {{kEventNeverBoarded}, {kEventBoarded}};
    table[Condition::Docking] = {{kEventBeganDocking}, {}};
    table[Condition::HasNotBoarded] = {{kEventNeverBoardedOther}, {kEventBoardedOther}};
    // Lists the ways of leaving as done and has no blocked events, so with Amount::All the result
    // is pending until the last craft has gone. HasFailedForGood relies on this.
    table[Condition::Gone] = {{kEventLeftByHyperspace, kEventAboardHome, kEventAboardSecondHome,
                               kEventAboardCaptorsHome, kEventDestroyed, kEventLostAboard},
                              {}};
    table[Condition::Failed] = {
        {kEventGaveUp, kEventOrderedHome, kEventDestroyed, kEventLostAboard},
        {kEventCompletedMission, kEventLeftAfterJumpOrder}};
    table[Condition::CarriedOff] = {{kEventCarriedOut}, {kEventNeverCarriedOut}};
    return table;
}();

// Sums over all groups that a trigger names. The special fields count a subset of the craft in the
// plain ones, so a special craft appears in both.
struct Tally {
    int total = 0, arrived = 0, specials = 0;
    int done = 0, special_done = 0, blocked = 0, special_blocked = 0;
};

void AddEvents(Tally& tally, const FlightGroupStats& stats, const CountedEvents& events)
{
    // Counters are added up per event, not per craft. A craft that has raised two events of the
    // same set therefore counts twice, which is why events listed together should exclude each
    // other.
    for (int event = 0; event < kGroupEvents; ++event) {
        if (events.done.Has(event)) {
            tally.done += stats.counters[event];
            tally.special_done += stats.special[event];
        }
        if (events.blocked.Has(event)) {
            tally.blocked += stats.counters[event];
            tally.special_blocked += stats.special[event];
        }
    }
}

// Adds the group's craft to which a team has done something, and as blocked those to which it no
// longer can. For the opposite condition the caller exchanges the two.
void AddTeamEvents(Tally& tally, const FlightGroupStats& stats, TeamEvent done, TeamEvent blocked,
                   int team, bool can_block = true)
{
    tally.done += stats.per_team[done][team];
    // Each team event used here must be followed directly in its enum by the one for special
    // craft, since the special count is read from the next row.
    tally.special_done += stats.per_team[done + 1][team];
    if (!can_block) return;
    tally.blocked += stats.per_team[blocked][team];
    tally.special_blocked += stats.per_team[blocked + 1][team];
}

void AddTaken(Tally& tally, const FlightGroupStats& stats, int team)
{
    // With a team given, only its own captures count. Otherwise the numbers of all teams are added
    // up, so one craft can be counted for several teams and blocked can exceed the number of
    // craft.
    if (team != kAnyTeam) {
        AddTeamEvents(tally, stats, kTakenByTeam, kNoLongerCapturable, team);
        return;
    }
    // Captures by a team that is not present still count as done, but such a team adds nothing to
    // blocked.
    for (int any = 0; any < kTeams; ++any)
        AddTeamEvents(tally, stats, kTakenByTeam, kNoLongerCapturable, any,
                      world.mission.team_present[any]);
}

// ---- Conditions that look at the craft as they are now

bool IsStateCondition(int condition)
{
    // Relies on the order of the enum: whatever is inserted between the ends of these two ranges
    // is treated as a state condition and needs a case in IsInState.
    return (condition >= Condition::ShieldsOut && condition <= Condition::LasersOut) ||
           (condition >= Condition::ShieldsHalf && condition <= Condition::HullThreeQuarters);
}

bool AreLaunchersEmpty(const CraftRecord& craft)
{
    return !HasWarheads(craft, 0) && !HasWarheads(craft, 1);
}

// Shields are compared by what is left, front and rear together, but the hull by the damage taken.
// With a full shield of 100, ShieldsQuarter holds at 25 or less. A craft whose shield maximum and
// shields are both 0 meets all three shield conditions.
bool IsInState(const CraftRecord& craft, int condition)
{
    const std::int64_t shield = craft.front_shield + craft.rear_shield;
    const std::int32_t full_shield = GetShieldMaximum(craft);
    const std::int32_t hull = craft.hull_strength;
    switch (condition) {
        case Condition::ShieldsOut:
            return shield <= 0;
        case Condition::ShieldsHalf:
            return shield <= full_shield / 2;
        case Condition::ShieldsQuarter:
            return shield <= full_shield / 4;
        case Condition::HullQuarter:
            // Damage has to exceed the threshold here, whereas IsCraftInState is already content
            // when it is equal.
            return craft.hull_damage > hull / 4;
        case Condition::HullHalf:
            return craft.hull_damage > hull / 2;
        case Condition::HullThreeQuarters:
            // Divides before multiplying, so the threshold is rounded down: a hull of 10 gives 2 *
            // 3 = 6, and damage of 7 is the first to count.
            return craft.hull_damage > hull / 4 * 3;
        case Condition::WarheadsOut:
            return AreLaunchersEmpty(craft);
        case Condition::LasersOut:
            return !(craft.systems_working & kLaserBit);
        default:
            return false;
    }
}

void AddCraftInState(Tally& tally, int group, int condition)
{
    // Only craft that have a row now are looked at. Those still to come or already gone are
    // neither done nor blocked, yet they are in the total, so with Amount::All a group that has
    // lost a craft no longer reaches it. Blocked means just "not so at present" here and may
    // change back.
    for (int row = 0; row < kCraftRows; ++row) {
        if (!IsCraft(row) || world.objects[row].flight_group != group) continue;
        const bool is_so = IsInState(world.craft[row], condition);
        const bool special = IsSpecialCraft(row);
        (is_so ? tally.done : tally.blocked) += 1;
        (is_so ? tally.special_done : tally.special_blocked) += special;
    }
}

void AddGroup(Tally& tally, int group, int condition, Departed departed, int team)
{
    const FlightGroupStats& stats = world.group_stats[group];
    tally.total += stats.counters[kEventInAll];
    tally.arrived += stats.counters[kEventArrived];
    tally.specials += stats.special[kEventInAll];
    // The order of the branches matters: the last one takes whatever is left, including Identified
    // and NotIdentified when no team is given, and counts by the table.
    if (IsStateCondition(condition)) {
        AddCraftInState(tally, group, condition);
    } else if (condition == Condition::Identified && team != kAnyTeam) {
        AddTeamEvents(tally, stats, kIdentifiedByTeam, kGoneUnidentified, team);
    } else if (condition == Condition::NotIdentified && team != kAnyTeam) {
        AddTeamEvents(tally, stats, kGoneUnidentified, kIdentifiedByTeam, team);
    } else if (condition == Condition::Taken) {
        AddTaken(tally, stats, team);
    } else {
        // Exchanging the row turns craft that left by hyperspace from blocked into done. The unary
        // plus makes the enumerator an int, so that both arms of the choice have the same type.
        const bool counts_departed =
            condition == Condition::Destroyed && departed == Departed::CountAsDestroyed;
        AddEvents(tally, stats, kCounted[counts_departed ? +Condition::Gone : condition]);
    }
    if (condition == Condition::Survives) {  // all that have not been lost
        // Set anew from the running sums rather than added to, because this runs once for each
        // group. With groups of 3 and 2 craft and one loss, the second pass gives 5 - 1 = 4. Craft
        // that have not arrived yet count as surviving.
        tally.done = tally.total - tally.blocked;
        tally.special_done = tally.specials - tally.special_blocked;
    }
}

// ---- How many are enough

struct Verdict {
    // Both flags can be set at once, for instance when a craft completes its mission and is
    // destroyed afterwards. ToResult then lets met win.
    bool met = false, failed = false;
};

Verdict JudgeShare(const Tally& tally, std::uint16_t share)
{
    // The share that may be blocked before the rest is too small. For a half both limits are
    // 0x8000: of 4 craft, 2 done are enough, 2 blocked still leave a chance and 3 blocked (0xc000)
    // mean failure. The share must not be 0, since 0x10000 does not fit the 16 bits.
    const std::uint16_t spare = 0x10000 - share;
    return {DivToFraction(tally.done, tally.total) >= share,
            DivToFraction(std::min(tally.blocked, tally.total), tally.total) > spare};
}

Verdict JudgeArrivedShare(const Tally& tally, std::uint16_t share)
{
    // Does not report failure: the number of arrived craft can still grow, and with it the number
    // needed.
    return {DivToFraction(tally.done, tally.arrived) >= share, false};
}

Verdict Judge(const Tally& tally, int amount)
{
    const auto& [total, arrived, specials, done, special_done, blocked, special_blocked] = tally;
    switch (amount) {
        case Amount::All:
            return {done >= total, blocked != 0};
        case Amount::ThreeQuarters:
            return JudgeShare(tally, 0xc000);
        case Amount::Half:
            return JudgeShare(tally, 0x8000);
        case Amount::Quarter:
            return JudgeShare(tally, 0x4000);
        case Amount::TwoThirds:
            // 0xaaaa here and 0x5555 for a third lie just below the exact fractions, so that
            // precisely 2 of 3 or 1 of 3 craft pass.
            return JudgeShare(tally, 0xaaaa);
        case Amount::Third:
            return JudgeShare(tally, 0x5555);
        case Amount::Any:
        case Amount::AnyOther:
            return {done != 0, blocked == total};
        case Amount::AllButOne:
            // One blocked craft is tolerated, a second is not. With a single craft in total this
            // is met at once, as 0 >= 0.
            return {done >= total - 1, blocked > 1};
        case Amount::Special:
            // Without special craft neither flag is set and the trigger stays pending; otherwise 0
            // == 0 would meet it.
            return {specials != 0 && special_done == specials,
                    specials != 0 && special_blocked != 0};
        case Amount::AllButSpecial:
            // It is met only while the number left over equals the number of special craft: with 5
            // craft, one of them special, at exactly 4 done and no longer at 5.
            return {total - done == specials, special_done == 0 ? blocked != 0 : blocked > 1};
        case Amount::AllArrived:
            // Compares with the craft that have arrived so far, so it holds before the first
            // arrival and can stop holding when more come.
            return {done >= arrived, false};
        case Amount::AllButOneArrived:
            return {done >= arrived - 1, false};
        case Amount::ThreeQuartersArrived:
            return JudgeArrivedShare(tally, 0xc000);
        case Amount::HalfArrived:
            return JudgeArrivedShare(tally, 0x8000);
        case Amount::QuarterArrived:
            return JudgeArrivedShare(tally, 0x4000);
        default:
            return {};
    }
}

int ToResult(const Verdict& verdict)
{
    return verdict.met ? kTriggerMet : verdict.failed ? kTriggerFailed : kTriggerPending;
}

TriggerState CountCraft(const Trigger& trigger, Departed departed, int team)
{
    // A trigger without a target can count nothing and is reported as failed, unlike one whose
    // target just matches no craft, which is pending.
    if (trigger.target_kind == TargetKind::None) return {kTriggerFailed};
    Tally tally;
    for (int group = 0; group < world.header.group_count; ++group)
        if (world.groups[group].craft_code != 0 &&
            FlightGroupMatchesTarget(group, trigger.target_kind, trigger.target))
            AddGroup(tally, group, trigger.condition, departed, team);
    // An empty tally must not reach Judge: All would be met by 0 >= 0, and Any would fail because
    // blocked equals total at 0.
    const int result = tally.total == 0 ? +kTriggerPending : ToResult(Judge(tally, trigger.amount));
    return {result, tally.done, tally.total};
}

// ---- Other conditions

int FromOutcome(GoalOutcome outcome, GoalOutcome met)
{
    if (outcome == GoalOutcome::Undecided) return kTriggerPending;
    return outcome == met ? kTriggerMet : kTriggerFailed;
}

int EvaluateOutcome(const Trigger& trigger, GoalSet set, GoalOutcome met)
{
    if (trigger.target_kind == TargetKind::Team && trigger.target < kTeams)
        return FromOutcome(world.mission.outcome[trigger.target][set], met);
    // Also used when the target is a team number out of range. These two bytes must hold
    // GoalOutcome values, since they are cast to that type below. Any set other than the primary
    // one reads the bonus flag.
    const int any =
        set == kPrimaryGoals ? world.mission.any_primary_done : world.mission.any_bonus_done;
    return FromOutcome(static_cast<GoalOutcome>(any), met);
}

// Numbers count from 0 but player_group from 1, as 0 there marks a group without a player's place.
// If no group has the place, the result is failed for flown and unflown alike.
int EvaluatePlayerSlot(int number, bool flown)
{
    for (int group = 0; group < world.header.group_count; ++group) {
        const FlightGroupRecord& record = world.groups[group];
        if (record.player_group == number + 1 && record.HasPlayer() == flown) return kTriggerMet;
    }
    return kTriggerFailed;
}

// Judges by the trigger's amount how many of a team's or a side's places for players are taken, or
// free.
int EvaluatePresence(const Trigger& trigger, bool flown)
{
    if (trigger.target_kind == TargetKind::Player) return EvaluatePlayerSlot(trigger.target, flown);
    const bool by_team = trigger.target_kind == TargetKind::Team;
    // For target kinds other than team and side both stay 0, so that All holds and Any does not.
    int places = 0, players = 0;
    if (by_team || trigger.target_kind == TargetKind::Side) {
        for (int group = 0; group < world.header.group_count; ++group) {
            const FlightGroupRecord& record = world.groups[group];
            places +=
                record.player_group != 0 && (by_team ? record.team : record.iff) == trigger.target;
        }
        for (const PlayerRecord& player : world.players)
            players += player.state != PlayerState::Absent &&
                       (by_team ? player.team : player.side) == trigger.target;
    }
    // Free places are those that the groups offer less the players present. With 4 places and 3
    // players, Flown counts 3 and Unflown counts 1.
    const int count = flown ? players : places - players;
    const Tally tally = {.total = places, .done = count};
    bool met = false;
    switch (trigger.amount) {
        case Amount::All:
            met = count == places;
            break;
        case Amount::Any:
            met = count != 0;
            break;
        case Amount::AllButOne:
            // Needs exactly one missing, whereas AllButOne in Judge also accepts the full number.
            met = places - count == 1;
            break;
        case Amount::ThreeQuarters:
        case Amount::Half:
        case Amount::Quarter:
        case Amount::TwoThirds:
        case Amount::Third:
            // Only met is used: the tally has no blocked craft, and a place that is not taken now
            // may be taken later.
            met = Judge(tally, trigger.amount).met;
            break;
        default:
            break;
    }
    return met ? kTriggerMet : kTriggerFailed;
}

// ---- Targets

bool IsSameCraftKind(int type, int kind, int value)
{
    // The target's value is one less than the craft code it stands for, so value 0 means craft
    // code 1.
    const int other = GetTypeOfCraftCode(value + 1);
    switch (kind) {
        case TargetKind::Craft:
            return type == other;
        case TargetKind::Class:
            return object_types[type].object_class == object_types[other].object_class;
        default:
            return object_types[type].kind == object_types[other].kind;
    }
}

// Returns the kind of target that a negated one excludes, or 0 for kinds that are not negated.
int GetNegated(int kind)
{
    // Must list the positive kinds in the order of the enumerators from NotGroup to NotTeam,
    // because the distance from NotGroup is the index. NotPool lies outside that range and is
    // handled separately.
    constexpr int kNegated[] = {
        TargetKind::Group, TargetKind::Craft,         TargetKind::Class, TargetKind::ObjectKind,
        TargetKind::Side,  TargetKind::GroupCategory, TargetKind::Team};
    if (kind >= TargetKind::NotGroup && kind <= TargetKind::NotTeam)
        return kNegated[kind - TargetKind::NotGroup];
    return kind == TargetKind::NotPool ? +TargetKind::Pool : 0;
}

// Says whether a team other than the craft's own has done to it what `by_team` records.
bool HasAnotherTeamDone(const std::uint8_t (&by_team)[kTeams], int own_team)
{
    for (int team = 0; team < kTeams; ++team)
        if (team != own_team && by_team[team] != 0) return true;
    return false;
}

// Says whether some other team that takes part has not done it yet.
bool IsOpenToOthers(const std::uint8_t (&by_team)[kTeams], int own_team)
{
    for (int team = 0; team < kTeams; ++team)
        if (team != own_team && world.mission.team_present[team] && by_team[team] == 0) return true;
    return false;
}

bool IsCraftInState(int row, int state)
{
    const CraftRecord& craft = world.craft[row];
    const int team = world.extensions[row].team;
    const std::int32_t quarter = craft.hull_strength / 4;
    switch (state) {
        case ObjectState::Captured:
            return craft.captured_by != 0;
        case ObjectState::NotCaptured:
            return craft.captured_by == 0;
        case ObjectState::Identified:
            return HasAnotherTeamDone(craft.known_to_team, team);
        case ObjectState::NotIdentified:
            // Not the opposite of Identified: if one of two other teams has identified the craft,
            // both states hold. If no other team takes part and none has identified it, neither
            // does. The same goes for Attacked and NotAttacked.
            return IsOpenToOthers(craft.known_to_team, team);
        case ObjectState::Boarded:
            return craft.times_boarded != 0;
        case ObjectState::NotBoarded:
            return craft.times_boarded == 0;
        case ObjectState::HasBoarded:
            return craft.boarded_count != 0;
        case ObjectState::HasNotBoarded:
            return craft.boarded_count == 0;
        case ObjectState::Disabled:
            return craft.IsDisabled();
        case ObjectState::Working:
            return !craft.IsDisabled();
        case ObjectState::Attacked:
            return HasAnotherTeamDone(craft.team_hit, team);
        case ObjectState::NotAttacked:
            return IsOpenToOthers(craft.team_hit, team);
        case ObjectState::Damaged:
            return craft.hull_damage != 0;
        case ObjectState::HullQuarter:
            return craft.hull_damage >= quarter;
        case ObjectState::HullHalf:
            return craft.hull_damage >= craft.hull_strength / 2;
        case ObjectState::HullThreeQuarters:
            return craft.hull_damage >= quarter * 3;
        case ObjectState::WarheadsOut:
            return AreLaunchersEmpty(craft);
        default:
            return false;
    }
}

bool IsObjectInState(int row, int state)
{
    // Who flies an object and whether it is special is settled before the test for craft, so these
    // four states work for any row. The states after it need a craft record; other objects know
    // only Disabled and Working, judged by their strength.
    const bool is_flown = world.objects[row].IsFlownByPlayer();
    if (state == ObjectState::PlayerFlown) return is_flown;
    if (state == ObjectState::ComputerFlown) return !is_flown;
    if (state == ObjectState::Special) return IsSpecialCraft(row);
    if (state == ObjectState::NotSpecial) return !IsSpecialCraft(row);
    if (IsCraft(row)) return IsCraftInState(row, state);
    const bool works = world.objects[row].strength != 0;  // mines, buoys
    return state == ObjectState::Disabled ? !works : state == ObjectState::Working && works;
}

// Conditions that look at the present moment fail until they hold, so their failure is not final.
bool HasFailedForGood(const Trigger& trigger, int team)
{
    const int condition = trigger.condition;
    if (condition == Condition::CalledHelp || condition == Condition::Flown ||
        condition == Condition::Unflown)
        return false;
    // Craft that left count as destroyed here, so their escape alone does not put a Destroyed
    // condition out of reach.
    const int result = EvaluateTrigger(trigger, Departed::CountAsDestroyed, team).result;
    if (!IsStateCondition(condition)) return result == kTriggerFailed;
    // A state can come and go while there are craft, so it is lost only when it does not hold and
    // all targets have gone. With 2 of 3 craft gone this second trigger is still pending and the
    // state can yet be met.
    const Trigger all_gone = {Condition::Gone, trigger.target_kind, trigger.target, Amount::All};
    return result != kTriggerMet && EvaluateTrigger(all_gone).result != kTriggerPending;
}

}  // namespace

TriggerState EvaluateTrigger(const Trigger& trigger, Departed departed, int team)
{
    switch (trigger.condition) {
        case Condition::Always:
            return {kTriggerMet};
        // Gives 0, which has no bits: in a pair it leaves the other result alone when either is
        // enough, and clears it when both are needed.
        case Condition::None:
            return {kTriggerNone};
        case Condition::Won:
            return {EvaluateOutcome(trigger, kPrimaryGoals, GoalOutcome::Complete)};
        case Condition::Lost:
            return {EvaluateOutcome(trigger, kPrimaryGoals, GoalOutcome::Failed)};
        case Condition::BonusLost:
            if (trigger.target_kind == TargetKind::Team)
                return {EvaluateOutcome(trigger, kBonusGoals, GoalOutcome::Failed)};
            // Without a team it asks whether any team has won its bonus.
            return {EvaluateOutcome(trigger, kBonusGoals, GoalOutcome::Complete)};
        case Condition::AnyBonusLost:
            return {FromOutcome(static_cast<GoalOutcome>(world.mission.any_bonus_done),
                                GoalOutcome::Failed)};
        case Condition::CalledHelp: {
            // The range is tested first because the target is used directly as an index into the
            // teams' requests.
            const bool called =
                trigger.target < kTeams && world.mission.team_requests[trigger.target] != 0;
            return {called ? kTriggerMet : kTriggerFailed};
        }
        case Condition::Impossible:
            return {kTriggerFailed};
        case Condition::Flown:
        case Condition::Unflown:
            return {EvaluatePresence(trigger, trigger.condition == Condition::Flown)};
        case 15:  // these two are not in use
        case 16:
            return {kTriggerPending};
        default:
            break;
    }
    // Keeps the index into kCounted within its bounds; unknown conditions stay pending instead.
    if (trigger.condition >= kConditions) return {kTriggerPending};
    return CountCraft(trigger, departed, team);
}

bool HasTrigger(const TriggerPair& pair)
{
    return pair.a.condition != Condition::Always || pair.b.condition != Condition::Always;
}

int GetCountingTeam(const TriggerPair& pair)
{
    // A second trigger with Counts asks nothing itself when joined to the first: it only names the
    // team whose deeds the first one counts.
    return pair.b.condition == Condition::Counts && pair.b.target_kind == TargetKind::Team
               ? +pair.b.target
               : kAnyTeam;
}

int EvaluateTriggerPair(const TriggerPair& pair, Departed departed)
{
    const int first = EvaluateTrigger(pair.a, departed, GetCountingTeam(pair)).result;
    if (pair.b.condition == Condition::Counts) return first;
    const int second = EvaluateTrigger(pair.b, departed).result;
    // The results are single bits, so the AND keeps a bit only when both agree: met and met give
    // 1, but met and pending give 1 & 4 = 0. The OR can hold several, such as 1 | 2 = 3 for met
    // and failed. Callers should therefore test for the bit and not compare for equality.
    return pair.either == 1 ? first | second : first & second;
}

bool IsOutOfReach(const TriggerPair& pair)
{
    const bool first = HasFailedForGood(pair.a, GetCountingTeam(pair));
    const bool second = HasFailedForGood(pair.b, kAnyTeam);
    // Mirrors the joining of the pair: where either trigger is enough both must be lost, otherwise
    // one lost trigger settles it.
    return pair.either == 1 ? first && second : first || second;
}

bool FlightGroupMatchesTarget(int group, int target_kind, int value)
{
    // GetNegated returns only positive kinds, so the call below goes one level deep and no
    // further.
    if (const int negated = GetNegated(target_kind))
        return !FlightGroupMatchesTarget(group, negated, value);
    const FlightGroupRecord& record = world.groups[group];
    switch (target_kind) {
        case TargetKind::Group:
            return group == value;
        case TargetKind::Craft:
        case TargetKind::Class:
        case TargetKind::ObjectKind:
            // Class and object kind are compared through the type tables, so the target's value
            // names a sample craft rather than a class or kind number.
            return IsSameCraftKind(GetTypeOfCraftCode(record.craft_code), target_kind, value);
        case TargetKind::Side:
            return record.iff == value;
        case TargetKind::Order:
            // Only the group's first order is looked at, whatever later orders it has.
            return record.orders[0].code == value;
        case TargetKind::State:
            if (value == ObjectState::PlayerFlown) return record.HasPlayer();
            if (value == ObjectState::ComputerFlown) return !record.HasPlayer();
            return true;  // other states are those of single craft
        case TargetKind::GroupCategory:
            return record.category == value;
        case TargetKind::Rank:
            return record.ai_rank == value;
        case TargetKind::Status:
            return record.status == value;
        case TargetKind::Everything:
            return true;
        case TargetKind::Team:
            return record.team == value;
        case TargetKind::Pool:
            return record.numbering_pool == value;
        default:
            return false;
    }
}

// Asks the object itself where it can differ from its group and falls back on the group's record
// for the rest. A side or team without an extension to read it from is also taken from the group.
bool ObjectMatchesTarget(int row, int target_kind, int value)
{
    const SpaceObject& object = world.objects[row];
    const ObjectExtension* extension = GetExtension(row);
    switch (target_kind) {
        case TargetKind::Side:  // these two change when a craft is captured
            if (extension) return extension->iff == value;
            break;
        case TargetKind::Team:
            if (extension) return extension->team == value;
            break;
        case TargetKind::NotSide:
        case TargetKind::NotTeam:
            // Negated here and not left to the group, or a captured craft would be judged by the
            // side or team its group began with.
            return !ObjectMatchesTarget(row, GetNegated(target_kind), value);
        case TargetKind::State:
            return IsObjectInState(row, value);
        case TargetKind::Player:
            return object.player == value;
        case TargetKind::NotPlayer:
            return object.player != value;
        case TargetKind::Before:
            // The value counts steps of 5 seconds: 12 means 60 seconds, so it still holds at 1:00
            // and no longer at 1:01.
            return world.clock.minutes * 60 + world.clock.seconds <= value * 5;  // of each hour
        default:
            break;
    }
    // An object outside the range of flight groups matches none of the kinds that reach this
    // point, not even Everything or a negated one such as NotGroup. The range test also guards the
    // group index.
    return object.flight_group < kFlightGroups &&
           FlightGroupMatchesTarget(object.flight_group, target_kind, value);
}
