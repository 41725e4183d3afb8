// What can be read on the display pages. The tests look for texts in the pages' pixels.
#include "cockpit/pages/pages.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <optional>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "cockpit/messages/messages.h"
#include "net/player_table.h"
#include "player/keys.h"
#include "player/pages.h"
#include "player/reports.h"
#include "player/seats.h"
#include "player/views.h"
#include "profile/pilot_record.h"
#include "render/pixel_draw.h"
#include "render/text_output.h"
#include "shell/frame_render.h"
#include "support/flight_scene.h"
#include "support/pilot.h"
#include "support/test_mission.h"
#include "world/combat/ship_systems.h"
#include "world/message_numbers.h"
#include "world/mission/mission_codes.h"
#include "world/scoring/triggers.h"
#include "world/world.h"

namespace {

// Opens the display pages in a running mission and looks for words in the pixels they leave in the
// page buffer. FindText draws the wanted text into a buffer of its own, turns both sides into a
// pattern of ink and bare ground, and slides that pattern over the page; Shows asks just whether
// it was found. Tests change the world, the mission tables or the page states directly, or press
// keys, and the pages must be painted again before they are searched. The last test draws whole
// frames at three widths.
constexpr char kConvoy[] = R"(
[mission]
type training
[team 0 Kelmarin]
[team 1 Tovan]
[group Mallet]
craft Quoin 2
player 1
side kelmarin
[group Dace]
craft Hoy 3
team 1
side tovan
start 0 -320
goal primary identified special for 0
goal bonus attacked all points 4 within 1:05 for 0
goal bonus disabled all points -2 for 0
special 2 "Charts"
[group Rudd]
craft Coble
team 1
side tovan
start 20 -320
goal prevent captured for 0
goal primary destroyed for 0
failed "Rudd got away from us"
[goal 0 primary]
when (Dace destroyed half and craft Coble survives) and class fighter arrived
todo 1 "Half of the convoy must go"
)";

// Marks the pixels of the box that differ from the page's ground.
std::vector<bool> FindInk(const DrawTarget& target, const PixelWindow& box,
                          const std::uint8_t* ground)
{
    // The order is row by row, so boxes of equal size can be compared as plain vectors.
    std::vector<bool> ink;
    for (int y = box.top; y < box.bottom; ++y)
        for (int x = box.left; x < box.right; ++x)
            ink.push_back(!std::equal(ground, ground + target.bytes_per_pixel, target.At(x, y)));
    return ink;
}

// Returns the ink of the text alone, the pattern that FindText looks for. Text and shadow share
// index 1 and the back is 0 like the fresh buffer, so colours play no part. The ground is read
// from the last pixel: the text must not be empty, and no letter may cover that pixel.
std::vector<bool> WriteText(std::string_view text, int width, int height)
{
    std::vector<std::uint8_t> pixels(static_cast<std::size_t>(width * height));
    const DrawTargetScope target({pixels.data(), width, height, width, 1});
    SetClipRect(0, 0, width, height);
    text_state.text_color = text_state.shadow_color = 1;
    text_state.back_color = 0;
    SetTextPos(0, 0);
    DrawString(text);
    return FindInk(draw_target, {0, 0, width, height}, pixels.data() + pixels.size() - 1);
}

struct TextPlace {
    int x, y;
};

// Finds where a page shows the text, in whatever colours.
std::optional<TextPlace> FindText(const PixelWindow& page, std::string_view text,
                                  bool shadow = false, int font = 0)
{
    const TextStateScope state;
    text_state = {};
    text_state.shadow_on = shadow;
    SetTextFont(font);
    const DrawTarget target = GetPageTarget();
    // The page's ground is taken from the pixel just inside its corner, which must be bare.
    const std::uint8_t* const ground = target.At(page.left + 1, page.top + 1);
    const int width = GetTextWidth(text), height = text_state.font->line_height;
    const std::vector<bool> wanted = WriteText(text, width, height);
    // The whole box must match, bare pixels included. A trailing blank in the text therefore asks
    // for empty columns: "Dace 1 " is not found in "Dace 10".
    for (int y = page.top; y + height <= page.bottom; ++y)
        for (int x = page.left; x + width <= page.right; ++x)
            if (FindInk(target, {x, y, x + width, y + height}, ground) == wanted) return {{x, y}};
    return {};
}

