// One small mission for each kind of order, and the line of events that it must lead to.
#include "support/computer_pilots.h"

namespace {

// The rows of kScenarios fill these fields by position, so their order here is the order inside
// the braces there. A field added at the end takes its default in old rows; one added in the
// middle shifts them all.
struct Scenario {
    // Becomes part of the test's name through the INSTANTIATE at the end, so it must be unique in
    // the table and keep to letters and digits; GoogleTest rejects blanks and dashes.
    const char* name;
    // The raw strings start with a line break, so the reader of missions meets an empty line
    // first. They may hold quotes, as special 1 "ore" does in LeaveADisabledLeader; only a closing
    // bracket directly followed by a quote ends them. Orders may name groups that are defined
    // further down: in Attack, Tench targets Dray before Dray's section comes.
    const char* mission;
    // Expected events, in the order in which they must come. An event is written once for each
    // time it is expected: the three Hackle of Patrol give three entries "Tench jumped out". Not
    // every craft has to be accounted for: Attack also starts three Hackle, yet asks for one jump.
    std::vector<std::string> line;
    // The time for the whole line, which has to cover the delays that the mission itself sets. In
    // AbortAndTimeUp Dray flees once attacked and Lugger is invulnerable, so Tench cannot finish
    // its attack and gives up at leave-at 2:00, that is after 120 seconds; the limit of 300 leaves
    // room for the flight home.
    int seconds;
    // Events that would show a right ending reached in a wrong way. In AttackEscorts the order
    // names Dray but means the Rudd craft beside it, so "Dray attacked" is forbidden. In
    // HomeOfCraftWithoutADriveOfTheirOwn both Rudd craft have status add-drive and must jump,
    // while Perch lacks it and must not. An empty list forbids nothing.
    std::vector<std::string> never;
};

// GoogleTest prints the parameter of a failed test with this operator, which it finds because it
// stands in the namespace of Scenario. Without it the report would show the raw bytes of the
// struct.
std::ostream& operator<<(std::ostream& out, const Scenario& scenario)
{
    return out << scenario.name;
}

// WithParamInterface adds only the access to the parameter. TestWithParam would bring a second
// testing::Test beside the one that ComputerPilots already derives from, and the fixture would not
// build.
class MissionOrders : public ComputerPilots, public testing::WithParamInterface<Scenario> {};

TEST_P(MissionOrders, LeadToWhatTheySay)
{
    const Scenario& scenario = GetParam();
    StartPilots(scenario.mission);
    // The same story is asked twice, so that the forbidden events are counted over the very flight
    // that Follow has judged.
    FlightStory story;
    // An empty string means that the whole line came true in time; any other text is the
    // complaint, and the comparison prints it. EXPECT rather than ASSERT lets the forbidden events
    // be checked as well, so a line that broke off may show its cause, such as "Dray destroyed" in
    // Escort.
    EXPECT_EQ(story.Follow(scenario.line, scenario.seconds), "");
    // Nothing moves the mission on after Follow, so the counts cover the flight up to its return.
    // The event is added to the message because the macro prints only the expression, and a row
    // may forbid two, as GunboatsThatHuntAndGuard does.
    for (const std::string& event : scenario.never) EXPECT_EQ(story.Count(event), 0) << event;
}

// A group without a team line is on team 0: Corner in CaptureAStation means Coble by target team
// 0. waves counts the arrivals after the first, so waves 1 in HangarAndJump brings three Finial
// twice, hence six dockings before Sturgeon jumps. Post in the DropOff rows has arrive none, which
// leaves its arrivals to the Ox. In WaitForACallButNotForDamageToWhoHasLeft, Sterlet leaves once
// Dray is gone, as that hull can no longer fall to half, while team 0 may still call for help and
// Sturgeon waits on.
const Scenario kScenarios[] = {
    {"Patrol",
     R"(
[group Tench]
craft Hackle 3
start 0 0
way1 0 -40
way2 40 -40
way3 40 0
home 0 60
order patrol count 2
)",
     {"Tench finished", "Tench finished", "Tench jumped out", "Tench jumped out",
      "Tench jumped out"},
     120,
     {}},

