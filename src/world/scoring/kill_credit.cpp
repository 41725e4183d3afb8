/*
 * Divides the credit for a lost craft by the shares of its damage, and books it as score, rating
 * points, goal bonuses and loss statistics. The victim is described first; then the players are
 * credited one by one, and after them the teams, whose groups get just what the players have left
 * over. A victim without recorded damage goes whole to the killer that is named. Apart from this,
 * a warhead that hits gives its cost back, and a loss costs half of the craft's worth and is put
 * down to the greatest kind of damage. The results all go into the shared world state.
 */
#include "world/scoring/kill_credit.h"

#include <algorithm>
#include <array>
#include <numeric>

#include "ai/pilots.h"
#include "base/bytes.h"
#include "profile/settings.h"
#include "world/combat/shots.h"
#include "world/combat/weapons.h"
#include "world/line_numbers.h"
#include "world/message_numbers.h"
#include "world/mission/mission_codes.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/scoring/group_events.h"
#include "world/scoring/points.h"
#include "world/world.h"

namespace {

// The order matters: credits are compared with >= and serve as index into kBonusLevels, so a
// stronger credit needs the higher number.
enum Credit { kNoCredit, kAssist, kSharedKill, kFullKill };
constexpr int kBonusLevels[] = {0, 10, 6, kPaidInFull};  // by credit
constexpr std::uint16_t kHalf = 0x8000;
constexpr int kMineRating = 4, kFriendRating = -500;  // in points for promotion

Credit GetCredit(std::int32_t part, std::int32_t whole)
{
    // The limits are parts of 0x10000: 0x5999 is 22937 of 65536, or 35 percent. Of 100 points of
    // damage, 70 make a full kill, 40 a shared one, 10 an assist, and 4 earn nothing.
    constexpr int kTwoThirds = 0xaaaa, k35Percent = 0x5999, k5Percent = 0x0ccc;
    const std::uint16_t share = RatioToFraction(part, whole);
    return share >= kTwoThirds   ? kFullKill
           : share >= k35Percent ? kSharedKill
           : share >= k5Percent  ? kAssist
                                 : kNoCredit;
}

bool WasMostlyFlownByPlayer(const CraftRecord& craft)
{
    return RatioToFraction(craft.damage_while_player_flew, craft.damage_total) >= kHalf;
}

// The constructor fills in what can be known without a craft record; DescribeVictim adds the rest.
// Members are initialised in the order of their declaration, and the team is looked up through the
// group, so the group must stay ahead of it.
struct Victim {
    int row, group, team;
    bool special = false;
    int player = -1;  // who flew it while it took most of its damage
    int rank = 0;     // a player's, or a computer pilot's

