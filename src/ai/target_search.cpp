/*
 * Chooses targets for the pilots and answers questions about single candidates: whether they live,
 * are hostile, still work or have room for another attacker. An order holds two pairs of criteria.
 * SearchByOrder hands the first to one of the searches, and the second only if nothing was found.
 * The searches walk the craft rows, then in some cases the extra rows, and drop what fails the
 * shared tests. Most keep the nearest of the rest. They read the shared world and return a row or
 * kNoRow; setting the target is left to the callers.
 */
#include "ai/target_search.h"

#include <algorithm>

#include "base/bounded_list.h"
#include "model/queries.h"
#include "player/target_selection.h"
#include "world/combat/craft_systems.h"
#include "world/mission/arrivals.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/scoring/triggers.h"

namespace {

using enum BuiltinPlan;

// Says whether the craft's veil hides it from the searcher, as from everybody who is far away.
bool IsVeiledFrom(int searcher_row, int row)
{
    // This reads the craft table, so the row must be a craft's. IsTargetAlive answers for the
    // higher rows before it calls this.
    const CraftRecord& craft = world.craft[row];
    if (craft.beam_fitted != kVeil || !craft.beam_active) return false;
    const bool is_small = IsSmallCraftClass(world.objects[searcher_row].object_class);
    // At 0xc000 a veiled craft is hidden from a small craft but not from a larger one. At exactly
    // the limit it is still seen.
    return EstimateDistanceBetween(searcher_row, row) > (is_small ? 0x8000u : 0x10000u);
}

int GetTeam(int row)
{
    // Where the extension and the flight group name different teams, the extension's counts. The
    // group serves for objects that have no extension.
    const ObjectExtension* extension = GetExtension(row);
    return extension ? extension->team : GetGroupOf(row).team;
}

}  // namespace

// ---- One candidate

bool IsTargetAlive(int searcher_row, int row)
{
    // The tests on the row come first, because craft records are indexed by craft rows only. An
    // extra object that is in use counts as alive without further tests.
    if (!IsInUse(row)) return false;
    if (row >= kCraftRows) return true;
    if (!IsCraft(row)) return false;

    const CraftRecord& craft = world.craft[row];
    // A disabled craft stays, even if it was about to jump, and can be boarded.
    const bool is_leaving = craft.manoeuvre == Manoeuvre::IntoHyperspace &&
                            craft.manoeuvre_phase == kJumpingAway && !craft.IsDisabled();
    if (is_leaving || craft.state == CraftState::Slowing || craft.state == CraftState::Dying ||
        craft.state == CraftState::Gone || IsVeiledFrom(searcher_row, row))
        return false;
    // A craft with a hull strength of 100 lives at a damage of 100 and is given up at 101. A
    // player's craft stays a target whatever its hull damage, until its state says otherwise.
    return world.objects[row].IsFlownByPlayer() || craft.hull_damage <= craft.hull_strength;
}

bool IsHostile(int searcher_row, int row)
{
    // The two sides are looked up differently: the searcher by GetTeam, the other by its flight
    // group alone. Swapping the arguments can change the answer when a craft's team is not its
    // group's.
    return !IsAllied(GetTeam(searcher_row), GetGroupOf(row).team);
}

bool IsFriendlyPlayer(int searcher_row, int row)
{
    return world.objects[row].IsFlownByPlayer() && !IsHostile(searcher_row, row);
}

bool IsCaptor(const AiContext& ai, int row)
{
    return ai.IsCaptured() && IsAllied(ai.extension.team, GetTeam(row));
}

bool IsWorking(int searcher_row, int row)
{
    if (row >= kCraftRows) return world.objects[row].strength != 0;
    const CraftRecord& craft = world.craft[row];
    // A captured craft still counts as working for other teams. For a searcher of the team that it
    // now has, it does not.
    return !craft.IsDisabled() && (craft.captured_by == 0 || GetTeam(row) != GetTeam(searcher_row));
}

bool MayPilotsTarget(int extra_row)
{
    // For the extra rows this takes the place of IsInUse in the searches: type 0 is refused before
    // the type table is asked for the flag.
    const SpaceObject& object = world.objects[extra_row];
    return object.type != 0 && (object_types[object.type].group_flags & kPilotsMayTarget);
}