    {"Attack",
     R"(
[group Tench]
craft Hackle 3
rank expert
warhead missile
start 0 0
way1 0 -100
home 0 60
order attack
target Dray
[group Dray]
craft Dray 2
team 1
start 0 -100
way1 0 -300
order patrol speed 5 count 255
)",
     {"Dray attacked", "Dray destroyed", "Dray destroyed", "Tench finished", "Tench jumped out"},
     300,
     {"Tench destroyed"}},

    {"AttackFromBehindWhatFitsBetweenTheGuns",
     R"(
[group Mallet]
craft Quoin
rank ace
start 0 0
way1 0 -200
order attack
target Shim
[group Shim]
craft Shim
team 1
start 10 -60
way1 10 -9000
order patrol speed 5 count 255
)",
     {"Shim destroyed"},
     100,
     {}},

    {"AttackOfWhoWillNeverCome",  // without a player, or because the freighter got away
     R"(
[group Tench]
craft Hackle
start 0 0
way1 0 -100
home 0 60
order attack
target team 1
[group Dray]
craft Dray
start 60 0
home 60 60
order go-home
[group Pike]
craft Barb
team 1
arrive Dray captured
start 0 -100
[group Perch]
craft Barb
team 1
player 1
only-with-player
start 0 -100
)",
     {"Dray jumped out", "Tench finished", "Tench jumped out"},
     160,
     {}},

    // These conditions fail until the moment at which they hold.
    {"WaitForAWingThatDamageCalls",
     R"(
[group Sturgeon]
craft Buttress
status no-turrets
start 600 0
way1 600 -100
home 600 -30
order ship-await-launches
[group Tench]
craft Finial
arrive Dray shields-half
from Sturgeon
order hold
[group Dray]
craft Dray
start 0 0
order hold
[group Rudd]
craft Barb
team 1
rank ace
arrive always
after 0:50
start 0 -200
order attack
target Dray
)",
     {"Dray attacked", "Tench arrived", "Sturgeon jumped out"},
     300,
     {}},

    {"WaitForACallButNotForDamageToWhoHasLeft",
     R"(
[group Sturgeon]
craft Buttress
start 600 0
home 600 -30
order ship-await-launches
[group Tench]
craft Finial
arrive team 0 called-help
from Sturgeon
[group Sterlet]
craft Buttress
start -600 0
home -600 -100
order ship-await-launches
[group Rudd]
craft Finial
arrive Dray hull-half
from Sterlet
[group Dray]
craft Dray
start 0 0
home 0 -200
order go-home
)",
     {"Dray jumped out", "Sterlet jumped out"},
     200,
     {"Sturgeon finished"}},

    {"HomeOfCraftWithoutADriveOfTheirOwn",
     R"(
[group Rudd]
craft Fid 2
status add-drive
start 0 0
home 0 60
order go-home
[group Perch]
craft Fid
start 40 0
home 40 60
order go-home
)",
     {"Rudd jumped out", "Rudd jumped out"},
     120,
     {"Perch jumped out"}},

    {"GunboatsThatHuntAndGuard",  // they have nothing but turrets
     R"(
[group Pike]
craft Merlon
start 0 0
way1 0 -200
order attack
target Dray
[group Dray]
craft Dray
team 1
start 0 -200
way1 0 -900
order patrol speed 5 count 255
[group Guard]
craft Merlon
start 500 0
way1 500 -200
order protect
target Yak
[group Yak]
craft Yak
start 500 -100
order hold
[group Foe]
craft Hackle 2
team 1
start 500 -400
order attack
target Yak
)",
     {"Dray destroyed", "Pike finished", "Foe destroyed"},
     240,
     {"Yak destroyed", "Guard destroyed"}},

    {"Escort",
     R"(
[group Dray]
craft Dray
start 0 0
way1 0 -100
way2 0 -160
home 0 -200
order patrol count 1
[group Tench]
craft Hackle 2
rank ace
start 20 10
way1 0 -100
home 0 60
order escort place level-beside-left
target Dray
[group Rudd]
craft Barb 2
team 1
rank trained
start 0 -300
way1 0 -100
home 0 -400
order attack
target Dray
)",
     {"Rudd attacked", "Rudd destroyed", "Rudd destroyed", "Dray jumped out", "Tench jumped out"},
     200,
     {"Dray destroyed", "Tench destroyed"}},

    {"EscortsWhoAreThePrey",
     R"(
[group Dray]
craft Dray
start 0 0
way1 0 -3000
order patrol count 255
[group Tench]
craft Hackle 3
rank ace
start -30 0
order escort place level-beside-left
target Dray
[group Rudd]
craft Quoin
team 1
rank trained
start -300 -300
order attack
target Tench
)",
     {"Rudd destroyed"},
     300,
     {"Tench destroyed"}},

    // Friends who come home to the ship have it as their target, and are no attackers all the same.
    {"EscortOfACarrier",
     R"(
[group Keepnet]
craft Keepnet
start 0 0
way1 0 -100
order hold
[group Tench]
craft Hackle 2
rank ace
start -190 0
way1 0 -100
order escort place level-beside-left
target Keepnet
[group Rudd]
craft Barb 2
returns Keepnet
start 300 0
way1 0 0
order go-home
)",
     {"Rudd docked", "Rudd docked"},
     200,
     {"Rudd attacked"}},

    {"AttackEscorts",
     R"(
[group Tench]
craft Hackle 2
rank expert
start 0 0
way1 0 -60
home 0 60
order attack-escorts
target Dray
[group Dray]
craft Dray
team 1
start 0 -100
way1 0 -400
home 0 -500
order patrol count 1
[group Rudd]
craft Barb 2
team 1
rank trained
start 20 -100
way1 0 -100
home 0 -400
order escort place level-beside-left
target Dray
)",
     {"Rudd attacked", "Rudd destroyed", "Tench finished", "Tench jumped out"},
     300,
     {"Dray attacked"}},

    {"AttackEscortsWithTurrets",  // the order names the freighter, which is not the prey
     R"(
[group Pike]
craft Merlon 2
rank expert
start 0 0
way1 0 -60
order attack-escorts
target Dray
[group Dray]
craft Dray
team 1
start 0 -200
order hold
[group Rudd]
craft Barb 2
team 1
start -20 -220
order escort place above-behind-left
target Dray
)",
     {"Rudd destroyed", "Rudd destroyed", "Pike finished"},
     400,
     {"Dray destroyed"}},

    {"Protect",
     R"(
[group Tench]
craft Hackle 2
rank expert
start 0 0
way1 0 -60
home 0 60
order protect
target Dray
[group Dray]
craft Dray
start 0 -100
way1 0 -800
home 0 -900
order patrol count 1
[group Rudd]
craft Barb 2
team 1
rank trained
start 100 -200
way1 0 -100
home 0 -400
order attack
target Dray
)",
     {"Dray attacked", "Rudd destroyed", "Rudd destroyed", "Dray jumped out", "Tench jumped out"},
     200,
     {"Dray destroyed"}},

    {"DisableAndCapture",
     R"(
[group Dredge]
craft Dredge 2
rank ace
start 0 0
way1 0 -100
home 0 60
order disable
target Ox
[group Ox]
craft Ox
team 1
start 0 -100
way1 0 -400
order patrol speed 5 count 255
[group Hoy]
craft Hoy
arrive Ox disabled
start 0 40
way1 0 -100
home 0 60
order board-capture count 4 times 1
target Ox
)",
     {"Ox attacked", "Ox disabled", "Hoy arrived", "Dredge finished", "Ox captured",
      "Ox jumped out", "Hoy finished", "Hoy jumped out"},
     300,
     {"Ox destroyed"}},

    {"CaptureAStation",  // whose order still names its captors
     R"(
[group Coble]
craft Coble
start 0 -150
home 0 -400
order board-capture count 2 times 1
target Corner
[group Corner]
craft Crenel
team 1
start 0 0
order lie-disabled count 1
target team 0
)",
     {"Corner captured", "Coble jumped out"},
     240,
     {"Coble attacked"}},

    {"SabotageAndScuttle",
     R"(
[group Hoy]
craft Hoy
start 0 -100
home 0 -400
order board-destroy count 1 times 1
target Ox
[group Ox]
craft Ox
team 1
start 0 0
order lie-disabled count 9
[group Hulk]
craft Dray
start 500 0
order self-destruct count 2
)",
     {"Hulk destroyed", "Ox boarded", "Ox destroyed", "Hoy jumped out"},
     200,
     {"Hoy destroyed"}},

    {"LeaveADisabledLeader",
     R"(
[group Dray]
craft Dray 2
team 1
formation 0 8
special 1 "ore"
start 0 -100
way1 0 -500
home 0 -600
order patrol count 1
[group Dredge]
craft Dredge
rank ace
start 0 100
order disable
target Dray and state special
)",
     {"Dray disabled", "Dray jumped out"},
     240,
     {"Dray destroyed"}},

    {"HandOver",
     R"(
[group Hoy]
craft Hoy
start 0 0
way1 0 -80
home 0 60
order board-give count 2 times 1
target Lugger
[group Lugger]
craft Lugger
start 0 -80
way1 0 -200
home 0 -260
order await-boarding count 1
)",
     {"Hoy boarded another", "Lugger boarded", "Lugger jumped out", "Hoy jumped out"},
     200,
     {}},

    // Towers stand above one dock and around the other.
    {"LeaveTheLargest",
     R"(
[group Hoy]
craft Hoy
start 0 -200
way1 0 -600
home 0 900
order board-give count 2 times 1
target Quay
[group Coble]
craft Coble
start 900 -200
way1 900 -600
home 900 -900
order board-give count 2 times 1
target Roadstead
[group Quay]
craft Quay
start 0 0
order await-boarding count 9
[group Roadstead]
craft Roadstead
start 900 0
order await-boarding count 9
)",
     {"Hoy jumped out", "Coble jumped out"},
     420,
     {"Hoy destroyed", "Coble destroyed"}},

    // Being unloaded ends the wait too.
    {"TakeAway",
     R"(
[group Hoy]
craft Hoy
start 0 0
way1 0 -80
home 0 60
order board-take count 2 times 2
target Lugger
[group Lugger]
craft Lugger 2
formation 0 8
start 0 -80
way1 0 -200
home 0 -260
order await-boarding count 1
)",
     {"Lugger jumped out", "Lugger boarded", "Hoy jumped out", "Lugger jumped out"},
     300,
     {}},

    {"PickUp",
     R"(
[group Hoy]
craft Hoy
team 1
start 0 0
way1 0 -80
home 0 60
order board-pickup count 2 times 1
target Cask
[group Cask]
craft Cask
start 0 -80
order hold
)",
     {"Cask boarded", "Cask captured", "Hoy jumped out", "Cask jumped out"},
     200,
     {}},

    {"DropOff",
     R"(
[group Ox]
craft Ox
start 0 0
way1 0 -60
home 0 60
order drop-off deliver Post
[group Post]
craft Bollard 2
arrive none
start 10 -80
formation 0 10
order hold
)",
     {"Post arrived", "Post arrived", "Ox finished", "Ox jumped out"},
     200,
     {}},

    {"DropOffBesideTheStart",  // inside the circle that the ship turns on at its speed
     R"(
[group Ox]
craft Ox
start -10 -80
way1 0 -60
home 0 60
order drop-off deliver Post
[group Post]
craft Bollard 2
arrive none
start 10 -80
order hold
)",
     {"Post arrived", "Post arrived", "Ox finished"},
     200,
     {}},

    {"WaitAndGo",
     R"(
[group Tench]
craft Hackle 2
start 0 0
way1 0 -60
home 0 60
order wait count 6
order patrol count 1
[group Rudd]
craft Barb
start 60 0
way1 60 -60
home 60 60
order hold
signal Tench gone
signal-order patrol count 1
)",
     {"Tench finished", "Tench jumped out", "Rudd jumped out"},
     200,
     {"Rudd finished"}},

    {"MeetBesideTheStart",  // inside the circle that the ship turns on at its speed
     R"(
[group Lugger]
craft Lugger
start 0 0
way1 0 -200
meet 90 0
order meet count 1
[group Hoy]
craft Hoy
start 200 0
way1 200 -200
order board-give count 1 times 1
target Lugger
)",
     {"Lugger boarded", "Lugger finished"},
     240,
     {}},

    {"HangarAndJump",
     R"(
[group Sturgeon]
craft Buttress
start 0 0
way1 0 -100
home 0 -300
order ship-await-launches
order ship-await-returns
order ship-jump
[group Tench]
craft Finial 3
waves 1
arrive always
after 0:10
from Sturgeon
returns Sturgeon
start 0 0
way1 0 -100
way2 60 -100
order patrol count 1
)",
     {"Tench arrived", "Tench finished", "Tench docked", "Tench docked", "Tench docked",
      "Tench arrived", "Tench docked", "Tench docked", "Tench docked", "Sturgeon jumped out"},
     400,
     {"Tench destroyed"}},

    {"LandFromAbove",  // on a ship whose hangar opens downward
     R"(
[group Groyne]
craft Groyne
start 0 0
way1 0 -100
order hold
[group Tench]
craft Finial 3
returns Groyne
start 0 0 400
way1 0 0
order go-home
)",
     {"Tench docked", "Tench docked", "Tench docked"},
     120,
     {}},

    {"LandFromAboveOnALongHull",  // the leader skirts it, the places of his wingmen lie inside
     R"(
[group Narthex]
craft Narthex
start 0 0
order hold
[group Tench]
craft Fid 3
returns Narthex
start 20 30 400
order go-home
)",
     {"Tench docked", "Tench docked", "Tench docked"},
     120,
     {}},

    {"GoHomeToWhatLiesBesideTheStart",  // inside the circle that they turn on at their speed
     R"(
[group Sturgeon]
craft Buttress
start 0 0
way1 0 -200
order hold
[group Hoy]
craft Hoy
returns Sturgeon
start -40 0
way1 -40 -200
order go-home
[group Dray]
craft Dray
start 900 0
way1 900 -200
home 990 0
order go-home
)",
     {"Dray jumped out", "Hoy docked"},
     200,
     {}},

    {"Ram",
     R"(
[group Brander]
craft Brander
start 0 0
way1 0 -200
order ram
target Lugger
[group Lugger]
craft Lugger
team 1
start 0 -200
way1 0 -400
order hold
)",
     {"Brander destroyed", "Lugger destroyed"},
     120,
     {}},

    // Hurt, they leave the fight: the first shots send them home.
    {"AbortAndTimeUp",
     R"(
[group Tench]
craft Hackle
rank ace
start 0 0
way1 0 -200
leave-at 2:00
home 0 60
order attack
target Lugger or Dray
[group Dray]
craft Dray
team 1
abort attacked
start 0 -100
way1 0 -400
home 0 -500
order patrol count 255
[group Lugger]
craft Bartizan
team 1
status invulnerable no-turrets
start 500 0
order hold
)",
     {"Dray attacked", "Dray ordered home", "Dray jumped out", "Tench gave up", "Tench jumped out"},
     300,
     {"Dray finished"}},
};

INSTANTIATE_TEST_SUITE_P(Each, MissionOrders, testing::ValuesIn(kScenarios),
                         [](const auto& scenario) { return std::string(scenario.param.name); });

}  // namespace
