// The state of a mission and of its players. A guest whose world differs receives these records as
// they are.
#pragma once

#include <cstddef>
#include <cstdint>

#include "world/mission/mission_records.h"

enum WeaponMode : std::uint8_t { kGunsChosen, kWarheadsChosen };
enum class PlayerState : std::uint8_t { Absent = 0, Flying = 1, Out = 2 };

struct [[gnu::packed]] ShotCount {
    std::uint16_t fired, hits;
};

struct [[gnu::packed]] PlayerRecord {
    std::int32_t craft_row;  // -1 none
    std::int32_t craft_serial;
    std::uint16_t pilot_rank, side, team, flight_group;
    PlayerState state;
    std::uint8_t dead;              // from the loss of the craft until the player has another
    std::uint8_t player_info;       // nothing reads it
    std::uint8_t map_mode;          // 0 in a craft, else how the map looks (player/views.h)
    std::uint8_t hyperspace_stage;  // JumpStage (world/jump_stage.h)
    std::int32_t hyperspace_ticks;
    std::uint8_t markers_on;
    std::uint16_t target, last_target;
    std::uint16_t target_memory[4];
    std::uint8_t warhead_lock_state;  // 0 none, 1 locking, 2 locked
    std::uint8_t selected_bank;
    std::uint8_t weapon_mode;  // WeaponMode
    std::uint16_t target_component, last_component;
    std::uint16_t hazard_object;   // the ship whose exhaust burns the craft, or kNoRow
    std::int16_t hazard_strength;  // how hot that is there, up to 64
    struct [[gnu::packed]] {
        std::uint16_t throttle[2];
        std::uint8_t gun_recharge[2], shield_recharge[2], beam_recharge[2];
    } energy_presets;
    std::uint16_t throttle;  // from here to launcher_mode: kept from craft to craft
    std::uint8_t gun_recharge, shield_recharge, beam_recharge, shield_mode;
    std::uint8_t fire_mode[2], launcher_mode[2];
    std::uint8_t cockpit_choice;  // PlayerView::Cockpit or ReducedCockpit (player/views.h)
    std::uint8_t prompt_kind;     // Prompt (player/prompts.h)
    std::uint16_t prompt_object, prompt_from;
    std::int16_t roll_mode;  // 1: the stick rolls the craft instead of turning it
    std::int16_t turn_rate_x, turn_rate_y;
    std::uint16_t prev_buttons, hold_ticks;  // how long the second button has been held
    Vector32 eye_offset, previous_eye_offset;
    std::int32_t score;
    std::int32_t better_rating_points, worse_rating_points;  // for kills of better and worse foes
    std::int32_t place;                                      // nothing reads it
    std::uint8_t spare_125[8];
    ShotCount lasers, ions, warheads;
    std::uint16_t identified, specials_identified;
    std::uint16_t full_kills[kFlightGroups], shared_kills[kFlightGroups], assists[kFlightGroups];
    std::uint16_t player_full_kills[kPlayerRanks], player_shared_kills[kPlayerRanks],
        player_assists[kPlayerRanks];  // by rank
    std::uint16_t ai_full_kills[kAiRanks], ai_shared_kills[kAiRanks],
        ai_assists[kAiRanks];  // by rank
    std::uint16_t full_kills_of[kPlayers], shared_kills_of[kPlayers];
    std::uint16_t friendly_kills;
    std::uint16_t losses, losses_by_collision, losses_by_hazard, losses_by_mines;
    std::uint16_t killed_by[kPlayers], shared_killed_by[kPlayers];
    std::uint16_t killed_by_group[kFlightGroups], shared_killed_by_group[kFlightGroups];
    std::uint16_t killed_by_player_rank[kPlayerRanks], killed_by_ai_rank[kAiRanks];
    char chat_line[50];
    std::uint8_t chat_length;
    std::uint8_t chat_mode;  // 0 none, 1 team, 2 teams not allied, 3 all
    Vector32 camera_position;
    std::uint16_t view_object;     // what the camera or the map follows
    std::uint16_t watched_object;  // what the map's camera looks at meanwhile
    std::uint16_t camera_pitch, camera_heading, camera_roll;
    std::uint16_t spare_1025;
    std::int16_t look_pitch, look_yaw;
    std::uint8_t view_mode;       // PlayerView
    std::uint8_t view_mode_copy;  // nothing reads it
    std::uint8_t look_base;       // 8 while the player looks upwards, else 0
    std::uint8_t saved_view;      // the cockpit's, to come back to from outside
    std::uint8_t spare_1035;
    std::int16_t saved_look_pitch, saved_look_yaw;
    std::uint16_t steers_camera;  // 1: the stick moves the camera, not the craft
    std::uint16_t zoom_speed, external_view;
    std::int32_t camera_distance;
    std::uint16_t target_view;
    std::uint8_t spare_1052[362];
    std::uint16_t display_mode;  // PictureSize
    std::int32_t net_player_id;
    std::int32_t last_input_tick;  // the craft as it was then:
    Vector32 saved_position;
    std::uint16_t saved_roll, saved_pitch, saved_heading;
    std::uint16_t saved_speed;
    std::uint16_t saved_forward[3];
    std::uint16_t saved_serial;
    std::uint8_t saved_dead;
    std::int32_t prompt_timer;  // ticks left of the question
    std::int32_t beam_countdown;
    std::int32_t spare_1461;
    std::int32_t hazard_clock;  // the tick until which the hazard's fields hold
};
static_assert(sizeof(PlayerRecord) == 1469);
static_assert(offsetof(PlayerRecord, energy_presets) == 49 && offsetof(PlayerRecord, score) == 109);
static_assert(offsetof(PlayerRecord, lasers) == 133 && offsetof(PlayerRecord, full_kills) == 149);
static_assert(offsetof(PlayerRecord, friendly_kills) == 655);
static_assert(offsetof(PlayerRecord, chat_line) == 951);
static_assert(offsetof(PlayerRecord, view_mode) == 1031);
static_assert(offsetof(PlayerRecord, steers_camera) == 1040);
static_assert(offsetof(PlayerRecord, last_input_tick) == 1420);

