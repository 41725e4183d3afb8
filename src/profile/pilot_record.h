// Everything that is kept about the current pilot. The ".pl2" file is the record as it lies here,
// from the name on; a field that moves makes old pilots unreadable. An empty name: no pilot.
//
// In the file the numbers lie two bytes off their natural places, so two bytes in front of the
// record put them right, and all of it can be used like any other struct.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

struct GameType {
    enum Code : std::int32_t { Training, Melee, Tournament, Combat, Battle, Campaign };
};

struct Faction {
    enum Code : std::int32_t { Tovan, Kelmarin };
};

inline constexpr int kHighestRank = 24;   // of a player; the lowest is 0
inline constexpr int kNewPilotsRank = 2;  // only demoted players fall below it
using PerRank = std::array<std::int32_t, kHighestRank + 1>;

// Awards are 1 (the best) to 5, 6 for a failure mark, 0 for none. Counts start with award 1.
using AwardCounts = std::array<std::int32_t, 6>;

// Statistics are kept apart for training and campaigns [0], melees and tournaments [1], and combat
// and battles [2].
template <class T>
using PerCategory = std::array<T, 3>;
using CategoryCount = PerCategory<std::int32_t>;
using CraftTypeCounts = PerCategory<std::array<std::int32_t, 100>>;
using RankCounts = PerCategory<PerRank>;                        // by a player's rank
using AiRankCounts = PerCategory<std::array<std::int32_t, 6>>;  // by a computer pilot's rank

struct StatsBlock {
    CategoryCount score;
    CategoryCount missions;           // outside a sequence
    CategoryCount sequence_missions;  // in one
    CategoryCount kills;
    CategoryCount friendly_kills;

    CraftTypeCounts type_kills, type_shared_kills, type_assists;
    RankCounts player_kills, player_shared_kills, player_assists;
    AiRankCounts computer_kills, computer_shared_kills, computer_assists;

    CategoryCount inspections;  // of special craft
    CategoryCount laser_hits, laser_shots, warhead_hits, warhead_shots;

    CategoryCount losses;
    CategoryCount collision_losses, hazard_losses, mine_losses;
    RankCounts losses_to_players;
    AiRankCounts losses_to_computers;
};
static_assert(sizeof(StatsBlock) == 5256);
static_assert(offsetof(StatsBlock, type_kills) == 60);
static_assert(offsetof(StatsBlock, player_kills) == 3660);
static_assert(offsetof(StatsBlock, losses) == 4836);

// ---- The game that is being set up, or was last

struct GameSelection {
    std::int32_t team;
    std::int32_t game_type;                  // the member's type while a sequence runs
    std::array<std::int32_t, 6> mission_id;  // by game type
    char game_name[32];
    char default_game_name[32];       // offered when a game is created
    std::int32_t sequence_flag;       // 1 while a member of a sequence is flown
    std::int32_t previous_selection;  // the mission that is selected again after the sequence
};
static_assert(sizeof(GameSelection) == 104);

// How the last flight was started. Only player_count is read again.
struct LaunchContext {
    std::int32_t player_id;
    std::int32_t continuing;
    std::int32_t host;
    std::int32_t player_count;
    std::int32_t play_mode;
};

struct TournamentEntry {
    static constexpr std::int32_t kAbsent = -1, kPresent = 0;

    // One of these or, for computer pilots, the team whose craft they copy, with bit 31 set when
    // that is craft of Tovan.
    std::int32_t presence;
    std::int32_t points;
    std::int32_t firsts, seconds, thirds;

    bool TakesPart() const { return presence != kAbsent; }
};

struct TournamentState {
    std::array<std::int32_t, 9> unused;
    std::int32_t member_index;  // the round
    std::int32_t member_count;
    std::array<TournamentEntry, 10> entries;  // by team
    std::int32_t player_count;
    std::int32_t team_count;
    std::int32_t computer_team;
};
static_assert(sizeof(TournamentState) == 256);

inline constexpr std::int32_t kNoWinner = 2;
struct BattleState {
    std::int32_t mission_counter;
    std::int32_t mission_id;
    std::int32_t wins_needed;
    std::array<std::int32_t, 10> result;         // by mission: the winning team or kNoWinner
    std::array<std::int32_t, 10> member_played;  // by mission: its row in the sequence file
    std::array<std::int32_t, 10> list_row;       // by mission: its row in the combat list
    std::int32_t player_count;
    std::int32_t score_sum;
};
static_assert(sizeof(BattleState) == 140);

struct CampaignState {
    std::int32_t unused;
    std::int32_t member_index;
    std::int32_t member_count;
    std::int32_t won;  // 1 if the last mission was won
    std::int32_t player_count;
    std::int32_t score_sum;
};
static_assert(sizeof(CampaignState) == 24);

