// The state of the simulation. Everything that all machines of a game must agree on is in `world`:
// saved and restored as a whole, without a pointer. Besides it, the simulation may depend only on
// what is equal on all machines for the whole flight: the tables of the mission and of the types,
// and the options that the host has sent to everybody (settings.game, async_flag).
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "base/fixmath.h"
#include "profile/settings.h"
#include "world/records.h"
#include "world/session_records.h"

struct [[gnu::packed]] MissionClock {
    std::uint8_t hours, minutes, seconds;
    std::int16_t countdown;  // ticks left of this second
};

struct TimeLimit {
    std::uint8_t minutes, seconds;

    int InSeconds() const { return minutes * 60 + seconds; }
};
inline TimeLimit MakeTimeLimit(int seconds)
{
    return {static_cast<std::uint8_t>(seconds / 60), static_cast<std::uint8_t>(seconds % 60)};
}

// The places of `world.countdowns`. Those without a name are never set.
enum WorldCountdown : int {
    kGoalPassCountdown = 1,
    kAnimationCountdown = 2,
    kArrivalCountdown = 3,
    kArrivalDelayCountdown = 4,
    kMessageCountdown = 5,
    kCraftSystemsCountdown = 10,
    kWorldCountdowns = 11,
};

// The computer pilots' plans, as the cache file holds them.
struct [[gnu::packed]] PlanEntry {
    char name[80];  // empty: the slot is free
    std::uint8_t defined;
    std::int32_t code_offset;
};
static_assert(sizeof(PlanEntry) == 85);
constexpr int kPlanSlots = 256;

struct World {
    std::array<SpaceObject, kObjectRows> objects;
    std::array<ObjectExtension, kExtendedRows> extensions;
    std::array<CraftRecord, kCraftRows> craft;
    std::array<ShotRecord, kShotRows> shots;

    MissionClock clock;
    TimeLimit time_limit;
    MissionHeader header;
    std::int16_t mission_version;
    std::array<FlightGroupStats, kFlightGroups> group_stats;
    std::array<FlightGroupRecord, kFlightGroups> groups;
    MissionState mission;
    std::array<std::int16_t, kWorldCountdowns> countdowns;
    std::int32_t session_player_count;  // players the mission started with

    std::array<PlanEntry, kPlanSlots> plans;
    std::int32_t plan_count;
    std::array<std::uint8_t, 256> builtin_plans;  // the slot in `plans` of each BuiltinPlan

    RandomRegister random;
    std::uint16_t field_random;  // the random state that scatters the objects of fields
    std::uint16_t object_serial_counter;
    std::int32_t fire_timing_flag;  // always 1: players' guns cool down by their inputs' ticks
    std::array<PlayerRecord, kPlayers> players;
};
extern World world;
// Says whether the mission began with one player, not whether only one is left.
inline bool IsSinglePlayer()
{
    return world.session_player_count == 1;
}

struct BackdropEntry {
    std::uint8_t type, position;  // column in bits 0 to 3, row in bits 4 to 7
};
// The rest of the mission file: the same on all machines, and not changed while it is flown.
struct MissionTables {
    std::array<MissionMessage, kMissionMessages> messages;
    std::array<std::uint8_t, kMissionMessages> message_present;
    std::array<std::array<TeamGoalRecord, kTeamGoals>, kTeams> team_goals;
    std::array<TeamRecord, kTeams> teams;
    std::array<std::array<GoalText, kGroupGoals>, kFlightGroups> group_texts;
    std::array<std::array<std::array<GoalText, 4>, kTeamGoals>, kTeams> goal_texts;  // by trigger
    std::array<BackdropEntry, 64> backdrops;
    std::array<int, 6> backdrop_counts;  // to the north, south, east, west, above, below
};
extern MissionTables mission_tables;

// Which steps may play sounds: those that count for good, the predicted ones, or none.
enum class SoundGate { ForGood, Predicted, Closed };

// The sub-step that is being computed.
struct StepContext {
    std::uint16_t ticks = 4;
    std::uint16_t per_second = 59;  // 236 / ticks, at least 1
    bool predicting = false;        // stepped ahead of the host: shows nothing, decides nothing
    int single_row = -1;            // the one row that catch-up motion moves, -1: all
    SoundGate sound_gate = SoundGate::ForGood;
};
extern StepContext step;

