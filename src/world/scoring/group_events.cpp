/*
 * Books what becomes of the craft of a flight group when they leave the mission. A removal is
 * counted once per craft: first how it went, then what this takes back or adds, then what can no
 * longer happen to it. A carrier that is destroyed or jumps out hands its fate on to the craft
 * docked aboard, and a destroyed one also writes off the groups that it had still to bring. Last
 * of all, the other craft and the players drop their references to its row.
 */
#include "world/scoring/group_events.h"

#include "ai/pilots.h"
#include "world/world.h"

namespace {

constexpr int kHomes = 3;  // carriers that a group may dock with

// A destroyed craft no longer counts as captured, given up or ordered home. The captor is cleared
// here, before CountMissedEvents runs, so that the craft is then booked as never captured and as
// out of reach for the other teams.
void TakeBackCaptureAndOrders(int row)
{
    CraftRecord& craft = world.craft[row];
    if (craft.captured_by) {
        CountGroupEvent(row, kEventCaptured, -1);
        craft.captured_by = 0;
    }
    if (craft.gave_up) CountGroupEvent(row, kEventGaveUp, -1);
    if (craft.ordered_home) CountGroupEvent(row, kEventOrderedHome, -1);
    CountGroupEvent(row, kEventNeverCarriedOut);
}

// A player who leaves before his team has won counts as having given up.
void CountEarlyLeaver(int row)
{
    // Whoever gave up or was ordered home has that event booked already, so nothing is added for
    // him.
    const CraftRecord& craft = world.craft[row];
    const int team = world.extensions[row].team;
    if (world.objects[row].IsFlownByPlayer() && !craft.gave_up && !craft.ordered_home &&
        world.mission.outcome[team][kPrimaryGoals] != GoalOutcome::Complete)
        CountGroupEvent(row, kEventGaveUp);
}

void CountForTeam(int row, TeamEvent event, int team)
{
    FlightGroupStats& stats = world.group_stats[world.objects[row].flight_group];
    ++stats.per_team[event][team];
    // The entry after the event holds the flag of the special craft, so the two must stay side by
    // side in the order of the team events.
    if (IsSpecialCraft(row)) stats.per_team[event + 1][team] = 1;
}

// Counts everything that has not happened to the craft, and now cannot.
void CountMissedEvents(int row)
{
    const CraftRecord& craft = world.craft[row];
    const int own_team = GetGroupOf(row).team;
    bool identified = false, attacked = false;
    // The craft's own team is counted too when it does not know the craft, but its knowledge does
    // not make the craft identified. Hits by the own team do make it attacked.
    for (int team = 0; team < kTeams; ++team) {
        if (craft.known_to_team[team] == 0) CountForTeam(row, kGoneUnidentified, team);
        identified |= team != own_team && craft.known_to_team[team] != 0;
        attacked |= craft.team_hit[team] != 0;
        if (!craft.captured_by && team != own_team) CountForTeam(row, kNoLongerCapturable, team);
    }
    if (!identified) CountGroupEvent(row, kEventNeverIdentified);
    if (!attacked) CountGroupEvent(row, kEventNeverAttacked);
    if (!craft.was_disabled) CountGroupEvent(row, kEventNeverDisabled);
    if (!craft.captured_by) CountGroupEvent(row, kEventNeverCaptured);
    if (craft.times_boarded == 0) CountGroupEvent(row, kEventNeverBoarded);
    if (craft.boarded_count == 0) CountGroupEvent(row, kEventNeverBoardedOther);
}

// Craft aboard a carrier share its fate.
void MovePassengers(int carrier_group, GroupEvent fate)
{
    for (int group = 0; group < world.header.group_count; ++group) {
        if (group == carrier_group) continue;
        FlightGroupStats& stats = world.group_stats[group];
        for (int home = 0; home < kHomes; ++home) {
            const GroupLink link = world.groups[group].departure[home];
            if (!link.on || link.group != carrier_group) continue;
            // The count is moved, not copied, so another removal in the carrier group cannot book
            // the same passengers again.
            stats.counters[fate] += stats.counters[kEventAboardHome + home];
            stats.counters[kEventAboardHome + home] = 0;
        }
    }
}

void LoseGroupAboard(int flight_group)
{
    WriteOffUnarrived(flight_group, kEventLostAboard);
    world.group_stats[flight_group].arrived = 1;
}

// Groups that a lost ship was to launch or to set down will never come.
void LoseGroupsToCome(int carrier_group)
{
    for (int group = 0; group < world.header.group_count; ++group) {
        const FlightGroupRecord& record = world.groups[group];
        if (group != carrier_group && record.from_mothership && record.mothership == carrier_group)
            LoseGroupAboard(group);
    }
    for (int i = 0; i < kOrders; ++i) {
        const MissionOrder& order = world.groups[carrier_group].orders[i];
        // The order holds the number of the group plus one; 0 gives -1 and names no group.
        const int delivered_group = order.second_count - 1;
        if (GetLeaderPlan(order.code) == BuiltinPlan::dropoffldr1pln && delivered_group >= 0 &&
            delivered_group < kFlightGroups)
            LoseGroupAboard(delivered_group);
    }
}

void ForgetCraft(int row)
{
    // Without this, attackers, shooters and remembered targets would go on naming the row of a
    // craft that is gone.
    for (int other = 0; other < kCraftRows; ++other) {
        if (!IsInUse(other)) continue;
        CraftRecord& craft = world.craft[other];
        if (craft.attacker_row == row) craft.attacker_row = kNoRow;
        if (craft.last_shooter == row) craft.last_shooter = kNoRow;
        if (craft.excluded_row == row) craft.excluded_row = kNoRow;
    }
    for (PlayerRecord& player : world.players)
        for (int i = 0; i < 4; ++i)
            if (player.state != PlayerState::Absent && player.target_memory[i] == row)
                player.target_memory[i] = kNoRow;
}

}  // namespace

