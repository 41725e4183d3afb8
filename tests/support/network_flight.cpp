/*
 * Flies one network game with a forked process for each player, all on this machine and in step.
 * Each process runs a manual clock whose callback meets the others at fixed intervals, collects
 * their datagrams from shared memory and hands them to the game with the delay, loss and doubling
 * that the line is set to. While the flight runs, the callback and the message hook write each
 * player's story into the same shared memory. Fly forks the players, waits until all have ended
 * and reports those that failed; the stories are complete after that.
 */
#include "support/network_flight.h"

#include <SDL.h>
#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>
#include <map>
#include <pthread.h>
#include <random>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

#include "frontend/ui/front_state.h"
#include "net/flight_messages.h"
#include "net/lobby_session.h"
#include "net/network.h"
#include "platform/clock.h"
#include "platform/datagram.h"
#include "platform/sound.h"
#include "platform/window.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"
#include "render/flight_display.h"
#include "shell/flight_engine.h"
#include "shell/netplay/network_play.h"
#include "shell/netplay/world_sync.h"
#include "support/built_data.h"
#include "world/world.h"

namespace {

constexpr int kMostPlayers = 8;

// What a process sends between two meetings. Everybody reads it at the next one.
struct Outbox {
    // Bytes in use. Letters lie one behind the other, each followed directly by its content.
    std::size_t size;
    std::array<std::uint8_t, 1 << 20> bytes;
};
struct Letter {
    platform::NetAddress from, to;
    std::uint32_t sent_at, size;
};

struct Meeting {
    pthread_mutex_t mutex;
    pthread_cond_t all_here;
    int members, here;
    std::uint32_t round;
};

class Lock {
public:
    explicit Lock(Meeting& meeting) : meeting_(meeting) { pthread_mutex_lock(&meeting.mutex); }
    ~Lock() { pthread_mutex_unlock(&meeting_.mutex); }
    Lock(const Lock&) = delete;
    Lock& operator=(const Lock&) = delete;

private:
    Meeting& meeting_;
};

}  // namespace

// Lives in a shared mapping where no constructor runs, so its members have to work from zero
// bytes. They can't own heap memory either, as another process could not reach it.
struct NetworkFlight::Shared {
    Meeting meeting;
    std::uint16_t port;  // the host's
    int landed;
    std::array<PlayerStory, kMostPlayers> stories;
    std::array<std::array<Outbox, 2>, kMostPlayers> outboxes;

    // The caller holds the lock.
    void EndRound()
    {
        meeting.here = 0;
        ++meeting.round;
        pthread_cond_broadcast(&meeting.all_here);
    }
    void Meet()
    {
        const Lock lock(meeting);
        if (++meeting.here == meeting.members) return EndRound();
        // Waits for the round to change and not for a full count, because here is back at zero
        // when the sleepers wake, and a wait may also end for no reason.
        for (const std::uint32_t round = meeting.round; meeting.round == round;)
            pthread_cond_wait(&meeting.all_here, &meeting.mutex);
    }
    void Land()
    {
        const Lock lock(meeting);
        ++landed;
    }
    bool IsAnybodyInFlight()
    {
        // A process that leaves in flight lowers members instead of raising landed. With three
        // players and one gone, the two others are done when landed reaches 2.
        const Lock lock(meeting);
        return landed < meeting.members;
    }
    void Leave()  // after landing, or for a process that has crashed
    {
        const Lock lock(meeting);
        --meeting.members;
        // The one who leaves may be the last that the others wait for: with three members and two
        // waiting, members drops to 2 and the round has to end here. Nobody else would end it.
        if (meeting.here > 0 && meeting.here == meeting.members) EndRound();
    }
};

namespace {

// After the fork each process has its own copy of these, so Die, Hang and CutLine act on the
// player that calls them.
Outage own_outage;
bool hangs = false;
std::function<void()> leave_test;

bool Covers(const Outage& outage, std::uint32_t time)
{
    // Unsigned, so a time before the start wraps to a huge number and one comparison checks both
    // ends. With start 1000 and length 500 it covers 1000 to 1499, and a length of 0 covers
    // nothing.
    return time - outage.start < outage.length;
}

// The line of one player: Send puts what he sends into his outbox, Take brings what is for him.
class Line {
public:
    Line(const LineQuality& quality, unsigned seed) : quality_(quality), random_(seed) {}