namespace {

template <class Matches>
bool MeetsCriteria(const TargetCriteria& criteria, Matches matches)
{
    // The names bind to the members by position, so a change to the order of members in
    // TargetCriteria would silently change what is compared here.
    const auto& [kind_a, value_a, kind_b, value_b, either] = criteria;
    return either ? matches(kind_a, value_a) || matches(kind_b, value_b)
                  : matches(kind_a, value_a) && matches(kind_b, value_b);
}

}  // namespace

bool MatchesCriteria(int row, const TargetCriteria& criteria)
{
    return MeetsCriteria(
        criteria, [&](int kind, int value) { return ObjectMatchesTarget(row, kind, value); });
}

namespace {

bool GroupMatchesCriteria(int group, const TargetCriteria& criteria)
{
    // This needs no object in the world, so it can also judge a group that has yet to arrive, as
    // AnyGroupPending does.
    return MeetsCriteria(criteria, [&](int kind, int value) {
        return FlightGroupMatchesTarget(group, kind, value);
    });
}

bool IsInSkillReach(const AiContext& ai, int row)
{
    // The skill band is the index, so it must lie between 0 and 2.
    constexpr int kByBand[] = {0xa0000, 0xb4000, 0xc8000};
    return IsObjectWithinRange(ai, row, kByBand[ai.skill_band]);
}

// Says whether the craft flies a run at the target, or is on its way to one.
bool Attacks(int row, int target_row)
{
    // Having the row as a target is not enough, since a craft may also target another to dock with
    // it. The manoeuvre decides.
    const CraftRecord& craft = world.craft[row];
    return IsCraft(row) && craft.target_word == target_row &&
           (craft.manoeuvre == Manoeuvre::SetUpAttack || IsAttackRun(craft.manoeuvre));
}

}  // namespace

bool MayJoinAttackOn(const AiContext& ai, int row)
{
    // These reaches are about a third wider than those of IsInSkillReach, 0xf0000 against 0xb4000
    // in the middle band. A wingman can thus join an attack on something that his own search would
    // leave out. Room for attackers is not asked about here.
    constexpr int kByBand[] = {0xd5500, 0xf0000, 0x10ab00};
    return IsTargetAlive(ai.row, row) && IsObjectWithinRange(ai, row, kByBand[ai.skill_band]);
}

int GetAttacker(int row)
{
    // The record can still name a row that is no longer in use, so callers get kNoRow for it and
    // need no test of their own.
    const int attacker = world.craft[row].attacker_row;
    return IsInUse(attacker) ? attacker : kNoRow;
}

bool IsThreatTo(int row, int other)
{
    const CraftRecord& threat = world.craft[other];
    if (threat.target_word == row && IsAttackRun(threat.manoeuvre)) return true;
    if (GetAttacker(row) == other || world.craft[row].last_shooter == other) return true;
    const int player = world.objects[other].player;
    // A player flies no plan manoeuvre to judge by, so his selected target counts instead, and
    // only if the two are hostile. The test for -1 must come first, as the number is an index.
    return player != -1 && world.players[player].target == row && IsHostile(row, other);
}

namespace {

int GetAttackerLimit(int row, bool is_only_one)
{
    constexpr int kNoLimit = 100;
    // This comes before the use of is_only_one: an extra object takes two attackers even when
    // there is no other candidate.
    if (row >= kCraftRows) return 2;
    const SpaceObject& object = world.objects[row];
    if (object.IsFlownByPlayer()) {
        // The row is the difficulty, 0 to 2, and the column is is_only_one. At difficulty 1 a
        // player faces up to 3 pilots, or 8 if he is the only candidate.
        constexpr int kByDifficulty[3][2] = {{2, 4}, {3, 8}, {4, kNoLimit}};
        return kByDifficulty[world.mission.difficulty][is_only_one];
    }
    if (is_only_one) return kNoLimit;
    switch (object.object_class) {
        case kCapitalShipClass:
        case kStationClass:
            return 6;
        case kEscortShipClass:
            return 4;
        default:
            return 2;
    }
}

}  // namespace

