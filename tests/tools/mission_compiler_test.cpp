/*
 * Compiles mission sources, from disk and from literals, and compares the resulting records, texts
 * and mistakes with expected values. Good sources must leave `mistakes` empty; real missions are
 * also written, read back and written again. Faulty sources must give one mistake with its line
 * and reason. The last test holds the compiler's word lists against the format description. Paths
 * are relative, so the tests must run in the directory that contains data/missions.
 */
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>

#include "base/bytes.h"
#include "missions/compiler.h"
#include "missions/names.h"
#include "world/mission/mission_codes.h"

namespace {

// Takes the whole stream up to its end. A file that cannot be opened gives an empty string and no
// error, so a caller notices it only by what is then missing from the text.
std::string ReadTextFile(const std::filesystem::path& file)
{
    std::ifstream in(file);
    return {std::istreambuf_iterator<char>(in), {}};
}

// The reference points into `compiled`, which must outlive it. An unknown name throws, which fails
// the running test instead of handing back some other group.
const FlightGroupRecord& GetGroup(const CompiledMission& compiled, std::string_view name)
{
    for (const FlightGroupRecord& group : compiled.mission.groups)
        if (GetText(group.name) == name) return group;
    throw std::runtime_error("no such group");
}

TEST(MissionCompiler, MakesOfEveryMissionAFileThatReadsBackAndIsWrittenTheSame)
{
    // A missing directory throws here, so a wrong working directory fails the test instead of
    // letting it pass with no mission compiled.
    for (const auto& entry : std::filesystem::recursive_directory_iterator("data/missions")) {
        if (entry.path().extension() != ".msn") continue;
        const CompiledMission compiled = CompileMission(ReadTextFile(entry.path()));
        // The text after the assertion is evaluated only when it fails, so `mistakes[0]` is read
        // only when there is one.
        ASSERT_TRUE(compiled.mistakes.empty()) << entry.path() << compiled.mistakes[0].what;
        const auto bytes = WriteMissionFile(compiled.mission);
        MissionFile read;
        EXPECT_EQ(ReadMissionFile(bytes, read), "") << entry.path();
        // Comparing the second writing with the first finds fields that reading loses or changes,
        // without naming each field here.
        EXPECT_EQ(WriteMissionFile(read), bytes) << entry.path();
    }
}

TEST(MissionCompiler, PutsWhatALineSaysIntoItsRecord)
{
    // Groups are numbered in the order of their sections: Tench 0, Rudd 1, Buoy 2, Sky 1 3.
    // Several lines name groups or a team that the source declares only further down, so names
    // must be resolved after all sections are known.
    const CompiledMission compiled = CompileMission(R"(
[goal 1 bonus]
when (Tench destroyed any or team 1 arrived) and Buoy identified
todo 3 "Look at the buoy"
[group Tench]
craft Hackle 3
team 0
start 10 -20 5
map here
order patrol count 2
target class fighter and not-team Drones
role others convoy
[group Rudd]
like Tench
craft Dredge
alt Barb
order drop-off deliver Buoy
order hold
signal Tench attacked any
signal-order escort place above-behind-right
else Tench
goal bonus destroyed each points 4 within 5:00 for 0 1
done "That is that"
arrive Buoy identified and team 1 counts
after 1:30
[group Buoy]
craft "Lane buoy"
arrive none
[group "Sky 1"]
sky 12 east -4 2
[team 1 Drones]
lost "Over." "Out."
[message]
for 1
when always
delay 10
green "Hello \"there\""
[briefing]
for 0
length 30
0 zoom 40
5 mark 2 Buoy
[description]
One line
and another.

# not this one
A paragraph.
)");
    ASSERT_TRUE(compiled.mistakes.empty())
        << compiled.mistakes[0].line << ": " << compiled.mistakes[0].what;
    const MissionFile& mission = compiled.mission;

    const FlightGroupRecord& tench = GetGroup(compiled, "Tench");
    EXPECT_EQ(tench.wave_size, 3);
    EXPECT_EQ(tench.waypoint_y[0], -20);
    // `map here` repeats the place of `start`, so its x of 10 turns up again at this index.
    EXPECT_EQ(tench.waypoint_x[21], 10);
    EXPECT_EQ(GetText(tench.designations), "OCON");
    // The order line gives no speed; the compiler fills in this 10.
    EXPECT_EQ(tench.orders[0].speed, 10);
    EXPECT_EQ(tench.orders[0].kind_a, 3);
    EXPECT_EQ(tench.orders[0].kind_b, 21);
    // Drones is the name of team 1, declared much later in the source. `either` stays 0 below
    // because the two targets are joined by "and".
    EXPECT_EQ(tench.orders[0].value_b, 1);
    EXPECT_EQ(tench.orders[0].either, 0);

    const FlightGroupRecord& rudd = GetGroup(compiled, "Rudd");
    EXPECT_EQ(rudd.craft_code, 2);
    // `like Tench` copies a wave of 3, but Rudd's own craft line has no number and sets it back to
    // 1.
    EXPECT_EQ(rudd.wave_size, 1);
    EXPECT_EQ(rudd.craft_choice_mode, ChoiceMode::List);
    EXPECT_EQ(rudd.choice_wave_size[0], 1);
    // `deliver Buoy` is stored as 3, and Buoy is the third group of the source. Rudd's own first
    // order has replaced the patrol copied from Tench.
    EXPECT_EQ(rudd.orders[0].second_count, 3);
    EXPECT_EQ(rudd.orders[1].code, 28);  // holds there instead of going home
    // The signal order has its fixed place at index 3, though Rudd writes only two orders before
    // it. `place` is kept in the order's count, which is why one order cannot have both.
    EXPECT_EQ(rudd.orders[3].count, 8);
    EXPECT_EQ(rudd.orders[3].else_kind_a, 1);
    EXPECT_EQ(rudd.order_pair.a.condition, 3);
    EXPECT_EQ(rudd.order_pair.a.amount, 4);
    // Time limits count in steps of five seconds: 5:00 is 300 seconds, and 300 / 5 = 60.
    EXPECT_EQ(rudd.group_goals[0].time_limit, 60);
    EXPECT_EQ(rudd.group_goals[0].for_team[1], 1);
    EXPECT_EQ(mission.group_texts[1][0][1], "That is that");
    EXPECT_EQ(rudd.arrival_a.b.condition, 39);
    EXPECT_EQ(rudd.arrival_a.b.target, 1);
    EXPECT_EQ(rudd.arrival_minutes, 1);
    EXPECT_EQ(rudd.arrival_seconds, 30);

    const FlightGroupRecord& sky = GetGroup(compiled, "Sky 1");
    EXPECT_EQ(sky.waypoint_z[0], 2);
    // The cast keeps the low eight bits of both coordinates combined, so this compares one packed
    // byte and not x or y by itself.
    EXPECT_EQ(static_cast<std::uint8_t>(sky.waypoint_y[0] * -16 | sky.waypoint_x[0]), 0x2c);

    // One goal section is enough to create all three records of the team; the bonus goal is the
    // last of them. The size is asserted because the next line indexes it.
    ASSERT_EQ(mission.goals[1].size(), 3u);
    const TeamGoalRecord& goal = mission.goals[1][2];
    // The brackets make the first pair, joined by "or"; "and" then joins it to the second pair, so
    // `pairs_or` is 0.
    EXPECT_EQ(goal.pair_1.either, 1);
    EXPECT_EQ(goal.pairs_or, 0);
    EXPECT_EQ(goal.pair_2.a.condition, 5);
    EXPECT_EQ(mission.goal_texts[1][2][2][0], "Look at the buoy");
    EXPECT_EQ(GetText(mission.teams[1]->team_texts[3]), "Out.");
    // The leading 1 is put there by the compiler and is not part of the quoted text. Escaped
    // quotation marks are stored plain.
    EXPECT_EQ(GetText(mission.messages[0].message.text), "1Hello \"there\"");
    // The delay counts in steps of five as well: 10 / 5 = 2.
    EXPECT_EQ(mission.messages[0].message.delay, 2);
    const auto& events = mission.briefings[0].record.events;
    // Each event is its time, its code and its arguments. Time 5 becomes 120, a factor of 24, and
    // the single number of `zoom` fills both arguments. The closing 9999, 34 has no line in the
    // source.
    EXPECT_EQ(std::vector(events.begin(), events.begin() + 9),
              (std::vector<std::int16_t>{0, 7, 40, 40, 120, 10, 2, 9999, 34}));
    // A line break becomes a space and an empty line starts a paragraph; the line with # vanishes
    // without leaving a gap.
    EXPECT_EQ(mission.description, "One line and another.\n\nA paragraph.");
}

TEST(MissionCompiler, KeepsWhatIsWrittenInAnyOrderAndLetterCase)
{
    // In prose a quotation may run over a line end and keeps its marks. Elsewhere the lines stand
    // in awkward order: `alt` before `waves`, `like` after `craft`, and a bracketed word in a
    // comment after a heading.
    const CompiledMission compiled = CompileMission(R"([Description]
"Barb" is "a
craft".
  [Group Tench]  # see [notes]
alt Barb
map1 5 6
map 0 0
waves 2
[GROUP Rudd]
craft Barb
like Tench
[Lost]
Over.)");
    ASSERT_TRUE(compiled.mistakes.empty()) << compiled.mistakes[0].what;
    EXPECT_EQ(compiled.mission.description, "\"Barb\" is \"a craft\".");
    EXPECT_EQ(compiled.mission.lost, "Over.");
    EXPECT_EQ(CompileMission("[won]\nWell\tdone.").mission.won, "Well done.");
    const FlightGroupRecord& tench = GetGroup(compiled, "Tench");
    // The alternative craft takes its waves from a line that follows it.
    EXPECT_EQ(tench.choice_waves[0], 2);
    EXPECT_EQ(tench.waypoint_x[kFirstMapPoint], 5);
    // `like Tench` comes after `craft Barb` but does not overwrite it: a group's own lines win
    // wherever they stand.
    EXPECT_EQ(GetGroup(compiled, "Rudd").craft_code, tench.craft_choices[0]);
}

TEST(MissionCompiler, NamesTheLineAndTheReasonOfEveryMistake)
{
    struct {
        const char* source;
        int line;
        const char* reason;
    } cases[] = {
        {"craft Hackle", 1, "no [section]"},
        {"[grup Tench]", 1, "no section \"grup\""},
        {"[group Tench]\ncrft Hackle", 2, "no \"crft\""},
        {"[group Tench]\ncraft Hackel", 2, "no craft \"Hackel\""},
        {"[group Tench]\ncraft Hackle 2 3", 2, "one too many"},
        {"[group Bell]\nteam 0\ncraft \"Lane buoy\" 3", 3, "only one"},
        {"[group Corks]\ncraft Cask 3\nalt \"Supply cache\"", 3, "only one"},
        {"[group Tench]\nrank 5 ace", 2, "one too many"},
        {"[group Tench]\nrank 9", 1, "rank 9"},
        {"[group Tench]\ntarget Tench", 2, "below an order"},
        {"[group Tench]\nlike Rudd\n[group Rudd]", 2, "further up"},
        {"[group Tench]\n[group Tench]\nfrom Tench", 3, "two groups"},
        {"[group Tench]\narrive Tench destroyed and Tench arrived or Tench boarded", 2, "brackets"},
        {"[group Tench]\nleave (Tench gone or Tench boarded) and Tench arrived", 2, "only two"},
        {"[group Tench]\ncraft Hackle\nplayer 1 4", 1, "craft 4 of a wave of 1"},
        {"[group Tench]\ncraft \"Lane buoy\"\nplayer 1", 1, "needs a craft"},
        {"[group Tench]\nplayer 1\ncraft Hackle\nbytes 83 00", 1, "of a wave of 0"},
        {"[group Tench]\norder attack\ntarget class 7", 3, "no craft of this class"},
        {"[goal 0 prevent]\nwhen class capital destroyed\ndone \"Sunk\"", 1, "todo 1"},
        {"[goal 0 bonus]\nwhen always and not-class fighter destroyed", 1, "done 2"},
        {"[group Tench]\nafter 90", 2, "no time"},
        {"[group Tench]\norder drop-off deliver Rudd\n[group Rudd]", 2, "arrive none"},
        {"[group \"A name of twenty letters\"]", 1, "19 fit"},
        {"[message]\nred \"open", 2, "quotation mark"},
        {"[message]\ndelay 7", 2, "steps of 5"},
        {"[briefing]\n5 clear\n4 clear", 3, "order of their times"},
        {"[description]\nna\xefve", 2, "ASCII"},
        {"[won]\nWell done.\n[mission]\nversion 13", 1, "no debriefings"},
        {"[lost]\nOver.\n[Lost]\nOut.", 3, "second section"},
        {"[group Tench #2]\ncraft Hackle", 1, "] is missing"},
        {"[group Tench]\ncraft Hackle\nsky 1 north 0 0", 3, "no craft"},
        {"[group Tench]\norder attack\ntarget Tench\ntarget class fighter", 4, "target already"},
        {"[group Tench]\norder escort count 2 place level-behind-left", 2, "another number"},
        {"[message]\nwhen always\nwhen none", 3, "\"when\" stands here already"},
        {"[message]\nred \"Over.\"\ngreen \"Out.\"", 3, "one text"},
        {"[briefing]\n3 page \"Over.\"\ncaption-text 0 \"Out.\"", 3, "replace the text \"Over.\""},
        {"[group Tench]\norder patrol speed 4 speed 5", 2, "\"speed\" stands here already"},
        {"[group Tench]\ncraft Hackle 2\nspecial 3 Salt", 3, "from 1 to 2"},
        {"[group Tench]\nchoice tovan\nalt Hackle", 2, "the choice is \"list\""},
        {"[group Tench]\norder attack\ntarget Tench or", 3, "a group is missing"},
        {"[group A]\nsky 1 north 0 0\n[group B]\nlike A\n[group C]\nlike A\n"
         "[group D]\nsky 1 south 0 0",
         8, "at most 3 pictures"},
        {"[group Tench]\nway1 0 9\nway3 9 9", 1, "without way2"},
        {"[goal 0 primary]\ntexts-only\nwhen always", 3, "no \"when\""},
        {"[message]\ngreen \"One down.\"", 1, "nobody gets this message"},
        {"[briefing]\nlength 9\n3 clear", 1, "nobody gets this briefing"},
        {"[briefing]\nfor 0\n3 clear", 1, "needs a line \"length\""},
        {"[briefing]\nfor 0\nlength 3\n3 clear", 1, "begins again before its last event"},
        {"[briefing]\nfor 0 1\n[briefing]\nfor 1", 3, "team 1 has a briefing already"},
        {"[team 1 Drones]\n[team 2 Drones]\n[group Cork]\nteam Drones", 4, "two teams"},
    };
    for (const auto& [source, line, reason] : cases) {
        const CompiledMission compiled = CompileMission(source);
        // Exactly one: a mistake must not draw others after it. The assertion also guards the
        // index below.
        ASSERT_EQ(compiled.mistakes.size(), 1u) << source;
        EXPECT_EQ(compiled.mistakes[0].line, line) << source;
        EXPECT_NE(compiled.mistakes[0].what.find(reason), std::string::npos)
            << source << ": " << compiled.mistakes[0].what;
    }
    // Compiling goes on after a mistake, within a section and into the next, so all three are
    // reported together.
    EXPECT_EQ(CompileMission("[group A]\nwaves x\nrank y\n[goal 11 bonus]").mistakes.size(), 3u);
}

// As in "- rank: 0 novice 1 trained". Of roles it lists the words alone.
TEST(MissionCompiler, KnowsTheWordsThatItsDescriptionLists)
{
    const std::string format = ReadTextFile("data/missions/FORMAT.md");
    for (const NameList* list : names::kAll) {
        if (list == &names::kRole) continue;
        // The list must stand in the description word for word, with the same numbers and order,
        // directly after a colon and a space.
        EXPECT_NE(format.find(": " + std::string(list->names)), std::string::npos) << list->kind;
    }
}

}  // namespace
