// Which flight group, craft and weapons a player gets. The pictures stay in
// build/pictures/flight_choice/.
#include <algorithm>
#include <gmock/gmock.h>

#include "base/bytes.h"
#include "ended_flights.h"
#include "frontend/game/briefing/flight_group_choice.h"
#include "frontend/game/craft/craft_choice.h"
#include "game_test.h"

using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

// Three players in a team with six flight groups.
class FlightGroups : public GameTest {
protected:
    // Puts players 5, 6 and 7 in the first three places of team 1, none of them with a group yet.
    FlightGroups()
    {
        constexpr int kLampsOut = 4;
        Select(GameType::Combat, kLampsOut);
        pilot.selection.team = 1;
        lobby.teams[1] = {5, 6, 7};
        lobby.flight_groups = kNoGroups;
    }
    // Returns which of the team's groups each player has.
    static std::vector<std::ptrdiff_t> GetChosen()
    {
        // Choices are stored as indices into the mission's groups; this turns them into places in
        // the team's own list. A choice that isn't in the list gives the list's size, so 6 stands
        // for no group while the team has six.
        const auto groups = GetTeamGroups(1);
        std::vector<std::ptrdiff_t> chosen;
        for (std::size_t place = 0; place < 3; ++place)
            chosen.push_back(std::ranges::find(groups, lobby.flight_groups[1][place]) -
                             groups.begin());
        return chosen;
    }
};

TEST_F(FlightGroups, GoToThoseWhoHaveNone)
{
    EXPECT_FALSE(AreOwnTeamFlightGroupsChosen());
    AssignFlightGroups();
    EXPECT_THAT(GetChosen(), ElementsAre(0, 1, 2));
    EXPECT_TRUE(AreOwnTeamFlightGroupsChosen());

    // The first and third players lose their groups and the second takes the team's first one.
    // Assigning then fills the gaps in order with the groups still free, 1 and 2, and leaves the
    // second player's 0 alone.
    ChooseFlightGroup(0, kNoGroup);
    ChooseFlightGroup(2, 255);  // no group, as another machine sends it
    ChooseFlightGroup(1, static_cast<std::int32_t>(GetTeamGroups(1)[0]));
    EXPECT_FALSE(AreOwnTeamFlightGroupsChosen());
    AssignFlightGroups();
    EXPECT_THAT(GetChosen(), ElementsAre(1, 0, 2)) << "nobody's group is given away";

    ClearFlightGroupChoices();
    EXPECT_THAT(GetChosen(), ElementsAre(6, 6, 6));
    // A group with player_group 0 is no longer offered to players, which cuts the list from six to
    // three. With as many groups as players, each random draw must hand out all three, so a group
    // given twice would show.
    for (auto& group : selection.mission.groups)
        if (group.team == 1 && group.player_group > 9) group.player_group = 0;
    ASSERT_EQ(GetTeamGroups(1).size(), 3u);
    for (int i = 0; i < 20; ++i) {
        ChooseFlightGroupsRandomly();
        EXPECT_THAT(GetChosen(), UnorderedElementsAre(0, 1, 2));
    }
}

// The solo player holds the first group of team 0. Tests edit that group in place and then call
// InitCraftChoices, which builds the offers from it, so edits made after that call don't show
// until the next one.
class CraftChoices : public GameTest {
protected:
    static FlightGroupRecord& TakeGroup()
    {
        constexpr int kLooseCorks = 1;
        Select(GameType::Training, kLooseCorks);
        const std::size_t first = GetTeamGroups(0).front();
        lobby.teams[0][0] = kSoloPlayerId;
        lobby.flight_groups[0][0] = static_cast<std::int32_t>(first);
        return selection.mission.groups[first];
    }
    static std::vector<int> GetCraft()
    {
        std::vector<int> craft;
        for (const CraftOffer& offer : craft_choice.craft.offers) craft.push_back(offer.craft_code);
        return craft;
    }

    FlightGroupRecord& group = TakeGroup();
};

TEST_F(CraftChoices, ComeFromTheGroup)
{
    // The group's own craft, 2, comes first and is not repeated later. Mode 0 offers nothing else,
    // and mode 4 adds the group's list, where the 0 between 7 and 1 is passed over and does not
    // end it.
    const struct {
        std::uint8_t mode;
        std::vector<int> craft;
    } cases[] = {{0, {2}},
                 {1, {2, 14, 1, 3, 4, 5, 6, 7, 8, 16}},
                 {2, {2, 14, 1, 3, 4}},
                 {3, {2, 5, 6, 7, 8, 16}},
                 {4, {2, 7, 1}}};
    group.craft_code = 2;
    const std::uint8_t listed[] = {7, 0, 1};
    std::ranges::copy(listed, group.craft_choices);
    for (const auto& [mode, craft] : cases) {
        group.craft_choice_mode = mode;
        InitCraftChoices();
        EXPECT_EQ(GetCraft(), craft);
    }

    // Mode 4 is still set from the last case, so the offers are 2, 7 and 1. Wave size 3 sits at
    // index 2 of the group's list, the place of craft 1 with the 0 counted.
    group.choice_wave_size[2] = 3;
    group.warhead_code = 0;
    const std::uint8_t warheads[] = {0, 10, 2};
    std::ranges::fill(group.warhead_choices, std::uint8_t{0});
    std::ranges::copy(warheads, group.warhead_choices);
    group.beam_code = 1;
    InitCraftChoices();
    // Stepping back from the first offer wraps round to the last one, craft 1.
    craft_choice.craft.Step(false);
    EXPECT_EQ(craft_choice.craft.Get().wave_size, 3);
    EXPECT_EQ(GetChosenWarhead(), 0);
    craft_choice.warhead.Step(true);
    EXPECT_EQ(GetChosenWarhead(), 2);
    craft_choice.warhead.Step(true);
    EXPECT_EQ(GetChosenWarhead(), 3);
    EXPECT_EQ(GetChosenBeam(), 0) << "this craft carries none";
    craft_choice.craft.Step(false);
    EXPECT_EQ(GetChosenBeam(), 1);

    craft_choice.craft.Step(true);
    LobbyPlayer& player = lobby.players[0];
    // Craft 1 is chosen again here. What is stored is its place counted from zero, 2, and not its
    // code.
    StoreCraftChoices(player);
    EXPECT_THAT((std::array{player.explicit_craft, player.craft_choice, player.warhead_choice}),
                ElementsAre(0, 2, 3));
}

