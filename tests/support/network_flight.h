// Several players fly one mission, each in a process of its own with the whole flight engine. One
// clock and one network are the test's: time moves for all of them together, as fast as they can
// fly, and what they send gets lost, comes twice or late as the test wants. The same seed gives the
// same flight.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <string>

#include "shell/netplay/game_messages.h"
#include "support/scripted_devices.h"
#include "support/simulated_port.h"
#include "support/test_network.h"

// A player's line carries nothing, either way.
struct Outage {
    int player = -1;
    std::uint32_t start = 0, length = 0;  // milliseconds of the clock that all share
};

// A list in memory that all processes share. What doesn't fit is left out.
template <class T, std::size_t N>
struct SharedList {
    void Add(const T& entry)
    {
        if (count < N) entries[count++] = entry;
    }
    const T* begin() const { return entries.data(); }
    const T* end() const { return entries.data() + count; }

    std::size_t count;
    std::array<T, N> entries;
};

// What a player's process leaves for the test.
struct PlayerStory {
    struct Comparison {
        std::int32_t tick;
        std::uint32_t sum;  // of the sums that the machines compare
    };
    bool flown;
    bool is_told_of_loss;    // the debriefing will say that the game was lost, or that the host has
                             // gone
    std::int32_t last_tick;  // of a server frame
    std::int32_t most_ahead;     // ticks that the player's clock led the last server frame
    std::uint32_t longest_wait;  // milliseconds between two server frames, on a line that is up
    std::uint32_t landed_at;     // by the clock that all share
    int transfers;               // of the host's world to this player
    std::size_t most_waiting;    // bytes at this player's serial port
    SharedList<Comparison, 2000> worlds;
    SharedList<SentInput, 1 << 17> sampled, framed;  // inputs made; those in the host's frames
    std::array<std::int32_t, 8> notes;               // the test's own
};

// One player's side of the test, in that player's process.
struct NetworkPilot {
    int number;                     // 0 is the host
    std::uint32_t flight_time = 0;  // milliseconds since this engine began to fly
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
    std::string own_mission;       // if set, the content of a mission file that is flown instead
    std::string settings;          // lines of everybody's "config2.cfg"
    LineQuality line{.delay = 8};  // the delay is at least 1
    unsigned seed = 1;
    std::uint32_t length = 60'000;  // milliseconds: then everybody's mission is over
    Outage outage;
    // If set, two fly over a cable or over modems, whose signals the line carries.
    std::optional<PortQuality> port;
    std::function<void(NetworkPilot&)> each_ms;                      // during the flight
    std::function<void(NetworkPilot&, GameMessage, Bytes)> on_send;  // before a message leaves
    // If set, the last player has no launch slot, comes to the session in mid-flight and does
    // this.
    std::function<void(PlayerStory&)> visitor;

    void Fly();  // returns when all have landed
    const PlayerStory& operator[](int player) const;

    // In a player's process.
    static void Die();                             // it ends without a word
    static void Hang(std::uint32_t milliseconds);  // it does nothing for this long
    static void CutLine(std::uint32_t from_now, std::uint32_t milliseconds);

private:
    struct Shared;
    void RunPlayer(int number);

    int players_;
    Shared* shared_;
};
