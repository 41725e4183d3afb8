// The game's missions from a player's seat: each starts safely, none wins itself, all can be won.
#include <algorithm>
#include <filesystem>
#include <sstream>

#include "ai/pilots.h"
#include "base/bytes.h"
#include "player/goal_targets.h"
#include "player/keys.h"
#include "player/wingmen.h"
#include "support/computer_pilots.h"
#include "support/pilot.h"
#include "support/simulation_reports.h"
#include "world/mission/mission_codes.h"

namespace {

constexpr int kFrameTicks = 8;  // of a player alone, at 30 frames a second
constexpr int kFlights = 11;    // a good player wins most of them

// Fixed seeds let a lost flight be repeated. Number 0 gives 0x1295, the seed that Start uses by
// default, and number 1 gives 0x12F6.
int GetSeed(int number)
{
    return 0x1295 + 97 * number;
}

// Names are relative to data/missions, as CompileMissionFile and StartMissionFile take them here.
// The folder itself is sought from the working directory, and its entries come in no promised
// order.
std::vector<std::string> ListMissions()
{
    std::vector<std::string> missions;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("data/missions"))
        if (entry.path().extension() == ".msn")
            missions.push_back(entry.path().lexically_relative("data/missions").string());
    return missions;
}

// The index of the first group with this name. If no group has it, the result is the number of
// groups, which is no valid index.
int FindSeat(const MissionFile& mission, std::string_view name)
{
    const auto named = [&](const FlightGroupRecord& group) { return GetText(group.name) == name; };
    return static_cast<int>(std::ranges::find_if(mission.groups, named) - mission.groups.begin());
}

// A craft or a mine of the first of these groups that has one.
int FindFirstOf(const char* groups)
{
    // Names are split at spaces and tried from left to right, so an earlier group goes first as
    // long as it has anything left. An empty list gives kNoRow.
    std::istringstream names(groups);
    for (std::string name; names >> name;) {
        const int group = FindGroup(name);
        for (int row = 0; row < kObjectRows; ++row)
            if (IsThere(row) && world.objects[row].flight_group == group) return row;
    }
    return kNoRow;
}

