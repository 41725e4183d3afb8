// The records of everything that exists in a flying mission. They lie in the saved world and go
// over the network as they are, so they are packed, hold no pointers, and keep their places: read
// and write their fields by value. A link to another record is its row there + 1; 0 is none. Fields
// that serve as places in tables are checked in rollback/world_check.cpp: add new ones there.
#pragma once

#include <cstddef>
#include <cstdint>

#include "ai/manoeuvres.h"
#include "base/fixmath.h"

constexpr int kExtendedRows = 488;  // object rows with an extension
constexpr int kExtraRows = 64;      // rows 488 to 551 have none and never move
constexpr int kObjectRows = kExtendedRows + kExtraRows;
constexpr int kCraftRows = 32;  // rows 0 to 31, each with its own craft record
constexpr int kShotBase = 32;   // rows 32 to 191, each with its own shot record
constexpr int kShotRows = 160;  // 12 for each player, 32 shared by players, 32 of the computer's
constexpr int kShotEnd = kShotBase + kShotRows;
constexpr int kComputerShotBase = 160;
constexpr int kDebrisBase = kShotEnd, kExplosionBase = 208;  // sixteen rows each
constexpr int kExplosionEnd = 224;                           // from here to the dust nothing lies
constexpr int kDustBase = 480;  // eight rows that are different on every machine
constexpr int kDustRows = 8;
constexpr bool IsDustRow(int row)
{
    return row >= kDustBase && row < kDustBase + kDustRows;
}
constexpr int kExtraBase = kExtendedRows;  // the extra rows: mines, buoys, rocks
constexpr std::uint16_t kNoRow = 0xffff, kNoComponent = 0xffff;
constexpr std::uint8_t kNoFlightGroup = 255;

constexpr int kPlayers = 8;
constexpr int kTeams = 10;
constexpr int kFlightGroups = 48;
constexpr int kOrders = 4;  // of a flight group
constexpr int kComponents = 50;
constexpr int kHardpoints = 16;
constexpr int kRepairedSystems = 10;
constexpr int kThreats = 16;  // the most that a threat list holds
constexpr int kPlayerRanks = 25, kAiRanks = 6;
constexpr int kTicksPerSecond = 236;  // of the game; a tick is 4 ms of real time

// What an object is, roughly. Its class says it more exactly, and in which rows it lies.
enum class ObjectKind : std::uint8_t {
    Craft = 0,
    Shot = 1,  // also warheads and mines
    Stationary = 2,
    Debris = 3,  // also dust and rocks
    Backdrop = 4,
    Explosion = 5,
    CourseSegment = 6,
};

enum ObjectClass : std::uint8_t {  // 0 to 2: small craft, 3 to 5: large ones
    kFighterClass = 0,
    kLightCraftClass = 1,
    kTransportClass = 2,
    kEscortShipClass = 3,
    kCapitalShipClass = 4,
    kStationClass = 5,
    kPlayerShotClass = 6,
    kShotClass = 7,
    kMineClass = 8,
    kStationaryClass = 9,
    kFieldClass = 10,  // rocks
    kDebrisClass = 11,
    kBackdropClass = 12,
    kExplosionClass = 13,
    kCourseClass = 14,
};
constexpr bool IsCraftClass(int object_class)
{
    return object_class <= kStationClass;
}
constexpr bool IsLighterThanTransport(int object_class)
{
    return object_class < kTransportClass;
}
constexpr bool IsSmallCraftClass(int object_class)
{
    return object_class <= kTransportClass;
}
constexpr bool IsLargeCraftClass(int object_class)
{
    return object_class >= kEscortShipClass && object_class <= kStationClass;
}
constexpr bool IsShipClass(int object_class)  // large craft that fly
{
    return object_class == kEscortShipClass || object_class == kCapitalShipClass;
}
constexpr bool IsGiantClass(int object_class)
{
    return object_class == kCapitalShipClass || object_class == kStationClass;
}
constexpr bool IsShotClass(int object_class)
{
    return object_class == kPlayerShotClass || object_class == kShotClass;
}

struct [[gnu::packed]] SpaceObject {
    std::uint16_t serial;  // new for each object that takes the row
    std::uint8_t object_class;
    std::uint8_t type;  // 0: the row is free
    Vector32 position;
    std::uint16_t heading, pitch, roll;
    std::uint8_t flight_group;  // or kNoFlightGroup
    std::int16_t strength;      // of what is no craft; 0: disabled
    std::uint8_t frame;         // place in the type's animation; of a torn part: 2 * the component
    std::uint8_t counter;       // of a mine alone: pairs of ticks until it fires again
    std::int32_t player;        // slot of the player who flies it, or -1
    std::uint32_t extension;

