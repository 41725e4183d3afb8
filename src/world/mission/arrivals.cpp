/*
 * Brings flight groups into the world, at the start and during the flight.
 * CreateInitialFlightGroups works out the totals and lets the first groups in; after that
 * CheckFlightGroupArrivals watches the rest once a second. A group that is not there at the start
 * waits for its condition, then has arrival_pending set while its delay runs, then counts as
 * arrived and gets its further waves. All of this state lies in world.group_stats, which
 * PrepareStats must have filled before anything else here reads it. Craft are left to
 * CreateCraftGroup, while mines, stationary objects and fields are created here in the extra rows.
 */
#include "world/mission/arrivals.h"

#include <algorithm>
#include <cstring>

#include "profile/settings.h"
#include "world/contacts/threat_lists.h"
#include "world/mission/craft_creation.h"
#include "world/mission/mission_codes.h"
#include "world/mission/player_craft.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/scoring/group_events.h"
#include "world/scoring/triggers.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

constexpr int kMostCraft = 32767, kMostSpecialCraft = 255;  // that a group's counters hold

const ObjectTypeRecord& GetGroupType(int group)
{
    return object_types[GetTypeOfCraftCode(world.groups[group].craft_code)];
}
bool IsOfCraft(int group)
{
    return !(GetGroupType(group).group_flags & kNotCraftGroup);
}
int CountCraftToCome(int group)
{
    // The difference of two running totals: creating an object raises the second, and an endless
    // group's first grows in AddWaveToTotals.
    const FlightGroupStats& stats = world.group_stats[group];
    return stats.counters[kEventInAll] - stats.counters[kEventArrived];
}

// ---- Triggers

// Returns the result of a pair of triggers that asks which players fly: that is settled at the
// start. Every other pair is still pending, and so is one of which either trigger is enough.
int DecideByPlayers(const TriggerPair& pair)
{
    const auto asks_for_players = [](const Trigger& trigger) {
        return trigger.condition == Condition::Flown || trigger.condition == Condition::Unflown;
    };
    if (pair.either || (!asks_for_players(pair.a) && !asks_for_players(pair.b)))
        return kTriggerPending;
    const int a = EvaluateTrigger(pair.a).result, b = EvaluateTrigger(pair.b).result;
    // Both triggers are needed here, since pairs with `either` have left above. One met and one
    // pending leaves the pair pending, while a single failed one settles it.
    if (a & b & kTriggerMet) return kTriggerMet;
    return (a | b) & kTriggerFailed ? kTriggerFailed : kTriggerPending;
}

bool CanArrive(const FlightGroupRecord& group)
{
    const int a = DecideByPlayers(group.arrival_a), b = DecideByPlayers(group.arrival_b);
    // A pending pair counts as possible. With `arrival_or` the group is barred only if both pairs
    // have failed, otherwise by one.
    if (group.arrival_or) return a != kTriggerFailed || b != kTriggerFailed;
    return a != kTriggerFailed && b != kTriggerFailed;
}

bool IsConditionMet(const FlightGroupRecord& group)
{
    const int a = EvaluateTriggerPair(group.arrival_a, Departed::CountAsDestroyed);
    const int b = EvaluateTriggerPair(group.arrival_b, Departed::CountAsDestroyed);
    // The results are bits, so `|` is met by either pair and `&` by both together.
    return (group.arrival_or ? a | b : a & b) & kTriggerMet;
}

bool IsConditionOutOfReach(const FlightGroupRecord& group)
{
    const bool a = IsOutOfReach(group.arrival_a), b = IsOutOfReach(group.arrival_b);
    // The reverse of the rule for being met: where one pair is enough, both must be out of reach
    // before the group is given up.
    return group.arrival_or ? a && b : a || b;
}

// ---- The start

bool TakesPart(int difficulty_code)
{
    constexpr int kEasy = 1 << Difficulty::Easy, kMedium = 1 << Difficulty::Medium,
                  kHard = 1 << Difficulty::Hard;
    // By the `difficulty` of a group.
    constexpr int kLevels[8] = {kEasy | kMedium | kHard, kEasy,           kMedium, kHard,
                                kMedium | kHard,         kEasy | kMedium, 0,       0};
    // The table holds one bit for each difficulty. Code 4 lets a group take part at medium and
    // hard, codes 6 and 7 at none, and the mask keeps the index inside the table.
    return kLevels[difficulty_code & 7] & (1 << world.mission.difficulty);
}

