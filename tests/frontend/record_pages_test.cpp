// The records of a pilot who has flown for a while. The pictures stay in build/pictures/records/.
#include "frontend/pilots/record_pages.h"

#include <cstring>
#include <gmock/gmock.h>
#include <random>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/screen_list.h"
#include "game_test.h"
#include "profile/pilot_files.h"
#include "profile/pilot_record.h"
#include "support/damage.h"
#include "support/scripted_player.h"
#include "support/test_mission.h"
#include "world/scoring/scoring.h"
#include "world/world.h"

using testing::Contains;
using testing::ElementsAre;

namespace {

// Fills the columns for training, melees and combat.
void FlyForAWhile(StatsBlock& stats)
{
    // These are indices of craft types. The index before them is the column: 0 for training, 1 for
    // melees, 2 for combat.
    enum { kQuoin = 6, kCorbel = 7, kLancet = 8 };
    stats.missions = {4, 9, 12};
    // The averages divide by both kinds of missions together: 14 kills in 4 + 2 training missions
    // are shown as 2.3, and 31 in 12 + 1 combat missions as 2.4.
    stats.sequence_missions = {2, 0, 1};
    stats.kills = {14, 22, 31};
    stats.type_kills[0][kQuoin] = 14;
    stats.type_kills[1][kCorbel] = 22;
    stats.type_kills[2][kLancet] = 31;
    // Shared kills stand in brackets behind the full ones, so training reads 14 (3).
    stats.type_shared_kills[0][kQuoin] = 3;
    stats.type_shared_kills[2][kCorbel] = 12;
    stats.type_assists[2][kCorbel] = 11;
    stats.player_kills[1][4] = 4;
    stats.player_shared_kills[1][4] = 1;
    // Computer pilots are summed over their row: 10 + 8 gives the 18 of the melee column. With the
    // 4 players above, that makes up its 22 kills.
    stats.computer_kills = {{{14}, {10, 8}, {29}}};
    stats.inspections = {3, 0, 8};
    stats.laser_hits = {31, 28, 34};
    // Combat has hits but no shots, so its share cannot be worked out and the page must show
    // dashes instead of dividing by zero.
    stats.laser_shots = {100, 100, 0};
    stats.losses = {1, 5, 2};
    stats.losses_to_players[1][12] = 3;
    stats.hazard_losses = {1, 0, 0};
}

// Wins all missions of a campaign alone, and begins it with others, too.
void FlyCampaign(CareerBlock& career)
{
    enum { kClosedDoor = 1, kFirstMember = 11, kLastMember = 13 };
    CampaignResult& campaign = career.solo_campaigns[kClosedDoor];
    campaign.started = 1;
    // Counted from 0, so the page calls this stage 3, which fits the three members filled in
    // below.
    campaign.furthest_member = 2;
    campaign.best_score = 5150;
    for (std::size_t member = kFirstMember; member <= kLastMember; ++member) {
        CampaignMemberRecord& record = career.solo_members[member];
        record.campaign_id = kClosedDoor;
        record.flown = record.award_earned = record.won = 1;
        // The level of the citation ends up in the name of the award in front of the title: 3
        // gives rcitlvl3.
        record.citation = 3;
    }
    career.network_members[kFirstMember] = career.solo_members[kFirstMember];
}

// Writes into the global pilot, so a pilot must have been created or loaded before. Whatever is
// not set here keeps its value from him.
void MakeVeteran()
{
    pilot.career_score = 12480;
    pilot.rank = 14;
    // The title is taken from the rank, so that the two agree.
    SetText(pilot.rank_title, GetRankTitle(pilot.rank));
    pilot.promotion_progress = 46;
    for (int rank = 2; rank <= pilot.rank; ++rank)
        pilot.rank_history[static_cast<std::size_t>(rank)] = rank * 3;

    CareerBlock& career = pilot.careers[Faction::Tovan];
    FlyForAWhile(career.stats);
    career.melee_awards = {2, 3, 5, 1, 1, 2};
    career.tournament_awards = {1, 0, 2, 1};
    career.citations = {1, 4, 2, 3, 0, 1};
    career.battle_awards = {0, 1, 0, 0, 1};

    SoloMissionRecord& training = career.solo_training[1];
    training.flown = training.award = 2;
    training.best_score = 1200;
    // In seconds: 312 are 5 minutes and 12 seconds, shown as 05:12.
    training.best_time = 312;
    SoloMissionRecord& melee = career.solo_melees[2];
    melee.flown = melee.award = 1;
    melee.best_score = 800;
    // A place is shown as an ordinal, here 2nd, while the margin of the battle below becomes "2
    // ahead".
    melee.best_place = 2;
    SoloBattleRecord& battle = career.solo_battles[1];
    battle.started = battle.won = 1;
    battle.best_score = 4000;
    battle.best_margin = 2;
    // Flown without a time or an award, so that the row shows None for the time and a title with
    // no award before it.
    career.network_training[2].flown = 1;
    career.network_training[2].best_score = 90;
    FlyCampaign(career);
}

// Puts a row into one line: award and title, then a bar before the text of each cell. Headings
// have neither award nor title and so begin with the bar, and an empty row gives an empty line.
std::vector<std::string> Describe(const std::vector<RecordRow>& rows)
{
    std::vector<std::string> lines;
    for (const RecordRow& row : rows) {
        std::string line = row.award.empty() ? row.title : row.award + ' ' + row.title;
        for (const RecordCell& cell : row.cells) line += '|' + cell.text;
        lines.push_back(line);
    }
    return lines;
}

TEST(RecordPages, ShowAVeteransCareer)
{
    std::vector<std::string> statistics, missions, newcomer;
    // ASSERT_TRUE leaves its function by a return without a value, so this cannot stand in the
    // frame function itself, which returns a bool.
    const auto show_veteran = [&](int frame) {
        if (frame == 0) {
            ASSERT_TRUE(CreatePilot("Odran"));
            // The rows of the newcomer are turned into text at once, since they are made from the
            // global pilot, whom the next lines replace. The veteran comes last and is the one in
            // the pictures.
            newcomer = Describe(MakeStatisticsRows());
            ASSERT_TRUE(CreatePilot("Issa"));
            MakeVeteran();
            statistics = Describe(MakeStatisticsRows());
            missions = Describe(MakeMissionRecordRows());
        }
    };
    // The clicks go down the column of page buttons, 28 pixels apart from 154 to 266. On the last
    // page the mouse button is held for 1500 ms, and the silence in that time shows that a held
    // button does not click again.
    constexpr std::string_view kScript = R"(
at 1500 picture statistics
click 32 154
after 100 move 200 130
after 300 picture medals
click 32 182
after 100 move 230 325
after 300 picture ranks
click 32 210
after 100 move 100 145
after 300 picture missions
click 32 238
after 100 move 300 450
after 300 picture awards
click 32 266
after 100 move 260 200
after 300 picture films
at 6000 press 260 200
at 7500 release 260 200
after 2000 picture film
key Escape
after 3000 picture back
expect picture films like back
expect picture film unlike films
expect sound 6000 6200         # the button clicks once, with another film below it
expect silence 6500 7400
)";
    const ScriptedRun run = PlayScriptText(kScript, "build/pictures/records", [&](auto) {
        // Written before the front end starts. Music would break the silence that the script
        // expects.
        PutPlayersFile("config2.cfg", "datapad_music 0\n");
        return RunFrontShell({.frame =
                                  [&](int frame) {
                                      // The pilots must exist before the home screen draws its
                                      // first frame.
                                      show_veteran(frame);
                                      return RunHomeScreen(frame);
                                  },
                              .leave = LeaveHomeScreen,
                              .init = InitFrontEnd});
    });
    for (const std::string& fault : run.faults) ADD_FAILURE() << fault;
    ClearPilot();

