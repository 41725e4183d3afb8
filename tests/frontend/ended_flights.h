// Flights that take no time to win or lose.
#pragma once

#include <algorithm>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "frontend/shared/selection.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_shell.h"
#include "platform/window.h"
#include "profile/pilot_record.h"
#include "program.h"
#include "support/scripted_player.h"
#include "world/world.h"

// Ends every flight after two seconds: the player wins those whose outcome is true.
class EndedFlights {
public:
    explicit EndedFlights(std::vector<bool> outcomes) : outcomes_(std::move(outcomes)) {}

    // Runs the whole program.
    int Run(std::span<const std::string> arguments)
    {
        int status = 0;
        Play([&] { status = RunProgram(arguments); });
        return status;
    }
    template <class Part>
    void Play(const Part& part)
    {
        auto& on_present = platform::GetWindowHooks().on_present;
        const auto show = on_present;
        on_present = [&, show](const std::uint16_t* pixels, int width, int height) {
            if (show) show(pixels, width, height);
            if (!AreMenusShown()) EndWhenDue();
        };
        part();
        on_present = show;
    }

    bool window_closes = false;             // and so ends the flight
    std::vector<int> missions;              // their numbers
    std::vector<FlightGroupRecord> groups;  // that the player flew in

private:
    void EndWhenDue()
    {
        constexpr int kTwoSeconds = 500;
        if (flight_clock.last_sim_tick < kTwoSeconds || world.mission.over) return;
        const bool won = outcomes_[missions.size()];
        missions.push_back(GetSelectedMissionId());
        groups.push_back(*std::ranges::find_if(
            world.groups, [](const FlightGroupRecord& group) { return group.player_slot == 0; }));
        world.mission.outcome[pilot.selection.team][kPrimaryGoals] =
            won ? GoalOutcome::Complete : GoalOutcome::Failed;
        if (window_closes)
            CloseFrontEnd();
        else
            world.mission.over = 1;
    }

    std::vector<bool> outcomes_;
};