int CountWaveCraft(int group)
{
    const int size = world.groups[group].wave_size;
    // For mines the size is the side of a square, so a wave size of 3 makes 9 mines.
    return GetGroupType(group).object_class == kMineClass ? size * size : size;  // in a grid
}

void PrepareStats(int group)
{
    const FlightGroupRecord& record = world.groups[group];
    FlightGroupStats& stats = world.group_stats[group];
    // The start point is the one value that has to outlive the clearing of the record.
    const std::uint16_t start_point = stats.start_point;
    stats = {};
    stats.start_point = start_point;
    stats.enabled = TakesPart(record.difficulty) && CanArrive(record);
    std::memset(stats.goal_state, kTriggerPending, sizeof stats.goal_state);
    const bool has_craft = GetTypeOfCraftCode(record.craft_code) != 0;
    // Groups that leave here keep a total of 0, which the other functions take to mean that
    // nothing will ever come. A group with a player gets its totals even if it is not enabled.
    if (!has_craft || (!stats.enabled && !record.HasPlayer())) return;
    // `waves` counts those after the first: a size of 4 with 2 waves gives 12 craft. The total is
    // capped to fit its 16 bits.
    stats.counters[kEventInAll] =
        static_cast<std::int16_t>(std::min(CountWaveCraft(group) * (record.waves + 1), kMostCraft));
    // There is one special craft to a wave, chosen at random or by its number. A number outside
    // the wave means that the group has none.
    if (record.random_special || record.special_member < record.wave_size)
        stats.special[kEventInAll] =
            static_cast<std::uint8_t>(std::min(record.waves + 1, kMostSpecialCraft));
}

bool IsPresentAtStart(int group)
{
    const FlightGroupRecord& record = world.groups[group];
    if (record.HasPlayer()) return true;
    const bool needs_player = record.player_group && record.player_only;
    // Only the first trigger of the first pair is looked at, together with the fixed delay. A
    // group that waits for a player is left out until it has one.
    return record.arrival_a.a.condition == Condition::Always && record.arrival_minutes == 0 &&
           record.arrival_seconds == 0 && !needs_player;
}

// A designation has four letters: for whom (A all, O others, F friends, H foes, or a team's digit),
// then the role.
void ReadRoles(int group)
{
    constexpr const char* kRoles[] = {"COM", "BAS", "STA", "MIS", "CON", "STR",
                                      "REL", "PRI", "SEC", "TER", "RES", "MAN"};
    const FlightGroupRecord& record = world.groups[group];
    const auto is_meant = [&](char who, int team) {
        switch (who) {
            case 'A':
                return true;
            case 'O':
                return team != record.team;
            case 'F':
                return IsAllied(record.team, team);
            case 'H':
                return !IsAllied(record.team, team);
            default:
                // Digits count teams from 1, so '1' means team 0.
                return who - '1' == team;
        }
    };
    // There is room for four designations, and a zero in the place of the first letter ends them
    // early. Unknown roles are passed over without ending the list.
    for (int i = 0; i < 16 && record.designations[i]; i += 4) {
        const char* code = record.designations + i;
        const auto role = std::find_if(std::begin(kRoles), std::end(kRoles), [&](const char* name) {
            return std::memcmp(name, code + 1, 3) == 0;
        });
        if (role == std::end(kRoles)) continue;
        // Roles are stored from 1, so that 0 is never written for one. \"1PRI\" gives team 0 the
        // value 8 for this group. A later designation overwrites an earlier one for the same team.
        for (int team = 0; team < kTeams; ++team)
            if (is_meant(code[0], team))
                world.mission.roles[team][group] =
                    static_cast<std::uint8_t>(role - std::begin(kRoles) + 1);
    }
}

// ---- Objects that are no craft