    explicit Victim(int victim_row)
        : row(victim_row),
          group(world.objects[victim_row].flight_group),
          team(world.groups[group].team)
    {
    }
};

// The rank is on one of two scales. Whoever reads it must look at the player first: -1 there means
// that the rank is a computer pilot's.
Victim DescribeVictim(int row)
{
    Victim victim(row);
    victim.special = IsSpecialCraft(row);
    const FlightGroupRecord& group = world.groups[victim.group];
    if (WasMostlyFlownByPlayer(world.craft[row])) victim.player = group.player_slot;
    victim.rank = victim.player >= 0 ? +world.players[victim.player].pilot_rank : +group.ai_rank;
    return victim;
}

int ScaleByDifficulty(int value)
{
    return world.mission.difficulty == Difficulty::Hard   ? value * 2
           : world.mission.difficulty == Difficulty::Easy ? value / 2
                                                          : value;
}

// The share is cut first and scaled afterwards, in whole numbers. An assist on a craft worth 500
// gives 50, which becomes 100 on Hard and 25 on Easy.
int GetCreditValue(const Victim& victim, Credit credit)
{
    const int value = GetObjectValue(victim.row);
    return ScaleByDifficulty(credit == kFullKill     ? value
                             : credit == kSharedKill ? value / 2
                                                     : value / 10);
}

// ---- A player's credit

// A wingman praises kills, and most of all those that the mission asks for.
int GetPraiseChance(int group, int team)
{
    constexpr int kThreeIn8 = 0x6000, kNearlyAlways = 0xf000;
    int chance = 0;
    // Each matching goal overwrites the chance, so the last one decides. Without a matching goal
    // it stays 0, and a kill by the player is met without praise.
    for (const GroupGoal& goal : world.groups[group].group_goals) {
        if (goal.goal_set != kPrimaryGoals || goal.for_team[team] != 1) continue;
        if (goal.condition == Condition::Always || goal.condition == Condition::None)
            chance = kThreeIn8;
        else if (goal.condition == Condition::Destroyed)
            chance = kNearlyAlways;
    }
    return chance;
}

// A shared kill of an ally costs as much as a full one, and the difficulty does not change the
// loss, unlike the reward for a foe.
void BlamePlayer(const Victim& victim, int player)
{
    PlayerRecord& record = world.players[player];
    const int value = GetObjectValue(victim.row);
    record.score -= value;
    ++record.friendly_kills;
    record.better_rating_points += kFriendRating;
    ShowFlightMessage(kMessageFriendShotDown, player, {}, {.side = record.side});
    if (value != 0) ShowFlightMessage(kMessagePointsLost, player, {value});
    if (player == local_flight.player)
        SayReactionLine(kAboutNoCraft, kLineFriendShotDown, victim.row, kAlways);
}

// Assists are counted by group and rank alone, while shared and full kills of a player are also
// entered on both sides, with the killer and with the victim.
void CountPlayerKill(const Victim& victim, Credit credit, int player)
{
    PlayerRecord& record = world.players[player];
    const int group = victim.group, rank = victim.rank;
    const bool by_player = victim.player >= 0;
    if (credit == kAssist) {
        ++record.assists[group];
        ++(by_player ? record.player_assists[rank] : record.ai_assists[rank]);
    } else if (credit == kSharedKill) {
        ++record.shared_kills[group];
        ++(by_player ? record.player_shared_kills[rank] : record.ai_shared_kills[rank]);
        // A computer pilot has no player number, and its -1 must not become an index below.
        if (!by_player) return;
        ++record.shared_kills_of[victim.player];
        ++world.players[victim.player].shared_killed_by[player];
    } else {
        ++record.full_kills[group];
        ++(by_player ? record.player_full_kills[rank] : record.ai_full_kills[rank]);
        if (!by_player) return;
        ++record.full_kills_of[victim.player];
        ++world.players[victim.player].killed_by[player];
    }
}

void CreditPlayerKill(const Victim& victim, Credit credit, int player)
{
    PlayerRecord& record = world.players[player];
    // An assist against an ally is passed over without blame, and no kill of an ally gets into the
    // statistics or earns a bonus.
    if (IsAllied(record.team, victim.team)) {
        if (credit >= kSharedKill) BlamePlayer(victim, player);
        return;
    }
    CountPlayerKill(victim, credit, player);
    // A kill for which the mission takes points earns nothing else.
    if (AwardGoalBonusPoints(Condition::Destroyed, victim.group, player, kBonusLevels[credit],
                             victim.special, record.team) >= 0)
        record.score += GetCreditValue(victim, credit);
    if (credit == kFullKill && player == local_flight.player)
        SayFlightGroupLine(player, kAnyWingman, kWingmanPraise, kAnyLine, kNoSubject,
                           GetPraiseChance(victim.group, record.team));
}

// ---- Rating points: what a kill is worth for promotion

bool IsPassive(const Victim& victim)
{
    constexpr PlanSet kPassive = {BuiltinPlan::nullpln,          BuiltinPlan::stationaryldrpln,
                                  BuiltinPlan::formldr1pln,      BuiltinPlan::formflw1pln,
                                  BuiltinPlan::formevadeldr1pln, BuiltinPlan::formevadeflw1pln,
                                  BuiltinPlan::exithangarpln,    BuiltinPlan::enterhangarpln,
                                  BuiltinPlan::disabledpln,      BuiltinPlan::selfdestroypln};
    // A victim that is put down to a player does not count as passive, whatever plan its craft
    // record holds.
    return victim.player < 0 && kPassive.Has(GetBuiltinPlan(world.craft[victim.row].mission_plan));
}

int GetKillValue(int object_type)
{
    const int row = GetCraftTypeRow(object_type);
    return row == kNoCraftType ? 0 : craft_types[row].kill_value;
}

// Worthy foes earn the better points: those that resist, and are at most four ranks below.
void AwardRatingPoints(const Victim& victim, Credit credit, int player)
{
    constexpr int kRanksOfAiRanks[kAiRanks] = {2, 4, 7, 9, 10, 11};
    constexpr int kRanksBelow = 4;
    PlayerRecord& record = world.players[player];
    const int rank = record.pilot_rank;
    const int own_type = GetTypeOfCraftCode(world.groups[record.flight_group].craft_code);
    // GetKillValue gives 0 for a type that is not in the table. The points are divided by this
    // value below, so it must be at least 1.
    const int own_value = std::max(1, GetKillValue(own_type));
    const int value = GetKillValue(world.objects[victim.row].type);
    // Puts computer pilots on the scale of the players, so that the two ranks can be compared:
    // computer rank 2 stands as high as player rank 7.
    const int foe_rank = victim.player < 0 ? kRanksOfAiRanks[victim.rank] : victim.rank;
    const bool passive = IsPassive(victim) || value == 0;
    const auto share = [&](int points) {
        return credit == kFullKill ? points : credit == kSharedKill ? points / 2 : points / 10;
    };
    if (!passive && foe_rank >= rank - kRanksBelow) {
        // A player of rank 6 shoots down computer rank 2, which is 7 here, so the edge is 7 - 6 +
        // 4 = 5. If the foe is worth 10 and his own craft 5, a full kill gives 7 * 5 * 10 / 5 =
        // 70, a shared one 35, an assist 7. For a foe exactly four ranks below, the sum would be
        // 0; the floor of 4, or 3 from rank 15 on, keeps it worth something.
        const int edge = std::max(foe_rank - rank + kRanksBelow, rank < 15 ? 4 : 3);
        record.better_rating_points += share(foe_rank * edge * value / own_value);
    } else {
        // A passive victim weighs 1, whatever its rank. At least one point is given, even where
        // the division leaves 0, as for a cheap craft shot down from a valuable one.
        const int weight = passive ? 1 : std::max(foe_rank, 1);
        record.worse_rating_points += std::max(1, share(weight * std::max(value, 1) / own_value));
    }
}

// ---- The credit of teams and groups

void CreditTeamKill(const Victim& victim, Credit credit, int team)
{
    MissionState& mission = world.mission;
    // A team pays the plain value for an ally, as a player does, and the difficulty has no say in
    // it.
    if (IsAllied(team, victim.team)) {
        if (credit >= kSharedKill) mission.kill_points[team] -= GetObjectValue(victim.row);
        return;
    }
    // Picks the table by the credit and counts up the team's entry in it. Whatever is neither a
    // full nor a shared kill lands in the assists, so callers must sort out kNoCredit beforehand.
    ++(credit == kFullKill     ? mission.full_kills
       : credit == kSharedKill ? mission.shared_kills
                               : mission.assists)[team];
    if (AwardGoalBonusPoints(Condition::Destroyed, victim.group, kWholeTeam, kBonusLevels[credit],
                             victim.special, team) >= 0)
        mission.kill_points[team] += GetCreditValue(victim, credit);
}

// Counts a full kill in the record of the player who has lost the craft, by the killer's rank.
void CountLossByRank(int killer_group, const Victim& victim)
{
    // The player may have left the controls by now, so the slot of the group is asked next. The
    // test of the damage then decides whether the loss is his.
    int player = world.objects[victim.row].player;
    if (player < 0) player = world.groups[victim.group].player_slot;
    if (player < 0 || !WasMostlyFlownByPlayer(world.craft[victim.row])) return;
    const FlightGroupRecord& killer = world.groups[killer_group];
    PlayerRecord& loser = world.players[player];
    if (killer.HasPlayer())
        ++loser.killed_by_player_rank[world.players[killer.player_slot].pilot_rank];
    else
        ++loser.killed_by_ai_rank[killer.ai_rank];
}

struct TeamDamage {
    std::int32_t sum = 0;
    int best_group = 0;
};
// Adds up what the groups of the team dealt and finds the one that dealt most. On a tie the first
// group stays; a team without damage gets a sum of 0, for which AwardByDamage gives no credit.
TeamDamage AddUpTeamDamage(const CraftRecord& craft, int team)
{
    TeamDamage damage;
    std::int32_t most = 0;
    for (int group = 0; group < world.header.group_count; ++group) {
        if (world.groups[group].team != team) continue;
        const std::int32_t dealt = craft.damage_by_group[group];
        damage.sum += dealt;
        if (dealt <= most) continue;
        most = dealt;
        damage.best_group = group;
    }
    return damage;
}

constexpr int kWholeKill = 2;  // in halves

// Counting in halves lets shared kills be taken off a full one without fractions. An assist counts
// as 0 and takes nothing from the group.
constexpr int CountHalves(Credit credit)
{
    return credit == kFullKill ? kWholeKill : credit == kSharedKill ? 1 : 0;
}

// What a team's players already got is taken off the credit of its groups.
void CreditGroup(const Victim& victim, Credit credit, int group, int halves_of_players)
{
    // If the team has a full kill and one of its players a shared one, 2 - 1 = 1 half is left, and
    // the group is entered with a shared kill. If both halves are left, AwardByDamage has not
    // counted the loss by rank for this team, so it is done here.
    const int left = CountHalves(credit) - halves_of_players;
    if (left <= 0) return;
    if (left == kWholeKill) CountLossByRank(group, victim);
    if (victim.player < 0) return;
    PlayerRecord& loser = world.players[victim.player];
    ++(left == kWholeKill ? loser.killed_by_group : loser.shared_killed_by_group)[group];
}

// The players must come before the teams, because the credit of a group depends on the halves that
// the players of its team have got.
void AwardByDamage(const Victim& victim)
{
    const CraftRecord& craft = world.craft[victim.row];
    std::array<int, kTeams> halves_of_players{};
    for (int player = 0; player < kPlayers; ++player) {
        const PlayerRecord& record = world.players[player];
        const Credit credit = GetCredit(craft.damage_by_player[player], craft.damage_total);
        if (record.state == PlayerState::Absent || credit == kNoCredit) continue;
        CreditPlayerKill(victim, credit, player);
        // Allies have had their blame in CreditPlayerKill and earn no rating points. Their halves
        // are not noted either, so the loss is booked in full to their group further down.
        if (IsAllied(record.team, victim.team)) continue;
        AwardRatingPoints(victim, credit, player);
        if (credit == kFullKill) CountLossByRank(record.flight_group, victim);
        halves_of_players[record.team] += CountHalves(credit);
    }
    for (int team = 0; team < kTeams; ++team) {
        const TeamDamage damage = AddUpTeamDamage(craft, team);
        const Credit credit = GetCredit(damage.sum, craft.damage_total);
        if (credit == kNoCredit) continue;
        CreditTeamKill(victim, credit, team);
        CreditGroup(victim, credit, damage.best_group, halves_of_players[team]);
    }
}

// ---- A loss

template <std::size_t N>
int SumOf(const std::array<std::int32_t, N>& values)
{
    return std::accumulate(values.begin(), values.end(), 0);
}
int GetDamageByPlayers(const CraftRecord& craft)
{
    return SumOf(LoadArray<std::int32_t, kPlayers>(&craft.damage_by_player));
}
int GetDamageByPilots(const CraftRecord& craft)
{
    return SumOf(LoadArray<std::int32_t, kAiRanks>(&craft.damage_by_rank));
}

// Says whether the craft has taken more than half of the damage that it could still take.
bool IsNearlyShotDown(const CraftRecord& craft)
{
    // Values below 0 count as 0, so a broken shield does not lower what is left of the hull. With
    // 40 of hull, 20 of front shield and -5 at the rear, 60 are left, and 31 points from players
    // and computer pilots are enough.
    const int hull = std::max<int>(0, craft.hull_strength - craft.hull_damage);
    const int left =
        hull + std::max<int>(0, craft.front_shield) + std::max<int>(0, craft.rear_shield);
    return GetDamageByPlayers(craft) + GetDamageByPilots(craft) > left / 2;
}

// Books a player's loss by what did most of the damage; returns the player who did, if one did.
int CountLoss(const CraftRecord& craft, PlayerRecord& loser)
{
    ++loser.losses;
    const int players = GetDamageByPlayers(craft), pilots = GetDamageByPilots(craft);
    // On a tie the first test below wins: collision, hazard, mines, players, and computer pilots
    // last. Players count by their sum: if two of them dealt 30 and 25, and computer pilots 50,
    // the players did most, and the one with 30 is returned.
    const int most = std::max<int>(
        {craft.damage_rammed, craft.damage_unowned, craft.damage_by_mines, players, pilots});
    // A loss without damage is counted, but put down to no cause.
    if (most == 0) return -1;
    if (craft.damage_rammed == most) {
        ++loser.losses_by_collision;
    } else if (craft.damage_unowned == most) {
        ++loser.losses_by_hazard;
    } else if (craft.damage_by_mines == most) {
        ++loser.losses_by_mines;
    } else if (players == most) {
        int killer = 0;
        for (int player = 1; player < kPlayers; ++player)
            if (craft.damage_by_player[player] > craft.damage_by_player[killer]) killer = player;
        return killer;
    }
    return -1;
}

}  // namespace

