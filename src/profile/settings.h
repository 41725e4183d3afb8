// The player's settings: one block for menus and flight, kept in the text file "config2.cfg".
// Every flight reads the file again, so a setting that must count in it has to be written first.
#pragma once

#include <array>
#include <cstdint>

// How the flight is drawn. There is one set for solo missions and one for multiplayer ones.
struct GraphicsProfile {
    std::uint8_t backdrop;     // all 0 or 1 unless a range is given
    std::uint8_t stardensity;  // 0 to 2, 2 the densest
    std::uint8_t debris;
    std::uint8_t locallights;
    std::uint8_t specular;
    std::uint8_t diffuse;
    std::uint8_t dither;
    std::uint8_t textureres;  // 0 to 2, 2 the finest
    std::uint8_t mipmap;      // 0 to 19, 19 the finest
    std::uint8_t lod;         // 0 to 19, 19 the finest
    std::uint8_t screenres;   // 0 to 2: 320x240, 512x384, 640x480
    std::uint8_t windowsize;  // 0 to 2: 320x240, 480x360, 640x480
    std::uint8_t bpp;         // 0: 8 bits a pixel, 1: 16
    std::uint8_t brightness;  // 0 to 7
    std::uint8_t use_3d_hardware;
    std::uint8_t bilinear;
};

// The values of a game's options.
struct Difficulty {
    enum Code : std::uint8_t { Easy, Medium, Hard, FreeCraft };  // FreeCraft only in campaigns
};
struct RandomSetup {
    enum Code : std::uint8_t { Off, On, LoserChooses };  // LoserChooses only in battles
};
struct CraftSelection {
    enum Code : std::uint8_t { Nobody, EachPlayer, HostForAll };
};
struct CombatBalance {  // the stronger side; team 0 of a combat mission flies for Kelmarin
    enum Code : std::uint8_t { Automatic, Kelmarin, Neither, Tovan };
};
struct CraftWaves {  // how many further waves the players' groups get
    enum Code : std::uint8_t { None, AsPlanned, Endless };
};
inline constexpr std::uint8_t kPlannedTimeLimit = 255;  // the mission's own

// What a game agrees on before it starts. The lobby sends the twelve bytes as they lie here.
struct GameOptions {
    std::uint8_t difficulty;  // Difficulty
    std::uint8_t collisions;
    std::uint8_t craft_jumping;
    std::uint8_t random_setup;  // RandomSetup; in a battle it orders the missions
    std::uint8_t handicapping;  // 0 to 2: a battle ends at 2, 3, 4 wins
    std::uint8_t require_password;
    std::uint8_t in_progress_join;    // has no effect: nobody joins a flight that has begun
    std::uint8_t craft_selection;     // CraftSelection
    std::uint8_t locate_players;      // 0: foes are marked only once they are identified
    std::uint8_t craft_waves;         // CraftWaves
    std::uint8_t mission_time_limit;  // minutes, or kPlannedTimeLimit
    std::uint8_t last_time_limit;     // minutes left once one team remains, 0 to 10
};
static_assert(sizeof(GameOptions) == 12);
// Tells whether each option has a value that exists. What others have sent may be anything.
bool AreGameOptions(const GameOptions& options);

struct SoundSettings {
    std::uint8_t sfx_exterior, sfx_interior, sfx_engine, sfx_datapad;
    std::uint8_t voice_pilot, voice_tactical_officer;  // 0 to 2: off, few, all
    std::uint8_t voice_commander, voice_special;
    std::uint8_t music, datapad_music;
    std::uint8_t sfx_datapad_volume, sfx_exterior_volume, sfx_interior_volume;  // 0 to 9
    std::uint8_t sfx_engine_volume, voice_volume, music_volume;
};

using Taunts = char[4][70];  // the lines that a player sends by the keys 1 to 4

enum NetworkType : std::uint8_t { kIpx, kTcpIp, kModem, kSerialCable };

struct SettingsBlock : SoundSettings {
    std::array<GraphicsProfile, 2> graphics;  // solo, multiplayer
    GraphicsProfile& GetGraphics(int players) { return graphics[players > 1 ? 1 : 0]; }

    std::uint8_t networktype;  // NetworkType
    char phonenumber[64];
    char ipaddress[64];
    char lastpilot[13];
    char password[16];                // the lobby compares and sends all sixteen bytes
    std::uint8_t async_flag;          // 1: remote players are not predicted (docs/rollback.md)
    std::uint8_t server_update_rate;  // 4, 6 or 8 a second

    std::array<std::uint8_t, 20> joybutton;  // key code of 16 buttons and 4 directions of the hat

    GameOptions game;
    std::int32_t random_seed;      // of a multiplayer mission
    std::uint8_t ai_opponents;     // 1: computer pilots fly for a melee's free teams
    std::uint8_t combat_balance;   // CombatBalance
    std::uint8_t continue_stored;  // go on with a stored battle or campaign; never saved

    std::uint8_t help_on;  // 1: buttons show their names
    Taunts taunt;
};
extern SettingsBlock settings;

SettingsBlock GetDefaultSettings();  // the built-in ones

// Takes the defaults, and over them the player's file; without one the shipped "config.cfg" and the
// base game's. A player's file that cannot be read is reported, and is not written from then on.
void ReadConfig();
// Does the same before a flight, but keeps the settings while the file lacks them or cannot be
// read.
void ReadConfigAgain();
// Writes the settings, with the current pilot as the last one. Returns false when the file is not
// written; of several failures in a row the first is reported.
bool WriteConfig();
