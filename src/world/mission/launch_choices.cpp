/*
 * Rewrites the loaded flight groups in place until they fit the launch. ApplyLaunchChoices first
 * gives players their groups, which also sets the players' sides and teams. The craft and loads
 * chosen for those groups are then shared with other groups, computer groups may draw random
 * craft, and last the pilots' ranks are changed. The later steps ask who has a player and who is
 * hostile, so they depend on the seats being given out first. In a tournament the choices made for
 * computer teams are kept in the pilot record, so that later rounds can repeat them.
 */
#include "world/mission/launch_choices.h"

#include <algorithm>
#include <optional>

#include "base/bounded_list.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "world/mission/mission_codes.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

constexpr int kBestRank = kAiRanks - 1;
constexpr int kNoTeam = -1;
// The other bits hold the number of the team that was copied: team 2 with such craft is stored as
// 0x80000002.
constexpr std::uint32_t kTovanCraft = 0x80000000;  // in a tournament entry's `presence`

// Covers the groups that the mission uses, not the whole array. The span refers to the world's own
// records, so changes made through it stay.
std::span<FlightGroupRecord> GetGroups()
{
    return std::span(world.groups).first(world.header.group_count);
}
bool IsSequenceMember()
{
    return pilot.selection.sequence_flag == 1;
}
bool HasStoredChoices()  // from the second round of a tournament on
{
    return IsSequenceMember() && pilot.tournament.member_index != 0;
}

// ---- Who flies which group

void GiveGroup(FlightGroupRecord& group, int player)
{
    // The player takes side and team from the group. If he is given several groups, the last one
    // decides.
    group.player_slot = player;
    world.players[player].side = group.iff;
    world.players[player].team = group.team;
}

// Seats count from 1 and players from 0, so seat 1 goes to player 0. Seats beyond the number of
// players in the session stay with the computer.
void AssignSeats()
{
    for (FlightGroupRecord& group : GetGroups())
        if (group.player_group >= 1 && group.player_group <= world.session_player_count)
            GiveGroup(group, group.player_group - 1);
}

// Gives nothing for an index outside the list, which leaves the group's own value alone. An entry
// of 0 is still returned: ApplyCraftChoice takes it as no choice, while ApplyLoadChoices writes it
// into the group.
template <std::size_t N>
std::optional<std::uint8_t> GetChoice(const std::uint8_t (&choices)[N], int choice)
{
    if (choice < 0 || choice >= static_cast<int>(N)) return {};
    return choices[choice];
}

// The three lists run in parallel, so a listed craft brings its own wave size and number of waves.
// The index isn't checked here; both callers pass one that lies in the list.
void TakeCraftChoice(FlightGroupRecord& group, int choice)
{
    group.craft_code = group.craft_choices[choice];
    group.wave_size = group.choice_wave_size[choice];
    group.waves = group.choice_waves[choice];
}

// An explicit craft code goes before the choice from the list and leaves the waves as they are. A
// code of 0 or beyond the table falls through to the list, and an empty entry there keeps the
// mission's craft.
void ApplyCraftChoice(FlightGroupRecord& group, const LaunchSlot& slot)
{
    if (slot.explicit_craft > 0 && slot.explicit_craft < kCraftCodes)
        group.craft_code = static_cast<std::uint8_t>(slot.explicit_craft);
    else if (GetChoice(group.craft_choices, slot.craft_choice).value_or(0))
        TakeCraftChoice(group, slot.craft_choice);
}

void ApplyLoadChoices(FlightGroupRecord& group, const LaunchSlot& slot)
{
    if (const auto warhead = GetChoice(group.warhead_choices, slot.warhead_choice))
        group.warhead_code = *warhead;
    // Asks about the craft that the group has now, so the craft choice has to be applied before
    // the loads.
    if (const auto beam = GetChoice(group.beam_choices, slot.beam_choice))
        group.beam_code = CanCarryBeam(group.craft_code) ? *beam : 0;
    if (const auto kind = GetChoice(group.countermeasure_choices, slot.countermeasure_choice))
        group.countermeasure = *kind;
}

int FindPlayer(std::int32_t net_id)
{
    // An id of 0 finds nobody, even if a player's record holds 0 too.
    for (int player = 0; player < kPlayers; ++player)
        if (net_id != 0 && world.players[player].net_player_id == net_id) return player;
    return -1;
}

// The group of the first occupied slot, with the craft and warheads that the mission gives it.
struct LeadingGroup {
    int number;
    std::uint8_t craft_code, warhead_code;
};

