// A campaign over several evenings: the program ends after each mission, and goes on with the next.
// The pictures stay in build/pictures/campaign/.
#include <gmock/gmock.h>

#include "ended_flights.h"
#include "profile/pilot_files.h"

using testing::ElementsAre;

namespace {

TEST(Campaign, GoesOnAfterARestart)
{
    // Each "arguments" line starts the program anew. The last lines compare pictures: a campaign
    // under way must look different from a new one, and a finished one must look like a new one
    // again.
    constexpr std::string_view kScript = R"(
arguments skipintro nofullscreen
at 1000 type "Issa"
key Return
after 1500 click 202 23
after 1500 click 32 266
after 300 picture campaign
click 130 459
# The film before it.
after 1000 key Space
after 8000 picture won
click 40 437
after 1000 click 40 437
after 1000 click 40 437
after 8000 picture lost
click 40 437
after 1000 click 40 437
after 1000 click 40 437
after 8000 close window

arguments skipintro nofullscreen
after 3000 click 202 23
after 1500 picture stored
click 130 459
after 8000 key Space
after 1000 picture over
close window

arguments skipintro nofullscreen
after 3000 click 202 23
after 1500 picture again
close window
expect picture stored unlike campaign
expect picture won unlike lost
expect picture again like campaign
)";
    EndedFlights flights({true, false, true, true});
    // The sequence of three missions is put in place before the flights run, so each start finds
    // the same campaign.
    const ScriptedRun run = PlayScriptText(kScript, "build/pictures/campaign", [&](auto arguments) {
        PutPlayersFile("campaign\\4thecloseddoor.seq",
                       "3\n4twoluggers.zun\n4fogsignal.zun\n4thelongcut.zun\n");
        return flights.Run(arguments);
    });
    for (const std::string& fault : run.faults) ADD_FAILURE() << fault;
    // The results given above are used up in order across the restarts. Mission 12 comes twice
    // because its first flight, the second result, was lost.
    EXPECT_THAT(flights.missions, ElementsAre(11, 12, 12, 13));
    const CampaignResult& record = pilot.careers[Faction::Tovan].solo_campaigns[1];
    EXPECT_EQ(record.completed, 1);
    // The third of three members was reached, and nothing is left stored, which is why the
    // campaign is offered from its beginning again.
    EXPECT_EQ(record.furthest_member, 3);
    EXPECT_EQ(pilot.solo_campaigns[1].stored, 0);
    // The pilot is global and would otherwise be carried into later tests.
    ClearPilot();
}

}  // namespace