bool Shows(const PixelWindow& page, std::string_view text)
{
    return FindText(page, text).has_value();
}

// Where pages lie in the buffer of the widest view.
constexpr PixelWindow kScores = {4, 219, 228, 359}, kGoals = {12, 107, 294, 214},
                      kDamage = {306, 206, 506, 366}, kRosters = {306, 107, 531, 201},
                      kMapPages = {242, 373, 465, 477};

class Pages : public testing::Test {
protected:
    // The scene and the pilot are members, so they exist before this body runs, and the destructor
    // gives the network back before they go.
    Pages() { TakeOverNetwork({.pilot_name = "Issa"}); }
    ~Pages() override { GiveBackNetwork(); }

    void Press(std::uint8_t key)
    {
        pilot_.Press(key);
        PaintOpenPages();
    }
    // For tests that write straight into the world or the mission tables: forgetting the pages
    // first makes them be painted anew.
    static void Repaint()
    {
        ForgetPages();
        PaintOpenPages();
    }
    FlightScene scene_{kConvoy};
    Pilot pilot_{0, 4};
};

TEST_F(Pages, TellTheGoalsByWhatHasBecomeOfThem)
{
    const int dace = FindGroup("Dace"), rudd = FindGroup("Rudd");
    // Index 0 is the team, as the goals are meant for team 0. The states behind it follow the
    // order of the group's goal lines in the mission text.
    auto& dace_goals = world.group_stats[dace].goal_state[0];
    auto& rudd_goals = world.group_stats[rudd].goal_state[0];
    const auto expect = [](const char* when, std::initializer_list<const char*> shown,
                           std::initializer_list<const char*> hidden) {
        Repaint();
        for (const char* text : shown) EXPECT_TRUE(Shows(kGoals, text)) << when << ": " << text;
        for (const char* text : hidden) EXPECT_FALSE(Shows(kGoals, text)) << when << ": " << text;
    };
    pilot_.Fly(2);
    Press('g');
    expect("at the start",
           {"Mission under way", "Still to do", "Half of the convoy must go", "(0%)",
            "Coble boarders: survived", "Fighters: ", "Hoy transport Dace ?: ", "Take care",
            "Coble boarder Rudd: must not be captured", "Coble boarder Rudd: must be destroyed"},
           {"bonus", "Failed"});

    mission_tables.team_goals[0][kPrimaryGoals] = {};
    world.group_stats[dace].special[kEventIdentified] = 1;
    dace_goals[0] = dace_goals[1] = dace_goals[2] = kTriggerMet;
    rudd_goals[1] = kTriggerFailed;
    world.mission.outcome[0][kPrimaryGoals] = GoalOutcome::Failed;
    // A point of the mission text counts 250 here: 4 becomes a bonus of 1000 and -2 a penalty of
    // 500. Dace now has the number 2 from the special line, and the failed text replaces the words
    // made for Rudd.
    expect("later",
           {"Mission failed", "Done", "Hoy transport Dace 2: ", "(bonus 1000) ", "1:05)",
            "(penalty -500) ", "Rudd got away from us"},
           {"under way"});
}

TEST_F(Pages, WrapALongGoalBehindItsPoints)
{
    const int dace = FindGroup("Dace");
    mission_tables.team_goals[0][kPrimaryGoals] = {};
    // Entry 1 is the goal with 4 points, so its text starts behind the bonus. The last word hangs
    // together by hyphens and has to go to the next row whole.
    mission_tables.group_texts[dace][1].fill(
        "Trouble every barge until nightfall-or-the-turning-of-the-tide");
    pilot_.Fly(2);
    world.group_stats[dace].goal_state[0][0] = kTriggerMet;
    world.group_stats[dace].goal_state[0][1] = kTriggerMet;
    world.group_stats[FindGroup("Rudd")].arrived = 0;
    Press('g');
    // The goal without points lies right below the heading, so the distance between these two is
    // one row.
    const auto heading = FindText(kGoals, "Done"), before = FindText(kGoals, "Hoy transport");
    const auto first = FindText(kGoals, "Trouble every barge until"),
               last = FindText(kGoals, "nightfall-or-the-turning-of-the-tide");
    ASSERT_TRUE(heading && before && first && last);
    EXPECT_EQ(last->y - first->y, before->y - heading->y) << "rows are as far apart as lines";
    EXPECT_EQ(last->x, first->x);
}

