// Debriefings of flights that were never flown: the pilot's record says what came of them. The
// pictures stay in build/pictures/debriefing/.
#include <functional>
#include <gmock/gmock.h>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/front_test.h"
#include "frontend/game/debriefing/debrief_pages.h"
#include "frontend/game/setup/mission_reader.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/front_state.h"
#include "frontend/ui/screen_list.h"
#include "profile/pilot_files.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "support/built_data.h"
#include "support/scripted_player.h"

using testing::Contains;
using testing::ElementsAre;

namespace {

// Which side has which number in combats and battles. Trainings, campaigns and melees below put
// the pilot in other teams, mostly 0.
constexpr int kTovanTeam = 1, kKelmarinTeam = 0;

// Without a match the test is marked as failed but goes on with group 0, so callers need not
// check. EnterPlayer leaves the start at 0, so players of one team get the same group.
std::size_t FindPlayerGroup(int team, std::size_t after = 0)
{
    const auto& groups = selection.mission.groups;
    for (std::size_t i = after; i < groups.size(); ++i)
        if (groups[i].player_group && groups[i].team == team) return i;
    ADD_FAILURE() << "team " << team << " has no such group";
    return 0;
}

// The mission must be loaded, as the group is looked up in it. The slot is emptied first, and ids
// are the place plus 1. The reference lets a caller add a score or mark the player as gone.
LaunchSlot& EnterPlayer(std::size_t place, std::string_view name, int rank, int team)
{
    LaunchSlot& slot = pilot.slots[place];
    slot = {};
    SetText(slot.name, name);
    slot.player_id = static_cast<std::int32_t>(place) + 1;
    slot.rank = rank;
    slot.flight_group = static_cast<std::int32_t>(FindPlayerGroup(team));
    return slot;
}

// Puts the pilot alone into a mission that has no results yet.
void Fly(int game_type, int mission, int team, Faction::Code career = Faction::Tovan)
{
    // These records are global and many flights follow each other in one run, so whatever an
    // earlier one left must go. Results, awards and scores therefore have to be entered after this
    // call, not before it.
    selection = {};
    selection.play_mode = PlayMode::Solo;
    lobby = {};
    lobby.host = true;
    pilot.selection.game_type = game_type;
    pilot.selection.mission_id[static_cast<std::size_t>(game_type)] = mission;
    pilot.selection.team = team;
    pilot.selection.sequence_flag = 0;
    pilot.career_faction = career;
    pilot.promotion_flag = 0;
    pilot.results = {};
    pilot.teams = {};
    pilot.slots = {};
    CareerBlock& block = pilot.Career();
    // The career block is not emptied as a whole; just its awards are taken back, so that a flight
    // shows one only if its case sets it.
    block.last_melee_award = block.last_tournament_award = 0;
    block.last_mission_award = block.last_battle_award = 0;
    // Loads the mission by the type and number set above, and must come before EnterPlayer, which
    // searches the groups of the loaded mission.
    LoadSelectedMission();
    EnterPlayer(0, GetText(pilot.name), pilot.rank, team);
}

void FlyInSequence(GameType::Code sequence, int mission, int team,
                   Faction::Code career = Faction::Tovan)
{
    Fly(GetMemberType(sequence), mission, team, career);
    // Fly prepares a single flight and clears this flag, so the sequence is marked only after it.
    // The number of the sequence is kept beside that of its member, under its own game type.
    pilot.selection.sequence_flag = 1;
    // A campaign is number 1 for Tovan and 2 for Kelmarin. The next line sets a tournament or
    // battle back to 1 for either side.
    pilot.selection.mission_id[sequence] = career == Faction::Tovan ? 1 : 2;
    if (sequence != GameType::Campaign) pilot.selection.mission_id[sequence] = 1;
}

void Win(int team, int seconds)
{
    TeamResult& result = pilot.teams[static_cast<std::size_t>(team)];
    result.won = 1;
    result.completion_seconds = seconds;
}

// Enters the numbers of a good flight.
void ShootWell()
{
    // The numbers must fit together: 5 kills are 3 of type 5 and 2 of type 6, and the two shared
    // ones belong to types 5 and 7. Type 7 has no kill of its own, so its row must appear for the
    // shared one alone. TellHowTheFlightWent checks the rows made from this.
    StatsBlock& stats = pilot.results.stats;
    stats.kills[0] = 5;
    stats.type_kills[0][5] = 3;
    stats.type_shared_kills[0][5] = 1;
    stats.type_kills[0][6] = 2;
    stats.type_shared_kills[0][7] = 1;
    stats.type_assists[0][7] = 1;
    stats.inspections[0] = 2;
    stats.laser_hits[0] = 38;
    stats.laser_shots[0] = 100;
    stats.warhead_hits[0] = 2;
    stats.warhead_shots[0] = 3;
    pilot.slots[0].score = 3420;
}

void WinTraining()
{
    Fly(GameType::Training, 2, 0);
    Win(0, 872);
    ShootWell();
    // Set last, because Fly has just taken the awards back.
    pilot.Career().last_mission_award = 2;
}

// The mission is the number to load, while member is its place in a campaign of three, counted
// from 0. If the flight was not won, no team gets a victory or a time.
void FlyCampaign(Faction::Code career, int mission, int member, bool won)
{
    FlyInSequence(GameType::Campaign, mission, 0, career);
    pilot.campaign = {};
    pilot.campaign.member_index = member;
    pilot.campaign.member_count = 3;
    pilot.campaign.won = won;
    if (won) Win(0, 1303);
}

void LoseCampaignMission()
{
    FlyCampaign(Faction::Kelmarin, 21, 0, false);
}

void WinCampaign()
{
    FlyCampaign(Faction::Tovan, 13, 2, true);
    ShootWell();
    pilot.Career().last_mission_award = 1;
}

// Enters the results of eight pilots who fly each for himself.
void FillMelee()
{
    for (std::size_t team = 0; team < 8; ++team) {
        // Scores repeat as 0, 400, 800 over the teams, so several teams share a place.
        pilot.teams[team].score = static_cast<std::int32_t>(team % 3 * 400);
        pilot.teams[team].kills = static_cast<std::int32_t>(team % 3);
    }
    pilot.results.group_rank.fill(8);
    // Groups 1 to 3 were shot down once, twice and three times, while groups 2 to 4 shot the pilot
    // down. The shift by one makes the two lists of opponents differ.
    for (std::size_t group = 1; group < 4; ++group) {
        pilot.results.group_kills[group] = static_cast<std::int32_t>(group);
        pilot.results.killed_by_group[group + 1] = 1;
    }
}

void FlyMelee()
{
    Fly(GameType::Melee, 1, 0);
    FillMelee();
    pilot.Career().last_melee_award = 3;
}

void ReachHighestRank()
{
    // The rank is raised after the flight is set up, so the flag reports a promotion to 24.
    FlyMelee();
    pilot.rank = 24;
    pilot.promotion_flag = 1;
}

void FlyTournament(int member)
{
    // The third member is flown as mission 3, a melee of pairs; the others use mission 1.
    FlyInSequence(GameType::Tournament, member == 2 ? 3 : 1, 0);
    FillMelee();
    pilot.tournament = {};
    pilot.tournament.member_index = member;
    pilot.tournament.member_count = 3;
    for (std::size_t team = 0; team < pilot.tournament.entries.size(); ++team) {
        TournamentEntry& entry = pilot.tournament.entries[team];
        // Gives teams 0 to 7 the points 0, 1300, 2600, 900, 2200, 500, 1800 and 100. The pilot's
        // own entry is therefore last unless a case changes it. Entries from 8 on are marked with
        // -1 as not taking part.
        const int points = static_cast<int>(team) * 1300 % 3000;
        entry = {.presence = team < 8 ? 0 : -1,
                 .points = points,
                 .firsts = points / 1000,
                 .seconds = 0,
                 .thirds = 1};
    }
}

void FlyTournamentOn()
{
    FlyTournament(0);
}

void WinTournament()
{
    FlyTournament(1);
    // Cutting the tournament to two members makes index 1 the last one, so it is over. The 9000
    // points beat the highest other entry, 2600.
    pilot.tournament.member_count = 2;
    pilot.tournament.entries[0].points = 9000;
    pilot.Career().last_tournament_award = 2;
}

void FinishTeamTournament()
{
    FlyTournament(2);
}

// Results are one number for each mission flown: 0 or 1 for the team that won and 2 for a draw.
// The list must not be empty, since its last entry decides whether this mission has a winner. For
// {1, 2} the counter is 1 and Win is not called.
void FlyBattle(std::initializer_list<int> results, int team, Faction::Code career)
{
    FlyInSequence(GameType::Battle, 1, team, career);
    BattleState& battle = pilot.battle;
    battle = {};
    battle.wins_needed = 2;
    battle.mission_counter = static_cast<std::int32_t>(results.size()) - 1;
    std::ranges::copy(results, battle.result.begin());
    // Points each mission of the battle at a row of the mission list, 0 to 6 and then from 0
    // again.
    for (std::size_t i = 0; i < battle.list_row.size(); ++i)
        battle.list_row[i] = static_cast<std::int32_t>(i) % 7;
    if (const int winner = *(results.end() - 1); winner < 2) Win(winner, 902);
}

void WinBattle()
{
    FlyBattle({0, 1, 0}, kKelmarinTeam, Faction::Kelmarin);
    pilot.Career().last_battle_award = 4;
}

void DrawBattleMission()
{
    FlyBattle({1, 2}, kTovanTeam, Faction::Tovan);
}

void WinCombat()
{
    Fly(GameType::Combat, 1, kTovanTeam);
    // 4000 seconds are 1:06:40, a flight of more than an hour.
    Win(kTovanTeam, 4000);
    ShootWell();
}

void LoseCombat()
{
    // Nobody is given a victory here, so the flight ends without a winner rather than with one for
    // the other side.
    Fly(GameType::Combat, 1, kKelmarinTeam, Faction::Kelmarin);
}

// Wins against two other players, with a friend who has left early.
void FlyTogether()
{
    Fly(GameType::Combat, 1, kTovanTeam);
    // Set after Fly, which always prepares a solo flight.
    selection.play_mode = PlayMode::Host;
    Win(kTovanTeam, 700);
    EnterPlayer(1, "Odran", 12, kKelmarinTeam);
    EnterPlayer(2, "Wynn", 7, kTovanTeam).left = 1;
    EnterPlayer(3, "Mallowbright", 20, kKelmarinTeam).score = 2300;
    ShootWell();
    // Indexed by slot: the pilot shot down Odran once and Mallowbright twice. He was shot down
    // once by his own friend Wynn and three times by Mallowbright, one of these shared.
    pilot.results.slot_kills = {0, 1, 0, 2};
    pilot.results.killed_by_slot = {0, 0, 1, 3};
    pilot.results.shared_killed_by_slot[3] = 1;
}

struct PicturedCase {
    const char* name;
    void (*fly)();
    // A tab at 0, 0 means that no click is made and the first page is pictured.
    ScreenPoint tab{};  // of another page than the first
    bool film = false;  // comes first, and is skipped
};

TEST(Debriefing, ShowsEveryPage)
{
    constexpr ScreenPoint kStats{32, 126}, kRank{32, 154};
    constexpr PicturedCase kCases[] = {
        {"training_won", WinTraining},
        {"campaign_lost", LoseCampaignMission},
        {"melee", FlyMelee},
        {"promotion", ReachHighestRank, kRank},
        {"tournament", FlyTournamentOn},
        {"tournament_won", WinTournament},
        {"team_tournament", FinishTeamTournament},
        {"team_melee", FinishTeamTournament, kStats},
        {"battle_won", WinBattle},
        {"battle_draw", DrawBattleMission},
        {"combat_won", WinCombat},
        {"combat_lost", LoseCombat},
        {"together", FlyTogether},
        {"together_numbers", FlyTogether, kStats},
        {"campaign_won", WinCampaign, {}, true},
    };
    // Each case gets 48 frames, about 1968 ms. The click at 500 ms leaves time for the page to
    // change, and the picture at 1700 ms falls near frame 41, before the next case begins. Case 2
    // starts at 3936 ms.
    constexpr int kFrames = 48, kFrameMs = 41;
    std::string script;
    for (std::size_t i = 0; i < std::size(kCases); ++i) {
        const auto [name, fly, tab, film] = kCases[i];
        const std::size_t start = i * kFrames * kFrameMs;
        if (tab != ScreenPoint{})
            script += "at " + std::to_string(start + 500) + " click " + std::to_string(tab.x) +
                      ' ' + std::to_string(tab.y) + '\n';
        if (film) script += "at " + std::to_string(start + 500) + " key Escape\n";
        script += "at " + std::to_string(start + 1700) + " picture " + name + '\n';
    }
    const ScriptedRun run = PlayScriptText(script, "build/pictures/debriefing", [&](auto) {
        return RunFrontShell(
            {.frame =
                 [&](int frame) {
                     // Frame 100 belongs to case 2, as 100 / 48 is 2. The remainder keeps the
                     // index inside the table if frames go on after the last case.
                     const auto& flown =
                         kCases[static_cast<std::size_t>(frame / kFrames) % std::size(kCases)];
                     // The pilot is created on the very first frame only, because the right side
                     // is not evaluated later. It must exist before a case is flown, as Fly copies
                     // its name and rank.
                     EXPECT_TRUE(frame > 0 || CreatePilot("Issa"));
                     SetTextColors(TextShades::AfterFlight);
                     // The records are filled once, on the first frame of a case. The screen is
                     // given a count that starts at 0 again, so it opens afresh for each case.
                     if (frame % kFrames == 0) flown.fly();
                     return RunDebriefScreen(frame % kFrames);
                 },
             .leave = LeaveDebriefScreen,
             .init = InitFrontEnd});
    });
    for (const std::string& fault : run.faults) ADD_FAILURE() << fault;
    ClearPilot();
}

// ---- Results

class DebriefResultsTest : public FrontTest {
protected:
    DebriefResultsTest()
    {
        LoadFrontTexts("fronttxt.txt");
        LoadFrontFont(12);
        SetText(pilot.name, "Issa");
        // Rank 2 is what the rows below call Cadet. Name and rank are set before any flight, since
        // Fly copies them into slot 0.
        pilot.rank = 2;
    }
    ~DebriefResultsTest() override { ClearPilot(); }

