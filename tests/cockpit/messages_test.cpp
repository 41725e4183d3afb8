// What the player reads over the scene: the words, their turns, and the log.
#include "cockpit/messages/messages.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <string>
#include <vector>

#include "cockpit/cockpit.h"
#include "cockpit/flight_texts.h"
#include "player/reports.h"
#include "shell/wishes.h"
#include "support/built_data.h"
#include "support/test_mission.h"
#include "world/objects/type_tables.h"
#include "world/world.h"
#include "world/world_step.h"

namespace {

// Plays a small mission and checks what its flight messages turn into: composed words, turns in
// the message line, notices, craft names and log files. Tests post to player 0 through
// ShowFlightMessage or the reports about craft and groups, then read GetShownMessage for a place,
// where a negative id means that it is empty. Messages leave as simulated ticks pass, so waiting
// is done by stepping the world. Switches such as message_log_on are global and outlive a test
// unless it puts them back.
constexpr char kPatrol[] = R"(
[mission]
type training
[team 0 Kelmarin]
[team 1 Tovan]
[group Mallet]
craft Quoin 2
player 1
side kelmarin
[group Plumb]
craft Lancet
side kelmarin
start 160 0
[group Dace]
craft Hoy 2
team 1
side tovan
start 0 -320
[group Knell]
craft "Bell buoy"
team 1
start 0 -330
[goal 0 primary]
when Dace identified
)";

class Messages : public testing::Test {
protected:
    Messages()
    {
        LoadStringTable();
        StartMission(kPatrol, 1);
        ResetCockpit();
    }
    ~Messages() override { ResetTypeTables(); }

    static void Post(std::initializer_list<int> ids)
    {
        for (const int id : ids) ShowFlightMessage(id, 0);
    }
    static std::string Read(MessagePlace place)
    {
        const FlightMessage& message = GetShownMessage(place);
        return message.IsThere() ? std::string(message.GetWords()) : "";
    }
    // Returns the messages that a place shows until it is empty, each with its time there.
    static std::vector<std::pair<int, int>> Watch(MessagePlace place)
    {
        constexpr int kStep = 2;
        std::vector<std::pair<int, int>> seen;
        // Equal ids in a row merge into one entry, so messages that are to be told apart must
        // differ from their neighbours. The loop ends only when the place is empty.
        for (int id; (id = GetShownMessage(place).id) >= 0;) {
            if (seen.empty() || seen.back().first != id) seen.emplace_back(id, 0);
            WorldStep(flight_clock.last_sim_tick + kStep);
            seen.back().second += kStep;
        }
        return seen;
    }

    BuiltDataHome home_;
};

TEST_F(Messages, AreMadeOfTemplatesAndArguments)
{
    const std::string long_text(80, 'x');
    // The template decides how an argument is read: 90 and 87 stand for other texts in message 86,
    // while 7 and 12 are printed as numbers in 114. There 123 comes out as 93, its last digit kept
    // and the tens held at 9. In 207 a leading 2 is taken off and changes the colour from J to F,
    // but a leading 5 stays as text. Codes of 0xfe and a letter vanish from the words, and 80
    // letters are cut to 68.
    const struct {
        int id;
        MessageArguments arguments;
        std::string words;
        MessageKind kind;
        char color;
    } cases[] = {
        {86, {90, 87}, "Engines damaged", kNotice, 'N'},
        {133, {"Quoin", "Mallet", 2, 137}, "Quoin Mallet 2 disabled", kSideEvent, 'F'},
        {114, {7, "Hoy", 12}, "Contact: 7 Hoy, 12 km off", kSideEvent, 'F'},
        {114, {123, "Hoy", 0}, "Contact: 93 Hoy, 0 km off", kSideEvent, 'F'},
        {199, {65535}, "65535 points won", kEvent, 'R'},
        {207, {"2All is well"}, "All is well", kEvent, 'F'},
        {207, {"5 are left"}, "5 are left", kEvent, 'J'},
        {207, {""}, "", kEvent, 'J'},
        {398, {"\xfeQFid: \xfeRRoach"}, "Destroyed by Fid: Roach", kEvent, 'J'},
        {137, {}, "disabled", kOtherMessage, 'B'},  // no message of its own
        {196, {long_text}, long_text.substr(0, 68), kSideEvent, 'F'},
    };
    for (const auto& [id, arguments, words, kind, color] : cases) {
        const FlightMessage message = ComposeMessage(id, arguments, {.side = 2});
        EXPECT_EQ(message.GetWords(), words);
        EXPECT_EQ(message.kind, kind) << words;
        EXPECT_EQ(message.color, color) << words;
    }
}