TEST(GoalsPage, SaysWhatMustHappenToManyGroups)
{
    std::string mission = "[mission]\n[group Mallet]\ncraft Quoin\nplayer 1\n";
    for (char name = 'A'; name < 'M'; ++name)
        mission += std::string("[group Barge") + name + "]\ncraft Hoy\ncategory 1\n";
    const FlightScene scene(mission + "[goal 0 primary]\nwhen category 1 destroyed\n");
    Pilot pilot(0, 4);
    pilot.Fly(2);
    pilot.Press('g');
    PaintOpenPages();
    EXPECT_TRUE(Shows(kGoals, "destroyed"));
}

TEST(LogPage, GivesALongMessageRowsOfItsOwn)
{
    const FlightScene scene(kConvoy, 2, 320);
    ShowFlightMessage(kMessageMissionText, 0, {"Older"});
    ShowFlightMessage(kMessageMissionText, 0,
                      {"Stay with the barges until nightfall-or-the-turning-of-the-next-tide"});
    Pilot(0, 4).Press('l');
    PaintOpenPages();
    const auto find = [](std::string_view text) {
        return FindText(GetMessageArea(kMessageLine), text, true);
    };
    // The newest message stands on top, so the older one comes below both rows of the long one.
    // The page adds the full stops, as the posted texts have none.
    const auto first = find("Stay with the barges until"), older = find("Older.");
    const auto last = find("nightfall-or-the-turning-of-the-next-tide.");
    ASSERT_TRUE(first && last && older);
    EXPECT_EQ(last->x, first->x);
    EXPECT_GT(last->y, first->y);
    EXPECT_EQ(older->y - last->y, last->y - first->y);
    EXPECT_FALSE(find("until.")) << "only the last row has a full stop";
}

// The view of the target and that of one's own wreck paint no pages.
TEST_F(Pages, LeaveTheLineToMessagesWhereTheLogIsNotSeen)
{
    const auto shows = [](std::string_view text) {
        RenderAllViews();
        return FindText(GetMessageArea(kMessageLine), text, true, 1).has_value();
    };
    const auto tell = [](std::string_view text) {
        ShowFlightMessage(kMessageMissionText, 0, {text});
    };
    tell("Seen aside");
    SetPlayerView(4, 0);
    EXPECT_TRUE(shows("Seen aside."));
    SetPlayerView(PlayerView::Cockpit, 0);
    Press('l');
    tell("Behind the log");
    EXPECT_FALSE(shows("Behind the log."));
    // The player's death brings the view of his wreck, where the open log no longer covers the
    // line.
    KillPlayer(0, FindCraft("Dace"), -1);
    EXPECT_TRUE(shows("Destroyed by Hoy: Dace 1."));

    world.players[0].dead = 0;
    RenderAllViews();
    ToggleDisplayPage(kMessageLogPage);  // also the log that he opened outside
    RenderAllViews();
    KillPlayer(0, FindCraft("Dace"), -1);
    RenderAllViews();
    EXPECT_TRUE(shows("Destroyed by Hoy: Dace 1."));

    world.players[0].dead = 0;
    world.players[0].target = static_cast<std::uint16_t>(FindCraft("Dace"));
    SetPlayerView(PlayerView::Target, 0);
    RenderAllViews();
    // A separate pilot presses the key, since the fixture's Press would also paint the open pages.
    Pilot(0, 4).Press('l');
    // Drops the report of the kill, which could otherwise still hold the line.
    ClearAllMessages();
    tell("Before the target");
    EXPECT_TRUE(shows("Before the target."));
}

