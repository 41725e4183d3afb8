// What happens to the craft of a mission's groups while it is flown: one event for each craft, such
// as "Tench arrived" or "Roach destroyed".
#pragma once

#include <array>
#include <string>
#include <vector>

#include "world/mission/mission_records.h"

class FlightStory {
public:
    void Fly(int seconds);  // of game time
    // Flies until all expected events have happened in this order; others may come between them.
    // Returns an empty string, or which event has not come and what happened instead.
    std::string Follow(const std::vector<std::string>& expected, int seconds);

    int Count(const std::string& event) const;
    std::string Tell() const;  // the events with their times, and what everybody is doing now

private:
    void Note();

    std::array<std::array<int, kGroupEvents>, kFlightGroups> counted_{};
    std::vector<std::string> events_;
    std::vector<int> times_;
};
