/*
 * Clicks through the game setup screen at fixed pixel positions and checks what this leaves in the
 * global pilot, selection and settings. Arrive enters the screen afresh, and each Click feeds a
 * press and a release, runs one frame and clears the clicks. The choices live twice, in the
 * current selection and in that of each career, and several tests change one and watch the other.
 * The options test calls DoGameOptionsPage directly, and the last test checks how joinable games
 * are sorted without any screen.
 */
#include <gmock/gmock.h>

#include "frontend/game/lobby/session_list.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/setup_choices.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screens.h"
#include "game_test.h"

namespace {

class SetupScreen : public GameTest {
protected:
    SetupScreen()
    {
        // An entry is a number, a file and a title. The star marks mission 12 as one that the
        // pilot has not got to yet, so with this list only mission 1 can be chosen.
        home.Put("home/train/tovan.lst",
                 "1\n2loosecorks.zun\nLoose Corks\n12\n* 0 0 4fogsignal.zun\nFog Signal\n");
    }
    static void Arrive()
    {
        // Any switch asked for earlier is dropped, so that IsNextScreen speaks only of what
        // happens from here on.
        SwitchScreen({});
        RunGameSetupScreen(0);
    }
    // The values are the button codes of the events: 0 is left and 1 is right.
    enum Button { kLeft, kRight };
    static void Click(ScreenPoint at, Button button = kLeft)
    {
        // The events carry no position, so the mouse has to be in place before them.
        SetFrontMousePos(at);
        for (const auto kind : {platform::EventKind::ButtonDown, platform::EventKind::ButtonUp})
            HandleFrontEvent({.kind = kind, .code = static_cast<std::uint8_t>(button)});
        RunGameSetupScreen(1);
        // Without this the same click would count again in the next frame.
        ClearClicks();
    }
    // The types stand 28 pixels apart from 126 down, so row 3 is clicked at 210.
    static void ClickType(int row) { Click({32, 126 + 28 * row}); }
};

TEST_F(SetupScreen, StepsThroughTheMissionsThatAreOpen)
{
    // These are the numbers in the list below. Mission 12 stands between 2 and 5 but is not open,
    // so stepping has to pass over it.
    enum { kLooseCorks = 1, kSoftBite = 2, kCourse = 5 };
    home.Put("home/train/tovan.lst",
             "1\n2loosecorks.zun\nLoose Corks\n2\n8softbite.zun\nSoft Bite\n"
             "12\n* 0 0 4fogsignal.zun\nFog Signal\n5\n1traincourse.zun\nThe Training Course\n");
    Arrive();
    std::vector<int> seen{GetSelectedMissionId()};
    // A click on the type that is already chosen steps to its next mission: 1, 2, 5 and round to
    // 1. The right button steps back, from 1 to 5.
    for (int i = 0; i < 3; ++i) {
        ClickType(0);
        seen.push_back(GetSelectedMissionId());
    }
    EXPECT_THAT(seen, testing::ElementsAre(kLooseCorks, kSoftBite, kCourse, kLooseCorks));
    Click({32, 126}, kRight);
    EXPECT_EQ(GetSelectedMissionId(), kCourse);
}

// A mission that the pilot has not got to, or that has gone from its list, makes room for another.
TEST_F(SetupScreen, OffersWhatCanBeFlown)
{
    // 0 is no mission, 12 is not open yet and 99 is not in the list. The number goes into the
    // career, because arriving takes the choice from there.
    for (const int missing : {0, 12, 99}) {
        pilot.Career().selection.mission_id[GameType::Training] = missing;
        Arrive();
        EXPECT_EQ(GetSelectedMissionId(), 1) << missing;
    }
    ClickType(1);
    EXPECT_EQ(selection.fault, "");
}

TEST_F(SetupScreen, KeepsTheCareersApart)
{
    Arrive();
    // This click chooses the combat missions, and the next one on the same row steps to the second
    // of them.
    ClickType(3);
    Click({32, 126 + 28 * 3});  // the second combat mission
    const int mission = GetSelectedMissionId();
    // The other career takes over the game type, and the mission as well because its list has it.
    Click({32, 346});
    EXPECT_EQ(pilot.career_faction, Faction::Kelmarin);
    EXPECT_EQ(pilot.selection.game_type, GameType::Combat);
    EXPECT_EQ(GetSelectedMissionId(), mission) << "both careers have it";
    ClickType(0);
    // Back in the first career the type is again carried over, now Training, but the mission is
    // this career's own. The Kelmarin career keeps what it had when it was left.
    Click({32, 318});
    EXPECT_EQ(pilot.selection.game_type, GameType::Training);
    EXPECT_EQ(GetSelectedMissionId(), 1);
    EXPECT_EQ(pilot.careers[Faction::Kelmarin].selection.game_type, GameType::Training);
}

// One career was left in the middle of a campaign.
TEST_F(SetupScreen, EndsTheSequenceOfACareer)
{
    Arrive();
    ClickType(3);
    // The reference points at the career that is not active, so the unfinished campaign comes to
    // light only when the click below switches to it.
    SavedSelection& saved = pilot.careers[Faction::Kelmarin].selection;
    saved.sequence_flag = 1;
    // 21 is what the campaign has put in place of the pilot's own choice, and previous_selection
    // holds the 3 that must come back.
    saved.mission_id[GameType::Training] = 21;
    saved.previous_selection = 3;
    Click({32, 346});
    EXPECT_EQ(pilot.selection.game_type, GameType::Combat);
    EXPECT_EQ(pilot.selection.mission_id[GameType::Training], 3);
    // The flag must go from both copies, or the ended sequence would return with the next change
    // of career.
    EXPECT_FALSE(pilot.selection.sequence_flag || saved.sequence_flag);
}

TEST_F(SetupScreen, DropsOptionsThatAGameDoesNotHave)
{
    enum { kFreeCraft = 3, kLoserChooses = 2, kHostForAll = 2, kUnlimited = 2, kAsPlanned = 255 };
    Arrive();
    ClickType(5);
    // Row 5 knows this difficulty and row 4 does not, so the change puts it back to 0. In the same
    // way row 3 does not know the choosing loser that row 4 allows.
    settings.game.difficulty = kFreeCraft;
    ClickType(4);
    EXPECT_EQ(settings.game.difficulty, 0);
    settings.game.random_setup = kLoserChooses;
    ClickType(3);
    EXPECT_EQ(settings.game.random_setup, 0);

    selection.play_mode = PlayMode::Host;
    // The play mode has changed, so the screen is entered again before the options of a hosted
    // game are tried.
    Arrive();
    ClickType(1);
    settings.game.craft_selection = kHostForAll;
    settings.game.craft_waves = kUnlimited;
    settings.game.mission_time_limit = 7;
    // Rows 1 and 2 share these options, so they survive this step. Row 3 does not offer them in
    // this form and sets each to its own default.
    ClickType(2);
    EXPECT_EQ(settings.game.mission_time_limit, 7);
    EXPECT_EQ(settings.game.craft_selection, kHostForAll);
    ClickType(3);
    EXPECT_EQ(settings.game.mission_time_limit, kAsPlanned);
    EXPECT_EQ(settings.game.craft_selection, 1);
    EXPECT_EQ(settings.game.craft_waves, 1);
}

TEST_F(SetupScreen, ComesBackFromASequence)
{
    // The 2 is a marker that the tournament must give back when it ends.
    pilot.selection.mission_id[GameType::Melee] = 2;
    Select(GameType::Tournament, 1);
    ASSERT_TRUE(StartMissionSequence());
    // The career now holds the running tournament too, as if the player had left in the middle.
    // Arriving has to undo it in both copies.
    SaveSelection(pilot.Career().selection);
    Arrive();
    EXPECT_EQ(pilot.selection.game_type, GameType::Tournament);
    EXPECT_EQ(pilot.selection.mission_id[GameType::Melee], 2);
    EXPECT_FALSE(pilot.selection.sequence_flag || pilot.Career().selection.sequence_flag);
}

TEST_F(SetupScreen, SaysWhyAMissionCannotBeFlown)
{
    const auto start_in_vain = [this] {
        Arrive();
        // A message box can be seen only by the time it takes: it waits for the key that comes
        // after 500 ms, so the clock must have moved.
        const std::uint32_t start = platform::NowMs();
        After(500, MakeKey(kEnter));
        Click({40, 437});
        EXPECT_GT(platform::NowMs(), start) << "no box has waited";
        EXPECT_FALSE(IsNextScreen(RunTeamSetupScreen));
    };
    home.Put("home/train/2loosecorks.zun", "no mission");
    start_in_vain();
    // Now there is no mission at all to choose, which must also end in a box and not in the team
    // screen.
    home.Put("home/train/tovan.lst", "");
    start_in_vain();
}

// Five rows stand in a column.
TEST_F(SetupScreen, OffersTheOptionsOfAGameWithOthers)
{
    using enum platform::EventKind;
    GameOptions& game = settings.game;
    // Each case sets an option, clicks its row once and expects the next value. The time limit
    // shows that the values form a ring: a left click leads from 0 to the planned limit and from
    // there to 1, a right click from 0 back to 20.
    const struct {
        GameType::Code type;
        int row;
        Button button;
        // The pointer lets one loop set and read options that lie in different structures.
        std::uint8_t* option;
        int from, to;
    } cases[] = {
        {GameType::Melee, 0, kLeft, &game.require_password, 0, 1},
        {GameType::Melee, 1, kLeft, &game.difficulty, 2, 0},
        {GameType::Combat, 1, kLeft, &settings.combat_balance, 2, 3},
        {GameType::Melee, 2, kLeft, &game.mission_time_limit, 0, kPlannedTimeLimit},
        {GameType::Melee, 2, kLeft, &game.mission_time_limit, kPlannedTimeLimit, 1},
        {GameType::Melee, 2, kRight, &game.mission_time_limit, 0, 20},
        {GameType::Melee, 3, kLeft, &game.last_time_limit, 0, 1},
        {GameType::Melee, 3, kLeft, &game.last_time_limit, 10, 0},
        {GameType::Melee, 5, kLeft, &settings.ai_opponents, 0, 1},
        {GameType::Melee, 6, kLeft, &game.craft_selection, 1, CraftSelection::HostForAll},
        {GameType::Combat, 5, kLeft, &game.craft_selection, 1, CraftSelection::Nobody},
        {GameType::Combat, 7, kLeft, &game.craft_waves, 1, 0},
        {GameType::Battle, 5, kLeft, &game.random_setup, 1, RandomSetup::LoserChooses},
        {GameType::Campaign, 4, kLeft, &game.locate_players, 0, 1},
    };
    selection.play_mode = PlayMode::Host;
    for (const auto& [type, row, button, option, from, to] : cases) {
        Select(type, 1);
        *option = static_cast<std::uint8_t>(from);
        // Row 6 is the second in the second column: 6 / 5 gives x = 374 and 6 % 5 gives y = 350.
        SetFrontMousePos({200 + row / 5 * 174, 336 + row % 5 * 14});
        for (const auto kind : {ButtonDown, ButtonUp})
            HandleFrontEvent({.kind = kind, .code = static_cast<std::uint8_t>(button)});
        DoGameOptionsPage();
        ClearClicks();
        EXPECT_EQ(*option, to) << "type " << type << ", row " << row;
    }
}

TEST(SessionList, PutsFirstTheGamesThatCanBeJoined)
{
    const auto game = [](const char* name, int free_places, bool in_flight, std::int32_t version) {
        SessionListEntry entry{.found = {}, .free_places = free_places, .version = version};
        entry.found.name = name;
        entry.in_flight = in_flight;
        return entry;
    };
    // Each entry belongs above the one after it. A game with 1 free place stands before one with
    // 7, so it matters only that there is room. A game that has not been asked yet may have room
    // and goes to the top.
    const SessionListEntry in_order[] = {
        game("not asked", SessionListEntry::kNotAsked, false, kGameVersion),
        game("Aldis", 1, false, kGameVersion),
        game("Berit", 7, false, kGameVersion),
        game("A full one", 0, false, kGameVersion),
        game("A flying one", 3, true, kGameVersion),
        game("A later version", 3, false, kGameVersion + 1)};
    // Asking both ways round shows that the order is strict, as sorting needs it.
    for (std::size_t i = 1; i < std::size(in_order); ++i) {
        EXPECT_TRUE(IsSessionAbove(in_order[i - 1], in_order[i])) << i;
        EXPECT_FALSE(IsSessionAbove(in_order[i], in_order[i - 1])) << i;
    }
}

}  // namespace