std::optional<LeadingGroup> AssignLaunchSlots()
{
    std::optional<LeadingGroup> leading;
    for (const LaunchSlot& slot : pilot.slots) {
        const int number = slot.flight_group;
        if (slot.player_id == 0 || number < 0 || number >= world.header.group_count) continue;
        FlightGroupRecord& group = world.groups[number];
        // Has to be noted before the choices below overwrite the codes, since ShareWithAll
        // compares other groups with what the mission gave this one. A slot whose player isn't
        // found can still lead.
        if (!leading) leading = {number, group.craft_code, group.warhead_code};
        const int player = FindPlayer(slot.player_id);
        if (player < 0) continue;
        GiveGroup(group, player);
        ApplyCraftChoice(group, slot);
        ApplyLoadChoices(group, slot);
    }
    return leading;
}

// ---- Teams

struct Teams {
    // A team has seats if one of its groups is meant for a player, whether or not somebody sits
    // there. A free team has seats but no player in any group, so the computer flies all of it.
    std::array<bool, kTeams> with_players{}, with_seats{};

    int CountPlayers() const { return std::count(with_players.begin(), with_players.end(), true); }
    bool IsFree(int team) const { return with_seats[team] && !with_players[team]; }
};

Teams GetTeams()
{
    Teams teams;
    for (const FlightGroupRecord& group : GetGroups()) {
        if (group.player_group) teams.with_seats[group.team] = true;
        if (group.HasPlayer()) teams.with_players[group.team] = true;
    }
    return teams;
}

// Returns one of the teams for which the test holds, at random, or kNoTeam when there is none.
template <class Test>
int DrawTeam(Test test)
{
    BoundedList<int, kTeams> teams;
    for (int team = 0; team < kTeams; ++team)
        if (test(team)) teams.Add(team);
    // If teams 1, 3 and 4 pass the test, a draw of 2 gives team 4. With an empty list no number is
    // drawn.
    return teams.IsEmpty() ? kNoTeam : teams[RandomModulo(teams.size())];
}

// ---- Sharing the players' choices

void CopyChoices(const FlightGroupRecord& from, FlightGroupRecord& to)
{
    // Craft, waves and load are copied. Seat, side, team, rank and markings remain the group's
    // own.
    to.craft_code = from.craft_code;
    to.wave_size = from.wave_size;
    to.waves = from.waves;
    to.warhead_code = from.warhead_code;
    to.beam_code = from.beam_code;
    to.countermeasure = from.countermeasure;
}

const FlightGroupRecord* FindLastPlayersGroup(int team)
{
    const FlightGroupRecord* last = nullptr;
    for (const FlightGroupRecord& group : GetGroups())
        if (group.HasPlayer() && group.team == team) last = &group;
    return last;
}

// Groups that had other craft or warheads than the leading one keep their warheads.
void ShareWithAll(const LeadingGroup& leading)
{
    // A copy, because the loop may write to the leading group as well.
    const FlightGroupRecord chosen = world.groups[leading.number];
    for (FlightGroupRecord& group : GetGroups()) {
        if (!group.player_group) continue;
        const std::uint8_t warhead = group.warhead_code;
        // Has to be worked out before CopyChoices changes the group. If the mission gave the
        // leading group craft 5 with warhead 2, a group with 5 and 2 takes everything, while one
        // with 5 and 3 takes all but the warhead.
        const bool was_equal =
            group.craft_code == leading.craft_code && warhead == leading.warhead_code;
        CopyChoices(chosen, group);
        if (!was_equal) group.warhead_code = warhead;
    }
}

template <class Change>
void ChangeTeam(int team, Change change)
{
    for (FlightGroupRecord& group : GetGroups())
        if (group.player_group && group.team == team) change(group);
}

// In a tournament, a computer team goes on copying the choices of the team that it copied first. If
// that team has no players now, the computer team at least keeps the faction of its craft.
void RepeatStoredChoice(int team, std::uint32_t stored)
{
    const std::uint32_t other = stored & ~kTovanCraft;
    // A stored value that is no team number counts as a team without players.
    const FlightGroupRecord* source =
        other < kTeams ? FindLastPlayersGroup(static_cast<int>(other)) : nullptr;
    if (source) {
        const FlightGroupRecord chosen = *source;
        return ChangeTeam(team, [&](FlightGroupRecord& group) { CopyChoices(chosen, group); });
    }
    const auto groups = GetGroups();
    // Finds a group for certain, because the caller passes free teams, and those have at least one
    // group with a seat.
    const auto first = std::find_if(groups.begin(), groups.end(), [&](const auto& group) {
        return group.player_group && group.team == team;
    });
    if (IsTovanCraftCode(first->craft_code) == ((stored & kTovanCraft) != 0)) return;
    const auto substitute = static_cast<std::uint8_t>(GetSubstituteCraftCode(first->craft_code));
    // A substitute of 0 leaves the craft alone. Otherwise the whole team changes to the substitute
    // for its first group's craft, with waves and loads unchanged.
    if (substitute)
        ChangeTeam(team, [&](FlightGroupRecord& group) { group.craft_code = substitute; });
}