// Returns where a mine lies from the start point, which is the middle of its group's grid. The
// group's status says in which plane the grid lies.
Vector32 GetCell(const FlightGroupRecord& group, int member)
{
    constexpr int kHalfCell = 32;
    // At least 1, because the size divides the member's number below.
    const int size = std::max<int>(group.wave_size, 1);
    // The grid is centred on 0: a size of 3 gives -64, 0 and 64, a size of 4 gives -96, -32, 32
    // and 96. These are still in the units of waypoints; GetObjectPlace scales them.
    const int column = (2 * (member % size) - (size - 1)) * kHalfCell;
    const int line = (2 * (member / size) - (size - 1)) * kHalfCell;
    switch (group.status & 3) {
        case 0:
            return {column, line, 0};
        case 1:
            return {0, column, line};
        case 2:
            return {column, 0, line};
        default:
            return {0, 0, 0};
    }
}

int CreateObjectAt(int group, int type, const Vector32& position)
{
    constexpr int kUnharmed = 1023;
    const int row = AllocExtraObjectSlot();
    if (row == kNoRow) return kNoRow;
    FlightGroupStats& stats = world.group_stats[group];
    const FlightGroupRecord& record = world.groups[group];
    SpaceObject& object = world.objects[row];
    // The row may have been used before, so everything is cleared and only what differs from 0 is
    // filled in.
    object = {};
    object.serial = world.object_serial_counter++;
    object.object_class = object_types[type].object_class;
    object.type = static_cast<std::uint8_t>(type);
    object.position = position;
    object.flight_group = static_cast<std::uint8_t>(group);
    object.strength = kUnharmed;
    object.player = -1;
    if (object.object_class != kFieldClass) {
        // The record's angles are moved into the upper byte of 16 bits: 64 becomes 16384, a
        // quarter of the full range.
        object.heading = static_cast<std::uint16_t>(record.start_heading << 8);
        object.pitch = static_cast<std::uint16_t>(record.start_pitch << 8);
        object.roll = static_cast<std::uint16_t>(record.start_roll << 8);
    }
    if (object.object_class == kMineClass)  // so that they don't all fire at once
        object.counter = static_cast<std::uint8_t>((stats.counters[kEventArrived] & 7) * 29);
    ++stats.counters[kEventArrived];
    RefreshThreatLists(row);  // so that players who already fly can run into it
    return row;
}

bool IsPlaceTaken(const Vector32& place)
{
    // Only the extra rows are searched, and only for exactly the same position. Objects that
    // merely overlap are let pass.
    return std::any_of(
        world.objects.begin() + kExtraBase, world.objects.end(),
        [&](const SpaceObject& object) { return object.type && object.position == place; });
}

void CreateField(int group)
{
    constexpr int kKinds = kLastRock - kFirstRock + 1;
    const int first_type = GetTypeOfCraftCode(world.groups[group].craft_code);
    const Vector32 centre = GetObjectPlace(group, 0);
    // The field draws from a register of its own, whose state is written back at the end. The same
    // state gives the same field as long as number and order of the draws stay as they are.
    RandomRegister random{world.field_random};
    // Yields -256 to 255 places from the centre on each axis.
    const auto draw = [&] { return ((random.Next() & 511) - 256) * kUnitsPerPlace; };
    constexpr int kMostTries = 100;  // a host's random numbers may all be the same
    for (int i = 0; i < world.groups[group].wave_size; ++i) {
        Vector32 place;
        int tries = 0;
        do {
            place.x = centre.x + draw();
            // The first draw counts as a try. After the hundredth the place is used even if it is
            // taken, so that the loop ends.
            place.y = centre.y + draw();
            place.z = centre.z + draw();
        } while (IsPlaceTaken(place) && ++tries < kMostTries);
        // The kinds are counted up from the type in the craft code, which must therefore be the
        // first rock for the result to stay among the rocks. Without a free row the rest of the
        // field is dropped, but the register is still saved.
        if (CreateObjectAt(group, first_type + random.Next() % kKinds, place) == kNoRow) break;
    }
    world.field_random = random.state;
}

void CreateOtherGroup(int group, int member)
{
    const FlightGroupStats& stats = world.group_stats[group];
    if (!stats.enabled) return;
    const int type = GetTypeOfCraftCode(world.groups[group].craft_code);
    const bool whole_wave = member == kWholeWave;
    // The range excludes `end`, so a single member runs through the loop once.
    const int first = whole_wave ? 0 : member,
              end = whole_wave ? CountWaveCraft(group) : member + 1;
    switch (GetGroupType(group).object_class) {
        case kMineClass:
            // The number of the mine fixes its cell in the grid. The total is asked for before
            // each one, since CreateObjectAt raises the count of those arrived.
            for (int i = first; i < end; ++i)
                if (CountCraftToCome(group) > 0)
                    CreateObjectAt(group, type, GetObjectPlace(group, i));
            break;
        case kStationaryClass:
            // One object is created whatever the member or the size of the wave.
            CreateObjectAt(group, type, GetObjectPlace(group, 0));
            break;
        case kFieldClass:
            CreateField(group);
            break;
        default:
            break;
    }
}