TEST_F(Pages, LetThePlayerOrderHisRepairs)
{
    CraftRecord& craft = world.craft[world.players[0].craft_row];
    Press('d');
    EXPECT_EQ(display_pages.state[kDamagePage], kPageClosed) << "there is nothing to show";
    for (const int system : {0, 3, 7}) StartRepair(craft, system);
    // 125 seconds must read as 02:05.
    craft.repair_countdown[7] = 125;
    Press('d');
    EXPECT_TRUE(Shows(kDamage, "Guns"));
    EXPECT_TRUE(Shows(kDamage, "02:05"));
    EXPECT_FALSE(Shows(kDamage, "Shields"));

    // Three presses reach the last of the three rows, and Enter moves that system to the front.
    // repair_order is indexed by system and holds its rank: system 7 gets 0, system 0 slips to 1
    // and system 9 keeps 9.
    for (const int key : {kDownKey, kDownKey, kDownKey}) Press(static_cast<std::uint8_t>(key));
    Press(kEnterKey);
    EXPECT_EQ(craft.repair_order[7], 0) << "the last became the first";
    EXPECT_EQ(craft.repair_order[0], 1);
    EXPECT_EQ(craft.repair_order[9], 9);

    // A marker of 100 ends a repair. With nothing left to list, the page closes itself once the
    // world has moved on.
    for (const int system : {0, 3, 7}) craft.repair_marker[system] = 100;
    pilot_.Fly(0.2);
    PaintOpenPages();
    EXPECT_EQ(display_pages.state[kDamagePage], kPageClosed);
    EXPECT_EQ(display_pages.current, kNoPage);
}

TEST_F(Pages, ListTheCraftOfBothSides)
{
    Press('F');
    for (const char* text : {"Dace 1", "Dace 3", "Rudd", "100/100", "Orders", "inspect", "destroy"})
        EXPECT_TRUE(Shows(kRosters, text)) << text;
    EXPECT_FALSE(Shows(kRosters, "Mallet 1"));

    Press('f');
    EXPECT_EQ(display_pages.state[kEnemyRosterPage], kPageClosed) << "they share a place";
    EXPECT_TRUE(Shows(kRosters, "Mallet 2"));
    EXPECT_FALSE(Shows(kRosters, "Dace 1"));

    // A roster needs working targeting and closes in flight without a key.
    world.craft[world.players[0].craft_row].systems_working &= ~kTargetingBit;
    pilot_.Fly(0.2);
    PaintOpenPages();
    EXPECT_EQ(display_pages.state[kOwnRosterPage], kPageClosed);
}

TEST_F(Pages, ScrollListsAsFarAsTheyGo)
{
    const int row = FindCraft("Dace");
    for (int i = 0; i < 12; ++i) {  // sixteen in eight rows
        // Three Dace, Rudd and these twelve make sixteen. The craft record is copied whole, so the
        // copy gets its own number afterwards, 10 to 21, and team 1 puts it among the enemies.
        const int copy = FlightScene::Add(world.objects[row].type, {}, 0, kFighterClass);
        world.objects[copy].flight_group = world.objects[row].flight_group;
        world.craft[copy] = world.craft[row];
        world.craft[copy].number = 10 + i;
        world.extensions[copy].team = 1;
    }
    Press('F');
    EXPECT_TRUE(Shows(kRosters, "Dace 1 "));
    // Twenty presses are more than the list can move: it stops 16 - 8 = 8 rows down, so eight
    // presses up bring back the start. Had the extra ones been counted, it would still stand at
    // 12.
    for (int i = 0; i < 20; ++i) Press(kDownKey);
    EXPECT_FALSE(Shows(kRosters, "Dace 1 "));
    EXPECT_TRUE(Shows(kRosters, "Dace 21"));
    for (int i = 0; i < 8; ++i) Press(kUpKey);
    EXPECT_TRUE(Shows(kRosters, "Dace 1 "));

    std::string goal;
    for (int i = 0; i < 18; ++i) goal += "again and ";
    for (auto& texts : mission_tables.group_texts[FindGroup("Dace")]) texts.fill(goal);
    pilot_.Fly(2);
    Press('g');
    EXPECT_TRUE(Shows(kGoals, "Still to do"));
    for (int i = 0; i < 40; ++i) Press(kDownKey);
    EXPECT_FALSE(Shows(kGoals, "Still to do"));
}

