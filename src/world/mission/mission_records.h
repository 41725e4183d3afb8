// The records of a mission file, which are the game's own tables of its missions. The loader, the
// mission compiler and the menus share them.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>

#include "world/mission/mission_codes.h"
#include "world/records.h"

constexpr int kNewestMission = 14;  // the version of the file; it has some rules of its own
constexpr int kMissionMessages = 64;
constexpr int kTeamGoals = 7;
constexpr int kGroupGoals = 8;
// A group's first orders are flown in turn, the last once the group's signal has come.
constexpr int kOrdersInTurn = 3, kSignalOrder = 3;
constexpr int kWaypoints = 22;  // of a group: four start points, then these:
constexpr int kFirstRoutePoint = 4, kLastRoutePoint = 11, kMeetingPoint = 12, kHomePoint = 13;
constexpr int kFirstMapPoint = 14;      // from here on places on the briefing's map
constexpr int kUnitsPerPlace = 256;     // the world's units that one unit of a waypoint stands for
constexpr int kNumberPools = 11;        // groups of the same pool number their craft together
constexpr int kMissionOrderCodes = 40;  // of a group's orders
constexpr int kEscortOrder = 10, kDropOffOrder = 18;

struct [[gnu::packed]] Trigger {
    std::uint8_t condition, target_kind, target, amount;
};

struct [[gnu::packed]] TriggerPair {
    Trigger a, b;
    std::uint8_t spare[2];
    std::uint8_t either;  // 1: one of the two is enough
};
static_assert(sizeof(TriggerPair) == 11);

struct [[gnu::packed]] MissionHeader {
    std::int16_t group_count, message_count;
    std::uint8_t spare_4[2];
    std::uint8_t header_flags;  // nothing reads them
    std::uint8_t random_seed;   // of the sky and the rock fields
    std::uint8_t spare_8[10];
    char side_names[4][20];
    std::uint8_t style;            // MissionStyle
    std::uint8_t never_decided;    // 1: no goal is ever decided
    std::uint8_t planned_minutes;  // the time limit, unless the host sets another
    std::uint8_t spare_101[59];
    std::int16_t spare_160;

    bool IsMelee() const { return style == MissionStyle::Melee; }
    bool IsCombat() const { return style == MissionStyle::Combat; }
};
static_assert(sizeof(MissionHeader) == 162);

struct [[gnu::packed]] MissionOrder {
    std::uint8_t code;
    std::uint8_t speed;         // tenths of full throttle
    std::uint8_t count;         // laps, boardings to wait for, times in 5 seconds, escort place
    std::uint8_t second_count;  // boardings to make, or the delivered group + 1
    std::uint8_t spare_4[2];
    // Whom the order is about, in two conditions of a kind and a value each (TargetCriteria). The
    // `else_` fields name others, for when none of these are left.
    std::uint8_t else_kind_a, else_kind_b, else_value_a, else_value_b, else_either;
    std::uint8_t spare_11;
    std::uint8_t kind_a, value_a, kind_b, value_b, either;
    std::uint8_t spare_17;
    std::uint8_t top_speed;  // in units of 5; 0: the type's own
    char remark[63];
};
static_assert(sizeof(MissionOrder) == 82 && offsetof(MissionOrder, kind_a) == 12);

// With `either` an object must meet one of the two conditions, otherwise both.
struct TargetCriteria {
    std::uint8_t kind_a, value_a, kind_b, value_b;
    bool either;
};
inline TargetCriteria GetFirstCriteria(const MissionOrder& order)
{
    return {order.kind_a, order.value_a, order.kind_b, order.value_b, order.either == 1};
}
inline TargetCriteria GetSecondCriteria(const MissionOrder& order)
{
    return {order.else_kind_a, order.else_value_a, order.else_kind_b, order.else_value_b,
            order.else_either == 1};
}

struct [[gnu::packed]] GroupGoal {
    std::uint8_t goal_set;  // 0 primary, 1 failure, 2 bonus
    std::uint8_t condition, amount;
    std::int8_t points;  // x 250
    std::uint8_t for_team[kTeams];
    std::uint8_t time_limit;  // in 5 seconds, 0 none
    std::uint8_t spare[63];
};
static_assert(sizeof(GroupGoal) == 78);

struct [[gnu::packed]] GroupLink {
    std::uint8_t group, on;
};