enum GoalSet : int { kPrimaryGoals = 0, kFailureConditions = 1, kBonusGoals = 2, kGoalSets = 3 };
enum class GoalOutcome : std::uint8_t { Undecided = 0, Complete = 1, Failed = 2 };

struct [[gnu::packed]] MissionState {
    std::uint8_t over;
    std::uint8_t course_on, course_craft;  // the training course
    std::uint8_t level;
    std::int32_t course_score;
    std::int16_t spare_8;
    std::int16_t gates_passed;
    std::int16_t spare_12;
    std::int16_t gates_left, course_hits, lap_bonus;
    // The options of the game (profile/settings.h).
    std::uint8_t difficulty;
    std::uint8_t collisions, craft_jumping, random_setup, handicapping, locate_players;
    std::uint8_t ai_opponents, craft_waves;
    std::uint8_t time_limit;     // minutes, 0 none
    std::uint8_t final_minutes;  // that are left once only one team still flies
    std::uint8_t final_period;   // 1: these minutes run
    std::uint8_t warhead_knock;  // 1: warheads push what they hit
    std::int32_t players_present, most_players;
    std::int32_t goal_points[kTeams], kill_points[kTeams];
    std::int16_t full_kills[kTeams], shared_kills[kTeams], assists[kTeams], losses[kTeams];
    std::int16_t identified[kTeams][kFlightGroups];
    std::int16_t held_craft[kTeams][kFlightGroups];  // captured ones move between teams
    std::uint8_t roles[kTeams][kFlightGroups];  // what a group is to a team; 0: nothing special
    std::uint8_t any_primary_done;
    std::uint16_t spare_2601;
    std::uint8_t any_bonus_done;
    std::uint8_t set_state[kTeams][kGoalSets];  // trigger results
    GoalOutcome outcome[kTeams][kGoalSets];
    std::int16_t progress_done[kTeams][kGoalSets][4], progress_total[kTeams][kGoalSets][4];
    std::int32_t primary_done_at[kTeams];  // mission second
    std::uint8_t team_present[kTeams];
    std::uint8_t team_requests[kTeams];  // set by a player's call for support
    std::uint8_t message_fired[kMissionMessages], message_delay[kMissionMessages];
    std::int32_t numbering_pools[kNumberPools];
};
static_assert(sizeof(MissionState) == 3376);
static_assert(offsetof(MissionState, difficulty) == 20 &&
              offsetof(MissionState, goal_points) == 40);
static_assert(offsetof(MissionState, identified) == 200 && offsetof(MissionState, roles) == 2120);
static_assert(offsetof(MissionState, outcome) == 2634);
static_assert(offsetof(MissionState, team_present) == 3184);
static_assert(offsetof(MissionState, numbering_pools) == 3332);