// Gives the tests below a world, a pilot for player 0 and the moves of a flight. Start comes
// first, since everything else reads or changes the world it sets up. Read, Disable and Order then
// act through pilot_ and the player's target, and HasWon and HasLost judge the outcome for his
// team.
class PlayersMissions : public ComputerPilots {
protected:
    static void Start(const std::string& mission, int seed = 0x1295)
    {
        StartMissionFile(mission, {.players = 1, .whole = true, .seed = seed});
    }
    // Takes a compiled mission, so that a test can change its groups before the start. The seat is
    // an index into these groups, as FindSeat returns it.
    static void Start(const MissionFile& mission, int seat, int seed,
                      Difficulty::Code difficulty = Difficulty::Medium)
    {
        StartMission(mission, {.players = 1,
                               .whole = true,
                               .seed = seed,
                               .difficulty = difficulty,
                               .groups = {seat}});
    }
    static int GetDistance(int row)
    {
        return static_cast<int>(GetDirectionBetween(world.players[0].craft_row, row).distance);
    }
    static const FlightGroupStats& GetStats(const char* group)
    {
        return world.group_stats[FindGroup(group)];
    }
    // Passes a craft closely, with it as his target, until he knows its cargo.
    void Read(const char* group, int member = 0)
    {
        // 600 turns of 0.2 seconds make two minutes at most. Running out of time is not reported,
        // so a test that needs the cargo has to check for it.
        for (int i = 0; i < 600; ++i) {
            // Looked up again in each turn, because the craft may be gone by then; that ends the
            // reading as well.
            const int row = FindCraft(group, member);
            if (row == kNoRow || world.craft[row].known_to_team[world.players[0].team]) return;
            world.players[0].target = static_cast<std::uint16_t>(row);
            pilot_.Press(GetDistance(row) < 0x6000 ? '[' : char{kBackspaceKey});
            pilot_.FlyToward(row, 0.2);
        }
    }
    // Keeps his distance and fires until the craft lies still.
    void Disable(int row, const FlightGroupStats& stats)
    {
        // Between kNear and kFar no key is pressed and the last choice of speed stays. He fires
        // from 0x9000 on, which is before he comes within kFar.
        constexpr int kNear = 0x3800, kFar = 0x6000, kInRange = 0x9000;
        // The counter belongs to the whole group, so the loop also ends when another craft of that
        // group is disabled. After 240 seconds he gives up.
        for (int second = 0; second < 240 && stats.counters[kEventDisabled] == 0; ++second) {
            const int distance = GetDistance(row);
            if (distance < kNear) pilot_.Press('\\');
            if (distance > kFar) pilot_.Press(']');
            pilot_.Hold(distance < kInRange);
            pilot_.FlyToward(row, 1);
        }
        // The trigger is released first, so that he does not go on shooting at a craft that
        // already lies still.
        pilot_.Hold(0);
        pilot_.Press('\\');
    }
    // The target has to be set before the key is pressed, since the order is about the craft that
    // is his target at that moment.
    void Order(int target, std::uint8_t key)
    {
        world.players[0].target = static_cast<std::uint16_t>(target);
        pilot_.Press(key);
    }
    static bool HasLost()
    {
        const GoalOutcome* const outcome = world.mission.outcome[world.players[0].team];
        return outcome[kPrimaryGoals] == GoalOutcome::Failed ||
               outcome[kFailureConditions] == GoalOutcome::Complete;
    }
    // A loss goes before a victory: if the primary goals and the failure conditions are both
    // complete, the flight is not won.
    static bool HasWon()
    {
        return !HasLost() &&
               world.mission.outcome[world.players[0].team][kPrimaryGoals] == GoalOutcome::Complete;
    }
    // Sets the wing on the first of these groups that is there, every few seconds, until the
    // mission is decided or its time is over.
    void FlyToTheEnd(const char* targets = "")
    {
        while (!HasWon() && !HasLost() && !world.mission.over) {
            // The search starts again every five seconds, so the wing gets the next target when
            // the last one is gone. With no names, or nothing left of them, he gives no order and
            // just flies on.
            if (const int target = FindFirstOf(targets); target != kNoRow) Order(target, 'A');
            pilot_.Fly(5);
            // Nothing here reads the reports, and a long flight would otherwise pile them up.
            simulation_reports.clear();
        }
    }
    Pilot pilot_{0, kFrameTicks};
};

// ---- Every seat

TEST_F(PlayersMissions, LeaveEverySeatUnharmedThatFliesStraightOnFor15Seconds)
{
    for (const std::string& name : ListMissions()) {
        const MissionFile mission = CompileMissionFile(name);
        if (mission.header.style == MissionStyle::Course) continue;  // its craft stands still
        for (int seat = 0; seat < std::ssize(mission.groups); ++seat) {
            if (!mission.groups[seat].player_group) continue;
            SCOPED_TRACE(name + ", " + std::string(GetText(mission.groups[seat].name)));
            Start(mission, seat, GetSeed(seat), Difficulty::Hard);  // with the aces
            const int row = world.players[0].craft_row;
            ASSERT_TRUE(IsCraft(row));
            // A copy, because the record in the world changes during the flight.
            const CraftRecord before = world.craft[row];
            const int heading = world.objects[row].heading;
            pilot_.Fly(15);
            const CraftRecord& craft = world.craft[row];
            EXPECT_EQ(world.mission.losses[world.players[0].team], 0);
            // The plus makes an int of it, so that a failure prints a number even if the field is
            // of a character type.
            EXPECT_EQ(+craft.hull_damage, 0);
            // Front and rear are added up, so only a loss of the total counts and not a shift
            // between the two.
            EXPECT_GE(craft.front_shield + craft.rear_shield,
                      before.front_shield + before.rear_shield);
            EXPECT_NEAR(world.objects[row].heading, heading, 16) << "it has bounced off something";
        }
    }
}