bool HasAttackerRoom(int row, bool is_only_one)
{
    // The caller is not known here, so a craft that already attacks the row fills one of the
    // places itself. With a limit of 2, one attacker leaves room and two do not. Attackers that
    // have excluded the row are not counted.
    int attackers = 0;
    for (int other = 0; other < kCraftRows; ++other)
        if (other != row && Attacks(other, row) && world.craft[other].excluded_row != row)
            ++attackers;
    return attackers < GetAttackerLimit(row, is_only_one);
}

// ---- The searches

namespace {

// Says whether the row meets the conditions that most searches share. Mines and the like count even
// when they are disabled.
bool IsCandidate(const AiContext& ai, int row, const SearchRules& rules)
{
    return row != ai.row && row != ai.craft.excluded_row && IsTargetAlive(ai.row, row) &&
           (!rules.only_working || row >= kCraftRows || IsWorking(ai.row, row)) &&
           (!rules.in_reach || IsInSkillReach(ai, row));
}

std::uint32_t Measure(const AiContext& ai, int row, const SearchRules& rules)
{
    // A point in the rules replaces the searcher's own place for craft only. Extra objects are
    // measured from the searcher in either case.
    if (!rules.from || row >= kCraftRows) return EstimateDistance(ai, row);
    return ApproxDistance(world.objects[row].position - *rules.from);
}

void OfferCraft(Nearest& nearest, const AiContext& ai, int row, const SearchRules& rules)
{
    // Room is judged here as if there were other candidates, because these searches offer craft
    // one by one and do not know how many will follow.
    if (rules.with_room && !HasAttackerRoom(row)) return;
    const std::uint32_t distance = Measure(ai, row, rules);
    if (!rules.near_enemies || (distance <= 0x10000 && IsHostile(ai.row, row)))
        nearest.Offer(row, distance);
}

int FindAttackTarget(const AiContext& ai, const TargetCriteria& criteria, const SearchRules& rules)
{
    // The candidates are gathered before any is judged, because the limit on attackers depends on
    // their number. A lone station may take up to 100 attackers, but only 6 when something else
    // matches too. The list has space for each row once.
    BoundedList<int, kCraftRows + kExtraRows> candidates;
    for (int row = 0; row < kCraftRows; ++row)
        if (IsInUse(row) && world.objects[row].flight_group != ai.group &&
            IsCandidate(ai, row, rules) && MatchesCriteria(row, criteria))
            candidates.Add(row);
    // Unlike craft, extra objects of the searcher's own group are not left out.
    for (int row = kExtraBase; row < kObjectRows; ++row)
        if (MayPilotsTarget(row) && IsCandidate(ai, row, rules) && MatchesCriteria(row, criteria))
            candidates.Add(row);

    Nearest nearest;
    for (const int row : candidates) {
        if (rules.with_room && !HasAttackerRoom(row, candidates.size() == 1)) continue;
        const std::uint32_t distance = Measure(ai, row, rules);
        if (distance <= kSeesThroughVeil || !IsVeiled(row)) nearest.Offer(row, distance);
    }
    return nearest.row;
}

// Returns the group that an escort protects. If he has not chosen it yet, this finds it.
int GetEscortedGroup(int row)
{
    const int group = world.craft[row].escort_group;
    // The group found is not stored in the escort's record; CheckEscortOrder does that when the
    // escort itself runs the order.
    return group != kNoFlightGroup ? group : FindEscortGroup(AiContext(row));
}

// Finds the nearest craft that escorts a group which matches the criteria.
int FindEscorter(const AiContext& ai, const TargetCriteria& criteria, const SearchRules& rules)
{
    Nearest nearest;
    for (int row = 0; row < kCraftRows; ++row) {
        if (!IsCraft(row) || GetBuiltinPlan(world.craft[row].mission_plan) != escortldr1pln ||
            !IsCandidate(ai, row, rules))
            continue;
        // The criteria describe the group under protection, not the escort. An escort without a
        // charge is passed over.
        const int group = GetEscortedGroup(row);
        if (group != kNoFlightGroup && GroupMatchesCriteria(group, criteria))
            OfferCraft(nearest, ai, row, rules);
    }
    return nearest.row;
}

// The craft that attack, or have just hit, a friend that matches the criteria. Only friends that
// somebody has hit already count.
class ThreatsToFriends {
public:
    ThreatsToFriends(const AiContext& ai, const TargetCriteria& criteria)
    {
        // One pass fills both sets, with a bit for each craft row, so that Has need not go through
        // all friends for every candidate. The masks hold 32 rows; a larger craft table would need
        // wider ones.
        for (int row = 0; row < kCraftRows; ++row) {
            const CraftRecord& craft = world.craft[row];
            if (row == ai.craft.excluded_row || !IsCraft(row) ||
                std::ranges::all_of(craft.team_hit, [](int hit) { return hit == 0; }) ||
                !MatchesCriteria(row, criteria))
                continue;
            friends_ |= 1u << row;
            // The shooter is kept whatever he is doing now, so he counts as a threat even if he is
            // not on an attack run.
            if (GetCraft(craft.last_shooter)) shooters_ |= 1u << craft.last_shooter;
        }
    }
    bool Has(const AiContext& ai, int row) const
    {
        const int target = world.craft[row].target_word;
        // GetCraft guards the shift: a target can be no row or an extra object, and its number
        // would then be too large for the mask.
        const bool attacks = GetCraft(target) && (friends_ >> target & 1) && Attacks(row, target);
        return (attacks || (shooters_ >> row & 1)) && !IsFriendlyPlayer(ai.row, row);
    }

private:
    std::uint32_t friends_ = 0, shooters_ = 0;
};

int FindThreatToFriends(const AiContext& ai, const TargetCriteria& criteria,
                        const SearchRules& rules)
{
    const ThreatsToFriends threats(ai, criteria);
    Nearest nearest;
    for (int row = 0; row < kCraftRows; ++row)
        if (IsCraft(row) && threats.Has(ai, row) && IsCandidate(ai, row, rules))
            OfferCraft(nearest, ai, row, rules);
    return nearest.row;
}

// Finds any object of another group that matches the criteria.
int FindGroupTarget(const AiContext& ai, const TargetCriteria& criteria, const SearchRules& rules)
{
    // The first match will do, without regard to distance, for the caller only wants to know
    // whether there is one.
    const auto matches = [&](int row) {
        const int group = world.objects[row].flight_group;
        return group != ai.group && IsCandidate(ai, row, rules) &&
               GroupMatchesCriteria(group, criteria);
    };
    for (int row = 0; row < kCraftRows; ++row)
        if (IsInUse(row) && matches(row)) return row;
    for (int row = kExtraBase; row < kObjectRows; ++row)
        if (MayPilotsTarget(row) && matches(row)) return row;
    return kNoRow;
}

// Finds the nearest object to escort: one of a group that matches the criteria.
int FindCharge(const AiContext& ai, const TargetCriteria& criteria)
{
    // Each group is matched once and remembered as a bit, instead of once for every object in it.
    // The mask has room for 64 groups.
    std::uint64_t groups = 0;
    for (int group = 0; group < world.header.group_count; ++group)
        if (GroupMatchesCriteria(group, criteria)) groups |= std::uint64_t{1} << group;
    Nearest nearest;
    const auto offer = [&](int row) {
        const int group = world.objects[row].flight_group;
        // The range test must stay ahead of the shift, which is undefined for a number of 64 or
        // more.
        if (group < kFlightGroups && (groups >> group & 1))
            nearest.Offer(row, EstimateDistance(ai, row));
    };
    for (int row = 0; row < kCraftRows; ++row)
        if (IsCraft(row)) offer(row);
    for (int row = kExtraBase; row < kObjectRows; ++row)
        if (IsInUse(row)) offer(row);
    return nearest.row;
}

// The craft's own group does not count: its next wave comes only when the craft is gone.
bool AnyGroupPending(const AiContext& ai, const TargetCriteria& criteria)
{
    for (int group = 0; group < world.header.group_count; ++group)
        if (group != ai.group && GroupMatchesCriteria(group, criteria) && IsMoreToCome(group))
            return true;
    return false;
}

// Searches with the order's first pair of criteria, and with the second if that finds nothing. Some
// searches have no rules.
template <class Search, class... Rules>
int SearchByOrder(const AiContext& ai, int order, Search search, const Rules&... rules)
{
    // The second pair is a fallback and does not compete: a distant match for the first pair wins
    // over a near one for the second.
    const MissionOrder& wanted = ai.flight_group.orders[order];
    const int row = search(ai, GetFirstCriteria(wanted), rules...);
    return row != kNoRow ? row : search(ai, GetSecondCriteria(wanted), rules...);
}

int FindOrderGroupTarget(const AiContext& ai, int order, const SearchRules& rules)
{
    return SearchByOrder(ai, order, FindGroupTarget, rules);
}

int FindOrderAttackTarget(const AiContext& ai, int order, const SearchRules& rules)
{
    return SearchByOrder(ai, order, FindAttackTarget, rules);
}

}  // namespace

