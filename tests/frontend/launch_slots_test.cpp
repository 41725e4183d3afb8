/*
 * Checks how BuildLaunchSlots turns the lobby, the mission's flight groups and the pilot's record
 * into launch slots. The fixture seats the lone player in a training mission and keeps a pointer
 * to the player's group, which the tests change at will. Launch then puts in the player's choices,
 * builds the slots and returns the first. That pointer leads into selection.mission, so it must be
 * looked up again after another mission is loaded.
 */
#include "frontend/game/briefing/launch_slots.h"

#include <algorithm>
#include <gmock/gmock.h>

#include "base/bytes.h"
#include "frontend/game/setup/sequences.h"
#include "game_test.h"

namespace {

class LaunchSlots : public GameTest {
protected:
    // The player has the first place of team 0, with the mission's first group for players.
    LaunchSlots()
    {
        Select(GameType::Training, 1);
        // The cast is allowed because selection itself is not const; the tests write to the group
        // through this pointer.
        group_ = const_cast<FlightGroupRecord*>(FindPlayerGroup(selection.mission));
        lobby.teams[0][0] = kSoloPlayerId;
        ResetLaunchSlots();
    }
    // Builds the slots for a player with these choices. The name, id and rank in the argument are
    // ignored, so a test can leave them empty.
    const LaunchSlot& Launch(const LobbyPlayer& choice)
    {
        LobbyPlayer& self = lobby.players[0];
        // This must be a copy, since the next line overwrites the player whose id and rank are put
        // back below.
        const LobbyPlayer before = self;
        self = choice;
        SetText(self.name, "Thirteen long");
        self.id = before.id;
        self.rank = before.rank;
        const auto& groups = selection.mission.groups;
        // The lobby wants the group's index, which is its distance from the start of the mission's
        // groups.
        lobby.flight_groups[0][0] = static_cast<std::int32_t>(group_ - groups.data());
        BuildLaunchSlots();
        return pilot.slots[0];
    }

    FlightGroupRecord* group_;
};

TEST_F(LaunchSlots, CarryWhatTheGroupOffers)
{
    std::ranges::fill(group_->craft_choices, std::uint8_t{0});
    // Place 1 is now the only craft on offer, so choice 1 is kept, while 3, which is empty, and 77
    // give -1. With an explicit craft the list does not count, and choice 3 stays.
    group_->craft_choices[1] = 6;
    const struct {
        std::int32_t explicit_craft, choice, launched;
    } cases[] = {{0, 1, 1}, {0, 3, -1}, {0, 77, -1}, {0, -1, -1}, {5, 3, 3}};
    for (const auto& [explicit_craft, choice, launched] : cases) {
        const LaunchSlot& slot = Launch({{}, 0, 0, explicit_craft, choice, 0, 2, 1});
        EXPECT_EQ(slot.craft_choice, launched) << choice;
        EXPECT_EQ(slot.warhead_choice, -1);
        EXPECT_EQ(slot.beam_choice, 1);
        EXPECT_EQ(slot.countermeasure_choice, 0);
        // The name has 13 characters and a slot keeps 12.
        EXPECT_EQ(GetText(slot.name), "Thirteen lon");
        EXPECT_EQ(slot.player_id, kSoloPlayerId);
    }
    EXPECT_EQ(pilot.slots[1].player_id, 0);
}

TEST_F(LaunchSlots, NeverNameAGroupOfAnotherMission)
{
    lobby.teams[0][0] = 0;
    // A group left in the slot by an earlier mission must not survive when nobody is seated, so 47
    // has to become 0.
    pilot.slots[0].flight_group = 47;
    EXPECT_EQ(Launch({}).flight_group, 0);
}

// The training course is not scored, so nothing else would clear them before its debriefing.
TEST_F(LaunchSlots, ForgetTheAwardAndThePromotionOfTheFlightBefore)
{
    for (CareerBlock& career : pilot.careers) career.last_mission_award = 6;
    pilot.promotion_flag = 1;
    Launch({});
    EXPECT_EQ(pilot.Career().last_mission_award, 0);
    EXPECT_EQ(pilot.promotion_flag, 0);
}

TEST_F(LaunchSlots, ChooseTheCareer)
{
    // In training the career follows the side of the group. In a melee it follows the craft: 14
    // counts for Tovan and 6 for Kelmarin, whatever the group's side, and an explicit craft
    // outweighs the group's own, so 2 instead of 6 gives Tovan.
    const struct {
        GameType::Code type;
        std::uint8_t iff, own_craft;
        std::int32_t explicit_craft;
        Faction::Code career;
    } cases[] = {{GameType::Training, Faction::Kelmarin, 1, 0, Faction::Kelmarin},
                 {GameType::Training, Faction::Tovan, 6, 0, Faction::Tovan},
                 {GameType::Melee, Faction::Kelmarin, 14, 0, Faction::Tovan},
                 {GameType::Melee, Faction::Tovan, 6, 0, Faction::Kelmarin},
                 {GameType::Melee, Faction::Tovan, 6, 2, Faction::Tovan}};
    for (const auto& [type, iff, own_craft, explicit_craft, career] : cases) {
        pilot.selection.game_type = type;
        // Six different numbers show which places are copied into the career's empty list:
        // training copies just the first, 11, and a melee the second and third, 12 and 13.
        pilot.selection.mission_id = {11, 12, 13, 14, 15, 16};
        for (CareerBlock& block : pilot.careers) block.selection.mission_id = {};
        group_->iff = iff;
        group_->craft_code = own_craft;
        Launch({{}, 0, 0, explicit_craft, -1, 0, 0, 0});
        EXPECT_EQ(pilot.career_faction, career);
        EXPECT_THAT(pilot.careers[career].selection.mission_id,
                    type == GameType::Training ? testing::ElementsAre(11, 0, 0, 0, 0, 0)
                                               : testing::ElementsAre(0, 12, 13, 0, 0, 0));
    }
}

TEST_F(LaunchSlots, EnterATournament)
{
    constexpr int kTeams = 8;
    // The sequence names two missions, which is where the member count of 2 below comes from.
    home.Put("home/tourn/4autumnround.seq", "2\n8eightlanterns.zun\n8castandcount.zun\n");
    settings.ai_opponents = 0;
    for (const PlayMode mode : {PlayMode::Solo, PlayMode::Host}) {  // whom nobody has joined
        selection.play_mode = mode;
        Select(GameType::Tournament, 1);
        ASSERT_TRUE(StartMissionSequence());
        // Select has loaded another mission, so the old pointer no longer stands for the player's
        // group.
        group_ = const_cast<FlightGroupRecord*>(FindPlayerGroup(selection.mission));
        Launch({});
        const TournamentState& tournament = pilot.tournament;
        EXPECT_EQ(tournament.member_count, 2);
        EXPECT_EQ(tournament.player_count, 1);
        EXPECT_EQ(tournament.team_count, kTeams);
        // There are ten entries for eight teams, so exactly two must be marked as absent. The
        // teams without a player are present even though computer opponents are off.
        EXPECT_EQ(std::ranges::count(tournament.entries, -1, &TournamentEntry::presence),
                  10 - kTeams);
    }
}

}  // namespace