bool IsSpecialCraft(int row)
{
    const CraftRecord* craft = GetCraft(row);
    return craft && craft->member == GetGroupOf(row).special_member;
}

void CountGroupEvent(int row, GroupEvent event, int change)
{
    FlightGroupStats& stats = world.group_stats[world.objects[row].flight_group];
    stats.counters[event] += change;
    // A change of -1 clears the flag, so an event that is taken back is taken from the special
    // craft as well.
    if (IsSpecialCraft(row)) stats.special[event] = change > 0;
}

void RecordCraftRemoved(int row, GroupEvent how)
{
    CraftRecord& craft = world.craft[row];
    if (craft.removal_counted == 1) return;
    craft.removal_counted = 1;
    const int group = world.objects[row].flight_group;
    CountGroupEvent(row, how);
    if (how == kEventDestroyed)
        TakeBackCaptureAndOrders(row);
    else
        CountEarlyLeaver(row);
    CountMissedEvents(row);
    if (how == kEventDestroyed) {
        MovePassengers(group, kEventLostAboard);
        LoseGroupsToCome(group);
    } else if (how == kEventLeftByHyperspace) {
        MovePassengers(group, kEventLeftByHyperspace);
    }
    ForgetCraft(row);
}

// With 12 craft in all and 8 arrived, 4 are lost: each event in the list grows by 4, the arrived
// count becomes 12 and no waves are left. A second call then finds 0 lost and leaves the counters
// as they are, which matters for a group that both its mothership and a drop-off order were to
// bring.
int WriteOffUnarrived(int flight_group, GroupEvent how)
{
    FlightGroupStats& stats = world.group_stats[flight_group];
    const int lost = stats.counters[kEventInAll] - stats.counters[kEventArrived];
    const int special = stats.special[kEventInAll] - stats.special[kEventArrived];
    for (GroupEvent event : {how, kEventNeverAttacked, kEventNeverCaptured, kEventNeverIdentified,
                             kEventNeverBoarded, kEventNeverDisabled}) {
        stats.counters[event] += lost;
        stats.special[event] += special;
    }
    stats.counters[kEventArrived] = stats.counters[kEventInAll];
    stats.waves_left = 0;
    return lost;
}