    bool IsFlownByPlayer() const { return player >= 0; }
};
static_assert(sizeof(SpaceObject) == 35 && offsetof(SpaceObject, extension) == 31);

struct [[gnu::packed]] ThreatList {
    std::uint8_t count;
    std::int32_t times[kThreats];  // to contact, ascending
    std::int16_t rows[kThreats];
    std::int32_t rebuild_countdown;
};
static_assert(sizeof(ThreatList) == 101);

struct [[gnu::packed]] ObjectExtension {
    ObjectKind kind;
    std::uint8_t explosion_size;  // 0: as usual; 1 to 3: in quarters; from 4 on, 4 quarters more
    std::int32_t own_clock;       // tick up to which the object has been moved; 0: with the world
    Vector32 previous;            // position before the last move
    ThreatList threats;
    std::int16_t spin;
    std::uint16_t speed, speed_fraction;  // together 16.16
    std::int32_t impact_damage;           // the damage that it does to what it hits
    std::int16_t lifetime;                // ticks; 0: unlimited
    std::int16_t age;                     // seconds
    std::int16_t launcher;                // the row that fired the shot; of a craft its own
    std::uint8_t source_type;  // the object type of that row; of a torn part: that of its craft
    std::uint8_t iff;          // the side, which changes with a capture, like the team
    std::uint8_t team;
    std::uint8_t markings;  // which of its model's paints it wears
    std::uint8_t forward_is_stale;
    std::int16_t forward[3];
    std::uint8_t matrix_is_stale;
    std::int16_t matrix[9];  // forward, right, up
    std::uint32_t shot, craft;
    // The mission second in which the object last fired or was hit. Some builds of this version
    // leave it 0, so it is not summed.
    std::uint16_t fought_at;
    std::uint16_t spare_175;

    // Call it after every change of the object's angles.
    void MarkTurned() { forward_is_stale = matrix_is_stale = 1; }
};
static_assert(sizeof(ObjectExtension) == 177 && offsetof(ObjectExtension, forward_is_stale) == 139);

struct [[gnu::packed]] ShotRecord {
    std::uint8_t owner;   // player slot, 255 none
    std::uint8_t homing;  // guidance quality, 0: flies straight
    std::int16_t target_component;
    std::int16_t target_row;
    std::uint16_t target_serial;
    std::uint16_t top_speed;
};
static_assert(sizeof(ShotRecord) == 10);

enum class CraftState : std::uint8_t {
    Flying = 0,
    Slowing = 1,   // comes down to its own top speed; not in use
    Stopping = 2,  // comes to rest on a straight way; not in use
    Dying = 3,     // tumbles or burns until it explodes
    Gone = 4,      // explodes at once
    JumpingOut = 5,
    JumpingIn = 6,
};

// How fast guns, shields and beam recharge. Below neutral their charge drains.
enum Recharge : std::uint8_t {
    kRechargeOff,
    kRechargeLow,
    kRechargeNeutral,
    kRechargeHigh,
    kRechargeFull,
};
enum ShieldMode : std::uint8_t { kFrontAlone, kEven, kRearAlone };
enum ShieldSide : int { kFrontShield, kRearShield };
enum GunMode : std::uint8_t { kHoldFire, kSingle, kPaired, kAllGuns };
enum CountermeasureKind : std::uint8_t { kTimedJammer = 1, kDecoys = 2 };

constexpr int kFullCharge = 127, kFullBeam = 9999;  // the most that a gun and a beam hold
constexpr std::uint16_t kFullThrottle = 0xffff;
constexpr std::uint8_t kNoLeader = 255;        // the `leader` of a craft that follows nobody
constexpr std::uint8_t kIndestructible = 255;  // the strength of a component that never fails
constexpr int kSystemWorks = 100;              // the `repair_marker` of a sound system
constexpr std::uint8_t kCaptured = 0x80;       // in `captured_by`

// The entry after that of a craft's last component is no such state, but says which frame the fires
// on its hull show.
enum ComponentState : std::uint8_t {
    kComponentIntact = 0,
    kComponentDestroyed = 2,
    kComponentTornOff = 4,
};