// The codes of a group's two status bytes. Most act when its craft are made.
enum GroupStatus : int {
    kDoubleWarheads = 1,
    kHalfWarheads = 2,
    kNoShields = 3,
    kWeakShields = 4,  // half of them, and nothing to recharge them
    kNoTurrets = 5,
    kNoDrive = 6,
    kEmptyShields = 7,  // which recharge
    kAddShields = 8,
    kAddDrive = 9,
    kDoubleShields = 12,
    kHalfShields = 13,
    kMuteTurrets = 14,       // no turrets, and no other guns that aim by themselves
    kAddBoth = 16,           // shields and a jump drive
    kDoubleShieldsToo = 18,  // the same as kDoubleShields
    kHalfShieldsToo = 19,    // the same as kHalfShields
    kInvulnerable = 20,
    kNeverDepletes = 21,  // guns, warheads and countermeasures
};

constexpr int kEndlessWaves = 99;  // as the `waves` of a group whose players never run out of craft
constexpr int kCraftChoices = 10;  // other craft that a mission may offer a group's player

struct [[gnu::packed]] FlightGroupRecord {
    char name[20], designations[20], cargo[20], special_cargo[20];
    std::uint8_t special_member, random_special;
    std::uint8_t craft_code, wave_size, status, warhead_code, beam_code;
    std::uint8_t iff, team, ai_rank, markings;
    std::uint8_t order_source;  // whose orders it takes: team + 1, or command code + 8; 0 nobody's
    std::uint8_t command_code;
    std::uint8_t formation, spacing, category;
    std::uint8_t command_link;   // groups with the same one take each other's orders
    std::uint8_t waves;          // after the first one
    std::uint8_t no_numbers;     // 1: its craft are shown without their numbers
    std::uint8_t finish_rule;    // its waves end: 0 never, 1 once finished, 2 once won, 3 once lost
    std::uint8_t player_group;   // the seat whose player flies in it, from 1; 0: no player can
    std::uint8_t player_only;    // 1: it comes only with a player
    std::uint8_t player_member;  // the one that the player flies
    std::uint8_t start_heading, start_pitch, start_roll;  // in 1/256 turn, of what is no craft
    std::uint8_t hide_name;
    std::uint8_t spare_107[2];
    std::uint8_t difficulty;  // 0 on all levels, 1 to 3 on one, 4 not on Easy, 5 not on Hard
    TriggerPair arrival_a, arrival_b;
    std::uint8_t arrival_or;  // 1: one of the two pairs is enough
    std::uint8_t arrival_random_minutes, arrival_minutes, arrival_seconds;
    TriggerPair finish_pair;                            // its craft give up, and no more waves come
    std::uint8_t departure_minutes, departure_seconds;  // from giving up to going home
    std::uint8_t abort_condition;                       // Abort
    std::uint8_t arrival_random_seconds;
    std::uint8_t spare_151;
    std::int16_t spare_152;
    std::uint8_t mothership, from_mothership;
    GroupLink departure[3];  // home, a second home, home once captured
    MissionOrder orders[kOrders];
    TriggerPair order_pair;  // the group's signal: sends its craft to their last order
    GroupGoal group_goals[kGroupGoals];
    std::uint8_t spare_1125;
    // `waypoint_y` grows the other way than the world's y.
    std::int16_t waypoint_x[kWaypoints], waypoint_y[kWaypoints], waypoint_z[kWaypoints];
    std::int16_t waypoint_on[kWaypoints];
    std::uint8_t spare_1302[10];
    std::uint8_t own_numbering;               // 1: its numbering_pool does not count
    std::uint8_t stop_minutes, stop_seconds;  // when its craft give up; 0: never
    std::uint8_t countermeasure;
    std::uint8_t burn_time;  // its wrecks burn for 5 * (n - 1) seconds; 0: by chance
    std::uint8_t status_2;
    std::uint8_t numbering_pool;
    std::uint8_t spare_1319[9];
    std::uint8_t warhead_choices[8], beam_choices[6], countermeasure_choices[4];
    std::uint8_t craft_choice_mode;  // ChoiceMode
    std::uint8_t craft_choices[kCraftChoices], choice_wave_size[kCraftChoices],
        choice_waves[kCraftChoices];
    std::uint8_t spare_1377;
    std::int32_t player_slot;  // not in the file: the player who flies the group, or -1

