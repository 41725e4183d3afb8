/*
 * Brings the numbers of a pilot's record into their ranges and ends its texts. The checking
 * happens in the constructor of PilotCheck, which hands groups of fields down until single numbers
 * reach ClampCode or MendOutside; these change the record in place and tell Note what they found.
 * The two functions at the end differ in what MendOutside makes of a number beyond its limits: one
 * has it set to 0, the other has it held at the limit.
 */
#include "profile/pilot_check.h"

#include <algorithm>
#include <type_traits>

namespace {

// The largest sizes of numbers, of either sign. No honest career reaches them.
constexpr std::int32_t kMostCount = 10'000'000;     // a hundred of them can be added up
constexpr std::int32_t kMostTally = 500'000'000;    // a few of them can be added up
// The largest std::int32_t is 2,147,483,647, which leaves room to add 147,483,647 to a total at
// its limit.
constexpr std::int32_t kMostTotal = 2'000'000'000;  // a mission's share can be added

constexpr std::int32_t kLastTeam = 9, kLastPlace = 10, kBattleMissions = 10;
// The size itself is allowed, so an award can be one more than the last index of AwardCounts.
constexpr std::int32_t kLastAward = std::tuple_size_v<AwardCounts>;

class PilotCheck {
public:
    enum class TooLarge { BecomesZero, IsHeld };
    PilotCheck(PilotRecord& record, TooLarge too_large);
    std::string Fault() const;

private:
    void Note(const char* name, std::int32_t value);
    void ClampCode(const char* name, std::int32_t& value, std::int32_t most);
    void MendOutside(const char* name, std::int32_t& value, std::int32_t least, std::int32_t most);

    // Each field is a number, or arrays of numbers to any depth.
    template <class... Fields>
    void Numbers(const char* name, std::int32_t most, Fields&... fields)
    {
        // Goes down through arrays by calling Numbers again for each element. An integral field
        // must be a std::int32_t, as MendOutside takes it by reference; another type doesn't
        // compile.
        const auto check = [&]<class Field>(Field& field) {
            if constexpr (std::is_integral_v<Field>)
                MendOutside(name, field, -most, most);
            else
                for (auto& element : field) Numbers(name, most, element);
        };
        (check(fields), ...);
    }
    void Counts(auto&... fields) { Numbers("a count", kMostCount, fields...); }
    void Tallies(auto&... fields) { Numbers("a result", kMostTally, fields...); }
    void Totals(auto&... fields) { Numbers("a total", kMostTotal, fields...); }
    void Awards(auto&... fields) { (MendOutside("an award", fields, 0, kLastAward), ...); }

    void CheckSelection(auto& selection);
    void CheckStats(StatsBlock& stats);
    void CheckRecords(auto&... lists);
    void CheckRecord(auto& record);
    // For this type and the next the plain overloads win over the template above, as their match
    // is just as exact.
    void CheckRecord(CampaignResult& record);
    void CheckRecord(CampaignMemberRecord& record);
    void CheckCareer(CareerBlock& career);
    void CheckState(TournamentState& state);
    void CheckState(BattleState& state);
    void CheckState(CampaignState& state);
    void CheckSequences(PilotRecord& record);
    void CheckLastMission(PilotRecord& record);

