/*
 * Flies whole network games on simulated lines and checks that all players end up with the same
 * world. A test fills in a NetworkFlight with settings, line quality, length and hooks, calls Fly,
 * and then reads one PlayerStory for each player. The hooks act during the flight: each_ms plays a
 * pilot's part, and on_send sees his messages by type and can hang him, cut his line or end him.
 * What a hook observes goes into story.notes, whose meaning each test chooses for itself. Player 0
 * is the host, and most checks compare the others with him.
 */
#include "support/network_flight.h"

#include <gmock/gmock.h>
#include <map>
#include <set>

#include "missions/compiler.h"
#include "net/flight_messages.h"
#include "net/network.h"
#include "net/player_table.h"
#include "platform/window.h"
#include "shell/frame_loop.h"
#include "shell/netplay/world_sync.h"
#include "sound/sound_slots.h"
#include "support/damage.h"
#include "support/restless_pilot.h"
#include "world/rollback/snapshot.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

constexpr LineQuality kBadLine{.lost = 3, .doubled = 3, .delay = 30, .late = 40};
// Only the loss varies. Even with none, messages still take time and some come late.
constexpr LineQuality MakeLine(int lost)
{
    return {.lost = lost, .delay = 20, .late = 10};
}
// The line break at its end lets it follow or precede other settings.
constexpr const char* kAsync = "async_flag 1\n";

// ---- What must hold after a flight

struct Agreement {
    // Counts the ticks for which both players have a sum. A tick that only one of them has counts
    // as neither, so tests must also ask for a least number of equal ones, or two empty stories
    // would pass.
    int equal = 0, different = 0;
};
// Of several worlds that are compared within one millisecond the test sees only the last.
Agreement CompareWorlds(const PlayerStory& a, const PlayerStory& b)
{
    std::map<std::int32_t, std::uint32_t> sums;
    for (const auto& [tick, sum] : a.worlds) sums[tick] = sum;
    Agreement agreement;
    for (const auto& [tick, sum] : b.worlds)
        if (sums.contains(tick)) ++(sums[tick] == sum ? agreement.equal : agreement.different);
    return agreement;
}

// An input is lost when no frame carried its tick, or when the frame carried something else than
// the player sampled. Inputs after up_to_tick are left out, since they may still have been under
// way at the end.
int CountLostInputs(const PlayerStory& story, std::int32_t up_to_tick)
{
    std::map<std::int32_t, FlightInput> framed;
    for (const auto& [tick, input] : story.framed) framed[tick] = input;
    return static_cast<int>(std::ranges::count_if(story.sampled, [&](const SentInput& sent) {
        return sent.tick <= up_to_tick &&
               !(framed.contains(sent.tick) && framed[sent.tick] == sent.input);
    }));
}

// The first players have flown to the end in the host's world, in control of their craft.
void ExpectSoundFlight(const NetworkFlight& flight, int players, std::uint32_t longest_wait = 600)
{
    constexpr int kOnTheirWay = 250;  // ticks at the end whose inputs no frame may carry any more
    const PlayerStory& host = flight[0];
    const int on_line = static_cast<int>(flight.length - flight.outage.length);
    // With ticks of 4 ms, a flight of 15,000 ms has to get past tick 3250.
    EXPECT_GT(host.last_tick, static_cast<int>(flight.length) / kTickMs - 2 * kOnTheirWay);
    for (int player = 0; player < players; ++player) {
        SCOPED_TRACE("player " + std::to_string(player));
        const PlayerStory& story = flight[player];
        EXPECT_TRUE(story.flown);
        EXPECT_EQ(story.last_tick, host.last_tick);
        // The bounds here and on equal worlds grow with the time on the line. For 15,000 ms
        // without an outage they ask for more than 300 framed inputs and at least 5 equal worlds.
        EXPECT_GT(static_cast<int>(story.framed.count), (on_line - 3000) / 40);
        EXPECT_EQ(CountLostInputs(story, host.last_tick - kOnTheirWay), 0);
        // A repair would hide an earlier difference, so none may have been needed.
        EXPECT_EQ(story.transfers, 0);
        EXPECT_LE(story.longest_wait, longest_wait);
        const Agreement worlds = CompareWorlds(host, story);
        EXPECT_GE(worlds.equal, on_line / 2200 - 1);
        EXPECT_EQ(worlds.different, 0);
    }
}

// ---- Whole flights

void LoseEachStartMessageOnce(NetworkFlight& flight)
{
    flight.on_send = [lost = std::set<GameMessage>()](NetworkPilot&, GameMessage type,
                                                      Bytes) mutable {
        const bool is_of_start = !HasWorldSyncStarted() && type != GameMessage::KeepAlive;
        // Inserting succeeds only the first time a type is seen, so the line is cut for 10 ms
        // around the first message of each type, and a repeat of it gets through.
        if (is_of_start && lost.insert(type).second) NetworkFlight::CutLine(0, 10);
    };
}

