// Several players fly one mission, each in a process of his own with the whole flight engine. One
// clock and one network are the test's: time moves for all of them together, as fast as they can
// fly, and what they send gets lost, comes twice or late as the test wants. The same seed gives the
// same flight.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <string>

#include "net/player_table.h"
#include "support/scripted_devices.h"

struct LineQuality {
    int lost = 0, doubled = 0;          // per cent
    std::uint32_t delay = 8, late = 0;  // milliseconds: always, and up to this much more by chance
};

// What a player's process leaves for the test. It lies in memory that all share.
struct PlayerStory {
    struct Comparison {
        std::int32_t tick;
        std::uint32_t sum;  // of the sums that the machines compare
    };
    bool started, flown, host_left;
    std::int32_t last_tick, most_ahead;
    int comparisons;
    std::array<Comparison, 1000> worlds;
    int worlds_received;
    std::array<std::int32_t, 8> notes;  // the test's own
};

// One player's side of the test, in his process.
struct NetworkPilot {
    int number;                     // 0 is the host
    std::uint32_t flight_time = 0;  // milliseconds since his engine began to fly
    ScriptedDevices& devices;
    PlayerStory& story;
};

class NetworkFlight {
public:
    explicit NetworkFlight(int players);
    ~NetworkFlight();
    NetworkFlight(const NetworkFlight&) = delete;
    NetworkFlight& operator=(const NetworkFlight&) = delete;

    std::string mission = "combat\\8eelground.zun";
    std::string settings;  // lines of everybody's "config2.cfg"
    LineQuality line;
    unsigned seed = 1;
    std::uint32_t length = 60'000;  // milliseconds: then everybody's mission is over
    int late_players = 0;           // the last ones join the others after a third of the time
    std::function<void(NetworkPilot&)> each_ms;  // while he flies

    void Fly();  // returns when all have landed
    const PlayerStory& operator[](int player) const;

    // In a player's process.
    static void Die();                             // it ends without a word
    static void Hang(std::uint32_t milliseconds);  // it does nothing for so long

private:
    struct Shared;
    void RunPlayer(int number);

    int players_;
    Shared* shared_;
};