    // A pilot who has flown nothing still gets the full table.
    EXPECT_EQ(newcomer.size(), 26u);
    for (const char* line :
         {"|Craft destroyed|14 (3)|22 (0)|31 (12)", "|Players|----|4 (1)|----",
          "|Computer pilots|14 (0)|18 (0)|29 (0)", "|Gun hits|31%|28%|----",
          "|Craft destroyed|2.3 (0.5)|2.4 (0.0)|2.4 (0.9)", "|to players|----|3|----"})
        EXPECT_THAT(statistics, Contains(line));
    // ElementsAre also fixes the order and allows no further row, so missions that were not flown
    // must stay out of the list.
    EXPECT_THAT(
        missions,
        ElementsAre(
            "|Solo|Best|Best", "|Training missions|Score|Time", "rcitlvl2 Loose Corks|1200|05:12",
            "", "|Solo|Best|Best", "|Melee missions|Score|Place", "medlvl1 Cast and Count|800|2nd",
            "", "|Solo|Best|Best", "|Battles|Score|Lead", "The Narrows|4000|2 ahead", "",
            "|Solo|Best|Best", "|Campaigns|Score|Progress", "The Closed Door|5150|Stage 3",
            "rcitlvl3 Two Luggers", "rcitlvl3 Fog Signal", "rcitlvl3 The Long Cut", "",
            "|Multiplayer|Best|Best", "|Training missions|Score|Time", "Soft Bite|90|None"));
}

class AwardPages : public GameTest {};