// A player alone in each seat, then all seats of each side together.
std::vector<std::vector<int>> ListCrews(const MissionFile& mission)
{
    // Seats 0 and 2 on one team and seat 3 on another give the crews {0}, {2}, {3} and {0, 2}. A
    // side with a single seat is left out of the second part, as it would repeat a crew that is
    // already there.
    std::vector<std::vector<int>> crews, sides(kTeams);
    for (int seat = 0; seat < std::ssize(mission.groups); ++seat) {
        if (!mission.groups[seat].player_group) continue;
        crews.push_back({seat});
        sides[mission.groups[seat].team].push_back(seat);
    }
    std::ranges::copy_if(sides, std::back_inserter(crews),
                         [](const auto& side) { return side.size() > 1; });
    return crews;
}

// Names a player's group that its own side has shot at or rammed, and the group that did it.
std::string FindHurtByFriend()
{
    // Stops at the first pair it finds and returns it as "Tench by Mallet". Players without a
    // craft are passed over, and an empty string means that no friend has done harm.
    for (const PlayerRecord& player : world.players)
        for (int group = 0; IsCraft(player.craft_row) && group < world.header.group_count; ++group)
            if (world.craft[player.craft_row].damage_by_group[group] != 0 &&
                IsAllied(player.team, world.groups[group].team)) {
                const int own = world.objects[player.craft_row].flight_group;
                return std::string(GetText(world.groups[own].name)) + " by " +
                       std::string(GetText(world.groups[group].name));
            }
    return {};
}

TEST_F(PlayersMissions, LetNoFriendHurtWhoeverFliesStraightOnFor50Seconds)
{
    // With these frames some meet who just miss each other at kFrameTicks.
    Pilot pilot{0, kFrameTicks + 2};
    for (const std::string& name : ListMissions()) {
        const MissionFile mission = CompileMissionFile(name);
        if (mission.header.style == MissionStyle::Course) continue;
        for (const std::vector<int>& crew : ListCrews(mission))
            for (const auto difficulty : {Difficulty::Easy, Difficulty::Medium, Difficulty::Hard}) {
                StartMission(mission, {.players = static_cast<int>(crew.size()),
                                       .whole = true,
                                       .difficulty = difficulty,
                                       .groups = crew});
                std::string hurt;
                int second = 0;
                // The loop ends with the first harm found, and second has then been raised once
                // more. It so tells the seconds flown: harm found after the first call is reported
                // as second 1.
                for (; second < 50 && hurt.empty(); ++second) {
                    pilot.Fly(1);
                    hurt = FindHurtByFriend();
                }
                EXPECT_EQ(hurt, "") << name << ", " << crew.size() << " players, difficulty "
                                    << +difficulty << ", second " << second;
            }
    }
}

TEST_F(PlayersMissions, GoOnWhileThePilotOfAnySeatLooksAtTheMap)
{
    for (const std::string& name : ListMissions()) {
        const MissionFile mission = CompileMissionFile(name);
        if (mission.header.style == MissionStyle::Course) continue;
        for (int seat = 0; seat < std::ssize(mission.groups); ++seat) {
            if (!mission.groups[seat].player_group) continue;
            Start(mission, seat, GetSeed(seat));
            // At the map he neither steers nor fires, so a mission that ends within these 15
            // seconds was decided without him.
            pilot_.Press('M');
            pilot_.Fly(15);
            EXPECT_FALSE(world.mission.over) << name << ", " << GetText(mission.groups[seat].name);
        }
    }
}

TEST_F(PlayersMissions, LetEveryWingTakeItsTeamsOrders)
{
    for (const std::string& name : ListMissions()) {
        Start(name);
        for (int row = 0; row < kCraftRows; ++row) {
            if (!IsCraft(row) || row == world.players[0].craft_row) continue;
            const FlightGroupRecord& group = GetGroupOf(row);
            if (!group.player_group) continue;
            // IsWingmanTarget gets only the player's number and judges his current target, so each
            // craft has to be made the target before the question.
            world.players[0].target = static_cast<std::uint16_t>(row);
            // Checked in both directions: a craft of a player group on his team must take orders,
            // and one on another team must not.
            EXPECT_EQ(IsWingmanTarget(0), group.team == world.players[0].team)
                << name << ", " << GetText(group.name);
        }
    }
}