// ---- Waves

// Says whether nothing of the group is in the world, so that its next wave may come.
bool IsWaveGone(int group)
{
    const auto is_there = [&](int row) {
        return IsInUse(row) && world.objects[row].flight_group == group &&
               (row >= kExtraBase || IsCraftPresent(row));
    };
    const bool craft = IsOfCraft(group);
    // Craft live in the craft rows and everything else from kExtraBase on, so only the rows that
    // the group can use are searched. For craft it is not enough that the row is in use: one that
    // is no longer present does not hold up the next wave.
    for (int row = craft ? 0 : kExtraBase; row < (craft ? kCraftRows : kObjectRows); ++row)
        if (is_there(row)) return false;
    return true;
}

// Players get no more craft once both are decided, their team's goals and its failure conditions.
// So they may fly on after a victory.
bool IsDecidedForPlayers(int group)
{
    const auto& outcome = world.mission.outcome[world.groups[group].team];
    const GoalOutcome primary = outcome[kPrimaryGoals], failure = outcome[kFailureConditions];
    // With the primary goals complete and the failure conditions undecided, players still get
    // craft. Failed goals likewise stop them only once the failure conditions are complete.
    return (primary == GoalOutcome::Complete && failure != GoalOutcome::Undecided) ||
           (primary == GoalOutcome::Failed && failure == GoalOutcome::Complete);
}

bool IsFinished(int group)
{
    enum { kOnceFinished = 1, kOnceWon = 2, kOnceLost = 3 };
    const FlightGroupRecord& record = world.groups[group];
    // The pair of triggers and the finish rule work independently, and either can end the waves. A
    // rule outside the three listed never does.
    if (HasTrigger(record.finish_pair) && EvaluateTriggerPair(record.finish_pair) & kTriggerMet)
        return true;
    const auto& outcome = world.mission.outcome[record.team];
    switch (record.finish_rule) {
        case kOnceFinished:
            return world.group_stats[group].counters[kEventCompletedMission] != 0;
        case kOnceWon:
            return outcome[kPrimaryGoals] == GoalOutcome::Complete;
        case kOnceLost:
            return outcome[kPrimaryGoals] == GoalOutcome::Failed ||
                   outcome[kFailureConditions] == GoalOutcome::Complete;
        default:
            return false;
    }
}

// Counts the craft that will not come any more as gone home.
void SendRestHome(int group)
{
    const auto& homes = world.groups[group].departure;
    // One home that is switched on is enough for the rest to count as aboard; without one they
    // count as gone by hyperspace.
    const GroupEvent gone = homes[0].on || homes[1].on ? kEventAboardHome : kEventLeftByHyperspace;
    world.group_stats[group].counters[gone] += WriteOffUnarrived(group, kEventGaveUp);
}

void CreateGroup(int group, int member, bool at_start = false)
{
    if (IsOfCraft(group)) {
        CreateCraftGroup(group, member, at_start);
    } else {
        CreateOtherGroup(group, member);
    }
}

// An endless group's totals grow with it, so that one more wave is always to come.
void AddWaveToTotals(int group)
{
    FlightGroupStats& stats = world.group_stats[group];
    stats.counters[kEventInAll] = static_cast<std::int16_t>(
        std::min(stats.counters[kEventInAll] + CountWaveCraft(group), kMostCraft));
    // A group that began without special craft gets none later, and the count stays at 255 once it
    // is there.
    if (stats.special[kEventInAll] != 0 && stats.special[kEventInAll] < kMostSpecialCraft)
        ++stats.special[kEventInAll];
}