void TakeChoiceOfSomeTeam(int team, const Teams& teams)
{
    const int other = DrawTeam([&](int t) { return teams.with_players[t]; });
    if (other == kNoTeam) return;
    // The drawn team has a player, so there is a group to copy.
    const FlightGroupRecord chosen = *FindLastPlayersGroup(other);
    TournamentEntry& entry = pilot.tournament.entries[team];
    // Noted for the later rounds, in which RepeatStoredChoice reads it back instead of drawing
    // again.
    if (IsSequenceMember() && entry.TakesPart())
        entry.presence =
            static_cast<std::int32_t>(static_cast<std::uint32_t>(other) |
                                      (IsTovanCraftCode(chosen.craft_code) ? kTovanCraft : 0u));
    ChangeTeam(team, [&](FlightGroupRecord& group) { CopyChoices(chosen, group); });
}

void ShareWithinTeams()
{
    // First the empty seats beside a player take the choices of the last player's group in their
    // team. Teams without players follow below, if computer opponents are switched on.
    for (FlightGroupRecord& group : GetGroups())
        if (group.player_group && !group.HasPlayer())
            if (const FlightGroupRecord* source = FindLastPlayersGroup(group.team))
                CopyChoices(*source, group);
    if (world.mission.ai_opponents != 1) return;
    const Teams teams = GetTeams();
    for (int team = 0; team < kTeams; ++team) {
        if (!teams.IsFree(team)) continue;
        if (HasStoredChoices()) {
            RepeatStoredChoice(team,
                               static_cast<std::uint32_t>(pilot.tournament.entries[team].presence));
        } else {
            TakeChoiceOfSomeTeam(team, teams);
        }
    }
}

// One choice for all wins in any mission if the host decides, in a melee flown alone, and in a
// tournament where nobody may choose. Otherwise a melee with free choice shares by team, and in
// the remaining cases nothing is copied.
void ShareChoices(const LeadingGroup& leading)
{
    const int selection = settings.game.craft_selection;
    const bool melee = world.header.IsMelee(), tournament = melee && IsSequenceMember();
    const bool alone = IsSinglePlayer() && (!tournament || pilot.tournament.player_count == 1);
    if (selection == CraftSelection::HostForAll || (melee && alone) ||
        (tournament && selection == CraftSelection::Nobody)) {
        ShareWithAll(leading);
    } else if (melee && selection == CraftSelection::EachPlayer) {
        ShareWithinTeams();
    }
}

void DrawRandomCraft()
{
    for (FlightGroupRecord& group : GetGroups()) {
        if (group.HasPlayer() || group.craft_choice_mode != ChoiceMode::List) continue;
        int choices[kCraftChoices], count = 0;
        // Collects places in the list, not craft codes, so that gaps are skipped: {7, 0, 9} gives
        // places 0 and 2, and a draw of 2 takes the craft 9. With an empty list the draw can only
        // be 0.
        for (int i = 0; i < kCraftChoices; ++i)
            if (group.craft_choices[i]) choices[count++] = i;
        const int draw = RandomModulo(count + 1);
        if (draw != 0) TakeCraftChoice(group, choices[draw - 1]);  // else it keeps its own craft
    }
}

// ---- How good the computer pilots are

void ChangeRank(FlightGroupRecord& group, int change)
{
    // The sum is clamped as an int before it is narrowed, so rank 0 lowered by 1 stays 0 and
    // doesn't wrap to 255.
    group.ai_rank = static_cast<std::uint8_t>(std::clamp(group.ai_rank + change, 0, kBestRank));
}

bool IsHostile(const FlightGroupRecord& group)
{
    // Seen from the first player's team, which is therefore the measure for everybody in the
    // session.
    return !IsAllied(group.team, world.players[0].team);
}