    void Send(Outbox& box, const platform::NetAddress& from, const platform::NetAddress& to,
              std::span<const std::uint8_t> bytes)
    {
        const Letter letter{from, to, platform::NowMs(), static_cast<std::uint32_t>(bytes.size())};
        if (Covers(own_outage, letter.sent_at)) return;
        // A letter that does not fit is dropped without a word, as on a line that is full.
        if (box.size + sizeof letter + bytes.size() > box.bytes.size()) return;
        std::memcpy(&box.bytes[box.size], &letter, sizeof letter);
        std::ranges::copy(bytes, &box.bytes[box.size + sizeof letter]);
        box.size += sizeof letter + bytes.size();
    }
    void Take(const Outbox& box, std::uint16_t port)
    {
        for (std::size_t at = 0; at < box.size;) {
            Letter letter;
            // Letters follow contents of any length and so may lie unaligned; they are copied out
            // instead of being read in place.
            std::memcpy(&letter, &box.bytes[at], sizeof letter);
            const auto* bytes = &box.bytes[at + sizeof letter];
            at += sizeof letter + letter.size;
            // The order matters for repeatable runs: chance is asked only for letters to this port
            // that no outage has swallowed, so other players' mail does not use up random numbers.
            if (letter.to.port != port || Covers(own_outage, letter.sent_at) ||
                Chance(quality_.lost))
                continue;
            // Each copy draws its own lateness, so twins can arrive apart and letters can overtake
            // each other. Sent at 120 with a delay of 50 and up to 10 late, one arrives between
            // 170 and 180.
            for (int copies = Chance(quality_.doubled) ? 2 : 1; copies > 0; --copies) {
                const std::uint32_t late = quality_.late ? random_() % (quality_.late + 1) : 0;
                // The content is copied because the sender uses the box again two rounds later.
                waiting_.emplace(letter.sent_at + quality_.delay + late,
                                 Waiting{letter.from, {bytes, bytes + letter.size}});
            }
        }
    }
    std::optional<platform::Datagram> Receive(std::span<std::uint8_t> buffer)
    {
        // Gives one datagram that is due, the earliest first. Those due at the same time keep the
        // order in which they were taken. What exceeds the buffer is cut off and lost.
        if (waiting_.empty() || waiting_.begin()->first > platform::NowMs()) return std::nullopt;
        const Waiting letter = std::move(waiting_.begin()->second);
        waiting_.erase(waiting_.begin());
        const std::size_t size = std::min(letter.bytes.size(), buffer.size());
        std::copy_n(letter.bytes.begin(), size, buffer.begin());
        return platform::Datagram{letter.from, buffer.first(size)};
    }

private:
    struct Waiting {
        platform::NetAddress from;
        std::vector<std::uint8_t> bytes;
    };
    bool Chance(int percent) { return static_cast<int>(random_() % 100) < percent; }

    LineQuality quality_;
    std::mt19937 random_;
    std::multimap<std::uint32_t, Waiting> waiting_;  // by the time of their arrival
};

// Returns the most bytes that have waited in the port so far.
std::size_t RunPort(SimulatedPort& port, Line& line, Outbox& box)
{
    std::array<std::uint8_t, 64> buffer;
    while (const auto signal = line.Receive(buffer))
        port.Take(std::string(signal->bytes.begin(), signal->bytes.end()));
    // Signals of the port travel as letters with empty addresses, so Take lets them through only
    // while the session's port equals that of an empty address.
    for (const std::string& signal : port.Run())
        line.Send(box, {}, {}, std::vector<std::uint8_t>(signal.begin(), signal.end()));
    return port.most_waiting;
}

// FNV-1a, fed with whole numbers instead of single bytes. The order of the numbers counts, so
// equal hashes stand for equal lists in all likelihood.
std::uint32_t Hash(std::span<const std::int32_t> numbers)
{
    std::uint32_t hash = 2166136261;
    for (const std::int32_t number : numbers)
        hash = (hash ^ static_cast<std::uint32_t>(number)) * 16777619;
    return hash;
}

// Writes a player's story, a millisecond at a time.
class Chronicle {
public:
    explicit Chronicle(PlayerStory& story) : story_(story) {}