// "Survives" holds from the start, so the goals page lists it as done at once.
TEST_F(PlayersMissions, HaveWordsOfTheirOwnForWhatStillSurvives)
{
    constexpr int kDoneText = 1;
    for (const std::string& name : ListMissions()) {
        Start(name);
        for (int team = 0; team < kTeams; ++team) {
            const TeamGoalRecord& goal = mission_tables.team_goals[team][kPrimaryGoals];
            // The order matters, because the place in this array is also the index into
            // goal_texts: pair_1.a has text 0 and pair_2.b has text 3.
            const Trigger triggers[] = {goal.pair_1.a, goal.pair_1.b, goal.pair_2.a, goal.pair_2.b};
            for (int i = 0; i < std::ssize(triggers); ++i)
                EXPECT_FALSE(triggers[i].condition == Condition::Survives &&
                             mission_tables.goal_texts[team][kPrimaryGoals][i][kDoneText].empty())
                    << name << ", team " << team << ", trigger " << i + 1;
        }
    }
}

// The cockpit and the radio name a group's role, so no friend may have that of a target.
TEST_F(PlayersMissions, CallNoFriendATarget)
{
    constexpr int kPrimary = 8, kTertiary = 10;
    for (const std::string& name : ListMissions()) {
        Start(name);
        for (const FlightGroupRecord& seat : world.groups)
            for (int group = 0; seat.player_group && group < world.header.group_count; ++group) {
                // Roles are stored for each team that looks at a group, so the same group may be a
                // target for one side and a friend with another role for the other. Roles 8 to 10
                // count as targets here.
                const int role = world.mission.roles[seat.team][group];
                EXPECT_FALSE(role >= kPrimary && role <= kTertiary &&
                             IsAllied(seat.team, world.groups[group].team))
                    << name << ": " << GetText(world.groups[group].name);
            }
    }
}

// ---- The first seat of every side

struct Seat {
    // Path below data/missions without the extension, which FirstSeats adds.
    const char* mission;
    const char* group;
    // nullptr where nothing has to be read before the mission can be won.
    const char* read;     // the group whose craft the player must pass closely first
    const char* targets;  // the groups that he names to his wing; nullptr: a test below wins it
    // A row that leaves this out gets the same targets on Hard. An empty string keeps the seat in
    // the test without orders to attack, and nullptr takes it out.
    const char* targets_on_hard = targets;
};

// GoogleTest finds this function by the type of its argument and uses it to print a seat in its
// messages.
void PrintTo(const Seat& seat, std::ostream* out)
{
    *out << seat.mission << ", " << seat.group;
}

// The order of the names in a target list is the order of attack, since FindFirstOf takes the
// first group that has something left. "Bream Dace Roach" thus sends the wing at Dace only when no
// Bream is there.
constexpr Seat kSeats[] = {
    {"train/2loosecorks", "Tench", nullptr, ""},
    {"train/8softbite", "Tench", nullptr, ""},
    {"train/2squaregrid", "Mallet", nullptr, ""},
    {"train/4dustinthejoint", "Mallet", nullptr, ""},
    {"train/1threeonaline", "Tench", nullptr, nullptr},
    {"train/1threeinarow", "Mallet", nullptr, nullptr},
    {"train/4twoluggers", "Tench", "Bream", "Square Chisel Corner"},
    {"train/4fogsignal", "Tench", nullptr, "Punch Level"},
    {"train/4thelongcut", "Tench", nullptr, "Jamb Post Mallet Chisel"},
    {"train/4layingthesill", "Mallet", nullptr, "Chub Pike"},
    {"train/4countedtwice", "Mallet", nullptr, nullptr},
    {"train/4thelowerstair", "Mallet", nullptr, "Carp Smelt Tench"},
    {"combat/8iceforthestair", "Mallet", nullptr, "Bream Dace Roach"},
    {"combat/8iceforthestair", "Tench", nullptr, "Course"},
    {"combat/8eelground", "Mallet", nullptr, "Elvers Eels Roach", nullptr},
    {"combat/8eelground", "Tench", nullptr, "Float Mallet Plumb"},
    {"combat/8lampwatch", "Mallet", nullptr, "Lantern"},
    {"combat/8lampwatch", "Tench", nullptr, "Mallet Plumb"},
    {"combat/8therightcask", "Mallet", "Chest", "Loach Bream Rudd Dace", ""},
    {"combat/8therightcask", "Tench", "Chest", "Bolster Hawk Plumb Square", ""},
    {"combat/8strandedfrigate", "Mallet", nullptr, "Loach Bream Tench Rudd"},
    {"combat/8strandedfrigate", "Tench", "Capstone", "Bolster Hawk Mallet Plumb"},
    {"combat/8lampsout", "Mallet", nullptr, "Corks", "Rudd Corks"},
    {"combat/8lampsout", "Tench", nullptr, "Sills", "Plumb Sills"},
    {"combat/8tarandtinder", "Mallet", nullptr, "Smelt Dace Roach"},
    {"combat/8tarandtinder", "Tench", nullptr, "Store"},
};