    static std::vector<std::string> Describe(const std::vector<RecordRow>& rows)
    {
        std::vector<std::string> lines;
        for (const RecordRow& row : rows) {
            std::string& line = lines.emplace_back();
            // Cells are joined by bars, but an empty first cell leaves no bar before the second.
            // An empty row becomes an empty string, which the tests use to check the gaps.
            for (const RecordCell& cell : row.cells)
                line += (line.empty() ? "" : "|") + RemoveColors(cell.text);
        }
        return lines;
    }
    static std::vector<std::string> Describe(const std::vector<CenteredLine>& given)
    {
        std::vector<std::string> lines;
        for (const CenteredLine& line : given)
            lines.push_back(RemoveColors(line.text) + (line.picture.empty() ? "" : "|") +
                            line.picture);
        return lines;
    }

    // Open to the tests, because one of them puts its own mission list into it.
    BuiltDataHome home_;

private:
    static std::string RemoveColors(std::string text)
    {
        // Colours are single characters inside the text, so taking out that range leaves just the
        // words to compare.
        std::erase_if(text,
                      [](char c) { return c >= TextColor::Plain && c <= TextColor::LightBlue; });
        return text;
    }
};

TEST_F(DebriefResultsTest, RankTeams)
{
    struct Team {
        int team, place;
        bool operator==(const Team&) const = default;
    };
    const auto rank = [] {
        std::vector<Team> ranking;
        for (const RankedTeam& ranked : ComputeDebriefResults().teams)
            ranking.push_back({ranked.team, ranked.place});
        return ranking;
    };
    Fly(GameType::Melee, 1, 3);
    // Equal points share a place, and the places after them are left out: two teams with 900 are
    // first, three with 400 are third, two with 0 are sixth and the last is eighth. Teams that
    // share a place are listed by number.
    const int points[] = {400, 900, 0, 900, 400, 400, 0, -250};
    for (std::size_t team = 0; team < std::size(points); ++team)
        pilot.teams[team].score = points[team];
    EXPECT_THAT(rank(), ElementsAre(Team{1, 1}, Team{3, 1}, Team{0, 3}, Team{4, 3}, Team{5, 3},
                                    Team{2, 6}, Team{6, 6}, Team{7, 8}));
    EXPECT_EQ(ComputeDebriefResults().own_place, 1);

    // Two friends in one team fly against the computer's.
    constexpr int kMeleeOfPairs = 3;
    Fly(GameType::Melee, kMeleeOfPairs, 0);
    selection.play_mode = PlayMode::Host;
    EnterPlayer(1, "Odran", 4, 0);
    // Just four teams take part here, with 400, 900, 0 and 900 points, so the last is fourth.
    for (std::size_t team = 0; team < 4; ++team) pilot.teams[team].score = points[team];
    EXPECT_THAT(rank(), ElementsAre(Team{1, 1}, Team{3, 1}, Team{0, 3}, Team{2, 4}));

    // A victory beats points; without one they decide.
    Fly(GameType::Combat, 1, kTovanTeam);
    selection.play_mode = PlayMode::Host;
    EnterPlayer(1, "Odran", 4, kKelmarinTeam);
    pilot.teams[kKelmarinTeam].score = 0;
    pilot.teams[kTovanTeam].score = 0;
    // Both sides have 0 points, so only the victory can put Tovan first. Once it is taken back
    // they share the first place, in the order of their numbers.
    Win(kTovanTeam, 60);
    EXPECT_THAT(rank(), ElementsAre(Team{kTovanTeam, 1}, Team{kKelmarinTeam, 2}));
    pilot.teams[kTovanTeam].won = 0;
    EXPECT_THAT(rank(), ElementsAre(Team{kKelmarinTeam, 1}, Team{kTovanTeam, 1}));
}

TEST_F(DebriefResultsTest, ChooseThePicture)
{
    // Takes a pointer to the member, so that one helper can set the award of any kind. It has to
    // run after Fly, which clears them.
    const auto award = [](std::int32_t CareerBlock::*kind, int level) {
        pilot.Career().*kind = level;
    };
    // The last letter follows the career, r for Tovan and i for Kelmarin. An award of level 6 has
    // a picture of its own in each kind tested here. A tournament that still goes on shows the
    // picture of its melee and changes to its own once it is won at the end.
    const struct {
        const char* picture;
        std::function<void()> fly;
    } cases[] = {
        {"trwr", [] { WinTraining(); }},
        {"trlr", [] { Fly(GameType::Training, 1, 0); }},
        {"trbi",
         [&] {
             Fly(GameType::Training, 3, 0, Faction::Kelmarin);
             award(&CareerBlock::last_mission_award, 6);
         }},
        {"cali", LoseCampaignMission},
        {"cawr", WinCampaign},
        {"mlr", [] { Fly(GameType::Melee, 1, 0); }},
        {"mbi",
         [&] {
             Fly(GameType::Melee, 1, 0, Faction::Kelmarin);
             award(&CareerBlock::last_melee_award, 6);
         }},
        {"mwr", FlyMelee},
        {"mlr", [] { FlyTournament(0); }},
        {"twr", WinTournament},
        {"twr",  // by points alone, which another team has too
         [] {
             FlyTournament(2);
             // Two entries tie at the top, and the pilot still gets the picture of a winner.
             pilot.tournament.entries[0].points = pilot.tournament.entries[2].points = 9000;
         }},
        {"mlr", [] { FlyTournament(2); }},
        {"tbr",
         [&] {
             FlyTournament(2);
             award(&CareerBlock::last_tournament_award, 6);
         }},
        {"cwr", WinCombat},
        {"cli", LoseCombat},
        {"ctr",
         [] {
             Fly(GameType::Combat, 1, kTovanTeam);
             // Without a winner this flight with others counts as a draw, while LoseCombat, flown
             // alone, shows the picture of a loss.
             selection.play_mode = PlayMode::Join;
         }},
        {"bwi", WinBattle},
        {"blr", [] { FlyBattle({0}, kTovanTeam, Faction::Tovan); }},
        {"btr", DrawBattleMission},
    };
    for (const auto& [picture, fly] : cases) {
        // The flight must be set up first, since ComputeDebriefResults works from the global
        // records.
        fly();
        const std::string file = GetDebriefPicture(ComputeDebriefResults());
        EXPECT_EQ(file, std::string("frontres\\deb") + picture + ".bmp");
        // The name must also lead to a picture in the built data, not just be put together
        // correctly.
        EXPECT_TRUE(platform::ReadFile(file)) << file;
    }
}

TEST_F(DebriefResultsTest, TellHowTheFlightWent)
{
    const auto result = [](auto fly) {
        fly();
        return Describe(MakeResultRows(ComputeDebriefResults()));
    };
    // 872 seconds are 14 * 60 + 32, shown as 14:32. Two hits from three warheads are 66%, cut and
    // not rounded up.
    EXPECT_THAT(
        result(WinTraining),
        ElementsAre("Result: Completed in 14:32.", "Points: 3420",
                    "Award:|rcitlvl2|Mission - Second-class citation", "", "Kills (shared)",
                    "Craft destroyed|5 (2)", "Assists|1", "Key craft identified|2", "Gun hits|38%",
                    "Warhead hits|66%", "", "Craft by type", "Finial skirmisher|3 (1)",
                    "Quoin fighter|2 (0)", "Corbel raider|0 (1)", "", "Own losses", "Craft lost|0",
                    "to ships and stations|0", "to mines|0", "to collisions|0"));
    EXPECT_THAT(result(LoseCampaignMission), Contains("Result: Not completed"));
    EXPECT_THAT(result(LoseCombat), Contains("Result: No winner"));
    // The same combat seen from the other side: Tovan has won, so a Kelmarin pilot reads that it
    // was not completed, not that it had no winner.
    EXPECT_THAT(result([] {
                    WinCombat();
                    pilot.selection.team = kKelmarinTeam;
                }),
                Contains("Result: Not completed"));
    // A flag of -1 means a demotion, and the row names the rank the pilot has now. Without shots
    // the hits must come out as 0% instead of dividing by zero.
    EXPECT_THAT(result([] {
                    WinTraining();
                    pilot.rank = 3;
                    pilot.promotion_flag = -1;
                    pilot.results.stats.laser_shots = {};
                }),
                testing::IsSupersetOf({"rank3|Demoted to Senior Cadet", "Gun hits|0%"}));
    EXPECT_THAT(
        result(FlyTogether),
        testing::IsSupersetOf({"Players|0 (0)", "Pilots by rank", "Commdore Mallowbright|2(0)",
                               "Warden Odran|1(0)", "Shot down by", "Commdore Mallowbright|3(1)",
                               "LdPilot Wynn|1(0)"}));
}

TEST_F(DebriefResultsTest, ShowPlayersAndComputerPilots)
{
    FlyTogether();
    // The winning team comes first, and Mallowbright stands above Odran by score although his slot
    // is later. Brackets mark a player who has left. The last rows are two separate lists side by
    // side, so the names in one row need not be the same.
    EXPECT_THAT(Describe(MakeFlightRows(ComputeDebriefResults(), 0)),
                ElementsAre("1. Tovan", "Cadet Issa|3420|0 (0)|0", "[LdPilot Wynn]|0|0 (0)|0",
                            "2. Kelmarin", "Commdore Mallowbright|2300|0 (0)|0",
                            "Warden Odran|0|0 (0)|0", "", "You shot down|You were shot down by",
                            "Commdore Mallowbright|2(0)|Commdore Mallowbright|3(1)",
                            "Warden Odran|1(0)|[LdPilot Wynn]|1(0)"));
    FinishTeamTournament();
    EXPECT_THAT(Describe(MakeStandingsRows(ComputeDebriefResults(), 0)),
                testing::IsSupersetOf({"Team|Points|1st|2nd|3rd", "Cadet Issa"}));
    // The left list begins with the group shot down most often, three times, and the right one
    // with a group that shot the pilot down once.
    EXPECT_THAT(Describe(MakeFlightRows(ComputeDebriefResults(), 0)),
                Contains("FltSec Plumb|3(0)|FltSec Mallet|1(0)"));
}

TEST_F(DebriefResultsTest, ListTheLastOpponentThatThereIsRoomFor)
{
    constexpr int kLastRow = 419;
    FinishTeamTournament();
    // Together with group 1 from FillMelee this gives seven opponents, enough to reach the last
    // row of the page.
    for (std::size_t group = 2; group < 8; ++group) pilot.results.group_kills[group] = 1;
    const DebriefResults results = ComputeDebriefResults();
    const auto rows = MakeFlightRows(results, 0);
    // The canvas starts black, so a lit pixel in the band of 15 lines below must come from the
    // page just drawn.
    ClearFrontCanvas();
    DrawDebriefStatsPage(results, 0);
    bool drawn = false;
    for (int y = kLastRow; y < kLastRow + 15; ++y)
        for (int x = 88; x < 258; ++x) drawn |= GetPixel(x, y) != kBlack;
    EXPECT_TRUE(drawn) << rows.size();
}

TEST_F(DebriefResultsTest, NameTheWinnersOfASequence)
{
    // The rows 0 to 2 that FlyBattle enters are looked up in this list, so it must be in place
    // before the lines are made.
    home_.Put("home/combat/kelmarin.lst",
              "1\n8iceforthestair.zun\nIce for the Stair\n2\n8eelground.zun\nEel Ground\n"
              "3\n8lampwatch.zun\nLamp Watch\n");
    WinBattle();
    // The results 0, 1, 0 give Kelmarin two of the three missions, which is what the battle needs,
    // so a winner is named.
    EXPECT_THAT(
        Describe(MakeBattleLines("The Narrows")),
        ElementsAre("The Narrows", "Winner: Kelmarin", "Award: Battle - Copper medal|medlvl4",
                    "Kelmarin wins: 2   Tovan wins: 1", "Ice for the Stair", "Kelmarin",
                    "Eel Ground", "Tovan", "Lamp Watch", "Kelmarin"));
    // A draw counts for neither side. With one win against two needed the battle goes on, and the
    // number of wins needed stands where the winner would.
    DrawBattleMission();
    EXPECT_THAT(Describe(MakeBattleLines("The Narrows")),
                testing::IsSupersetOf({"Wins needed: 2", "Kelmarin wins: 0   Tovan wins: 1"}));

    const auto describe = [] {
        return Describe(MakeTournamentLines("The Autumn Round", ComputeDebriefResults(), 0));
    };
    FlyTournamentOn();
    // The member index counts from 0, so index 0 of three reads as one mission flown.
    EXPECT_THAT(describe(), ElementsAre("The Autumn Round", "Standings", "After 1 of 3 missions"));
    WinTournament();
    // A second entry with the same 9000 points makes two winners. The award belongs to the pilot
    // alone and stands right after his name.
    pilot.tournament.entries[4].points = 9000;
    EXPECT_THAT(describe(),
                ElementsAre("The Autumn Round", "Winner: Cadet Issa",
                            "Award: Tournament - Silver medal|medlvl2", "Winner: FltSec Dace",
                            "Standings", "After 2 of 2 missions"));
}

}  // namespace