    void Note(bool is_line_up)
    {
        const bool is_under_way = flight_clock.server_tick > 0 && !world.mission.over;
        // Compares with the tick of the last call, so it has to come before last_tick is set. The
        // count starts again at zero when the tick moves, the line is down or the flight is not
        // under way.
        waited_ = is_line_up && is_under_way && story_.last_tick == flight_clock.server_tick
                      ? waited_ + 1
                      : 0;
        story_.longest_wait = std::max(story_.longest_wait, waited_);
        story_.last_tick = flight_clock.server_tick;
        story_.most_ahead =
            std::max(story_.most_ahead, flight_clock.tick_counter - flight_clock.server_tick);

        const MarkedWorld& marked = GetMarkedWorld();
        // Adds a world once, in the call that first sees its tick.
        if (std::exchange(marked_tick_, marked.tick) != marked.tick)
            story_.worlds.Add({marked.tick, Hash(marked.sums.sums)});
        const auto own = GetTimedInputs(local_flight.player);
        // Looks at the newest input alone, so this has to run more often than inputs are sampled.
        if (!own.empty() && own.back().tick > input_tick_) {
            input_tick_ = own.back().tick;
            story_.sampled.Add({input_tick_, own.back().input});
        }
    }

private:
    PlayerStory& story_;
    std::uint32_t waited_ = 0;
    std::int32_t marked_tick_ = 0, input_tick_ = 0;
};

// A player whose datagrams get lost may join the session after the next one, so that their slots
// are not in the order of their numbers.
int GetNumberOfPlayer(int slot)
{
    // OpenSession names the pilots "Pilot0", "Pilot1" and so on. One digit is enough as long as
    // there are at most kMostPlayers.
    return GetNetPlayerName(slot).back() - '0';
}

// The host notes in the others' stories what he sends them.
void NoteMessageOfHost(std::span<PlayerStory> stories, std::int32_t to, GameMessage type,
                       ByteReader content)
{
    if (type == GameMessage::ChangeMask) ++stories[GetNumberOfPlayer(FindNetPlayer(to))].transfers;
    if (type != GameMessage::ServerFrame) return;
    // The reads follow the layout of a frame: the tick with its mark, one byte that is of no
    // interest here, then for each active slot a count and that many inputs. A slot that is not
    // active has no count byte.
    const auto tick = static_cast<std::int32_t>(content.Read<std::uint32_t>() & ~kFrameMark);
    content.Skip(1);
    for (int slot = 0; slot < kPlayers; ++slot)
        for (int count = IsSlotActive(slot) ? content.Read<std::uint8_t>() : 0; count > 0; --count)
            stories[GetNumberOfPlayer(slot)].framed.Add(ReadFrameInput(content, tick));
}

// A flight with "nopilot" leaves them out, and without them no launch slot learns who has left.
void GiveSlotsTheirIds()
{
    for (int slot = 0; slot < GetNetPlayerCount(); ++slot)
        world.players[slot].net_player_id = GetNetPlayerTable()[slot].id;
}

// Opens or joins the session, as the menus do before a flight.
bool OpenSession(int number, std::size_t players, std::uint16_t& port,
                 const std::optional<PortQuality>& serial = {})
{
    SessionOpening opening{.pilot = "Pilot" + std::to_string(number),
                           .rank = number,
                           .game = "Game",
                           .network_type = kTcpIp,
                           .address = {},
                           .host = number == 0};
    if (!serial && opening.host) {
        constexpr std::uint16_t kAnyPort = 0;
        network.transport.Reset(kMenuRules);
        if (!network.session.Host(opening.game, {opening.pilot, MakeRankTag(0)}, kAnyPort))
            return false;
        // The port lies in shared memory, where those who join find it. They have to start after
        // this, which is what the staggered start in RunPlayer is for.
        port = network.session.Port();
        RefreshLobbyPlayers();
    } else {
        if (serial) {
            opening.network_type = serial->is_modem ? kModem : kSerialCable;
            opening.address = "555 0100";
        } else {
            opening.found = FoundSession{{}, 0, {platform::kThisMachine, port}, 0, 0};
        }
        if (!OpenLobbySession(opening)) return false;
    }
    const std::uint32_t start = platform::NowMs();
    // Everybody waits for the full number, at most 20 seconds of the clock. The network has to be
    // pumped meanwhile, or nobody would be let in.
    while (network.session.Players().size() < players && platform::NowMs() - start < 20'000) {
        platform::SleepMs();
        PumpFrontNetwork();
        while (ReceiveFrontNetMessage()) continue;
    }
    pilot = {};
    pilot.launch.player_count = static_cast<int>(players);
    for (std::size_t i = 0; const SessionPlayer& player : network.session.Players())
        pilot.slots[i++].player_id = player.id;
    // False also when more have come than expected.
    return network.session.Players().size() == players;
}

}  // namespace