    bool HasPlayer() const { return player_slot >= 0; }
};
static_assert(sizeof(FlightGroupRecord) == 1382);
static_assert(offsetof(FlightGroupRecord, arrival_a) == 110);
static_assert(offsetof(FlightGroupRecord, finish_pair) == 136);
static_assert(offsetof(FlightGroupRecord, orders) == 162);
static_assert(offsetof(FlightGroupRecord, group_goals) == 501);
static_assert(offsetof(FlightGroupRecord, waypoint_x) == 1126);
static_assert(offsetof(FlightGroupRecord, own_numbering) == 1312);
static_assert(offsetof(FlightGroupRecord, player_slot) == 1378);
constexpr std::size_t kFlightGroupFileBytes = 1378;

struct [[gnu::packed]] MissionMessage {
    char text[64];
    std::uint8_t for_team[kTeams];
    TriggerPair trigger_a, trigger_b;
    char note[16];
    std::uint8_t delay;  // in 5 seconds
    std::uint8_t pairs_or;
};
static_assert(sizeof(MissionMessage) == 114 && offsetof(MissionMessage, delay) == 112);

struct [[gnu::packed]] TeamGoalRecord {
    TriggerPair pair_1, pair_2;
    std::uint8_t goal_kind;
    std::uint8_t pairs_or;
    std::uint8_t spare_24;
    std::int8_t points;  // x 250
    char text[16];
};
static_assert(sizeof(TeamGoalRecord) == 42);

struct [[gnu::packed]] TeamRecord {
    char name[24];
    std::uint8_t allied[kTeams];
    char team_texts[6][64];  // 0 complete, 2 failed, 4 bonus: two lines each
    std::uint8_t spare_418[67];
};
static_assert(sizeof(TeamRecord) == 485);

using GoalText = std::array<std::string, 3>;  // to do, done, failed

// What has happened to craft of a flight group, or can no longer happen to them: the places of its
// counters.
enum GroupEvent : int {
    kEventInAll = 0,
    kEventArrived = 1,
    kEventDestroyed = 2,
    kEventLostAboard = 3,
    kEventAttacked = 4,
    kEventNeverAttacked = 5,
    kEventCaptured = 6,
    kEventNeverCaptured = 7,
    kEventIdentified = 8,
    kEventNeverIdentified = 9,
    kEventBoarded = 10,
    kEventNeverBoarded = 11,
    kEventBoardedOther = 12,
    kEventNeverBoardedOther = 13,
    kEventDisabled = 14,
    kEventNeverDisabled = 15,
    kEventCompletedMission = 16,
    kEventLeftByHyperspace = 17,
    kEventAboardHome = 18,
    kEventAboardSecondHome = 19,
    kEventAboardCaptorsHome = 20,
    kEventOrderedHome = 21,
    kEventGaveUp = 22,
    kEventCarriedOut = 23,
    kEventNeverCarriedOut = 24,
    kEventDockedWith = 25,
    kEventBeganDocking = 26,
    kEventLeftAfterJumpOrder = 27,
    kGroupEvents = 28,
};

// Words that name a place: a value below this is an object's row, this is the flight group's start
// point, and this + n is the group's waypoint n.
constexpr int kStartPointWord = 0x8000;

// How many craft of a group a team has identified or taken, and how many it no longer can. The
// place after each says the same of the group's special craft.
enum TeamEvent : int {
    kIdentifiedByTeam = 0,
    kGoneUnidentified = 2,
    kTakenByTeam = 4,
    kNoLongerCapturable = 6,
};

struct [[gnu::packed]] FlightGroupStats {
    std::uint8_t arrived, waves_left, arrival_pending, enabled;
    std::int16_t arrival_delay;  // seconds
    std::uint16_t start_point;   // kStartPointWord + waypoint
    std::int16_t craft_numbered;
    std::int16_t counters[kGroupEvents];
    std::uint8_t special[kGroupEvents];
    std::uint8_t per_team[8][kTeams];              // by TeamEvent
    std::uint8_t goal_state[kTeams][kGroupGoals];  // 0 none, 1 met, 2 failed, 4 pending, 8 held
    std::uint8_t spare[40];
};
static_assert(sizeof(FlightGroupStats) == 294);
