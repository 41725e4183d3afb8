// Battles and tournaments from the first mission to the last: each debriefing leads on to the next.
// The pictures stay in build/pictures/battle_choice/ and build/pictures/tournament/.
#include <gmock/gmock.h>
#include <set>

#include "ended_flights.h"
#include "profile/pilot_files.h"

using testing::_;
using testing::ElementsAre;

namespace {

TEST(Battle, LetsTheLoserChoose)
{
    // Each round of three clicks on 40, 437 passes the set-up, flight group and craft. The 8
    // seconds after it leave time for the flight to end and the debriefing to appear. The last
    // check compares just the given rectangle, where the choice must have changed the picture.
    constexpr std::string_view kScript = R"(
arguments skipintro nofullscreen
at 1000 type "Issa"
key Return
after 1500 click 202 23
after 1500 click 32 238
after 300 click 208 350          # two wins are enough
after 100 click 208 350
after 100 click 208 364          # the loser chooses
after 100 click 208 364
after 300 picture setup
click 40 437
after 1000 click 40 437          # flight group and craft stay as they are
after 1000 click 40 437
after 8000 picture lost
click 40 437
after 1500 picture choice
click 425 121
after 500 picture list
click 200 217                    # the last of them
after 500 picture chosen
click 40 437
after 1000 click 40 437
after 1000 click 40 437
after 8000 picture won
click 40 437                     # a winner has no choice
after 1000 click 40 437
after 1000 click 40 437
after 8000 picture over
click 130 459
after 1500 picture back
close window
expect picture choice unlike chosen in 84 112 330 190
)";
    // The flights end as lost, won, won. With two wins needed, the battle is over after the third,
    // and the loss comes first so that the pilot gets to choose.
    EndedFlights flights({false, true, true});
    const ScriptedRun run =
        PlayScriptText(kScript, "build/pictures/battle_choice", [&](auto arguments) {
            PutPlayersFile("battle\\4thenarrows.seq",
                           "7\n8iceforthestair.zun\n8therightcask.zun\n8lampwatch.zun\n"
                           "8eelground.zun\n8strandedfrigate.zun\n8tarandtinder.zun\n"
                           "8lampsout.zun\n");
            return flights.Run(arguments);
        });
    for (const std::string& fault : run.faults) ADD_FAILURE() << fault;
    // This is the mission's number and not its place in the file, where it stands seventh.
    constexpr int kLampsOut = 4;
    const auto& missions = flights.missions;
    // Just the second mission was picked by the script, so the first and third may be any, as long
    // as none comes twice.
    EXPECT_THAT(missions, ElementsAre(_, kLampsOut, _));
    EXPECT_EQ(std::set(missions.begin(), missions.end()).size(), 3u) << "each mission comes once";
    EXPECT_EQ(pilot.careers[Faction::Tovan].solo_battles[1].won, 1);
    // Nothing of the finished battle may be left to be continued.
    EXPECT_EQ(pilot.solo_battles[1].stored, 0);
    ClearPilot();
}

// Wins all three flights of a tournament and looks at the standings in between. At the end the
// set-up page must look as it did before the start, within the rectangle that the script names.
TEST(Tournament, NamesItsWinner)
{
    constexpr std::string_view kScript = R"(
arguments skipintro nofullscreen
at 1000 type "Issa"
key Return
after 1500 click 202 23
after 1500 click 32 182
after 300 picture setup
click 130 459                    # at once; so are the others
after 8000 picture first
click 32 182
after 300 picture standings
click 40 437
after 8000 picture second
click 40 437
after 8000 picture over
click 32 126
after 300 picture numbers
click 130 459
after 1500 picture back
close window
expect picture back like setup in 84 90 350 240
)";
    EndedFlights flights({true, true, true});
    const ScriptedRun run =
        PlayScriptText(kScript, "build/pictures/tournament", [&](auto arguments) {
            PutPlayersFile("tourn\\4autumnround.seq",
                           "3\n8eightlanterns.zun\n8castandcount.zun\n8eightlanterns.zun\n");
            return flights.Run(arguments);
        });
    for (const std::string& fault : run.faults) ADD_FAILURE() << fault;
    // A tournament keeps to the order of its file and may repeat a mission: the first and third
    // lines name the same one.
    EXPECT_THAT(flights.missions, ElementsAre(1, 2, 1));
    EXPECT_EQ(pilot.careers[Faction::Tovan].solo_tournaments[1].finished, 1);
    // Comes after the checks, which still read the global pilot.
    ClearPilot();
}

}  // namespace