// A battle or campaign that can be taken up again. Its key is the random seed it was stored with.
struct BattleRecord {
    std::int32_t unused;
    std::int32_t key;
    std::int32_t stored;
    std::int32_t handicapping;
    std::int32_t random_setup;
    BattleState state;
};
struct CampaignRecord {
    std::int32_t unused;
    std::int32_t key;
    std::int32_t stored;
    std::int32_t random_setup;
    CampaignState state;
};

// ---- Launch and results

struct LaunchSlot {
    char launch_text[14];  // handed to the flight; nothing writes it
    char name[14];
    std::int32_t flight_group;
    std::int32_t player_id;  // 0: an empty slot
    std::int32_t rank;
    std::int32_t score;
    std::int32_t kills;
    std::int32_t shared_kills;
    std::int32_t unused;
    std::int32_t assists;
    std::int32_t losses;
    std::int32_t explicit_craft;  // a craft type; 0: the craft choice holds
    std::int32_t craft_choice;    // these four: an alternative of the flight group, -1 for its own
    std::int32_t warhead_choice;
    std::int32_t beam_choice;
    std::int32_t countermeasure_choice;
    std::int32_t left;  // 1 once the player has left the flight
};
static_assert(sizeof(LaunchSlot) == 88);

struct TeamResult {
    std::int32_t score;
    std::int32_t won;
    std::int32_t unused;
    std::int32_t completion_seconds;  // when the primary goals were met; 0: never
    std::int32_t kills;
    std::int32_t shared_kills;
    std::int32_t losses;
};
static_assert(sizeof(TeamResult) == 28);

// The last mission, by launch slot and by flight group: how often the pilot has shot down each
// (..._kills), and how often each has shot down the pilot (killed_by_...).
struct LaunchResults {
    using PerSlot = std::array<std::int32_t, 8>;
    using PerGroup = std::array<std::int32_t, 48>;

    std::int32_t score;
    PerSlot slot_kills, slot_shared_kills;
    PerGroup group_kills, group_shared_kills;
    PerSlot killed_by_slot, shared_killed_by_slot;
    PerGroup killed_by_group, shared_killed_by_group;
    PerGroup group_rank;  // melees only: the rank that the group's computer pilots show
    StatsBlock stats;
};
static_assert(sizeof(LaunchResults) == 6348);

// ---- Careers

// Results of one mission or sequence. The arrays that hold them are indexed by its id in its
// mission list; an id outside has no record.
struct SoloMissionRecord {
    std::int32_t unused;
    std::int32_t flown, won, failed;
    std::int32_t best_score, best_time, best_place;
    std::int32_t award;
    std::int32_t best_margin;
};
struct NetworkMissionRecord {
    std::int32_t unused;
    std::int32_t flown, won, failed;
    std::int32_t firsts, seconds, thirds;
    std::int32_t best_score, best_time, best_place;
    std::int32_t award;
    std::int32_t best_margin;
};
struct SoloTournamentRecord {
    std::int32_t unused;
    std::int32_t started, finished;
    std::int32_t firsts, seconds, thirds;
    std::int32_t best_score, best_place;
    std::int32_t award;
    std::int32_t best_margin;
};
struct NetworkTournamentRecord {
    std::int32_t unused;
    std::int32_t started, finished;
    std::int32_t firsts, seconds, thirds;
    std::int32_t best_score, best_place;
    std::int32_t unused_2;
    std::int32_t award;
    std::int32_t best_margin;
};
struct SoloBattleRecord {
    std::int32_t unused;
    std::int32_t started, won, lost, completed;
    std::int32_t best_score;
    std::int32_t unused_2;
    std::int32_t award;
    std::int32_t best_margin;  // in wins
};
struct NetworkBattleRecord {
    std::int32_t unused;
    std::int32_t started, won, lost, completed;
    std::int32_t best_score;
    std::array<std::int32_t, 2> unused_2;
    std::int32_t award;
    std::int32_t best_margin;
};
struct CampaignResult {
    std::int32_t unused;
    std::int32_t started;
    std::int32_t furthest_member;
    std::int32_t completed;
    std::int32_t best_score;
    std::array<std::int32_t, 4> unused_2;
};
// Finds the record of a mission or sequence by its id; there is none for an id outside the table.
template <class Records>
auto* FindRecord(Records& records, std::int32_t id)
{
    const auto index = static_cast<std::size_t>(id);
    return index < records.size() ? &records[index] : nullptr;
}

// A training mission as a member of a campaign. A mission that is locked in its list opens as soon
// as its campaign_id here is not 0.
struct CampaignMemberRecord {
    std::int32_t campaign_id;
    std::int32_t flown;
    std::int32_t award_earned;  // won, and not with Difficulty::FreeCraft
    std::int32_t best_score;
    std::int32_t citation;
    std::int32_t best_time;
    std::int32_t won;
    std::int32_t unused;
};

struct SavedSelection {
    std::int32_t team;
    std::int32_t game_type;
    std::array<std::int32_t, 6> mission_id;
    std::array<std::int32_t, 8> unused;
    std::int32_t sequence_flag;
    std::int32_t previous_selection;
};

struct CareerBlock {
    std::int32_t missions_scored;
    SavedSelection selection;