TEST_F(Pages, RankPlayersAndTeams)
{
    world.players[0].score = 1200;
    // Kills are summed over the entries of each array, full ones first and shared ones in
    // brackets.
    world.players[0].full_kills[1] = 2;
    world.players[0].shared_kills[2] = 1;
    Press('k');
    EXPECT_TRUE(Shows(kScores, "Issa"));
    EXPECT_TRUE(Shows(kScores, "1200    2(1)"));

    world.header.style = MissionStyle::Melee;
    world.groups[FindGroup("Rudd")].player_group = 2;
    world.mission.goal_points[1] = 5000;
    // This is the global pilot record, not the fixture's pilot_. It is emptied at the end so that
    // its tournament does not reach later tests.
    pilot.selection.sequence_flag = 1;
    pilot.tournament.team_count = 2;
    pilot.tournament.entries[0].points = 9000;
    Repaint();
    EXPECT_TRUE(Shows(kScores, "Tovan (2)"));
    EXPECT_TRUE(Shows(kScores, "Issa (1)")) << "alone in his team";
    pilot = {};
}

TEST_F(Pages, ExplainTheKeysOnTheMap)
{
    world.players[0].map_mode = 1;
    display_pages.state[kMapTextPage] = kPageOpen;
    Press(kNoKey);
    EXPECT_TRUE(Shows(kMapPages, "Map keys"));
    EXPECT_TRUE(Shows(kMapPages, " H hides this"));
    Press(kPageDownKey);
    pilot_.Fly(1);
    PaintOpenPages();
    EXPECT_TRUE(Shows(kMapPages, "Shift+H: go home"));
    // Going over to the flat map sends the text back to its first page.
    world.players[0].map_mode = kFlatMap;
    pilot_.Fly(0.2);
    PaintOpenPages();
    EXPECT_TRUE(Shows(kMapPages, "Map keys")) << "the map has tilted";
}

// The pictures of build/pictures/scene are for people.
class EverySize : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Views, EverySize, testing::Values(320, 480, 640),
                         [](const auto& size) { return std::to_string(size.param); });

TEST_P(EverySize, HasRoomForAllPages)
{
    // This fixture does not take over the network itself, so the test does it and has to give it
    // back at the end.
    TakeOverNetwork({.pilot_name = "Issa"});
    const int width = GetParam();
    const FlightScene scene(kConvoy, 2, width);
    Pilot hands(0, 4);
    hands.Fly(2);
    CraftRecord& craft = world.craft[world.players[0].craft_row];
    for (const int system : {0, 3, 7}) StartRepair(craft, system);
    ShowFlightMessage(193, 0);
    ShowFlightMessage(214, 0);
    ShowFlightMessage(375, 0, {"well flown_"});
    // Closes whatever is open, opens the given pages and draws the frame under a name with the
    // width, for example cockpit_log_320.
    const auto draw = [&](const char* name, std::initializer_list<int> pages) {
        ForgetPages();
        display_pages.state = {};
        for (const int page : pages) display_pages.state[page] = kPageOpen;
        hands.Press(kNoKey);
        return scene.Draw(
            [] {
                RenderAllViews();
                RenderScene();
            },
            name + std::to_string(width));
    };
    const ScreenPicture empty = draw("cockpit_empty_", {});
    const ScreenPicture full =
        draw("cockpit_pages_", {kScoreboardPage, kGoalsPage, kDamagePage, kEnemyRosterPage});
    EXPECT_GT(FindDifference(empty, full), 0.02);
    world.session_player_count = 2;
    frame_loop.loss_level = 1;
    frame_loop.lag_level = 2;
    const ScreenPicture lagging = draw("cockpit_lag_", {});
    // The lag shows in the top strip, which is width / 16 high: 40 pixels at 640 and 20 at 320.
    EXPECT_GT(FindDifference(empty, lagging, {0, 0, width, width / 16}), 0.002);
    frame_loop = {};
    draw("cockpit_log_", {kMessageLogPage, kOwnRosterPage});
    ShowMapToPlayer(0);
    // Entering the map opens pages of its own; rendering here gets that done before draw picks the
    // pages.
    RenderAllViews();
    draw("cockpit_map_keys_", {kMapTextPage, kOwnRosterPage});
    draw("cockpit_map_enemies_", {kEnemyRosterPage, kOwnRosterPage});
    draw("cockpit_map_goals_", {kGoalsPage, kOwnRosterPage});
    draw("cockpit_map_scores_", {kScoreboardPage});
    GiveBackNetwork();
}

}  // namespace