struct [[gnu::packed]] Hardpoint {
    std::uint8_t kind;        // weapon kind of its bank or launcher; 2: a turret; 0: none
    std::int8_t charge;       // of a gun: 0 to 127; of a turret: how long it still reloads
    std::uint8_t ammunition;  // warheads left; a turret with 1 fires ion bolts
    std::uint8_t reload;      // decisions until a ship's launcher defends it again
};

struct [[gnu::packed]] HardpointTarget {
    std::int16_t row;       // what a turret aims at, -1 none
    std::int16_t cooldown;  // ticks
};

struct [[gnu::packed]] CraftRecord {
    std::uint32_t number;  // shown with the group's name, from 1
    std::uint8_t craft_type;
    std::uint8_t leader;  // the row of its group's leader, or kNoLeader
    CraftState state;
    std::uint8_t removal_counted;  // 1: its end or departure is in the group's counters
    std::uint16_t skill;           // of the computer pilot, 0 to 0xffff
    std::int16_t pitch_command;
    std::int16_t heading_copy;     // nothing reads it
    std::int32_t beam_effects[5];  // by kind of beam, cleared each step
    std::uint8_t trim;             // TrimBit: the guns fire only in combat trim, which is 0

    // The computer pilot.
    std::uint8_t current_order;            // of its group's
    std::uint8_t order_states[kOrders];    // OrderState (ai/mission_orders.cpp)
    std::uint8_t order_counters[kOrders];  // laps, boardings or deliveries done
    std::uint8_t got_signal;               // 1: the group's signal has sent it to the last order
    std::uint8_t plan;
    std::uint8_t mission_plan;  // the plan of its order
    std::uint8_t waypoint_index;
    std::uint8_t saved_plan;          // to go on with after a player's order to wait
    std::int32_t decision_period;     // ticks between two decisions
    std::int32_t decision_countdown;  // ticks to the next one
    std::uint16_t ai_random;          // its own random generator
    std::uint16_t target_word;        // object row, kStartPointWord + waypoint, or kNoRow
    std::uint16_t target_serial;
    std::uint16_t target_component;
    std::uint8_t target_chosen;  // 1: a search or an order has picked the target
    Vector32 target_point;
    std::uint16_t ordered_target;  // by a player
    std::uint8_t escort_group;     // or kNoFlightGroup
    std::uint16_t pitch_goal, roll_goal, heading_goal;
    Manoeuvre manoeuvre;
    std::uint8_t manoeuvre_phase;
    std::int32_t manoeuvre_timer;
    std::uint16_t wait_timer;
    std::int16_t carried_row, docked_to;
    std::uint16_t attacker_row, attacked_at, last_shooter;  // attacked_at: a mission second
    std::int16_t last_contact;  // the row that it bounced off, until its spin has died down; or -1
    std::uint8_t task_done;     // 1: all its orders are complete
    std::uint8_t ordered_home;  // 1: a player or its own losses have sent it home early
    std::uint8_t gave_up;       // 1: the time or event at which its group stops has come
    std::uint8_t stop_hours, stop_minutes, stop_seconds;
    std::uint8_t warheads_this_run;
    std::uint8_t hits_taken, being_boarded, times_boarded, boarding_begun, boarded_count;
    std::uint16_t boarded_serials[10];

    // Motion.
    std::int16_t own_top_speed;  // its type's top speed, which holds at neutral recharge settings
    std::uint16_t excluded_row;  // a row that it never attacks
    std::uint8_t climb_mode, descent_mode;  // to the target point's altitude
    // A craft turns at its type's rates, by the part that its pilot asks for (`_effort`). The
    // `_rate_factor` fields hold how much of the rate the craft has: always all of it.
    std::uint16_t pitch_rate, pitch_rate_factor;
    std::uint8_t pitch_mode, pitch_mode_hold;  // held: it pitches on past the goal
    std::uint16_t pitch_effort;
    std::uint16_t roll_rate, roll_rate_factor;
    std::uint8_t roll_mode;
    std::uint16_t roll_effort;
    std::uint16_t heading_rate, heading_rate_factor;
    std::uint8_t heading_mode;
    std::uint16_t heading_effort;
    std::uint8_t formation, spacing;
    std::uint8_t member;  // in its group, from 0
    Vector32 push;  // how far it is still to be moved aside, to its place in a formation or dock
    std::uint16_t throttle;
    std::int16_t boost;                 // 0: the guns' charge drives the engines, else -1
    std::uint16_t full_throttle_speed;  // that its order asks for; 0: as fast as it can

