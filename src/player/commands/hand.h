// The keys of a flight. Each is a row in a table: the key, when it counts, what it does. Every
// machine applies every player's keys, and each input several times: first as predictions, and
// finally as the host has decided it. So a key changes nothing but the world, which is put back in
// between, and what must happen once is marked.
#pragma once

#include <cstdint>
#include <span>

#include "player/keys.h"
#include "world/combat/ship_systems.h"
#include "world/reports.h"
#include "world/sound_numbers.h"
#include "world/world.h"

// The player who pressed a key, with craft and key. flight_keys.cpp defines the members.
struct Hand {
    explicit Hand(int player_slot);

    int slot;
    PlayerRecord& player;
    int row;             // of the player's craft, -1 without one
    CraftRecord* craft;  // none without one
    std::uint8_t key;

    bool IsLocal() const { return slot == local_flight.player; }
    bool HasTarget() const { return player.target != kNoRow; }
    void Say(int message, const MessageArguments& arguments = {}) const
    {
        ShowFlightMessage(message, slot, arguments, {player.side});
    }
    void Sound(int sound) const { PlaySoundEffect(sound, kInCockpit, slot); }
    // Returns false, and tells the player, when this system of the craft is damaged.
    bool CheckSystem(SystemBit system, int state = kSystemDamagedText) const;
    bool IsFitted(SystemBit system) const { return craft->systems_fitted & system; }
};

enum KeyRule : std::uint8_t {
    kInFlight = 1,     // only from the seat of a craft
    kOnMap = 2,        // on the map alone
    kOnce = 4,         // only when the input counts, not in predicted steps
    kLocal = 8,        // only on the player's own machine
    kRadio = 16,       // in flight the radio must work
    kComputer = 32,    // in flight the targeting computer must work
    kNotOnCourse = 64  // not on the training course
};
struct KeyCommand {
    std::uint8_t key;
    int rules;
    void (*run)(const Hand& hand, int value);
    int value = 0;
    int keys = 1;  // the number of consecutive codes; the value rises by one with each
};
using KeyTable = std::span<const KeyCommand>;
// Each table stands in the source of its subject: craft_keys.cpp, energy_keys.cpp and so on.
KeyTable GetCraftKeys();
KeyTable GetEnergyKeys();
KeyTable GetWeaponKeys();
KeyTable GetViewKeys();
KeyTable GetTargetKeys();
KeyTable GetOrderKeys();
KeyTable GetSessionKeys();  // pages, words to other players, leaving

// flight_keys.cpp
void HandleFlightKey(int player);

// player/chat.cpp
void HandleChatKey(int player);

// player/steering.cpp
void ApplyFlightInput(int player);