class FirstSeats : public PlayersMissions, public testing::WithParamInterface<Seat> {
protected:
    // Compiled anew for each test object, so a test may change the groups without touching another
    // test.
    MissionFile mission_ = CompileMissionFile(std::string(GetParam().mission) + ".msn");
    // Has to stay below mission_, because members are initialised in the order of their
    // declaration and this one reads the mission.
    int seat_ = FindSeat(mission_, GetParam().group);
};
// Has no code of its own; its name makes a separate suite, which runs with all seats and not just
// with those that have targets.
class IdlePlayer : public FirstSeats {};

TEST_P(IdlePlayer, WinsAtMostOneFlightOfFive)
{
    for (const auto difficulty : {Difficulty::Medium, Difficulty::Hard}) {
        int won = 0;
        for (int flight = 0; flight < 5; ++flight) {
            Start(mission_, seat_, GetSeed(flight), difficulty);
            // No targets are named and no key is pressed, so whatever is won here was won by the
            // others.
            FlyToTheEnd();
            won += HasWon();
        }
        EXPECT_LE(won, 1) << "difficulty " << +difficulty;
    }
}

// Reads what must be read, leaves his craft to a master pilot and leads from the map.
class GoodPlayer : public FirstSeats {
protected:
    void Lead(int flight, Difficulty::Code difficulty, const char* targets)
    {
        // The rank must be raised before Start, which takes the groups as they are at that moment.
        // The ranks count from 0, so the last one is kAiRanks - 1.
        mission_.groups[seat_].ai_rank = kAiRanks - 1;
        Start(mission_, seat_, GetSeed(flight), difficulty);
        // Every craft of the group's wave is read in turn, because the one that matters may be any
        // of them.
        if (const char* read = GetParam().read)
            for (int member = 0; member < world.groups[FindGroup(read)].wave_size; ++member)
                Read(read, member);
        // Comes after the reading, which he has to fly himself; from here on the computer has his
        // craft.
        pilot_.Press('M');
        FlyToTheEnd(targets);
    }
};
class GoodPlayerOnHard : public GoodPlayer {};

TEST_P(GoodPlayer, WinsMostFlights)
{
    int won = 0;
    std::string lost;
    for (int flight = 0; flight < kFlights; ++flight) {
        Lead(flight, Difficulty::Medium, GetParam().targets);
        won += HasWon();
        // Told at once, because the next flight starts a new world and the story of this one would
        // be lost.
        if (!HasWon()) lost = FlightStory().Tell();
    }
    // Half of 11 is 5 in whole numbers, so at least 6 flights must be won.
    EXPECT_GT(won, kFlights / 2) << "the last one that was lost ended so:\n" << lost;
}

// Aces meet him there; on many sides four others fly with him.
TEST_P(GoodPlayerOnHard, WinsSomeFlight)
{
    for (int flight = 0; flight < kFlights; ++flight) {
        Lead(flight, Difficulty::Hard, GetParam().targets_on_hard);
        // One victory is enough, and the remaining flights are not flown.
        if (HasWon()) return;
    }
    FAIL() << "the last one ended so:\n" << FlightStory().Tell();
}

// The filter decides which rows become tests at all, so a seat without targets does not appear as
// a skipped or empty test.
std::vector<Seat> ListSeats(bool (*is_wanted)(const Seat&))
{
    std::vector<Seat> seats;
    std::ranges::copy_if(kSeats, std::back_inserter(seats), is_wanted);
    return seats;
}