// A guest finds the host's first frames and sums together with the start.
void DelayClockStart(NetworkFlight& flight)
{
    flight.on_send = [](NetworkPilot& pilot, GameMessage type, Bytes request) {
        if (pilot.number != 1 || type != GameMessage::ClockRequest) return;
        // The request goes out by hand before the pause, so that the host can answer and fly on
        // while this guest stands still.
        network.transport.Send(GetHostPlayerId(), request);
        NetworkFlight::Hang(3200);
    };
}

// The outage names the player who is cut off, then when it begins and how long it lasts, in
// milliseconds. The trouble is an extra step that sets hooks before the flight; null means none.
struct Row {
    const char* name;
    int players;
    bool async;
    int rate, lost;
    std::uint32_t seconds;
    Outage outage = {};
    void (*trouble)(NetworkFlight&) = nullptr;
};
constexpr Row kRows[] = {
    {"Two", 2, false, 8, 0, 15},
    {"TwoAsyncAtRate6", 2, true, 6, 1, 15},
    {"ThreeAsyncAtRate4", 3, true, 4, 5, 15},
    {"FourAtRate4", 4, false, 4, 1, 15},
    {"FiveAtRate6", 5, false, 6, 5, 15},
    {"Eight", 8, false, 8, 5, 15},
    {"EightAsync", 8, true, 8, 5, 15},
    {"GuestCutOffBriefly", 3, false, 8, 1, 12, {1, 5000, 2500}},
    {"GuestCutOffLong", 4, false, 8, 1, 21, {2, 5000, 12'000}},
    {"AsyncGuestCutOffLong", 3, true, 6, 0, 21, {1, 5000, 12'000}},
    {"AsyncHostCutOffBriefly", 3, true, 8, 1, 12, {0, 5000, 2500}},
    {"HostOfEightCutOffLong", 8, false, 8, 0, 20, {0, 5000, 12'000}},
    {"StartMessagesLost", 3, false, 8, 0, 6, {}, LoseEachStartMessageOnce},
    {"AsyncClockStartLate", 3, true, 8, 0, 12, {}, DelayClockStart},
};
// GoogleTest finds this by its name and prints the row's name when a case fails, instead of the
// bytes of the struct.
void PrintTo(const Row& row, std::ostream* out)
{
    *out << row.name;
}

class WholeFlight : public testing::TestWithParam<Row> {};

TEST_P(WholeFlight, LosesNothing)
{
    const Row& row = GetParam();
    NetworkFlight flight(row.players);
    flight.settings =
        "server_update_rate " + std::to_string(row.rate) + '\n' + (row.async ? kAsync : "");
    flight.line = MakeLine(row.lost);
    flight.length = 1000 * row.seconds;
    flight.outage = row.outage;
    flight.each_ms = RestlessPilot();
    if (row.trouble) row.trouble(flight);
    flight.Fly();
    // With fewer updates a second, the players may have to wait a little longer at a time.
    ExpectSoundFlight(flight, row.players, row.rate == 8 ? 700 : 800);
}
INSTANTIATE_TEST_SUITE_P(NetworkGame, WholeFlight, testing::ValuesIn(kRows));

// No time limit ends this mission, so the flight lasts as long as its length says. It replaces all
// settings, so a caller that wants more has to add them afterwards.
void ChooseEndlessMelee(NetworkFlight& flight)
{
    flight.mission = "melee\\8eightlanterns.zun";
    flight.settings = "mission_time_limit 0\nai_opponents 1\n";
}

// It takes some minutes: run it by hand, with --gtest_also_run_disabled_tests.
TEST(NetworkGame, DISABLED_EightFlyForAnHour)
{
    NetworkFlight flight(8);
    ChooseEndlessMelee(flight);
    flight.line = MakeLine(5);
    flight.length = 3'600'000;
    flight.each_ms = RestlessPilot();
    flight.Fly();
    ExpectSoundFlight(flight, 8, 1000);
    for (int player = 0; player < 8; ++player)
        std::printf("player %d: %zu inputs, %d equal worlds, longest wait %u ms\n", player,
                    flight[player].framed.count, CompareWorlds(flight[0], flight[player]).equal,
                    flight[player].longest_wait);
}

TEST(NetworkGame, KeepsOneWorldForTenMinutes)
{
    NetworkFlight flight(2);
    ChooseEndlessMelee(flight);
    flight.length = 600'000;
    flight.line = kBadLine;
    flight.each_ms = RestlessPilot();
    flight.Fly();
    // Over 600,000 ms this asks for more than 14,925 framed inputs and at least 271 equal worlds
    // for each player.
    ExpectSoundFlight(flight, 2, 800);
}

// Presses a key every tenth of a second, from a time on. `text` is what another keyboard than the
// American one types with them.
void Type(NetworkPilot& pilot, std::uint32_t start, std::string_view keys,
          std::string_view text = {})
{
    // Before the start this unsigned difference wraps to a huge number, so the one test below
    // turns away times before the first key as well as after the last.
    const std::uint32_t time = pilot.flight_time - start;
    if (time / 100 >= keys.size()) return;
    const char character = keys[time / 100];
    const KeyStroke key =
        (character == '\t' ? FindKeyStroke("Tab") : FindKeyStroke(character)).value();
    if (time % 100 == 0) pilot.devices.PressKey(key);
    // Text and keys are matched by position, so the text must be as long as the keys, with the
    // leading Tab in both.
    if (time % 100 == 0 && !text.empty()) pilot.devices.TypeText(text.substr(time / 100, 1));
    // The key is held for half of its tenth. The press and the release each happen at one exact
    // millisecond, so this must be called in every one.
    if (time % 100 == 50) pilot.devices.ReleaseKey(key);
}

TEST(NetworkGame, BringsATypedLineToTheOthers)
{
    static const std::string line = "wait a moment for the lazy dog";
    // These are the keys, by their American names, that a French keyboard needs for the line: its
    // w is on the American z, its m on the semicolon. The chat line must therefore come from the
    // typed text and not from the keys.
    static const std::string french_keys = "zqit q ;o;ent for the lqwy dog";
    for (const char* settings : {"", kAsync}) {
        NetworkFlight flight(3);
        flight.settings = settings;
        flight.line = {.lost = 5, .delay = 60};
        flight.length = 7000;
        flight.each_ms = [](NetworkPilot& pilot) {
            // With the Tab that is 31 keys, so the typing runs from 500 to 3600 ms and leaves a
            // lossy line plenty of time before the look at 6500.
            if (pilot.number == 1) Type(pilot, 500, '\t' + french_keys, '\t' + line);
            if (pilot.flight_time != 6500) return;
            const PlayerRecord& writer = world.players[1];
            EXPECT_EQ(std::string_view(writer.chat_line, writer.chat_length), line);
            // Shows that the comparison was reached. Without it a flight that ended early would
            // pass unseen.
            pilot.story.notes[0] = 1;
        };
        flight.Fly();
        EXPECT_TRUE(flight[0].notes[0] && flight[2].notes[0]);
    }
}

TEST(NetworkGame, EndsAsSoonForAGuestWhoMissesTheLastFrames)
{
    NetworkFlight flight(2);
    flight.line = MakeLine(0);
    flight.each_ms = [](NetworkPilot& pilot) {
        Type(pilot, pilot.number == 0 ? 3000 : 1000, "q ");
        if (pilot.number == 0 || pilot.flight_time != 2900) return;
        // The cut lasts from 2900 to 4400 ms, and the host begins to type at 3000, so his last
        // frames go out while this guest cannot hear them.
        NetworkFlight::CutLine(0, 1500);
        pilot.story.notes[0] = static_cast<std::int32_t>(platform::NowMs() + 1500);
    };
    flight.Fly();
    const auto line_is_back = static_cast<std::uint32_t>(flight[1].notes[0]);
    constexpr std::uint32_t kFade = 1000;  // of the music
    EXPECT_LT(flight[0].landed_at - kFade, line_is_back);
    // The guest has to learn of the end within 600 ms after the line is back, and by the next
    // checks at the same last tick and without a message that the connection was lost.
    EXPECT_LT(flight[1].landed_at - kFade, line_is_back + 600);
    EXPECT_EQ(flight[1].last_tick, flight[0].last_tick);
    EXPECT_FALSE(flight[1].is_told_of_loss);
}

// ---- What a player hears and sees

// With each picture the world has gone on by the time that has passed.
TEST(NetworkGame, ShowsAnEvenTimeToHostAndGuest)
{
    for (const char* rate : {"server_update_rate 8\n", "server_update_rate 4\n"}) {
        NetworkFlight flight(2);
        flight.settings = rate;
        flight.length = 20'000;
        // Remembers the tick of the last change and when it came. If 40 ms have passed, the world
        // should have moved 10 ticks, and 6 to 14 are let through. The first five seconds are not
        // judged, because the clocks are still settling then.
        flight.each_ms = [shown = 0, shown_at = 0u](NetworkPilot& pilot) mutable {
            constexpr int kUnseen = 4;  // ticks
            const int tick = flight_clock.last_sim_tick;
            // An unchanged world is not judged by itself; the whole wait counts at the next
            // change.
            if (tick == shown) return;
            const int passed = static_cast<int>(pilot.flight_time - shown_at) / kTickMs;
            if (pilot.flight_time > 5000 && std::abs(tick - shown - passed) > kUnseen)
                ++pilot.story.notes[0];
            shown = tick;
            shown_at = pilot.flight_time;
        };
        flight.Fly();
        EXPECT_EQ(flight[0].notes[0], 0) << rate;
        EXPECT_EQ(flight[1].notes[0], 0) << rate;
    }
}

// Three players fly out of earshot of each other. Each has a craft to change to, and targets.
constexpr char kFarApart[] = R"(
[mission]
type training
[team 0 Own]
[team 1 Drones]
[group Tench]
craft Hackle 4
player 1
status invulnerable
start 0 0
way1 0 300
[group Mallet]
like Tench
player 2
start 9000 0
way1 9000 300
[group Gauge]
like Tench
player 3
start -9000 0
way1 -9000 300
[group Float]
craft Shim 3
team 1
side kelmarin
status invulnerable
start 0 9000
way1 0 9300
order lie-disabled count 255
)";

// Plays his part at fixed times, and notes how often the picture shows another target and how often
// each of these sounds begins.
class BusyPilot {
public:
    // These are indexes into PlayerStory::notes. The test asks for every note to be above zero, so
    // a new entry there needs a deed or sound that fills it.
    enum Note { kTargets, kShots, kClicks, kPicked, kDone, kCraftTaken, kJump, kMotor };

    void operator()(NetworkPilot& pilot)
    {
        Act(pilot.flight_time, pilot.devices);
        auto& notes = pilot.story.notes;
        const int target = GetOwnPlayer().target;
        // Adds one when the target is another than at the last call. It starts from kNoRow, so the
        // first target counts too.
        notes[kTargets] += std::exchange(target_, target) != target;
        for (const auto& [note, first, last] : kSounds)
            for (int slot = first; slot <= last; ++slot)
                if (CountSlotSounds(slot)) {
                    ++notes[note];
                    StopSlotSound(slot);  // so that it is counted again when it begins again
                }
    }

private:
    // The slots from first to last are counted together under one note, so it does not matter
    // which of slots 4 to 14 a shot happens to use.
    static constexpr struct {
        Note note;
        int first, last;
    } kSounds[] = {{kShots, 4, 14},
                   {kClicks, kSoundClick, kSoundClick},
                   {kPicked, kSoundPicked, kSoundPicked},
                   {kDone, kSoundDone, kSoundDone},
                   {kCraftTaken, kSoundOwnCraftTaken, kSoundOwnCraftTaken},
                   {kJump, kSoundTovanJump, kSoundTovanJumpEnd},
                   {kMotor, 85, 85}};

    // First one deed after the other, up to the jump; then some of them again and again.
    static void Act(std::uint32_t time, ScriptedDevices& devices)
    {
        // Each deed has 300 ms, with its key down for the first 60. The ten single deeds begin at
        // 1000 ms and are over by 4000; then the hands rest until 18,000, and from there the three
        // deeds in turn repeat every 900 ms.
        constexpr std::uint32_t kStart = 1000, kAfterJump = 18'000, kEach = 300, kHeld = 60;
        constexpr std::string_view kOnceEach[] = {"/", "Keypad *", "/", "Alt+V", "V",
                                                  "V", "J",        "M", "M",     "H"};
        constexpr std::string_view kInTurn[] = {"T", "Alt+C", kFire};
        if (time < kStart) return;
        const bool again = time >= kAfterJump;
        const std::uint32_t passed = time - (again ? kAfterJump : kStart), place = passed / kEach;
        if (!again && place >= std::size(kOnceEach)) return;
        const auto deed = again ? kInTurn[place % std::size(kInTurn)] : kOnceEach[place];
        const bool begins = passed % kEach == 0;
        // Only the millisecond of the press and that of the release do anything, so a call that is
        // left out could leave a key down.
        if (!begins && passed % kEach != kHeld) return;
        if (deed == kFire) return devices.SetStickButton(1, begins);
        const KeyStroke key = FindKeyStroke(deed).value();
        begins ? devices.PressKey(key) : devices.ReleaseKey(key);
    }

    static constexpr std::string_view kFire = "fire";
    int target_ = kNoRow;
};

TEST(NetworkGame, TheSameDeedsSoundAndShowTheSameAloneAndWithOthers)
{
    // Flies the special mission with one busy player while the rest do nothing, and returns the
    // busy one's notes. Since the groups are far apart, the others should add nothing to what he
    // hears.
    const auto fly = [](int players, int busy, const char* settings) {
        NetworkFlight flight(players);
        flight.mission = "apart.zun";
        const auto file = WriteMissionFile(CompileMission(kFarApart).mission);
        flight.own_mission.assign(file.begin(), file.end());
        flight.settings = std::string("craft_jumping 1\n") + settings;
        flight.line = MakeLine(0);
        flight.length = 31'000;
        // The hands keep the last target between calls, so the hook has to be mutable.
        flight.each_ms = [busy, hands = BusyPilot()](NetworkPilot& pilot) mutable {
            if (pilot.number == busy) hands(pilot);
        };
        flight.Fly();
        return flight[busy].notes;
    };
    // The flight alone is the measure for the eight with others: two or three players, the host or
    // a guest busy, with and without the asynchronous setting.
    const auto alone = fly(1, 0, "");
    std::map<std::string, decltype(PlayerStory::notes)> with_others;
    for (const char* settings : {"", kAsync})
        for (const int players : {2, 3})
            for (const int busy : {0, 1})
                with_others[std::to_string(players) + (busy ? " guest " : " host ") + settings] =
                    fly(players, busy, settings);
    // Equal counts would prove nothing if a deed had no effect at all, so each must have happened
    // at least once when alone.
    EXPECT_THAT(alone, testing::Each(testing::Gt(0)));
    for (const auto& [who, notes] : with_others) EXPECT_EQ(notes, alone) << who;
}

// ---- Players who come and go

TEST(NetworkGame, AVisitorIsAnsweredButGetsNoSeat)
{
    // The visitor comes after the flyers in the numbering, so his story is flight[flyers].
    for (const int flyers : {1, 2}) {
        SCOPED_TRACE(flyers);
        NetworkFlight flight(flyers + 1);
        flight.settings = "in_progress_join 1\n";
        flight.line = MakeLine(0);
        flight.length = 6000;
        flight.each_ms = [](NetworkPilot& pilot) {
            // For those who fly, the note says that somebody got a third place; for the visitor
            // below, it says that he was told of the flight.
            pilot.story.notes[0] |= IsSlotActive(2) || GetNetPlayerCount() > 2;
        };
        flight.visitor = [](PlayerStory& story) {
            EXPECT_TRUE(TakeOverNetwork({.host = false, .player_count = 3, .in_progress = true}));
            SendToHost(ComposeMessage(GameMessage::StartReport, 0, 0));
            // Reads on until a wait brings no message, so a seat or a start table that came after
            // the answer would be noticed too.
            while (const auto message = WaitNetMessage(1)) {
                story.notes[0] |= message->type == kInFlight;
                EXPECT_NE(message->type, kPlayerCount);
                EXPECT_NE(GameMessage{message->type}, GameMessage::StartTable);
            }
        };
        flight.Fly();
        EXPECT_TRUE(flight[flyers].notes[0]) << "he learns that the host flies";
        EXPECT_FALSE(flight[0].notes[0]);
        if (flyers > 1) ExpectSoundFlight(flight, flyers);
    }
}

TEST(NetworkGame, StartsWithoutAGuestWhoGoesWhileLoading)
{
    for (const bool crashes : {true, false}) {
        NetworkFlight flight(4);
        flight.line = MakeLine(0);
        flight.length = 6000;
        flight.on_send = [crashes](NetworkPilot& pilot, GameMessage type, Bytes) {
            if (pilot.number != 3 || type != GameMessage::StartReport) return;
            // A guest who closes his session tells the others that he goes, and they may take 5
            // seconds at most. One who crashes says nothing, so they find out only by waiting, and
            // the bound is 35.
            if (!crashes) network.session.Close();
            NetworkFlight::Hang(100);
            NetworkFlight::Die();
        };
        flight.Fly();
        ExpectSoundFlight(flight, 3);
        EXPECT_LT(flight[0].landed_at - flight.length, crashes ? 35'000u : 5000u);
    }
}

// Keys that are typed while the others load are no orders to the craft. Escape gives up the wait,
// but only once its box shows: before that, it may have been meant for the loading bar.
TEST(NetworkGame, WaitsForTheOthersUntilEscape)
{
    // M at the box must neither stop the flight nor open the map. Escape at the box gives up the
    // wait, and Escape before it has no effect.
    const struct {
        std::string_view key;
        bool at_box, flies;
    } cases[] = {{"M", true, true}, {"Escape", true, false}, {"Escape", false, true}};
    for (const auto& row : cases) {
        NetworkFlight flight(3);
        flight.length = 3000;
        flight.each_ms = [](NetworkPilot& pilot) {
            pilot.story.notes[0] |= GetOwnPlayer().map_mode;
        };
        flight.on_send = [row](NetworkPilot& pilot, GameMessage type, Bytes) {
            if (type != GameMessage::TauntLines) return;
            // Player 1 is slow on purpose, so that player 2 has to wait long enough for the box to
            // show.
            if (pilot.number == 1) NetworkFlight::Hang(2000);
            if (pilot.number != 2) return;
            const auto press = [&pilot, row] { pilot.devices.PressKey(*FindKeyStroke(row.key)); };
            if (!row.at_box) return press();
            // The first picture after this message is taken as the sign that the box shows. The
            // hook stays in place for later pictures, so the flag keeps it to a single press.
            platform::GetWindowHooks().on_present = [press, done = false](auto...) mutable {
                if (!std::exchange(done, true)) press();
            };
        };
        flight.Fly();
        EXPECT_EQ(flight[2].flown, row.flies) << row.key;
        EXPECT_EQ(flight[2].notes[0], 0);
    }
}

// The guest misses none of the others' messages, and they go on sending him theirs.
TEST(NetworkGame, StartsWithAGuestWhoStoodStillForAMoment)
{
    NetworkFlight flight(3);
    flight.line = MakeLine(0);
    flight.length = 6000;
    flight.on_send = [](NetworkPilot& pilot, GameMessage type, Bytes) {
        if (pilot.number == 1 && type == GameMessage::TauntLines) NetworkFlight::Hang(4000);
    };
    flight.each_ms = [](NetworkPilot& pilot) {
        // Inputs marked as real can only be there if the host's own have reached this machine, so
        // for the guest this shows that he is still being sent them.
        pilot.story.notes[0] |=
            std::ranges::count(GetTimedInputs(0), InputState::Real, &TimedInput::state) > 0;
    };
    flight.Fly();
    ExpectSoundFlight(flight, 3);
    // The pause of 4000 ms is part of this, which leaves the start and the landing less than 4000
    // more.
    EXPECT_LT(flight[0].landed_at - flight.length, 8000u);
    EXPECT_TRUE(flight[1].notes[0]);
}

TEST(NetworkGame, EndsWhenTheHostDies)
{
    NetworkFlight flight(3);
    flight.line = MakeLine(0);
    flight.each_ms = [](NetworkPilot& pilot) {
        if (pilot.number == 0 && pilot.flight_time == 4000) NetworkFlight::Die();
    };
    flight.Fly();
    for (const int player : {1, 2}) {
        EXPECT_TRUE(flight[player].flown && flight[player].is_told_of_loss);
        // Four seconds are 1000 ticks, and the guests may have got up to 200 less far, as the last
        // frames may not have reached them.
        EXPECT_NEAR(flight[player].last_tick, 900, 100);
        EXPECT_LT(flight[player].landed_at, 44'000u) << "they wait for half a minute";
    }
}

// For some seconds his craft flies on; after 28 the others go on without him, and he stays out.
TEST(NetworkGame, WaitsForNobodyWhoHangs)
{
    // Only the first pause is under the limit of 28 seconds. The second is just above it, so a
    // guest who wakes shortly after he was dropped is tried as well.
    for (const std::uint32_t pause : {8000u, 29'300u, 33'000u}) {
        SCOPED_TRACE(pause);
        const bool stays = pause < 28'000;
        NetworkFlight flight(3);
        flight.line = MakeLine(0);
        // The pause begins at 2000 ms, so the flight goes on for 4000 after he wakes.
        flight.length = pause + 6000;
        flight.each_ms = [pause](NetworkPilot& pilot) {
            // Overwritten every millisecond, so what remains is whether he still had his place at
            // the end.
            pilot.story.notes[0] = IsSlotActive(2);
            if (pilot.number != 2 || pilot.flight_time != 2000) return;
            NetworkFlight::Hang(pause);
            // When he wakes he greets the host and reports for the start again. Neither may bring
            // him back once he has been dropped. The plus turns kHello into an int, so that both
            // entries of the list have one type.
            for (const std::int32_t type : {+kHello, static_cast<int>(GameMessage::StartReport)})
                SendToHost(ComposeMessage(GameMessage{type}, 0, 0));
        };
        flight.Fly();
        ExpectSoundFlight(flight, 2);
        EXPECT_EQ(flight[0].notes[0], stays);
        EXPECT_EQ(flight[2].last_tick == flight[0].last_tick, stays);
        // Even a guest who was dropped must have had the right world for as long as he flew.
        EXPECT_EQ(CompareWorlds(flight[0], flight[2]).different, 0);
        if (!stays) {
            EXPECT_TRUE(flight[2].is_told_of_loss);
            EXPECT_LT(flight[2].landed_at, flight[0].landed_at);
        }
    }
}

// ---- Worlds that differ

// Changes the world that this machine has of the last server frame.
void SetTwoBytes(std::uint8_t first, std::uint8_t second)
{
    // The bytes must go into the state of the server's tick and be saved with it, or the next
    // restore would wipe them out. The world then stands at that tick, so last_sim_tick has to go
    // back with it.
    RestoreWorld();
    world.players[0].spare_125[0] = first;
    world.players[0].spare_125[1] = second;
    SaveWorld();
    flight_clock.last_sim_tick = flight_clock.server_tick;
}

TEST(NetworkGame, RepairsWorldsThatDiffer)
{
    // On the second line many inputs come to the host after the frame that they belong in.
    for (const LineQuality& line : {kBadLine, LineQuality{.delay = 60, .late = 90}}) {
        SCOPED_TRACE(line.delay);
        NetworkFlight flight(4);
        flight.length = 20'000;
        flight.line = line;
        flight.each_ms = [](NetworkPilot& pilot) {
            // The host's slice and the first guest's have the same sum.
            constexpr std::uint8_t kBytes[][2] = {{1, 5}, {2, 3}, {9, 9}, {1, 5}};
            const auto* bytes = kBytes[pilot.number];
            if (pilot.flight_time == 3000) SetTwoBytes(bytes[0], bytes[1]);
        };
        flight.Fly();
        // Guest 2's bytes change the sum of the slice, so one transfer repairs him. Guest 1's
        // slice has the same sum as the host's, so the first transfer finds nothing to send there
        // and he needs a second. Guest 3 has the host's own bytes and needs none.
        const int transfers[] = {0, 2, 1, 0};
        for (int player = 1; player < 4; ++player) {
            const Agreement worlds = CompareWorlds(flight[0], flight[player]);
            EXPECT_EQ(flight[player].transfers, transfers[player]) << player;
            // The truth value counts as 0 or 1: a repaired guest differs in exactly one compared
            // world, the others in none.
            EXPECT_EQ(worlds.different, transfers[player] > 0) << player;
            EXPECT_GE(worlds.equal, 5) << player;
            EXPECT_EQ(flight[player].last_tick, flight[0].last_tick) << player;
        }
    }
}

TEST(NetworkGame, GoesOnWithoutAGuestWhoDoesNotAnswerInATransfer)
{
    NetworkFlight flight(3);
    flight.line = MakeLine(0);
    flight.length = 25'000;
    flight.each_ms = [](NetworkPilot& pilot) {
        if (pilot.number == 2 && pilot.flight_time == 3000) SetTwoBytes(1, 1);
        pilot.story.notes[0] = IsSlotActive(2);
    };
    flight.on_send = [](NetworkPilot& pilot, GameMessage type, Bytes) {
        // His wrong bytes start a transfer, and he falls silent at his own first answer in it,
        // while the others are waiting for him.
        if (pilot.number == 2 && type == GameMessage::SliceSums) NetworkFlight::Hang(15'000);
    };
    flight.Fly();
    EXPECT_EQ(flight[2].transfers, 1);
    EXPECT_TRUE(flight[2].is_told_of_loss);
    for (const int player : {0, 1}) {
        EXPECT_FALSE(flight[player].notes[0]) << "he has been dropped";
        // A thousand ticks are four seconds of flight after his last one, so the others did not
        // just land together with him.
        EXPECT_GT(flight[player].last_tick, flight[2].last_tick + 1000);
        EXPECT_EQ(flight[player].last_tick, flight[0].last_tick);
    }
}

// ---- Over a cable and over modems

constexpr PortQuality kCable{.baud = 115'200, .bytes_per_damage = 3000};
// Slower than the cable, but with damage further apart in the stream.
constexpr PortQuality kModems{.is_modem = true, .baud = 33'600, .bytes_per_damage = 10'000};

// Sets the line and the settings along with the port, so a test must make its own changes
// afterwards. The line itself loses nothing here: the damage comes from the port.
void ChoosePort(NetworkFlight& flight, const PortQuality& port)
{
    flight.port = port;
    flight.line = {.delay = port.is_modem ? 60u : 4u};
    flight.settings = port.is_modem ? kAsync : "";
}

TEST(NetworkGame, LosesNothingOnASerialLine)
{
    for (const PortQuality& port : {kCable, kModems}) {
        SCOPED_TRACE(port.baud);
        NetworkFlight flight(2);
        ChoosePort(flight, port);
        flight.length = 20'000;
        flight.each_ms = RestlessPilot();
        flight.Fly();
        ExpectSoundFlight(flight, 2, 800);
    }
}

TEST(NetworkGame, RepairsAWorldOverModems)
{
    NetworkFlight flight(2);
    ChoosePort(flight, kModems);
    flight.length = 48'000;
    flight.each_ms = [](NetworkPilot& pilot) {
        // The sums hide this difference, so the second transfer brings the whole world.
        if (pilot.flight_time == 3000) pilot.number ? SetTwoBytes(2, 3) : SetTwoBytes(1, 5);
    };
    flight.Fly();
    EXPECT_EQ(flight[1].transfers, 2);
    EXPECT_GE(CompareWorlds(flight[0], flight[1]).equal, 3);
    EXPECT_EQ(flight[1].last_tick, flight[0].last_tick);
    // Counts what waits at the host to be sent. A slow line must not be filled with repeats faster
    // than it can carry them.
    EXPECT_LT(flight[0].most_waiting, 1500u) << "repeats pile up";
}

// ---- Hostile machines

// Beside its own messages a machine sends damaged copies of them, and noise of every type.
class Vandal {
public:
    // The number says which player is the vandal. Of his frequent messages one in one_in is
    // followed by damage, of all others one in three; a one_in of 1 takes every frequent one. The
    // seed makes a failure repeatable.
    Vandal(int number, unsigned seed, unsigned one_in)
        : number_(number), one_in_(one_in), random_(seed)
    {
    }

    void operator()(NetworkPilot& pilot, GameMessage type, Bytes message)
    {
        const bool is_frequent = type == GameMessage::Input || type == GameMessage::ServerFrame ||
                                 type == GameMessage::InputBatch;
        // A message sent from within this hook must pass untouched, or each copy would bring forth
        // more copies. Nothing is damaged until a start report has gone by, and that report itself
        // is still left alone.
        if (pilot.number != number_ || GetNetPlayerCount() < 2 || is_sending_ || !is_started_) {
            is_started_ |= type == GameMessage::StartReport;
            return;
        }
        if (random_() % (is_frequent ? one_in_ : 3) != 0) return;
        std::vector<std::uint8_t> copy(message.begin(), message.end());
        SendToOthers(Damage(copy, random_));
        // The noise has at least the four bytes that SendToOthers asks for, and at most
        // kLargestContent more.
        copy.resize(4 + random_() % (kLargestContent + 1));
        for (std::uint8_t& byte : copy)
            byte = random_() % 2 ? 0 : static_cast<std::uint8_t>(random_());
        SendToOthers(copy);
    }

private:
    // Leaves out the types that end a flight by right, and the transport's own.
    void SendToOthers(std::vector<std::uint8_t> message)
    {
        if (message.size() < 4) return;
        // The remainder is written back into the message, so a first byte of 200 goes out as 8,
        // and the types are judged by what is really sent.
        const auto type = GameMessage{message[0] %= 64};
        if (type == GameMessage::HostLeaves || type == GameMessage::Drop ||
            (message[0] >= kFrameRequest && type < GameMessage::SliceSums))
            return;
        is_sending_ = true;
        for (const NetPlayerEntry& player : GetNetPlayerTable())
            if (player.id != GetLocalPlayerId() && random_() % 4)
                SendNetMessage(player.id, message);
        is_sending_ = false;
    }

    int number_;
    unsigned one_in_;
    std::mt19937 random_;
    bool is_started_ = false, is_sending_ = false;
};

TEST(NetworkGame, AHostileGuestSpoilsNobodyElsesFlight)
{
    // The seed also chooses the mode: odd ones fly with the plain settings, even ones with the
    // asynchronous one.
    for (int seed = 1; seed <= CountDamagedFiles(2); ++seed) {
        SCOPED_TRACE(seed);
        NetworkFlight flight(3);
        flight.settings = seed % 2 ? "" : kAsync;
        flight.line = MakeLine(0);
        flight.length = 10'000;
        flight.on_send = Vandal(2, static_cast<unsigned>(seed), 1);
        flight.each_ms = RestlessPilot();
        flight.Fly();
        EXPECT_EQ(flight[1].transfers, 0);
        EXPECT_EQ(flight[1].last_tick, flight[0].last_tick);
        // Only the host and the other guest are compared. What becomes of the vandal's own flight
        // is left open.
        const Agreement worlds = CompareWorlds(flight[0], flight[1]);
        EXPECT_GT(worlds.equal, 0);
        EXPECT_EQ(worlds.different, 0);
    }
}

TEST(NetworkGame, AGuestNeitherSpeaksForTheHostNorDropsAnother)
{
    NetworkFlight flight(3);
    flight.line = MakeLine(0);
    flight.length = 7000;
    flight.each_ms = [fly = RestlessPilot()](NetworkPilot& pilot) mutable {
        fly(pilot);
        // From 2000 ms on he repeats his false messages every half second, and between them he
        // flies like the others.
        if (pilot.number != 2 || pilot.flight_time < 2000 || pilot.flight_time % 500) return;
        // Ten frame steps ahead of what he has, so the false frame is for a tick that the real
        // host has yet to send.
        const std::int32_t tick = flight_clock.server_tick + 10 * flight_clock.server_frame_step;
        constexpr std::array<std::uint8_t, 4> kNoInputs{3};
        constexpr std::array<std::uint8_t, 400> kNoObjects{};
        // Goes to everybody and not just to the host, so the other guest also has to tell who may
        // say such things.
        const auto Say = [](GameMessage type, const auto&... fields) {
            SendNetMessage(kEverybody, ComposeMessage(type, fields...));
        };
        Say(GameMessage::ServerFrame, tick, kNoInputs);
        Say(GameMessage::ChangeMask, GetMarkedWorld().tick, kNoObjects);
        // The type is spelled out because the field's width decides how many bytes are sent. It
        // names the other guest.
        Say(GameMessage::Drop, std::int32_t{1});
        Say(GameMessage::HostLeaves);
    };
    flight.Fly();
    // The one who lied is held to the same measure, so his false messages must not cost him his
    // own inputs either.
    ExpectSoundFlight(flight, 3);
}

TEST(NetworkGame, InputsThatTheHostNeverSeesCrowdOutNoneOfHis)
{
    NetworkFlight flight(3);
    flight.line = MakeLine(0);
    flight.length = 7000;
    flight.each_ms = [fly = RestlessPilot()](NetworkPilot& pilot) mutable {
        fly(pilot);
        // Holds for the whole second from 1000 to 1999 ms, so up to a thousand of these inputs go
        // out, one each millisecond.
        if (pilot.number != 2 || pilot.flight_time / 1000 != 1) return;
        ByteWriter message;
        message.Write(GameMessage::Input);
        // The ticks run from 6000 to 6999, while a flight of 7000 ms ends near tick 1750, so none
        // of them ever comes due. A fresh writer each time makes every message readable without
        // the one before.
        InputWriter().Write(message, {static_cast<std::int32_t>(pilot.flight_time) + 5000});
        // Only the other guest gets them, so the host never puts them into a frame.
        SendNetMessage(GetNetPlayerTable()[1].id, message.Bytes());
    };
    flight.Fly();
    ExpectSoundFlight(flight, 3);
}

TEST(NetworkGame, AHostileHostCanOnlyEndTheFlight)
{
    for (int seed = 1; seed <= CountDamagedFiles(3); ++seed) {
        SCOPED_TRACE(seed);
        NetworkFlight flight(4);
        flight.line = MakeLine(0);
        flight.length = 8000;
        // One frequent message in eight is damaged here, against every one for the hostile guest.
        flight.on_send = Vandal(0, static_cast<unsigned>(seed), 8);
        flight.each_ms = [](NetworkPilot& pilot) {
            // All guests get a world that differs from the host's, so that transfers begin and
            // their messages are damaged too.
            if (pilot.number > 0 && pilot.flight_time == 1000) SetTwoBytes(1, 1);
        };
        flight.Fly();
        int transfers = 0;
        for (int player = 1; player < 4; ++player) {
            transfers += flight[player].transfers;
            EXPECT_TRUE(flight[player].flown);
            // The guests' worlds are not compared, since the host decides what is in them. What
            // counts is that each guest flew and came down no later than a second after the host.
            EXPECT_LT(flight[player].landed_at, flight[0].landed_at + 1000);
        }
        // Without a transfer in any of the flights of this seed, that part would have gone
        // untested.
        EXPECT_GT(transfers, 0);
    }
}

}  // namespace
