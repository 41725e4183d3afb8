// A campaign over several evenings: the program ends after each mission, and goes on with the next.
// The pictures stay in build/pictures/campaign/.
#include <gmock/gmock.h>

#include "frontend/ui/front_display.h"
#include "platform/window.h"
#include "profile/pilot_files.h"
#include "profile/pilot_record.h"
#include "program.h"
#include "support/scripted_player.h"
#include "world/world.h"

using testing::ElementsAre;

namespace {

// Every flight ends after two seconds, as it is to end.
class Flights {
public:
    explicit Flights(std::vector<bool> outcomes) : outcomes_(std::move(outcomes)) {}

    int Run(std::span<const std::string> arguments)
    {
        auto& on_present = platform::GetWindowHooks().on_present;
        const auto show = on_present;
        on_present = [&, show](const std::uint16_t* pixels, int width, int height) {
            show(pixels, width, height);
            if (!AreMenusShown()) EndWhenDue();
        };
        const int status = RunProgram(arguments);
        on_present = show;
        return status;
    }

    std::vector<int> missions;  // their numbers

private:
    void EndWhenDue()
    {
        constexpr int kTwoSeconds = 500;
        if (flight_clock.last_sim_tick < kTwoSeconds || world.mission.over) return;
        const bool won = outcomes_[missions.size()];
        missions.push_back(pilot.selection.mission_id[GameType::Training]);
        world.mission.outcome[pilot.selection.team][kPrimaryGoals] =
            won ? GoalOutcome::Complete : GoalOutcome::Failed;
        world.mission.over = 1;
    }

    std::vector<bool> outcomes_;
};

TEST(Campaign, GoesOnAfterARestart)
{
    constexpr std::string_view kScript = R"(
arguments skipintro nofullscreen
at 1000 type "Issa"
key Return
after 1500 click 202 23
after 1500 click 32 266
after 300 picture campaign
click 130 459
after 1000 key Space
after 9000 picture first
close window

arguments skipintro nofullscreen
after 3000 click 202 23
after 1500 picture stored
click 130 459
after 1000 key Space
after 9000 close window

arguments skipintro nofullscreen
after 3000 click 202 23
after 1500 click 130 459
after 1000 key Space
after 9000 close window

arguments skipintro nofullscreen
after 3000 click 202 23
after 1500 click 130 459
after 1000 key Space
after 9000 close window

arguments skipintro nofullscreen
after 3000 click 202 23
after 1500 picture over
close window
expect picture stored unlike campaign
expect picture over like campaign
)";
    Flights flights({true, false, true, true});
    const ScriptedRun run = PlayScriptText(kScript, "build/pictures/campaign",
                                           [&](auto arguments) { return flights.Run(arguments); });
    for (const std::string& fault : run.faults) ADD_FAILURE() << fault;
    EXPECT_THAT(flights.missions, ElementsAre(11, 12, 12, 13));
    const CampaignResult& record = pilot.careers[Faction::Tovan].solo_campaigns[1];
    EXPECT_EQ(record.completed, 1);
    EXPECT_EQ(record.furthest_member, 3);
    EXPECT_EQ(pilot.solo_campaigns[1].stored, 0);
    ClearPilot();
}

}  // namespace