bool HasTargets(const Seat& seat)
{
    return seat.targets != nullptr;
}

bool HasTargetsOnHard(const Seat& seat)
{
    return seat.targets_on_hard != nullptr;
}

std::string GetTestName(const testing::TestParamInfo<Seat>& test)
{
    // Drops the folder, the slash and the digit after it: "combat/8eelground" with Mallet becomes
    // "eelground_Mallet". The group is needed because several missions appear once for each side,
    // and test names must differ.
    const std::string_view mission = test.param.mission;
    return std::string(mission.substr(mission.find('/') + 2)) + '_' + test.param.group;
}
INSTANTIATE_TEST_SUITE_P(, IdlePlayer, testing::ValuesIn(kSeats), GetTestName);
INSTANTIATE_TEST_SUITE_P(, GoodPlayer, testing::ValuesIn(ListSeats(HasTargets)), GetTestName);
// Rows with nullptr as targets are missing here as well, unless they name others for Hard, because
// targets_on_hard takes over the value.
INSTANTIATE_TEST_SUITE_P(, GoodPlayerOnHard, testing::ValuesIn(ListSeats(HasTargetsOnHard)),
                         GetTestName);

// ---- What single missions demand and reward

TEST_F(PlayersMissions, SendTheGuardsAfterAPlayerWhoAttacksTheirCharge)
{
    const struct {
        const char *mission, *seat, *charge, *guard;
    } cases[] = {{"combat/8iceforthestair.msn", "Tench", "Course", "Mallet"},
                 {"combat/8tarandtinder.msn", "Mallet", "Smelt", "Tench"}};
    for (const auto& [name, seat, charge, guard] : cases) {
        MissionFile mission = CompileMissionFile(name);
        for (FlightGroupRecord& group : mission.groups)  // nobody else draws the guard's fire
            group.player_only = group.player_group && GetText(group.name) != guard;
        Start(mission, FindSeat(mission, seat), GetSeed(0));
        const int own = world.players[0].craft_row;
        // He waits where he is until the charge has arrived; before that there is no row to fly
        // to.
        pilot_.Press('\\');
        while (FindCraft(charge) == kNoRow) pilot_.Fly(1);
        pilot_.Press(kBackspaceKey);
        // Looks at the first craft of the guard only, and finds its row again each time. Answered
        // means that this craft has the player's own row as its target.
        const auto is_answered = [&] { return world.craft[FindCraft(guard)].target_word == own; };
        for (int second = 0; second < 120 && !is_answered(); ++second) {
            pilot_.Hold(GetDistance(FindCraft(charge)) < 0x9000);
            pilot_.FlyToward(FindCraft(charge), 1);
        }
        pilot_.Hold(0);
        EXPECT_TRUE(is_answered()) << name;
    }
}

TEST_F(PlayersMissions, AreWonByOrdersAloneWhereOrdersAreTaught)
{
    for (const auto& [mission, wing] :
         {std::pair("train/1threeonaline.msn", "Rudd"), {"train/1threeinarow.msn", "Plumb"}}) {
        SCOPED_TRACE(mission);
        Start(mission);
        world.mission.craft_jumping = 1;
        pilot_.Fly(40);  // a learner takes his time
        // Both rows are noted before the orders: the barge is needed again later, and own shows
        // below that 'j' has put him into another craft.
        const int barge = FindCraft("Hollin"), own = world.players[0].craft_row;
        Order(barge, 'W');
        Order(FindCraft("Latch"), 'A');
        pilot_.Press('j');
        EXPECT_NE(world.players[0].craft_row, own);
        pilot_.Press('\\');
        // Gives the wing up to three minutes to deal with Latch, and goes on as soon as no craft
        // of it is left.
        for (int second = 0; second < 180 && FindCraft("Latch") != kNoRow; ++second) pilot_.Fly(1);
        // The next orders are for a barge that lies still, so the test stops here if it still
        // moves.
        ASSERT_EQ(+world.extensions[barge].speed, 0);
        Order(barge, 'G');
        for (int member : {0, 1}) Order(FindCraft(wing, member), 'H');
        FlyToTheEnd("Gauge");
        EXPECT_TRUE(HasWon()) << FlightStory().Tell();
        EXPECT_EQ(world.mission.outcome[0][kBonusGoals], GoalOutcome::Complete);
    }
}