    // Citations are the awards for missions that are no melees.
    AwardCounts melee_awards, tournament_awards, citations, battle_awards;
    std::int32_t last_melee_award, last_tournament_award, last_mission_award, last_battle_award;
    std::array<std::int32_t, 4> unused;
    std::int32_t total_score;
    StatsBlock stats;

    std::array<SoloMissionRecord, 100> solo_training;
    std::array<SoloMissionRecord, 250> solo_melees;
    std::array<SoloMissionRecord, 250> solo_combat;
    std::array<NetworkMissionRecord, 100> network_training;
    std::array<NetworkMissionRecord, 250> network_melees;
    std::array<NetworkMissionRecord, 250> network_combat;
    std::array<SoloTournamentRecord, 25> solo_tournaments;
    std::array<NetworkTournamentRecord, 25> network_tournaments;
    std::array<SoloBattleRecord, 25> solo_battles;
    std::array<NetworkBattleRecord, 25> network_battles;
    std::array<CampaignResult, 25> solo_campaigns;
    std::array<CampaignResult, 25> network_campaigns;
    std::array<CampaignMemberRecord, 100> solo_members;  // by training mission
    std::array<CampaignMemberRecord, 100> network_members;
};
static_assert(sizeof(CareerBlock) == 68064);
static_assert(offsetof(CareerBlock, melee_awards) == 76);
static_assert(offsetof(CareerBlock, stats) == 208);
static_assert(offsetof(CareerBlock, solo_melees) == 9064);
static_assert(offsetof(CareerBlock, network_training) == 27064);
static_assert(offsetof(CareerBlock, solo_tournaments) == 55864);
static_assert(offsetof(CareerBlock, solo_battles) == 57964);
static_assert(offsetof(CareerBlock, solo_campaigns) == 59864);
static_assert(offsetof(CareerBlock, solo_members) == 61664);

// ---- The record

inline constexpr std::size_t kMultiplayerCareer = 2;  // only its selection is used

struct PilotRecord {
    char in_front[2];  // not in the file

    char name[14];  // at most 12 characters
    std::int32_t career_score;
    LaunchContext launch;
    std::array<std::int32_t, 168> unused;

    GameSelection selection;

    std::int32_t promotion_points;
    std::int32_t easy_prey_points;    // of these, from easy prey
    std::int32_t promotion_flag;      // the last mission: 1 promoted, -1 demoted
    std::int32_t promotion_progress;  // percent, -100 to 100
    StatsBlock stats;                 // of all careers

    TournamentState tournament;
    BattleState battle;

    std::int32_t rank;
    std::int32_t missions_scored;
    PerRank rank_history;  // missions_scored when each rank was reached
    char rank_title[32];

    LaunchResults results;
    std::array<LaunchSlot, 8> slots;
    std::array<TeamResult, 10> teams;

    std::int32_t career_faction;         // the career that is shown and scored
    std::array<CareerBlock, 4> careers;  // by faction, and kMultiplayerCareer; 3: unused

    CampaignState campaign;
    std::array<BattleRecord, 25> solo_battles;  // by the battle's or campaign's id
    std::array<BattleRecord, 25> network_battles;
    std::array<CampaignRecord, 25> solo_campaigns;
    std::array<CampaignRecord, 12> host_campaigns;
    std::array<CampaignRecord, 13> client_campaigns;  // the last is not used

    CareerBlock& Career() { return careers[career_faction]; }
    const CareerBlock& Career() const { return careers[career_faction]; }
};
extern PilotRecord pilot;

inline constexpr std::size_t kPilotFileSize = 296238;
static_assert(sizeof(PilotRecord) == kPilotFileSize + 2);

// The record as it stands in its file.
inline std::span<std::uint8_t, kPilotFileSize> GetPilotBytes(PilotRecord& record)
{
    return std::span<std::uint8_t, kPilotFileSize>(
        reinterpret_cast<std::uint8_t*>(&record) + offsetof(PilotRecord, name), kPilotFileSize);
}

consteval std::size_t FileOffset(std::size_t offset_in_memory)
{
    return offset_in_memory - offsetof(PilotRecord, name);
}
static_assert(FileOffset(offsetof(PilotRecord, selection)) == 710);
static_assert(FileOffset(offsetof(PilotRecord, promotion_points)) == 814);
static_assert(FileOffset(offsetof(PilotRecord, tournament)) == 6086);
static_assert(FileOffset(offsetof(PilotRecord, rank)) == 6482);
static_assert(FileOffset(offsetof(PilotRecord, results)) == 6622);
static_assert(FileOffset(offsetof(PilotRecord, slots)) == 12970);
static_assert(FileOffset(offsetof(PilotRecord, careers)) == 13958);
static_assert(FileOffset(offsetof(PilotRecord, campaign)) == 286214);
static_assert(FileOffset(offsetof(PilotRecord, solo_battles)) == 286238);
static_assert(FileOffset(offsetof(PilotRecord, client_campaigns)) == 295718);