void ArriveNextWave(int group)
{
    const FlightGroupRecord& record = world.groups[group];
    // The wave is created first, so that the test below sees what is left after it.
    CreateGroup(group, kWholeWave);
    // In a mission of endless craft the waves of a player group are not used up. Its total still
    // runs down, and is topped up only if the group's own number of waves is endless: with waves
    // of 6 and fewer than 6 left, 6 are added.
    if (!record.player_group || world.mission.craft_waves != CraftWaves::Endless)
        --world.group_stats[group].waves_left;
    else if (record.waves == kEndlessWaves && CountCraftToCome(group) < CountWaveCraft(group))
        AddWaveToTotals(group);  // other groups run out of craft in the end
}

int CountFreeCraftRows()
{
    return static_cast<int>(std::count_if(world.objects.begin(), world.objects.begin() + kCraftRows,
                                          [](const SpaceObject& object) { return !object.type; }));
}

bool HasRoomForWave(int group)
{
    // A wave of craft comes whole or not at all. Other objects take no craft rows, so they need
    // not wait for these.
    return !IsOfCraft(group) || CountFreeCraftRows() >= world.groups[group].wave_size;
}

// Frees rows of explosions and of craft that are lost already, until a whole wave fits.
void MakeRoom(int wave_size)
{
    const auto clear_rows = [&](auto may_go) {
        // The free rows are counted again at each turn, so no more is cleared than the wave needs.
        // Rows flown by players are spared.
        for (int row = 0; row < kCraftRows && CountFreeCraftRows() < wave_size; ++row) {
            if (!IsInUse(row) || world.objects[row].IsFlownByPlayer() || !may_go(row)) continue;
            // The loss has to be recorded while the row still holds its object, because setting
            // the type to 0 frees it.
            RecordCraftRemoved(row, kEventDestroyed);
            world.objects[row].type = 0;
        }
    };
    // Explosions go first; lost craft are cleared only if that was not enough.
    clear_rows([](int row) { return world.objects[row].object_class == kExplosionClass; });
    clear_rows([](int row) { return IsCraft(row) && !IsCraftPresent(row); });
}

// ---- What happens once a second

void BeginDelay(int group)
{
    const FlightGroupRecord& record = world.groups[group];
    FlightGroupStats& stats = world.group_stats[group];
    if ((!stats.enabled && !record.HasPlayer()) || stats.counters[kEventInAll] == 0) return;
    if (record.player_only && !record.HasPlayer()) return;
    if (!IsConditionMet(record)) return;
    const int spread =
        MissionSeconds(0, record.arrival_random_minutes, record.arrival_random_seconds);
    // An arrival time of 1:00 with a random part of 0:30 gives 60 + 15 = 75 seconds in a fixed
    // setup. In a random one the half is replaced by a random share.
    stats.arrival_delay = static_cast<std::int16_t>(
        MissionSeconds(0, record.arrival_minutes, record.arrival_seconds) +
        (world.mission.random_setup ? RandomModulo(spread) : spread / 2));
    // From now on the condition is not asked again, even if it no longer holds when the delay is
    // over.
    stats.arrival_pending = 1;
}

void SendNextWave(int group)
{
    const FlightGroupStats& stats = world.group_stats[group];
    // Groups with a player are passed over here. SendWaveForPlayer has no such test and serves
    // them.
    if (!stats.enabled || !stats.waves_left || !stats.counters[kEventInAll] ||
        world.groups[group].HasPlayer())
        return;
    if (world.groups[group].player_group && IsDecidedForPlayers(group)) return;
    if (!IsWaveGone(group)) return;
    if (IsFinished(group)) {
        SendRestHome(group);
    } else if (HasRoomForWave(group)) {
        ArriveNextWave(group);
    }
}

void CountDelay(int group)
{
    FlightGroupStats& stats = world.group_stats[group];
    if (stats.arrived || !stats.arrival_pending) return;
    // A delay of 2 is lowered twice, and the group comes at the third call. If there is no room by
    // then, it stays pending at 0 and tries again each second.
    if (stats.arrival_delay > 0) {
        --stats.arrival_delay;
    } else if (HasRoomForWave(group)) {
        stats.arrival_pending = 0;
        ArriveFlightGroup(group, kWholeWave);
    }
}

// Returns true once a second.
bool TakeSecond(WorldCountdown countdown)
{
    // CountTimers lowers these countdowns and holds them at 0. A late check starts a full second
    // anew, so here the overshoot is not made up.
    if (world.countdowns[countdown] > 0) return false;
    world.countdowns[countdown] = kTicksPerSecond;
    return true;
}

}  // namespace