TEST_F(PlayersMissions, AreWonByReadingAndStoppingTheRightFreighter)
{
    const MissionFile mission = CompileMissionFile("train/4countedtwice.msn");
    for (const auto difficulty : {Difficulty::Medium, Difficulty::Hard}) {
        int won = 0;
        for (int flight = 0; flight < kFlights; ++flight) {  // the special one is another each time
            Start(mission, FindSeat(mission, "Mallet"), GetSeed(flight), difficulty);
            const FlightGroupStats& traders = GetStats("Hollin");
            int member = -1;
            // Starts at -1 and is raised before each reading, so members 0 to 4 are read at most.
            // When the loop ends early, member is the freighter that was just identified, and
            // Disable below relies on that.
            while (member < 4 && !traders.special[kEventIdentified]) {
                Read("Hollin", ++member);
                // Capture must be wanted from the moment the special freighter is known and not
                // before, so the wrong ones are checked as well.
                EXPECT_EQ(FindWantedTasks(FindCraft("Hollin", member), 0).capture,
                          traders.special[kEventIdentified] != 0);
            }
            ASSERT_TRUE(traders.special[kEventIdentified]);
            pilot_.Press('w');  // the ion guns
            pilot_.Press(F(9));
            Disable(FindCraft("Hollin", member), traders);
            pilot_.Press('M');  // and waits at the map
            FlyToTheEnd("Pike");
            won += HasWon();
        }
        EXPECT_GT(won, kFlights / 2) << "difficulty " << +difficulty;
    }
}

// A player without ion guns finds the right freighter, and his wing stops it.
TEST_F(PlayersMissions, AreWonByReadingAloneFromASeatWithoutIonGuns)
{
    const MissionFile mission = CompileMissionFile("train/4countedtwice.msn");
    for (const char* seat : {"Plumb", "Wedge"}) {
        int won = 0;
        for (int flight = 0; flight < kFlights; ++flight) {
            Start(mission, FindSeat(mission, seat), GetSeed(flight));
            // Which freighter it was does not matter here, as he gives no order for it. Five
            // readings at most, and the search ends when the special one is known.
            for (int member = 0; member < 5 && !GetStats("Hollin").special[kEventIdentified];
                 ++member)
                Read("Hollin", member);
            pilot_.Press('\\');
            FlyToTheEnd();
            won += HasWon();
        }
        EXPECT_GT(won, kFlights / 2) << seat;
    }
}

// On Hard aces fly ahead in "Eel Ground" and fight, while the player clears the mines.
TEST_F(PlayersMissions, AreWonOnHardByClearingTheMines)
{
    constexpr int kNear = 0x5000, kInRange = 0xa000;
    const MissionFile mission = CompileMissionFile("combat/8eelground.msn");
    int won = 0;
    for (int flight = 0; flight < kFlights; ++flight) {
        Start(mission, FindSeat(mission, "Mallet"), GetSeed(flight), Difficulty::Hard);
        while (!HasWon() && !HasLost() && !world.mission.over) {
            // Searched again every half second, so he turns to the next mine when one is gone.
            // Elvers are cleared before Eels.
            const int mine = FindFirstOf("Elvers Eels");
            // The distance is measured from his own craft, so he only waits while he has none or
            // when no mine is left.
            if (mine != kNoRow && IsCraft(world.players[0].craft_row)) {
                pilot_.Press(GetDistance(mine) < kNear ? '[' : char{kBackspaceKey});
                pilot_.Hold(GetDistance(mine) < kInRange);
                pilot_.FlyToward(mine, 0.5);
            } else {
                pilot_.Fly(1);
            }
        }
        won += HasWon();
    }
    EXPECT_GT(won, kFlights / 2);
}