NetworkFlight::NetworkFlight(int players)
    : players_(players),
      shared_(static_cast<Shared*>(
          mmap(nullptr, sizeof(Shared), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)))
{
    // By default a mutex and a condition work within a single process only. They have to be set up
    // before the fork, as all processes use these same two.
    pthread_mutexattr_t mutex;
    pthread_mutexattr_init(&mutex);
    pthread_mutexattr_setpshared(&mutex, PTHREAD_PROCESS_SHARED);
    pthread_mutex_init(&shared_->meeting.mutex, &mutex);
    pthread_condattr_t condition;
    pthread_condattr_init(&condition);
    pthread_condattr_setpshared(&condition, PTHREAD_PROCESS_SHARED);
    pthread_cond_init(&shared_->meeting.all_here, &condition);
    shared_->meeting.members = players;
}

NetworkFlight::~NetworkFlight()
{
    munmap(shared_, sizeof(Shared));
}

const PlayerStory& NetworkFlight::operator[](int player) const
{
    return shared_->stories[player];
}

void NetworkFlight::Die()
{
    // Without this the others would wait for him at the next meeting. Status 0 tells Fly that he
    // has left already, so that it does not count him out again.
    leave_test();
    _exit(0);
}

void NetworkFlight::Hang(std::uint32_t milliseconds)
{
    // Only the game stands still. The clock's callback goes on meeting the others and taking
    // letters, but returns before the story and the flight time.
    hangs = true;
    platform::SleepMs(milliseconds);
    hangs = false;
}

void NetworkFlight::CutLine(std::uint32_t from_now, std::uint32_t milliseconds)
{
    // Replaces an earlier outage of this process, including one from the test's settings.
    own_outage = {.start = platform::NowMs() + from_now, .length = milliseconds};
}