int FindOrderEscorter(const AiContext& ai, int order, const SearchRules& rules)
{
    return SearchByOrder(ai, order, FindEscorter, rules);
}

int FindOrderThreat(const AiContext& ai, int order, const SearchRules& rules)
{
    return SearchByOrder(ai, order, FindThreatToFriends, rules);
}

int FindOrderTarget(const AiContext& ai, int order, BuiltinPlan plan)
{
    // The three searches need the same signature, since the choice yields a single function
    // pointer. A plan that neither attacks nor hunts escorts falls through to the search for
    // threats.
    const auto search = kAttackingPlans.Has(plan)     ? FindOrderAttackTarget
                        : plan == capescortersldr1pln ? FindOrderEscorter
                                                      : FindOrderThreat;
    return search(ai, order,
                  {.only_working = plan == disableldr1pln, .with_room = true, .in_reach = true});
}

bool HasOrderTarget(const AiContext& ai, int order)
{
    // The plan comes from the order's own code and not from the one being flown, so this can be
    // asked about an order that is not current.
    const BuiltinPlan plan = GetLeaderPlan(ai.flight_group.orders[order].code);
    return FindOrderTarget(ai, order, plan) != kNoRow;
}

bool IsOrderTargetPresent(const AiContext& ai)
{
    const BuiltinPlan plan = GetLeaderPlan(ai.Order().code);
    const auto search = plan == capescortersldr1pln ? FindOrderEscorter : FindOrderGroupTarget;
    // Neither room nor reach is asked for, so a target that is far off or has its fill of
    // attackers still counts as present.
    return search(ai, ai.craft.current_order, {.only_working = plan == disableldr1pln}) != kNoRow;
}