    // Damage.
    std::int32_t hull_damage;
    std::int32_t weak_hull_damage;  // from here on hits destroy instruments
    std::int32_t hull_strength;
    std::int16_t ion_hits_taken;
    std::int16_t spare_202;
    // In all; of that while a player flew it; by ramming, by hazards and large ships, by mines.
    std::int32_t damage_total, damage_while_player_flew, damage_rammed, damage_unowned,
        damage_by_mines;
    std::int32_t damage_by_group[kFlightGroups];
    std::int32_t damage_by_player[kPlayers];
    std::int32_t damage_by_rank[kAiRanks];

    // Systems.
    std::uint16_t panel_fitted, panel_working;      // PanelSystem bits: what hull hits can destroy
    std::uint16_t systems_fitted, systems_working;  // SystemBit
    std::uint16_t disabled_timer;                   // ticks for which its guns are stunned
    std::uint8_t was_disabled;
    std::uint8_t spare_483[2];
    std::uint8_t team_hit[kTeams];       // whether and how a team has hit it (contacts/hits.cpp)
    std::uint8_t known_to_team[kTeams];  // order in which the team identified it, 0 not yet
    std::uint8_t captured_by;            // kCaptured + flight group of the captor, or 0
    std::uint8_t cargo_state;            // 1 handed over, 2 received, 3 repaired
    char cargo[16];
    std::int32_t front_shield, rear_shield;
    std::uint8_t shield_recharge;  // Recharge
    std::uint8_t shield_mode;      // ShieldMode
    std::uint8_t gun_banks;
    std::uint8_t gun_recharge;  // Recharge
    std::uint8_t gun_count;
    std::uint8_t bank_kind[2];
    std::uint8_t fire_mode[2];   // GunMode
    std::uint8_t burst_left[2];  // shots of a computer pilot
    std::uint8_t bank_first_gun[2];
    std::int16_t bank_cooldown[2];  // ticks
    std::int32_t bank_ready_at[2];  // the input tick from which a player may fire the bank again
    std::uint8_t launchers;
    std::uint8_t warhead_type[2], launcher_mode[2];
    std::int16_t launcher_cooldown[2];
    std::uint16_t lock_ticks;    // how long a player has had the target in the sight
    std::uint8_t beam_fitted;    // the kind of beam, 0 none
    std::uint8_t beam_recharge;  // Recharge
    std::int16_t beam_energy;
    std::uint8_t beam_active;
    std::uint16_t beam_power;
    std::uint8_t spare_574[2];
    std::uint8_t countermeasure_kind, countermeasure_count;
    std::int16_t countermeasure_timer, countermeasure_cooldown;
    std::uint16_t lasers_fired, ions_fired, laser_hits, ion_hits;
    std::uint8_t warheads_fired, warhead_hits;
    std::uint8_t spare_592[76];
    std::uint8_t repair_order[kRepairedSystems];
    std::uint16_t repair_marker[kRepairedSystems];     // 0 waits for repair, 100 works
    std::uint16_t repair_countdown[kRepairedSystems];  // seconds
    std::uint8_t component_state[kComponents];         // ComponentState
    std::uint8_t component_angle[kComponents];         // angle in 1/256 turn
    std::uint8_t component_strength[kComponents];
    Hardpoint hardpoint[kHardpoints];
    std::uint16_t spare_932;
    HardpointTarget hardpoint_target[kHardpoints];
    std::uint8_t spare_998[124];

    bool IsHullWeak() const { return hull_damage >= weak_hull_damage; }
    bool HasShields() const { return front_shield != 0 || rear_shield != 0; }
    bool IsBoosted() const { return boost == 0; }
    void SetBoost(bool on) { boost = on ? 0 : -1; }
    bool IsDisabled() const { return systems_working == 0; }
};
static_assert(sizeof(CraftRecord) == 1122);
static_assert(offsetof(CraftRecord, current_order) == 35 &&
              offsetof(CraftRecord, own_top_speed) == 139);
static_assert(offsetof(CraftRecord, push) == 170 && offsetof(CraftRecord, hull_damage) == 188);
static_assert(offsetof(CraftRecord, cargo) == 507);
static_assert(offsetof(CraftRecord, hardpoint_target) == 934);