void NetworkFlight::RunPlayer(int number)
{
    PlayerStory& story = shared_->stories[number];
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    const BuiltDataHome home;
    home.Put("home/config2.cfg",
             "random_seed 4711\ncraft_waves 2\nscreenres2 0\nwindowsize2 0\nstardensity2 0\n" +
                 settings);
    if (!own_mission.empty()) home.Put("home/" + mission, own_mission);
    platform::SetSoundOutput(platform::SoundDevice::Output::None);
    platform::GetWindowHooks().on_message_box = [](const std::string& text) {
        ADD_FAILURE() << text;
    };

    leave_test = [this] { shared_->Leave(); };
    if (outage.player == number) own_outage = outage;
    Chronicle chronicle(story);
    // Every player gets a random sequence of his own that is the same in each run: seed 3 gives
    // player 2 the number 302.
    Line own_line(line, seed * 100 + static_cast<unsigned>(number));
    int round = 0;
    // The box of the current round. The others read it after the next meeting while this process
    // already fills the second one, so two are enough.
    const auto own_box = [&]() -> Outbox& { return shared_->outboxes[number][round % 2]; };
    platform::GetDatagramHooks() = {
        [&](auto& from, auto& to, auto bytes) { own_line.Send(own_box(), from, to, bytes); },
        [&](auto&, auto buffer) { return own_line.Receive(buffer); }};

    std::optional<SimulatedPort> serial;
    if (port) serial.emplace(*port);

    std::unique_ptr<ScriptedDevices> devices;
    std::optional<NetworkPilot> player;
    bool flies = false;
    platform::UseManualClock([&](std::uint32_t now) {
        // The processes meet before the fastest datagram is due.
        if (now % line.delay == 0) {
            shared_->Meet();
            for (int other = 0; other < players_; ++other)
                if (other != number)
                    own_line.Take(shared_->outboxes[other][round % 2], network.session.Port());
            ++round;
            // This box was last filled two rounds ago. Whoever came to this meeting has finished
            // reading it.
            own_box().size = 0;
        }
        if (serial) story.most_waiting = RunPort(*serial, own_line, own_box());
        // Stops a flight that never ends. With a length of 60,000 that is at 280,000 ms, and Fly
        // takes status 1 for a crash.
        if (now > 3 * length + 100'000) {
            std::fputs("a player's process does not end\n", stderr);
            _exit(1);
        }
        const bool has_begun = HasWorldSyncStarted() || flight_clock.server_tick > 0;
        if (hangs || !flies || !has_begun) return;
        const bool is_decided = flight_clock.last_sim_tick == flight_clock.server_tick;
        // While the music fades, this stands in for the thread that serves a real line.
        if ((world.mission.over && is_decided) || !IsSlotActive(local_flight.player))
            return PumpFrontNetwork();
        // An outage of the host stops the ticks of all players, so waiting during it does not
        // count for anybody.
        chronicle.Note(!Covers(own_outage, now) && !(outage.player == 0 && Covers(outage, now)));
        // The host goes, and with him the game.
        if (++player->flight_time >= length && number == 0) devices->CloseWindow();
        if (each_ms) each_ms(*player);
    });

    front = {};
    InitFrontWindowAndVideo(false, PixelFormat::Rgb565);
    // The callback already refers to devices and player, but touches them only while flies is set,
    // which happens after both exist.
    devices = std::make_unique<ScriptedDevices>(true);
    player.emplace(number, 0, *devices, story);
    GetFlightMessageHook() = [&](std::int32_t to, Bytes message) {
        ByteReader content(message);
        const auto type = content.Read<GameMessage>();
        if (number == 0) NoteMessageOfHost(shared_->stories, to, type, content);
        if (type == GameMessage::StartReport) GiveSlotsTheirIds();
        if (on_send) on_send(*player, type, message);
    };
    // They come one after the other, so that on a good line a player's number is his slot.
    platform::SleepMs(static_cast<std::uint32_t>(300 * number));
    // A visitor is the last process. He does not fly but tries to join when half the length has
    // passed, and the others don't wait for him.
    const int flyers = players_ - (visitor ? 1 : 0);
    if (number == flyers) {
        platform::SleepMs(length / 2);
        if (OpenSession(number, static_cast<std::size_t>(players_), shared_->port)) visitor(story);
    } else if (OpenSession(number, static_cast<std::size_t>(flyers), shared_->port, port)) {
        flies = true;
        story.flown = RunFlightEngine(mission + " ~~ Pilot" + std::to_string(number) +
                                      (number == 0 ? " 1" : " 0") + " Game 0 " +
                                      std::to_string(flyers) + " nopilot");
        flies = false;
        story.last_tick = flight_clock.server_tick;
        story.landed_at = platform::NowMs();
        story.is_told_of_loss = FlightQuitReceived() || pilot.slots[local_flight.player].left;
    }
    GetFlightMessageHook() = {};
    // Whoever has landed still answers those who miss something.
    shared_->Land();
    while (shared_->IsAnybodyInFlight()) {
        platform::SleepMs();
        PumpFrontNetwork();
    }
    CloseFlightDisplay();
    ShutdownFrontEnd();
    EXPECT_FALSE(serial && serial->is_off_hook);
    // From here on nobody waits for this process. The manual clock has to go right after, or
    // another meeting would count one who is no longer a member. The hooks refer to locals of this
    // function and must not outlive it.
    shared_->Leave();
    platform::UseSystemClock();
    platform::GetDatagramHooks() = {};
    platform::GetWindowHooks() = {};
}

void NetworkFlight::Fly()
{
    // Tells a player who has finished with failed checks from one who has crashed. Fly works once
    // for each object, because members has dropped to 0 by its end and landed is not reset.
    enum { kLandedWithFailures = 10 };
    for (int number = 0; number < players_; ++number) {
        if (fork() != 0) continue;
        RunPlayer(number);
        // _exit writes out no buffers, so messages about failures would be lost. It is used
        // because the child must not go on with the test program's remaining tests.
        std::fflush(nullptr);
        _exit(testing::Test::HasFailure() ? kLandedWithFailures : 0);
    }
    for (int left = players_; left > 0; --left) {
        int status = 0;
        wait(&status);
        if (status == 0) continue;
        // Failures in a child are known to that process alone; this makes the parent's test fail
        // too.
        ADD_FAILURE() << "a player's process ends with status " << status;
        // The others still wait for one that has crashed.
        if (!WIFEXITED(status) || WEXITSTATUS(status) != kLandedWithFailures) shared_->Leave();
    }
}