    TooLarge too_large_;
    std::string first_fault_;
    int faults_ = 0;
};

void PilotCheck::Note(const char* name, std::int32_t value)
{
    // Only the first fault is kept in words; later ones are just counted. The brackets make a
    // std::string first, since two plain character pointers can't be added.
    if (faults_++ == 0) first_fault_ = name + (" is " + std::to_string(value));
}

std::string PilotCheck::Fault() const
{
    // No fault gives an empty text, which TakeParts stores as no damage. Three give, say, "a count
    // is -20000000 (3 wrong values)".
    if (faults_ < 2) return first_fault_;
    return first_fault_ + " (" + std::to_string(faults_) + " wrong values)";
}

// A code outside its table becomes the nearest one inside.
void PilotCheck::ClampCode(const char* name, std::int32_t& value, std::int32_t most)
{
    if (value < 0 || value > most) Note(name, value);
    // Doesn't look at too_large_: a team of 12 becomes 9 and one of -3 becomes 0 in both modes.
    value = std::clamp(value, 0, most);
}

// In a damaged record any other wrong number means nothing.
void PilotCheck::MendOutside(const char* name, std::int32_t& value, std::int32_t least,
                             std::int32_t most)
{
    if (value >= least && value <= most) return;
    Note(name, value);
    // A count of 12,000,000 becomes 10,000,000 when held and 0 otherwise. The 0 is in range only
    // because every caller's limits include it.
    value = too_large_ == TooLarge::IsHeld ? std::clamp(value, least, most) : 0;
}

void PilotCheck::CheckSelection(auto& selection)
{
    ClampCode("its team", selection.team, kLastTeam);
    ClampCode("its game type", selection.game_type, GameType::Campaign);
}

// A field added to StatsBlock must be named here too, or it goes unchecked.
void PilotCheck::CheckStats(StatsBlock& s)
{
    Totals(s.score, s.laser_hits, s.laser_shots);
    Counts(s.missions, s.sequence_missions, s.kills, s.friendly_kills, s.inspections);
    Counts(s.type_kills, s.type_shared_kills, s.type_assists, s.warhead_hits, s.warhead_shots);
    Counts(s.player_kills, s.player_shared_kills, s.player_assists);
    Counts(s.computer_kills, s.computer_shared_kills, s.computer_assists);
    Counts(s.losses, s.collision_losses, s.hazard_losses, s.mine_losses);
    Counts(s.losses_to_players, s.losses_to_computers);
}

// The records of missions, tournaments and battles differ in which fields they have.
void PilotCheck::CheckRecord(auto& r)
{
    Awards(r.award);
    Tallies(r.best_score, r.best_margin);
    // Each of these branches is chosen at compile time by one field and then needs the others it
    // names. Renaming that one field would drop the branch without an error.
    if constexpr (requires { r.flown; }) Counts(r.flown, r.won, r.failed, r.best_time);
    if constexpr (requires { r.finished; }) Counts(r.started, r.finished);
    if constexpr (requires { r.lost; }) Counts(r.started, r.won, r.lost, r.completed);
    if constexpr (requires { r.firsts; }) Counts(r.firsts, r.seconds, r.thirds);
    if constexpr (requires { r.best_place; }) MendOutside("a place", r.best_place, 0, kLastPlace);
}

void PilotCheck::CheckRecord(CampaignResult& record)
{
    Counts(record.started, record.furthest_member);
    Tallies(record.best_score);
}

void PilotCheck::CheckRecord(CampaignMemberRecord& record)
{
    Awards(record.citation);
    Counts(record.flown, record.best_time);
    Tallies(record.best_score);
}

void PilotCheck::CheckRecords(auto&... lists)
{
    (std::ranges::for_each(lists, [this](auto& record) { CheckRecord(record); }), ...);
}

void PilotCheck::CheckCareer(CareerBlock& c)
{
    CheckSelection(c.selection);
    Counts(c.missions_scored, c.melee_awards, c.tournament_awards, c.citations, c.battle_awards);
    // These hold the code of a single award, unlike the counters above, so they have the award
    // limit.
    Awards(c.last_melee_award, c.last_tournament_award, c.last_mission_award, c.last_battle_award);
    Totals(c.total_score);
    CheckStats(c.stats);
    CheckRecords(c.solo_training, c.solo_melees, c.solo_combat, c.solo_tournaments, c.solo_battles,
                 c.solo_campaigns, c.solo_members);
    CheckRecords(c.network_training, c.network_melees, c.network_combat, c.network_tournaments,
                 c.network_battles, c.network_campaigns, c.network_members);
}

void PilotCheck::CheckState(TournamentState& state)
{
    Counts(state.member_index, state.member_count, state.player_count, state.team_count);
    ClampCode("its tournament's team", state.computer_team, kLastTeam);
    // Goes through all entries, whatever player_count and team_count say.
    for (TournamentEntry& entry : state.entries) {
        Tallies(entry.points);
        Counts(entry.firsts, entry.seconds, entry.thirds);
    }
}

void PilotCheck::CheckState(BattleState& state)
{
    ClampCode("a battle's mission", state.mission_counter, kBattleMissions);
    // kNoWinner is the upper limit here, so a larger value becomes kNoWinner.
    for (std::int32_t& winner : state.result) ClampCode("a battle's winner", winner, kNoWinner);
    Counts(state.wins_needed, state.player_count);
    Tallies(state.score_sum);
}

void PilotCheck::CheckState(CampaignState& state)
{
    Counts(state.member_index, state.member_count, state.player_count);
    Tallies(state.score_sum);
}

void PilotCheck::CheckSequences(PilotRecord& record)
{
    CheckState(record.tournament);
    CheckState(record.battle);
    CheckState(record.campaign);
    // The type of stored.state picks the CheckState for battles or for campaigns.
    const auto check_stored = [this](auto&... lists) {
        (std::ranges::for_each(lists, [this](auto& stored) { CheckState(stored.state); }), ...);
    };
    check_stored(record.solo_battles, record.network_battles, record.solo_campaigns,
                 record.host_campaigns, record.client_campaigns);
}

void PilotCheck::CheckLastMission(PilotRecord& record)
{
    LaunchResults& r = record.results;
    Tallies(r.score);
    Counts(r.slot_kills, r.slot_shared_kills, r.group_kills, r.group_shared_kills, r.group_rank);
    Counts(r.killed_by_slot, r.shared_killed_by_slot, r.killed_by_group, r.shared_killed_by_group);
    CheckStats(r.stats);
    for (LaunchSlot& slot : record.slots) {
        Tallies(slot.score);
        Counts(slot.rank, slot.kills, slot.shared_kills, slot.assists, slot.losses);
        // Ends both texts by overwriting their last byte, so one that fills its array loses a
        // character. This isn't noted as a fault.
        slot.launch_text[sizeof slot.launch_text - 1] = slot.name[sizeof slot.name - 1] = '\0';
    }
    for (TeamResult& team : record.teams) {
        Tallies(team.score);
        Counts(team.completion_seconds, team.kills, team.shared_kills, team.losses);
    }
}

PilotCheck::PilotCheck(PilotRecord& record, TooLarge too_large) : too_large_(too_large)
{
    ClampCode("its rank", record.rank, kHighestRank);
    ClampCode("its career", record.career_faction, Faction::Kelmarin);
    CheckSelection(record.selection);
    Totals(record.career_score);
    Counts(record.missions_scored, record.promotion_points, record.easy_prey_points);
    MendOutside("its promotion", record.promotion_flag, -1, 1);
    CheckStats(record.stats);
    for (CareerBlock& career : record.careers) CheckCareer(career);
    CheckSequences(record);
    CheckLastMission(record);

    const auto end_text = [](std::span<char> text) { text.back() = '\0'; };
    end_text(record.rank_title);
    end_text(record.selection.game_name);
    end_text(record.selection.default_game_name);
}

}  // namespace

// Goes through the whole record at each call. TakeParts calls it after each of the two files it
// reads; values mended the first time pass the second, so the second text tells of the career file
// alone.
std::string MendPilotRecord(PilotRecord& record)
{
    return PilotCheck(record, PilotCheck::TooLarge::BecomesZero).Fault();
}

void HoldPilotRecord(PilotRecord& record)
{
    // The object is made for its constructor's effect on the record; the fault text is not asked
    // for.
    PilotCheck(record, PilotCheck::TooLarge::IsHeld);
}