// The named killer matters just when no damage is recorded, as for an object without a craft
// record. He then gets a full kill, but AwardRatingPoints is not called; a mine brings a player a
// fixed rating instead.
void AwardKillCredit(int killer_row, int victim_row)
{
    const CraftRecord* craft = GetCraft(victim_row);
    if (craft && craft->damage_total != 0) {
        AwardByDamage(DescribeVictim(victim_row));
        return;
    }
    const Victim victim(victim_row);
    const SpaceObject& killer = world.objects[killer_row];
    if (killer.IsFlownByPlayer()) {
        CreditPlayerKill(victim, kFullKill, killer.player);
        if (world.objects[victim_row].object_class == kMineClass)
            world.players[killer.player].worse_rating_points += kMineRating;
    }
    CreditTeamKill(victim, kFullKill, world.groups[killer.flight_group].team);
}

// Counts the hit for the craft that fired, and also for the player of its group if the shot lies
// in the rows below kComputerShotBase. Lasers and warheads are told apart by comparing type
// numbers, so this relies on the order of the types.
void CountWeaponHit(int shot_row)
{
    const int launcher = world.extensions[shot_row].launcher;
    if (!IsCraft(launcher)) return;
    const FlightGroupRecord& group = GetGroupOf(launcher);
    PlayerRecord* player = shot_row < kComputerShotBase && group.HasPlayer()
                               ? &world.players[group.player_slot]
                               : nullptr;
    CraftRecord& craft = world.craft[launcher];
    const int type = world.objects[shot_row].type;
    if (type >= kTovanBolt && type <= kFullKelmarinBolt) {
        ++craft.laser_hits;
        if (player) ++player->lasers.hits;
    } else if (IsIonBolt(type)) {
        ++craft.ion_hits;
        if (player) ++player->ions.hits;
    } else if (IsWarhead(type) && type <= kBurrTorpedo) {  // one that hits gives its cost back
        const int cost = GetWeaponKind(type).point_cost;
        ++craft.warhead_hits;
        world.mission.kill_points[group.team] += cost;
        // The team has its cost back by now, even if the shot was not a player's.
        if (!player) return;
        ++player->warheads.hits;
        player->score += cost;
    }
}

// The team pays and counts the loss in any case, the player only if there is one and he is not
// absent. The kill credit for a craft that was given up also depends on that player, as it comes
// after the early return.
int ChargeLossPenalty(int row, Loss loss)
{
    const FlightGroupRecord& group = GetGroupOf(row);
    const CraftRecord& craft = world.craft[row];
    const int value = ComputeCraftValue(row) / 2;
    world.mission.kill_points[group.team] -= value;
    ++world.mission.losses[group.team];

    int player = world.objects[row].player;
    if (player < 0) player = group.player_slot;
    if (player < 0 || world.players[player].state == PlayerState::Absent) return -1;
    world.players[player].score -= value;
    // The credit goes by the damage, not by who is named as the killer.
    if (loss == Loss::GivenUp && IsNearlyShotDown(craft)) AwardKillCredit(row, row);
    // CountLoss changes the player's statistics, so it is skipped if less than half of the damage
    // fell while a player flew. The points are gone all the same.
    return WasMostlyFlownByPlayer(craft) ? CountLoss(craft, world.players[player]) : -1;
}