TEST_F(AwardPages, ShowWhatThePilotHasEarned)
{
    InitFrontEnd();
    ASSERT_TRUE(LoadPilotByName("Issa"));
    const struct {
        const char* what;
        void (*page)(bool);
        ScreenRect place;
    } cases[] = {{"the best melee medal", DrawMedalsPage, {182, 133, 216, 146}},
                 {"the insignia of rank 14", DrawRanksPage, {197, 290, 248, 301}},
                 {"the campaign's picture", DoCampaignAwardsPage, {236, 250, 276, 290}}};
    // The newcomer has to come first, because MakeVeteran changes the global pilot and nothing
    // here takes that back.
    for (const bool veteran : {false, true}) {
        if (veteran) MakeVeteran();
        for (const auto& [what, page, place] : cases) {
            // Without this, what the page before has drawn could be taken for the award.
            ClearFrontCanvas();
            page(true);
            bool drawn = false;
            for (int y = place.top; y <= place.bottom; ++y)
                for (int x = place.left; x <= place.right; ++x) drawn |= GetPixel(x, y) != kBlack;
            EXPECT_EQ(drawn, veteran) << what;
        }
    }
}

// Half of the record's numbers are wild in each round. The sanitizers see what does not crash.
TEST_F(AwardPages, AndTheScoringBearAnyPilotThatLoads)
{
    InitFrontEnd();
    ASSERT_TRUE(LoadPilotByName("Issa"));
    MakeVeteran();
    // The undamaged record, from which each round starts afresh, so that damage does not pile up.
    const auto veteran = std::make_unique<PilotRecord>(pilot);
    platform::GetWindowHooks().on_message_box = [](const std::string&) {};
    constexpr std::int32_t kWild[] = {INT32_MAX, INT32_MIN, 100'000'000, 10'000'000, -1, 7};
    constexpr const char* kTypes[] = {"training", "melee", "combat"};
    // A fixed seed, so that a round that fails can be repeated.
    std::mt19937 random(16);
    for (int round = 0; round < CountDamagedFiles(18); ++round) {
        pilot = *veteran;
        const auto bytes = GetPilotBytes(pilot);
        // The name stays whole, since the damage begins behind it. The rest is overwritten in
        // steps of four bytes, with one wild value for the whole round.
        for (std::size_t at = sizeof pilot.name; at < bytes.size(); at += 4)
            if (random() % 2) std::memcpy(&bytes[at], &kWild[round % std::size(kWild)], 4);
        platform::WriteFile("Issa0.pl2", bytes);
        platform::DeleteFile("Issa0.plt");
        LendWindowToFlight();  // so that the report goes to the system's box
        ASSERT_TRUE(LoadPilot("Issa0"));

        for (const auto page : {DoStatisticsPage, DrawMedalsPage, DrawRanksPage,
                                DoMissionRecordPage, DoCampaignAwardsPage, DoFilmsPage})
            page(true);
        // The type changes every 6 rounds and the wild value in each, so 18 rounds bring every
        // value together with every type: rounds 0 to 5 are training, 6 to 11 melees, 12 to 17
        // combat.
        const std::string mission = std::string("[mission]\ntype ") + kTypes[round / 6 % 3] +
                                    "\n[group Tench]\ncraft Hackle\nplayer 1\n";
        for (const int sequence : {0, 1}) {
            pilot.selection.mission_id.fill(1 + sequence);
            pilot.selection.sequence_flag = sequence;
            StartMission(mission, 1);
            // Both sides get the same id, so that the slot and the player in the world belong
            // together.
            pilot.slots[0].player_id = world.players[0].net_player_id = 7;
            // Even rounds end in success with a high score, odd ones in failure with a score below
            // zero.
            world.players[0].score = round % 2 ? -30000 : 60000;
            world.players[0].better_rating_points = round % 2 ? -300 : 300;
            world.mission.outcome[0][kPrimaryGoals] =
                round % 2 ? GoalOutcome::Failed : GoalOutcome::Complete;
            // Kept in 64 bits, so that the expected sum cannot overflow: 2147483647 + 60000 would
            // not fit into 32. A career score that wraps around then shows up as a difference.
            const std::int64_t before = pilot.career_score;
            ScoreMission();
            EXPECT_EQ(pilot.career_score, before + pilot.results.score) << "round " << round;
        }
    }
    // The hooks are global and would outlive the test.
    platform::GetWindowHooks() = {};
}

TEST(RecordPages, CountTimeInHoursWhenThereAreAny)
{
    const struct {
        std::uint32_t seconds;
        const char* text;
    } cases[] = {{0, "00:00"}, {3599, "59:59"}, {3600, "01:00:00"}, {90'000, "25:00:00"}};
    // The cases lie on both sides of the first full hour, and 90000 seconds show that hours go on
    // past 24 instead of turning into days.
    for (const auto& [seconds, text] : cases) EXPECT_EQ(FormatElapsedTime(seconds), text);
}

}  // namespace