TEST_F(Messages, TakeTurnsInTheLine)
{
    enum {
        kEventA = 193,
        kEventB = 199,
        kEventC = 200,
        kSideMessage = 146,
        kAct = 106,
        kWord = 137
    };
    constexpr int kFull = 1416, kHurried = 354, kActs = 1652;
    using Seen = std::vector<std::pair<int, int>>;
    // Times follow from who waits. In the first case A keeps its 1416 ticks, B is cut to 354
    // because C waits behind it, and C has the line to itself again. In the second the act pushes
    // A out, so A comes back later and is hurried.
    const struct {
        const char* what;
        std::vector<int> posted;
        Seen seen;
    } cases[] = {
        {"the first was alone when it came",
         {kEventA, kEventB, kEventC},
         {{kEventA, kFull}, {kEventB, kHurried}, {kEventC, kFull}}},
        {"his own acts come first",
         {kEventA, kEventB, kEventC, kAct},
         {{kAct, kHurried}, {kEventA, kHurried}, {kEventB, kHurried}, {kEventC, kFull}}},
        {"an event comes before what a side does",
         {kSideMessage, kEventA},
         {{kEventA, kHurried}, {kSideMessage, kFull}}},
        {"a bare word gives way for good", {kWord, kEventA}, {{kEventA, kFull}}},
        {"nothing is said by an empty text", {kAct, 117}, {{kAct, kActs}}},
    };
    for (const auto& [what, posted, seen] : cases) {
        for (const int id : posted) Post({id});
        EXPECT_EQ(Watch(kMessageLine), seen) << what;
    }
    // The ids 193 and 199 alternate because Watch would merge equal neighbours. Of the twenty, one
    // is shown and nine wait, which makes ten entries.
    for (int i = 0; i < 20; ++i) Post({kEventA + i % 2 * (kEventB - kEventA)});
    EXPECT_EQ(Watch(kMessageLine).size(), 10u) << "nine can wait";
}

TEST_F(Messages, KeepQuestionsFromNotices)
{
    enum { kNoticeA = 3, kNoticeB = 4, kAsked = 214, kUrgent = 1, kOff = 400 };
    const struct {
        int first, second;
        bool switched_on;
        int shown;
    } cases[] = {
        {kNoticeA, kNoticeB, true, kNoticeB}, {kAsked, kNoticeA, true, kAsked},
        {kAsked, kUrgent, true, kUrgent},     {kNoticeA, kAsked, true, kAsked},
        {kNoticeA, kAsked, false, -1},        {kNoticeA, kOff, false, kOff},
    };
    for (const auto& [first, second, switched_on, shown] : cases) {
        // A question left over from the case before would hold the place against a mere notice.
        ClearAllMessages();
        local_flight.notices_on = switched_on;
        Post({first, second});
        EXPECT_EQ(GetShownMessage(kNoticePlace).id, shown) << first << ' ' << second;
    }
    // The last case left kOff in the place, so finding it there afterwards shows that neither post
    // replaced it.
    step.predicting = true;
    Post({kUrgent});
    step.predicting = false;
    ShowFlightMessage(kUrgent, 1);
    EXPECT_EQ(GetShownMessage(kNoticePlace).id, kOff) << "neither guesses nor other players' words";
}