void ApplyDifficulty()
{
    const int difficulty = world.mission.difficulty;
    if (difficulty == Difficulty::Medium ||
        (world.header.IsCombat() && world.session_player_count > 1))  // BalanceCombat does that
        return;
    const bool campaign =
        IsSinglePlayer() && IsSequenceMember() && pilot.selection.game_type == GameType::Training;
    for (FlightGroupRecord& group : GetGroups()) {
        // On Easy hostile groups lose one rank and the others gain two. On any level but Easy and
        // Medium hostile groups gain two, and the others lose one except in a melee or campaign.
        if (difficulty == Difficulty::Easy) {
            ChangeRank(group, IsHostile(group) ? -1 : 2);
        } else if (IsHostile(group)) {
            ChangeRank(group, 2);
        } else if (!world.header.IsMelee() && !campaign) {
            ChangeRank(group, -1);
        }
    }
}

// In a melee a group of one computer team gets better pilots. On easier levels the next team or two
// may have such a group, too.
void ChooseBestTeam()
{
    const Teams teams = GetTeams();
    // Later rounds keep the team that was drawn in the first, so the stronger opponent doesn't
    // change during a tournament.
    int best = pilot.tournament.computer_team;
    if (!HasStoredChoices()) {
        best = DrawTeam([&](int team) { return teams.IsFree(team); });
        if (IsSequenceMember() && best != kNoTeam) pilot.tournament.computer_team = best;
    }
    if (best < 0) return;
    // Difficulty 0 reaches three teams. Levels above Hard count as Hard, so the number doesn't
    // shrink further.
    const int count = 3 - std::min<int>(world.mission.difficulty, Difficulty::Hard);
    for (int team = best; team < best + count; ++team)
        for (FlightGroupRecord& group : GetGroups())
            if (group.player_group && group.team == team && !group.HasPlayer() &&
                group.ai_rank < kBestRank) {
                ChangeRank(group, 1);
                // Leaves the loop over the groups, not the one over the teams: one group per team
                // gains a rank, and groups already at the best rank are passed over.
                break;
            }
}

// In a combat mission the side that an option names gets better pilots. "Automatic" means the side
// without players, if there is one.
void BalanceCombat()
{
    constexpr int kKelmarin = 0, kTovan = 1;  // the teams that fly for them
    const auto gets_better = [&](const FlightGroupRecord& group) {
        switch (settings.combat_balance) {
            case CombatBalance::Kelmarin:
                // The test is for not being allied with the other side, so groups that belong to
                // neither side gain as well.
                return !IsAllied(group.team, kTovan);
            case CombatBalance::Tovan:
                return !IsAllied(group.team, kKelmarin);
            case CombatBalance::Automatic:
                // With players in two or more teams nobody gains.
                return GetTeams().CountPlayers() == 1 && IsHostile(group);
            default:
                return false;
        }
    };
    for (FlightGroupRecord& group : GetGroups())
        if (gets_better(group)) ChangeRank(group, world.session_player_count == 2 ? 1 : 2);
}

// In a melee all fighters of a team wear its colour, and a team without players may stay away.
void PrepareMelee()
{
    const Teams teams = GetTeams();
    for (FlightGroupRecord& group : GetGroups()) {
        if (!group.player_group) continue;
        const int type = GetTypeOfCraftCode(group.craft_code);
        // Looks at the craft after all choices and draws. Markings 0, 1 and 2 become 1, 2 and 3,
        // and anything from 3 on becomes 0.
        if (type >= kFinial && type <= kOriel)  // the same colours come one place later on these
            group.markings = group.markings >= 3 ? 0 : group.markings + 1;
        const bool stays_away =
            world.mission.ai_opponents == 0 ||
            (IsSequenceMember() && !pilot.tournament.entries[group.team].TakesPart());
        // A computer group whose team has a player elsewhere still comes.
        if (!group.HasPlayer() && !teams.with_players[group.team] && stays_away)
            group.player_only = 1;
    }
}

}  // namespace

void ApplyLaunchChoices(bool seats_by_number)
{
    std::optional<LeadingGroup> leading;
    if (seats_by_number) {
        AssignSeats();
    } else {
        leading = AssignLaunchSlots();
    }
    // One team of players alone would have nobody to fight.
    if (world.header.IsMelee() && GetTeams().CountPlayers() == 1) world.mission.ai_opponents = 1;
    // Sharing reads `ai_opponents`, so it has to follow the line that may switch them on. With
    // seats by number there is no leading group and nothing is shared.
    if (leading) ShareChoices(*leading);
    // Comes after the sharing, so a drawn craft replaces a copied one, while the copied warheads,
    // beam and countermeasures stay.
    if (world.mission.random_setup) DrawRandomCraft();
    ApplyDifficulty();
    if (world.header.IsMelee()) {
        ChooseBestTeam();
        PrepareMelee();
    }
    // The same condition makes ApplyDifficulty return early, so the two don't both change the
    // ranks.
    if (world.header.IsCombat() && world.session_player_count > 1) BalanceCombat();
}