bool IsOrderTargetToCome(const AiContext& ai)
{
    return AnyGroupPending(ai, GetFirstCriteria(ai.Order())) ||
           AnyGroupPending(ai, GetSecondCriteria(ai.Order()));
}

int FindEscortGroup(const AiContext& ai)
{
    // The search yields an object, but only its group is kept, so an escort is bound to the group
    // and not to that one craft.
    const int row = SearchByOrder(ai, ai.craft.current_order, FindCharge);
    return row == kNoRow ? kNoFlightGroup : world.objects[row].flight_group;
}

int FindTargetNearMine(int row, const TargetCriteria& criteria, const Vector32& from,
                       bool only_working)
{
    // Hostility is not tested; the criteria alone decide whom the mine may pick. The distance
    // counts from the given point and not from the mine's row.
    Nearest nearest;
    const auto offer = [&](int candidate) {
        if (candidate == row || !IsTargetAlive(row, candidate) ||
            !MatchesCriteria(candidate, criteria))
            return;
        nearest.Offer(candidate, ApproxDistance(world.objects[candidate].position - from));
    };
    for (int i = 0; i < kCraftRows; ++i)
        if (IsCraft(i) && (!only_working || IsWorking(row, i))) offer(i);
    for (int i = kExtraBase; i < kObjectRows; ++i)
        if (MayPilotsTarget(i)) offer(i);
    // The limit can wait until the end: if the nearest is too far, so are the others. A distance
    // of exactly 0x10000 is still accepted.
    return nearest.distance <= 0x10000 ? nearest.row : kNoRow;
}

// ---- Boarding