TEST_F(Messages, NameCraftAndTheirPlaceInTheMission)
{
    // FindCraft counts from 0 and names count from 1, so this wingman reads Mallet 2. Plumb has
    // one craft and goes without a number.
    const int own = FindCraft("Mallet"), wing = FindCraft("Mallet", 1),
              friendly = FindCraft("Plumb"), hostile = FindCraft("Dace", 1);
    EXPECT_EQ(FormatCraftName(wing), "Quoin Mallet 2");
    EXPECT_EQ(FormatCraftName(friendly), "Lancet Plumb");
    EXPECT_EQ(FormatObjectName(friendly, kTypeAndGroup), "\xfeILancet: \xfeJPlumb");

    const auto describe = [](int row) {
        ClearAllMessages();
        DescribeTarget(row, 0);
        return Read(kNoticePlace);
    };
    EXPECT_EQ(describe(wing), "Mallet 2: your own group");
    EXPECT_EQ(describe(friendly), "Plumb: your team");
    EXPECT_EQ(describe(hostile), "Dace 2: hostile craft, [inspect it]");
    EXPECT_EQ(describe(kExtraBase), "Knell: hostile buoy");

    const auto tell = [](const auto& report) {
        ClearAllMessages();
        report();
        return Read(kMessageLine);
    };
    EXPECT_EQ(tell([&] { ShowCraftMessage(hostile, 136); }), "Hoy Dace 2 destroyed");
    EXPECT_EQ(tell([&] { ShowCraftMessage(friendly, 136); }), "Lancet Plumb destroyed");
    // The last argument makes the answer that of the whole group, which drops type and number. An
    // enemy's answer is not shown.
    EXPECT_EQ(tell([&] { ShowOrderAnswer(wing, 149, 0, false); }), "Quoin Mallet 2: going home");
    EXPECT_EQ(tell([&] { ShowOrderAnswer(wing, 149, 0, true); }), "Mallet: going home");
    EXPECT_EQ(tell([&] { ShowOrderAnswer(hostile, 149, 0, true); }), "");
    EXPECT_EQ(tell([&] { ShowBoarding(friendly, own); }),
              "Lancet interceptor Plumb boards Quoin fighter Mallet 1");
    // Distances agree with the start lines of the mission: 320 gives 2 km and 160 gives 1 km. A
    // group of two is counted, a single craft is named.
    EXPECT_EQ(tell([&] { ShowGroupArrival(FindGroup("Dace"), hostile); }),
              "Contact: 2 x Hoy transport, 2 km off");
    EXPECT_EQ(tell([&] { ShowGroupArrival(FindGroup("Plumb"), friendly); }),
              "Arriving: Lancet interceptor Plumb, 1 km off");
}

TEST_F(Messages, RemindOfATaskOnceItIsKnown)
{
    world.players[0].target = static_cast<std::uint16_t>(FindCraft("Dace"));
    FlySeconds(1);
    EXPECT_EQ(Read(kNoticePlace), "Dace 1: hostile craft, [inspect it]");
    FlySeconds(10);
    EXPECT_EQ(Read(kNoticePlace), "") << "once is enough";
}

TEST_F(Messages, AreLoggedInFilesOfThreeHundred)
{
    constexpr int kPoints = 199;
    message_log_on = true;
    // Number 0 is taken, so logging starts with the next free file, msglog1.
    home_.Put("home/msglog0.txt", "of another flight\n");
    world.clock = {0, 5, 7, 100};
    // Numbers 0 to 299 fill the first file; 300 is left for the next one.
    for (int i = 0; i < 301; ++i) ShowFlightMessage(kPoints, 0, {i});
    ShowFlightMessage(207, 0, {"2All is well"});
    ShowFlightMessage(3, 0);  // notices are not kept
    ServeWishes();
    const std::string full = home_.Get("home/msglog1.txt");
    EXPECT_TRUE(full.starts_with("0 points won\t0:5:7\n"));
    EXPECT_TRUE(full.ends_with("\n299 points won\t0:5:7\n"));
    EXPECT_EQ(std::ranges::count(full, '\n'), 300);
    WriteMessageLog();
    EXPECT_EQ(home_.Get("home/msglog2.txt"), "300 points won\t0:5:7\nAll is well\t0:5:7\n");

    // With the numbers up to 99 taken, the last file is added to. The same two lines come again,
    // so writing the log does not empty it.
    for (int number = 3; number < 100; ++number)
        home_.Put("home/msglog" + std::to_string(number) + ".txt", "old\n");
    WriteMessageLog();
    EXPECT_EQ(home_.Get("home/msglog99.txt"), "old\n300 points won\t0:5:7\nAll is well\t0:5:7\n");
    message_log_on = false;
}

}  // namespace