void CreateInitialFlightGroups()
{
    constexpr int kFirstStep = 15;
    world.object_serial_counter = 1;
    for (int group = 0; group < world.header.group_count; ++group) {
        PrepareStats(group);
        const FlightGroupStats& stats = world.group_stats[group];
        if (stats.counters[kEventInAll] > 0) {
            // Backdrop groups do not make their team count as present.
            if (!(GetGroupType(group).group_flags & kBackdropGroup))
                world.mission.team_present[world.groups[group].team] = 1;
            if (IsPresentAtStart(group)) ArriveFlightGroup(group, kWholeWave, true);
        }
        ReadRoles(group);
    }
    for (int slot = 0; slot < kPlayers; ++slot) ResetPlayer(slot);
    local_flight.next_dust = 0;
    // With all countdowns at 0, the first call of CheckFlightGroupArrivals acts at once instead of
    // a second later.
    world.countdowns = {};
    local_flight.player_countdowns = {};
    SetStepTicks(kFirstStep);
    flight_clock.tick_counter = 0;
    world.mission.over = 0;
    world.mission.most_players = 0;
}

void CheckFlightGroupArrivals()
{
    // Conditions are looked at before delays are counted. Both countdowns start together, so a
    // group without a delay can arrive in the same call in which its condition is met.
    if (TakeSecond(kArrivalCountdown))
        for (int group = 0; group < world.header.group_count; ++group) {
            const FlightGroupStats& stats = world.group_stats[group];
            if (!stats.arrived && !stats.arrival_pending) {
                BeginDelay(group);
            } else if (stats.arrived) {
                SendNextWave(group);
            }
        }
    if (TakeSecond(kArrivalDelayCountdown))
        for (int group = 0; group < world.header.group_count; ++group) CountDelay(group);
}

void SendWaveForPlayer(int group)
{
    const FlightGroupStats& stats = world.group_stats[group];
    if (!stats.waves_left || !stats.counters[kEventInAll] || !IsOfCraft(group)) return;
    if (IsDecidedForPlayers(group) || !IsWaveGone(group)) return;
    // Where craft are endless, the finish rules do not stop a player's waves; the test of the
    // outcome above still does.
    if (world.mission.craft_waves != CraftWaves::Endless && IsFinished(group))
        return SendRestHome(group);
    // A player's wave does not wait for free rows as others do in SendNextWave: rows are cleared
    // for it.
    MakeRoom(world.groups[group].wave_size);
    ArriveNextWave(group);
}

void ArriveFlightGroup(int group, int member, bool at_start)
{
    const bool repeats = IsOfCraft(group) || world.header.IsMelee();  // there mines come back, too
    world.group_stats[group].arrived = 1;
    // Outside a melee, objects that are no craft come once, whatever number of waves their group
    // has.
    world.group_stats[group].waves_left = repeats ? world.groups[group].waves : 0;
    CreateGroup(group, member, at_start);
}

bool IsMoreToCome(int group)
{
    const FlightGroupStats& stats = world.group_stats[group];
    const FlightGroupRecord& record = world.groups[group];
    if (stats.counters[kEventInAll] == 0 || (!stats.enabled && !record.HasPlayer())) return false;
    // From here on the stages are asked in reverse: an arrived group depends on its waves, a
    // pending one is sure to come, and a waiting one counts while its condition can still be met.
    if (stats.arrived)
        return stats.waves_left != 0 && !(record.player_group && IsDecidedForPlayers(group));
    if (stats.arrival_pending) return true;
    return !(record.player_only && !record.HasPlayer()) && !IsConditionOutOfReach(record);
}

Vector32 GetObjectPlace(int group, int member)
{
    const FlightGroupRecord& record = world.groups[group];
    Vector32 cell{0, 0, 0};
    if (GetGroupType(group).object_class == kMineClass) cell = GetCell(record, member);
    // The waypoint's y axis runs against that of the world and is turned round, while the cell's
    // offset is not. A waypoint of 10, 20, 0 without a cell becomes 10, -20, 0 times
    // kUnitsPerPlace. For groups other than mines the member makes no difference.
    return Vector32{record.waypoint_x[0] + cell.x, -record.waypoint_y[0] + cell.y,
                    record.waypoint_z[0] + cell.z} *
           kUnitsPerPlace;
}