namespace {

constexpr PlanSet kNeedsDisabled = {boardtocapturepln, boardtodestroypln};

bool CanBeBoarded(const AiContext& ai, int row)
{
    const bool needs_disabled = kNeedsDisabled.Has(ai.MissionPlan());
    // An extra object has no craft record to show that it is disabled, so the plans that need that
    // never board one.
    if (row >= kCraftRows) return !needs_disabled;
    const CraftRecord& craft = world.craft[row];
    if (craft.IsDisabled()) return true;
    // A craft that still works can be boarded only if its plan, class or manoeuvre suggests that
    // it stays in place.
    return !needs_disabled &&
           (kStandingPlans.Has(GetBuiltinPlan(craft.mission_plan)) ||
            world.objects[row].object_class == kStationClass ||
            craft.manoeuvre == Manoeuvre::AwaitBoard || craft.manoeuvre == Manoeuvre::Stop);
}

bool WasBoardedBy(const AiContext& ai, int row)
{
    // Serials are compared and not rows, because a row can later hold another object, which has
    // not been boarded.
    for (int i = 0; i < ai.craft.boarded_count; ++i)
        if (ai.craft.boarded_serials[i] == world.objects[row].serial) return true;
    return false;
}

bool IsClaimed(const AiContext& ai, int row)
{
    for (int other = 0; other < kCraftRows; ++other) {
        const CraftRecord& craft = world.craft[other];
        // Both the approach and the carrying count, so two boarders do not go for one object. The
        // searcher is skipped, or its own present target would look taken.
        if (other != ai.row && IsCraftPresent(other) &&
            kBoardingPlans.Has(GetBuiltinPlan(craft.mission_plan)) &&
            (craft.target_word == row || craft.carried_row == row))
            return true;
    }
    return false;
}

int FindBoardingTarget(const AiContext& ai, const TargetCriteria& criteria)
{
    Nearest nearest;
    const auto offer = [&](int row) {
        if (IsCandidate(ai, row, {}) && CanBeBoarded(ai, row) && !WasBoardedBy(ai, row) &&
            !IsClaimed(ai, row))
            nearest.Offer(row, EstimateDistance(ai, row));
    };
    for (int row = 0; row < kCraftRows; ++row)
        if (IsInUse(row) && MatchesCriteria(row, criteria)) offer(row);
    // Extra objects are matched by their group here, while craft are matched one by one.
    for (int row = kExtraBase; row < kObjectRows; ++row)
        if (MayPilotsTarget(row) && GroupMatchesCriteria(world.objects[row].flight_group, criteria))
            offer(row);
    return nearest.row;
}

}  // namespace

int FindOrderBoardingTarget(const AiContext& ai, int order)
{
    return SearchByOrder(ai, order, FindBoardingTarget);
}

bool HasOrderBoardingTarget(const AiContext& ai, int order)
{
    return FindOrderBoardingTarget(ai, order) != kNoRow;
}

// ---- Components and orders

int ChooseTargetComponent(const AiContext& ai, int row)
{
    if (row >= kCraftRows) return 0;
    const int type = world.objects[row].type;
    // The list is filled for the flagship as well, so the one test for an empty list covers both
    // ways of choosing. It also keeps RandomModulo from being called with 0.
    BoundedList<int, kComponents> hulls;
    Nearest nearest;  // of components, not of rows
    for (int component = 0; component < GetModelComponentCount(type); ++component) {
        const int kind = GetComponentType(type, component);
        if (kind != kMainHull && kind != kFuselage) continue;
        hulls.Add(component);
        if (type != kFlagship) continue;
        const Vector32 place = GetModelPlace(row, GetComponentCentre(type, component));
        nearest.Offer(component, ApproxDistance(place - ai.object.position));
    }
    if (hulls.IsEmpty()) return 0;
    // The row in nearest is a component number here. For the flagship the choice follows the
    // pilot's position; for other types it is random, so a second call may name another hull.
    return type == kFlagship ? nearest.row : hulls[RandomModulo(hulls.size())];
}

bool IsOrderTarget(int row, int order, int target_row)
{
    // Only the criteria are compared. Whether the target lives, is near or has room is for the
    // caller to ask.
    const MissionOrder& wanted = GetGroupOf(row).orders[order];
    return MatchesCriteria(target_row, GetFirstCriteria(wanted)) ||
           MatchesCriteria(target_row, GetSecondCriteria(wanted));
}

bool HasOrderAbout(int row, BuiltinPlan leader_plan, int target_row)
{
    if (!GetCraft(row)) return false;
    // The orders are looked through whether or not they are current, so a craft can answer yes for
    // one that it is not flying now.
    for (int order = 0; order < kOrdersInTurn; ++order)
        if (GetLeaderPlan(GetGroupOf(row).orders[order].code) == leader_plan &&
            IsOrderTarget(row, order, target_row))
            return true;
    return false;
}