// The first mission puts a mine straight ahead; guns that pass on both sides of it would be no use.
TEST_F(PlayersMissions, LetASteadyHandHitWhatLiesStraightAhead)
{
    Start("train/2squaregrid.msn");
    // A reference, so the last check sees the shields after the flight, while the sum below keeps
    // those from the start.
    const CraftRecord& craft = world.craft[world.players[0].craft_row];
    const int shields = craft.front_shield + craft.rear_shield;
    pilot_.Fly(10);
    pilot_.Hold(kFireHeld);
    // Looks once a second and stops at the first mine destroyed; with none after 30 seconds the
    // check below fails.
    for (int second = 0; second < 30 && GetStats("Sprats").counters[kEventDestroyed] == 0; ++second)
        pilot_.Fly(1);
    EXPECT_EQ(GetStats("Sprats").counters[kEventDestroyed], 1);
    EXPECT_GE(craft.front_shield + craft.rear_shield, shields) << "it was rammed";
}

// In "The Long Cut" O must name the guns before the house with people in it, and never their boats.
TEST_F(PlayersMissions, AreWonByAttackingWhatOPicks)
{
    const MissionFile mission = CompileMissionFile("train/4thelongcut.msn");
    for (const char* seat : {"Tench", "Rudd", "Dace", "Roach"}) {
        Start(mission, FindSeat(mission, seat), GetSeed(0));
        pilot_.Press('M');
        while (!HasWon() && !HasLost() && !world.mission.over) {
            // 'o' picks the target and 'A' sends the wing at it, so the order of the two keys
            // matters. FlyToTheEnd is not used, as it would choose targets from a list of names.
            pilot_.Type("oA");
            pilot_.Fly(5);
        }
        EXPECT_TRUE(HasWon()) << seat << '\n' << FlightStory().Tell();
    }
}

TEST_F(PlayersMissions, KeepAShipWholeThatWasReadAndIsToBeTaken)
{
    Start("train/4twoluggers.msn");
    Read("Bream");
    pilot_.Press('M');  // the ship stays his target
    // No names are given, so nothing takes the ship from him as a target, and the computer that
    // flies his craft must spare it.
    FlyToTheEnd();
    EXPECT_TRUE(HasWon()) << FlightStory().Tell();
}

// Some bonuses come only after the victory, and one only to the quick.
TEST_F(PlayersMissions, PayTheBonusToWhoeverStaysForIt)
{
    constexpr char kStayBehind = '\\', kLeaveItToTheComputer = 'M';
    constexpr struct {
        const char *name, *targets;
        char key;
    } cases[] = {
        {"train/2squaregrid", "Sprats Pike Perch", kStayBehind},
        {"train/4dustinthejoint", "Auger Awl", kLeaveItToTheComputer},
        {"train/4layingthesill", "Chub Pike", kStayBehind},
        {"train/4thelowerstair", "Carp Smelt Tench", kStayBehind},
    };
    for (const auto& [name, targets, key] : cases) {
        MissionFile mission = CompileMissionFile(std::string(name) + ".msn");
        const int seat = FindSeat(mission, "Mallet");
        mission.groups[seat].ai_rank = kAiRanks - 1;
        Start(mission, seat, GetSeed(0));
        pilot_.Press(static_cast<std::uint8_t>(key));
        // Returns as soon as the mission is won, which is when the wait for the bonus begins.
        FlyToTheEnd(targets);
        ASSERT_TRUE(HasWon()) << name;
        // Four more minutes, and the bonus is looked at only when they are over.
        pilot_.Fly(240);
        EXPECT_EQ(world.mission.outcome[0][kBonusGoals], GoalOutcome::Complete) << name;
    }
}

TEST_F(PlayersMissions, AreWonByReadingAllCages)
{
    for (int flight = 0; flight < kFlights; ++flight) {
        Start("melee/8castandcount.msn", GetSeed(flight));
        for (const char* cage :
             {"Hollin", "Marrick", "Dunnet", "Tessel", "Orrin", "Caddon", "Wexcombe", "Farrin"})
            Read(cage);
        // Leaves the mission two seconds to take note of the last cage before he asks for the
        // result.
        pilot_.Fly(2);
        if (HasWon()) return;
    }
    FAIL() << "no flight was won";
}

}  // namespace
