/*
 * Runs three checks around a player's craft: whether the exhaust of a ship burns it, whether its
 * target is now near enough to be identified, and whether a carrier may offer to take it home.
 * CheckPlayerSurroundings hands the craft's row and its player's number to the three in turn. They
 * meet in the player's record, which holds the hazard, the target and the open prompt. An
 * identification first marks the craft as known to the team, then feeds the counters and bonus
 * points, and last the messages, which depend on both.
 */
#include "world/contacts/player_contacts.h"

#include <algorithm>

#include "player/prompts.h"
#include "world/combat/large_craft.h"
#include "world/message_numbers.h"
#include "world/mission/mission_codes.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/scoring/goals.h"
#include "world/scoring/group_events.h"
#include "world/scoring/points.h"
#include "world/world.h"

namespace {

constexpr int kHazardPeriod = kTicksPerSecond / 8;
constexpr int kMaxIdentifyRadius = 3000;  // of larger objects, half the radius counts
constexpr int kGoalMessageTicks = 4 * kTicksPerSecond;
constexpr int kDockRange = 8192;
constexpr int kUndisturbedSeconds = 44;  // in which a new craft is not asked to dock

// ---- Hazards

void CheckHazards(int row, int player)
{
    PlayerRecord& record = world.players[player];
    // The clock holds the tick up to which the last result stands, so the search through the craft
    // rows runs about eight times a second and the hazard fields keep their values in between.
    if (record.hazard_clock >= flight_clock.last_sim_tick) return;
    record.hazard_object = kNoRow;
    record.hazard_strength = 0;
    record.hazard_clock = flight_clock.last_sim_tick + kHazardPeriod;
    for (int other = 0; other < kCraftRows; ++other) {
        if (other != row && IsCraft(other) && !world.craft[other].IsDisabled() &&
            IsShipClass(world.objects[other].object_class))
            BurnInExhaust(row, other);
    }
}

// ---- Identification

bool IsCloseEnoughToIdentify(int row, int target)
{
    const SpaceObject& object = world.objects[target];
    int radius = object_types[object.type].size;
    // A size of 3000 gives a range of 12000, while a size of 4000 is halved to 2000 and gives
    // 8000.
    if (radius > kMaxIdentifyRadius) radius /= 2;
    return ApproxDistance(world.objects[row].position - object.position) < 4 * radius;
}

// Notes that the team has identified the craft. Returns its place among the teams that have. The
// craft's own team, which always knew it, does not count.
int TakeIdentificationPlace(CraftRecord& craft, int team)
{
    // An entry of 0 means that the team does not know the craft. If the craft's own team holds 1,
    // the first other team finds 1 as the highest, stores 2 and gets place 1; the next one stores
    // 3 and gets place 2.
    int last = 0;
    for (int i = 0; i < kTeams; ++i) last = std::max<int>(last, craft.known_to_team[i]);
    craft.known_to_team[team] = last + 1;
    return std::max(1, last);
}

void CountIdentification(int target, int player, bool special)
{
    PlayerRecord& record = world.players[player];
    const int group = world.objects[target].flight_group;
    FlightGroupStats& stats = world.group_stats[group];
    ++world.mission.identified[record.team][group];
    ++record.identified;
    ++stats.per_team[kIdentifiedByTeam][record.team];
    // The slot after kIdentifiedByTeam counts the special craft alone, which are in the general
    // count as well.
    if (special) {
        ++record.specials_identified;
        ++stats.per_team[kIdentifiedByTeam + 1][record.team];
    }
}

// A goal to board names all of the group until its special craft is identified, then that one.
bool IsNamedByGoal(int target, int team, bool may_be_special)
{
    for (const GroupGoal& goal : GetGroupOf(target).group_goals) {
        if (goal.goal_set == kFailureConditions || !goal.for_team[team]) continue;
        if (goal.condition == Condition::Identified) return true;
        if (goal.condition == Condition::Boarded && may_be_special) return true;
    }
    return false;
}

void ReportIdentification(int target, int player, bool named, bool special, int bonus, int place)
{
    if (player != local_flight.player) return;
    if (named) {
        ShowFlightMessage(special ? kMessageKeyCraft : kMessageGoalCraft, player);
        local_flight.player_countdowns[player][kNoticeCountdown] = kGoalMessageTicks;
    }
    const SpaceObject& object = world.objects[target];
    // A fighter that no goal names is reported only if a player flies it and locate_players is
    // off. Other classes are always reported.
    if (!named && object.object_class == kFighterClass &&
        (world.mission.locate_players || !object.IsFlownByPlayer()))
        return;
    ShowCraftMessage(target, kMessageIdentified);
    if (bonus != 0 && world.mission.players_present > 1 && world.header.IsMelee())
        ShowFlightMessage(kMessageIdentifiedPlace, player, {kPlaceTexts + place},
                          {.side = world.extensions[target].iff});
}

void IdentifyTarget(int row, int player)
{
    const PlayerRecord& record = world.players[player];
    const int target = record.target;
    // Presence is tested first, because the target's number indexes the craft records after it. A
    // filled known_to_team entry ends the matter, so a craft is counted and rewarded once for a
    // team.
    if (!IsCraftPresent(target) || world.craft[target].known_to_team[record.team] ||
        !IsCloseEnoughToIdentify(row, target))
        return;
    const int group = world.objects[target].flight_group;
    const bool special = IsSpecialCraft(target);
    const int place = TakeIdentificationPlace(world.craft[target], record.team);
    CountGroupEvent(target, kEventIdentified);
    CountIdentification(target, player, special);
    // Points are awarded twice, to the player and to the whole team. The message uses the player's
    // bonus alone.
    const int bonus =
        AwardGoalBonusPoints(Condition::Identified, group, player, place, special, record.team);
    AwardGoalBonusPoints(Condition::Identified, group, kWholeTeam, place, special, record.team);
    // CountGroupEvent has run by now and has set this flag if the craft is the special one. While
    // the flag is clear, the special craft is still unknown, and an ordinary craft has to count as
    // a possible one.
    const bool may_be_special = special || !world.group_stats[group].special[kEventIdentified];
    const bool named = IsNamedByGoal(target, record.team, may_be_special);
    ReportIdentification(target, player, named, special, bonus, place);
}

// ---- The way home

bool IsInDockRange(int row, int carrier, int team)
{
    const Vector32 gate = GetPlaceOn(carrier, GetCraftType(world.craft[carrier]).hangar_point);
    const bool done = world.mission.outcome[team][kPrimaryGoals] == GoalOutcome::Complete;
    // Once the team's primary goals are complete, a capital ship makes its offer from 16384 units
    // instead of 8192.
    const bool from_afar = done && world.objects[carrier].object_class == kCapitalShipClass;
    const int range = from_afar ? 2 * kDockRange : kDockRange;
    return ApproxDistance(world.objects[row].position - gate) < range;
}

void OfferDocking(int row, int player)
{
    // CountdownTimers raises the age by one a second, so the first offer can come at an age of 45.
    if (world.extensions[row].age <= kUndisturbedSeconds) return;
    PlayerRecord& record = world.players[player];
    const FlightGroupRecord& group = GetGroupOf(row);
    for (const int home : {0, 1}) {  // not the captor's
        const GroupLink link = group.departure[home];
        if (!link.on) continue;
        for (int carrier = 0; carrier < kCraftRows; ++carrier) {
            // An open prompt of whatever kind blocks the offer. Since the offer sets prompt_kind
            // itself, the rest of both loops finds nothing more to ask.
            if (!IsCraft(carrier) || world.objects[carrier].flight_group != link.group ||
                world.craft[carrier].state != CraftState::Flying || record.prompt_kind != 0 ||
                !IsInDockRange(row, carrier, record.team))
                continue;
            ShowFlightMessage(kMessageAskToDock, player);
            record.prompt_kind = static_cast<std::uint8_t>(Prompt::Leave);
            record.prompt_object = carrier;
            // Kind and timer belong together: CountTimers clears the kind as soon as the timer
            // stands at 0. After that the question may be put again if the craft is still in
            // range.
            record.prompt_timer = kQuestionTicks;
        }
    }
}

}  // namespace

// The row must be flown by a player, since its player number indexes the player records without a
// test.
void CheckPlayerSurroundings(int row)
{
    const int player = world.objects[row].player;
    CheckHazards(row, player);
    IdentifyTarget(row, player);
    OfferDocking(row, player);
}