TEST_F(CraftChoices, KeepToTheFactionOfATournament)
{
    enum { kAll = 1, kTovan, kKelmarin };
    // For member 1, mode kAll shrinks to the craft of the pilot's faction, the same set that mode
    // 2 gives. Own craft 6 is not among them, so it is dropped and craft 1 is chosen, though 14 is
    // listed first. Member 0 is not limited, and neither is a group whose mode is kKelmarin.
    const struct {
        std::uint8_t own, mode;
        std::int32_t member;
        std::vector<int> craft;
        int chosen;
    } cases[] = {{6, kAll, 0, {6, 14, 1, 2, 3, 4, 5, 7, 8, 16}, 6},
                 {6, kAll, 1, {14, 1, 2, 3, 4}, 1},
                 {2, kAll, 1, {2, 14, 1, 3, 4}, 2},
                 {6, kKelmarin, 1, {6, 5, 7, 8, 16}, 6}};
    pilot.selection.sequence_flag = 1;
    pilot.selection.game_type = GameType::Melee;
    pilot.career_faction = Faction::Tovan;
    for (const auto& [own, mode, member, craft, chosen] : cases) {
        pilot.tournament.member_index = member;
        group.craft_code = own;
        group.craft_choice_mode = mode;
        InitCraftChoices();
        EXPECT_EQ(GetCraft(), craft);
        EXPECT_EQ(GetChosenCraftCode(), chosen);
    }
}

TEST(FlightChoice, IsWhatIsFlown)
{
    // The script drags the player from one group to another, then picks craft, warhead and
    // countermeasure. Two clicks forward and one back leave the warhead one step on. Going on to
    // the review and back must leave the craft page as it was, which the last comparison checks.
    constexpr std::string_view kScript = R"(
arguments skipintro nofullscreen
at 1000 type "Issa"
key Return
after 1500 click 202 23
after 1500 click 32 210          # combat
after 500 click 40 437
after 1500 picture assignment
press 260 292                    # from Tench to Dace
after 200 move 270 326
after 200 release 270 326
after 200 picture dropped
click 32 318
after 1500 picture map
click 40 437
after 1500 picture craft
click 32 126                     # the second craft further on
after 100 click 32 126
after 100 click 32 182           # the second warhead further on, and one back
after 100 click 32 182
after 100 click right 32 182
after 100 click 32 238
after 500 picture chosen
click 100 30                     # a look at others, and back
after 1000 click 32 318
after 500 picture review
click 130 459
after 1500 picture back
click 40 437
after 8000 close window
expect picture dropped unlike assignment in 235 284 100 17
expect picture chosen unlike craft in 84 107 350 300
expect picture back like chosen in 150 150 280 250
)";
    // Each flight uses up one outcome, so this list allows for exactly one flight.
    EndedFlights flights({true});
    const ScriptedRun run =
        PlayScriptText(kScript, "build/pictures/flight_choice", [&](auto arguments) {
            // The list is written before the program starts, so that it is there when the menus
            // are used.
            PutPlayersFile("combat\\tovan.lst", "4\n8lampsout.zun\nLamps Out\n");
            return flights.Run(arguments);
        });
    for (const std::string& fault : run.faults) ADD_FAILURE() << fault;
    // This must stop the test on failure, because groups[0] is read next.
    ASSERT_EQ(flights.groups.size(), 1u);
    enum { kHackle = 1, kTorpedo = 4, kJammer = 1 };
    // The record was copied from the world during the flight, so it shows that the choices got
    // from the menus into the mission.
    const FlightGroupRecord& flown = flights.groups[0];
    EXPECT_EQ(GetText(flown.name), "Dace");
    EXPECT_EQ(flown.craft_code, kHackle);
    EXPECT_EQ(flown.warhead_code, kTorpedo);
    EXPECT_EQ(flown.countermeasure, kJammer);
    // A plain TEST has no fixture to tidy up after it, and the pilot is global state that later
    // tests would see.
    ClearPilot();
}

}  // namespace