struct FlightClock {
    std::int32_t tick_counter = 0;        // this machine's time
    std::int32_t last_sim_tick = 0;       // the world stands here
    std::int32_t server_tick = 0;         // the last server frame
    std::int32_t server_frame_step = 29;  // ticks to the next one; no sub-step is longer
    std::int32_t net_lag = 0;             // ticks that this machine runs ahead of server frames
};
extern FlightClock flight_clock;

// How the frames of this machine keep up with that clock.
struct FrameLoop {
    int step_target = 0;  // where the last frame stepped to; 0: there was none
    int step_length = 0;
    int measured_ticks = 0, measured_frames = 0;  // of the last seconds
    std::int32_t clock_adjustment = 0;  // all that was taken off the local clock to follow the host
    int host_silence = 0;               // ticks since the host was heard
    int lag_level = 0, loss_level = 0;  // 0 to 3, for the status line
};
extern FrameLoop frame_loop;

enum PlayerCountdown : int {
    kMessageLineCountdown = 0,
    kShieldHitCountdown = 1,
    kHullHitCountdown = 2,
    kNoticeCountdown = 3,
    kChatCountdown = 4,
    kTargetDescriptionCountdown = 5,
    kPlayerCountdowns = 6,
};

// What only this machine sees of the flight. Not saved, and nothing in `world` may depend on it.
struct LocalFlight {
    int player = 0;  // the slot of this machine's player
    int active_players = 0;
    std::array<std::array<std::int16_t, kPlayerCountdowns>, kPlayers> player_countdowns;
    bool target_blink_on = false;
    std::int16_t target_blink = 0;           // ticks until that changes
    std::uint16_t beam_target_row = kNoRow;  // what the player's beam holds
    RandomRegister random;                   // for what only this machine sees or hears
    bool async_mode = false;                 // remote craft are smoothed, not predicted
    bool space_dust_on = true;
    int next_dust = 0;  // which of the dust rows is renewed next
    // The server frame after which the host has given a player up. With the next one all machines
    // take that player out of the world.
    std::array<std::optional<std::int32_t>, kPlayers> dropped_at{};
    bool notices_on = true;
    Taunts taunts[kPlayers] = {};
};
extern LocalFlight local_flight;
inline PlayerRecord& GetOwnPlayer()
{
    return world.players[local_flight.player];
}

// These return the record that belongs to a row, or null where the row has none.
inline ObjectExtension* GetExtension(int row)
{
    return row >= 0 && row < kExtendedRows ? &world.extensions[row] : nullptr;
}
inline CraftRecord* GetCraft(int row)
{
    return row >= 0 && row < kCraftRows ? &world.craft[row] : nullptr;
}
inline ShotRecord* GetShot(int row)
{
    return row >= kShotBase && row < kShotEnd ? &world.shots[row - kShotBase] : nullptr;
}
inline bool IsInUse(int row)
{
    return row >= 0 && row < kObjectRows && world.objects[row].type != 0;
}
// An object is live when its row is in use and it is no explosion.
inline bool IsLive(int row)
{
    return IsInUse(row) && world.objects[row].object_class != kExplosionClass;
}

// Returns the flight group that the object in a row belongs to.
inline const FlightGroupRecord& GetGroupOf(int row)
{
    return world.groups[world.objects[row].flight_group];
}

// Says whether the row holds a craft, even a dying one, but not the explosion that follows.
inline bool IsCraft(int row)
{
    return GetCraft(row) && IsInUse(row) && world.extensions[row].kind == ObjectKind::Craft;
}

// Says whether the first team counts the other as a friend. Every team is its own friend.
inline bool IsAllied(int team, int other)
{
    return team == other || mission_tables.teams[team].allied[other] != 0;
}

// Says whether either of a group's two status codes is this one.
inline bool HasStatus(int flight_group, int code)
{
    const FlightGroupRecord& group = world.groups[flight_group];
    return group.status == code || group.status_2 == code;
}

inline std::uint16_t GetGameRandom()
{
    return world.random.Next();
}
inline int RandomModulo(int n)
{
    return n ? GetGameRandom() % n : 0;
}
inline int GiveRandomSign(int value)
{
    return GetGameRandom() & 1 ? -value : value;
}
inline std::uint16_t GetLocalRandom()
{
    return local_flight.random.Next();
}

inline int MissionSeconds(int hours, int minutes, int seconds)
{
    return (hours * 60 + minutes) * 60 + seconds;
}
int GetMissionClock();  // seconds of mission time
