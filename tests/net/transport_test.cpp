/*
 * Sends messages between a host and its guests over a simulated network and checks what each end
 * has heard. Index 0 of Ends is the host, and the guests follow from 1. After a Send the tests let
 * the ends take messages in with Run or Listen, and then they look at heard and at the notices.
 * Messages are held up through the line quality, through a host that listens to nobody, or through
 * ends that are moved out of Ends and so no longer run.
 */
#include "net/transport.h"

#include "tests/net/ends.h"

namespace {

using Stream = std::vector<Heard>;

// How many of the messages are missing from what was heard, in which nothing may stand twice, in
// the wrong order or changed.
std::size_t CountMissing(const Stream& sent, const Stream& heard)
{
    auto next = sent.begin();
    for (const Heard& message : heard) {
        // The search goes on behind the last match, so a message that comes twice or too late
        // isn't found. With 1, 2, 3 sent, hearing 1, 3 passes and leaves one missing, while
        // hearing 3, 1 fails at the 1.
        next = std::find(next, sent.end(), message);
        if (next == sent.end()) {
            ADD_FAILURE() << "message " << &message - heard.data() << " is out of order";
            return sent.size();
        }
        ++next;
    }
    // Every message heard has been matched to a place of its own in sent, so this can't fall below
    // zero.
    return sent.size() - heard.size();
}

// Everybody writes to all and to the next one, in all sizes.
std::size_t CountMissing(const TransportRules& rules, const LineQuality& quality, int pause,
                         unsigned seed)
{
    constexpr int kMessages = 250;
    constexpr std::size_t kEnds = 3;
    Ends ends(kEnds - 1, rules, seed);
    ends.network.quality = quality;
    std::array<std::array<Stream, 2>, kEnds> sent;
    for (int i = 0; i < kMessages; ++i) {
        for (std::size_t who = 0; who < kEnds; ++who) {
            // 64 is even, so the lowest bit of the type tells a message to one from a message to
            // all, and the check below parts the two by it. For i = 1 and who = 0, to_one is 1 and
            // the type is 67.
            const int to_one = (i + static_cast<int>(who)) % 2, type = 64 + 2 * (i % 30) + to_one;
            // 509 is prime and i stays below it, so each i has a size of its own and no two
            // messages of a sender are equal: i = 14 gives 518 % 509 = 9 and so a size of 13.
            const auto message = MakeMessage(type, 4 + static_cast<std::size_t>(i * 37 % 509));
            ends[who].transport.Send(to_one ? ends[(who + 1) % kEnds].Id() : kEverybody, message);
            sent[who][static_cast<std::size_t>(to_one)].push_back(
                {ends[who].Id(), type, {message.begin() + 4, message.end()}});
        }
        ends.Run(pause);
    }
    ends.Run(5000);

    std::size_t missing = 0;
    for (std::size_t who = 0; who < kEnds; ++who)
        for (std::size_t from = 0; from < kEnds; ++from)
            for (const int to_one : {0, 1}) {
                Stream heard;
                std::ranges::copy_if(
                    ends[who].heard, std::back_inserter(heard), [&](const Heard& message) {
                        return message.from == ends[from].Id() && message.type % 2 == to_one;
                    });
                // A sender is expected to hear its own messages to all, so from == who counts as
                // addressed for those. What was meant for another end is compared with an empty
                // stream, where a single message is already a failure.
                const bool addressed = !to_one || (from + 1) % kEnds == who;
                missing += CountMissing(
                    addressed ? sent[from][static_cast<std::size_t>(to_one)] : Stream(), heard);
            }
    return missing;
}

TEST(Transport, DeliversAllOnceAndInOrderOverABadLine)
{
    constexpr LineQuality kBad{.lost = 20, .doubled = 10, .delay = 20, .late = 60};
    for (const unsigned seed : {1u, 2u, 3u}) {
        EXPECT_EQ(CountMissing(kMenuRules, kBad, 250, seed), 0u);
        EXPECT_EQ(CountMissing(kFlightRules, kBad, 33, seed), 0u);
    }
}

// The link loses nothing, but a host who doesn't listen does.
void SendUnheard(Ends& ends, std::size_t guest, std::int32_t to, Bytes message)
{
    // The order matters: the host has to take the message in while it listens to nobody. If the
    // last line came before Listen, the message would still be waiting and would be heard after
    // all.
    ends[0].session.ListenOnlyTo(std::vector<std::int32_t>());
    ends[guest].transport.Send(to, message);
    ends[0].Listen();
    ends[0].session.ListenOnlyTo(std::nullopt);
}

TEST(Transport, FetchesWhatTheSessionHasLost)
{
    constexpr std::uint32_t kStep = 29;
    for (const std::int32_t type : {std::int32_t{kServerFrame}, 100}) {
        Ends ends(1, kFlightRules);
        ends[0].transport.SetFrameStep(kStep);
        std::vector<std::uint32_t> sent, heard;
        // Frames 6 to 9, 16 to 19, 26 and 27 go unheard. The last two have no later message behind
        // them that could show the gap, so their loss must be noticed in another way.
        for (std::uint32_t frame = 1; frame <= 27; ++frame) {
            sent.push_back(frame * kStep | (frame % 3 ? 0 : kFrameMark));
            ByteWriter message;
            message.Write(type);
            message.Write(sent.back());
            if (frame % 10 > 5)
                SendUnheard(ends, 1, kEverybody, message.Bytes());
            else
                ends[1].transport.Send(kEverybody, message.Bytes());
            ends.Run(100);
        }
        ends.Run(10'000);
        for (const Heard& message : ends[0].heard)
            heard.push_back(ByteReader(message.content).Read<std::uint32_t>());
        EXPECT_EQ(heard, sent);
    }
}

// More than the queue holds comes at once.
TEST(Transport, LosesNothingInAnOutage)
{
    Ends ends(7, kFlightRules);
    ends.network.quality.lost = 100;
    // Nobody is run in this loop: 360 rounds of 33 ms, almost twelve seconds, pass while each
    // guest only adds to what it has to send. All 7 * 360 = 2520 messages must then arrive within
    // the 500 ms that follow.
    for (int input = 0; input < 360; ++input) {
        for (std::size_t guest = 1; guest <= 7; ++guest)
            ends[guest].transport.Send(kHostId, MakeMessage(kInput, 7));
        platform::SleepMs(33);
    }
    ends.network.quality.lost = 0;
    ends.Run(500);
    EXPECT_EQ(ends[0].heard.size(), 7u * 360);
}

TEST(Transport, LetsANoticeWaitForItsOwnPlayerOnly)
{
    Ends ends(1);
    const std::int32_t crasher = ends[1].Id();
    for (const int type : {100, 101}) SendUnheard(ends, 1, kHostId, MakeMessage(type));
    ends[1].transport.Send(kHostId, MakeMessage(102));
    // Moving the end out keeps its session open, but Run no longer reaches it, so it can't send
    // 100 and 101 again. The host is left with 102 behind a gap that doesn't close.
    const std::unique_ptr<End> deaf = std::move(ends.ends[1]);
    ends.Join("Next");
    ends.Run(50);
    // One notice is for the crasher and one for the new player, whose notice must not wait for the
    // crasher's gap.
    EXPECT_EQ(ends[0].CountNotices(SessionNotice::PlayerJoined), 2);
    EXPECT_TRUE(ends[0].heard.empty());

    deaf->session.Close();
    ends.Run(10);
    EXPECT_EQ(ends[0].CountNotices(SessionNotice::PlayerLeft), 1);
    // Once its sender has left, 102 no longer waits for the two that are missing and is given out
    // without them.
    EXPECT_EQ(ends[0].heard, Stream({{crasher, 102, {}}}));
}

TEST(Transport, KeepsTheNewsOfWhoHasGone)
{
    Ends ends(2, kFlightRules);
    End& guest = ends[1];
    for (const int type : {kServerFrame, kDropPlayer, kServerFrame, kHostLeaves, kInput})
        ends[0].transport.Send(kEverybody, MakeMessage(type));
    ends[2].session.Close();
    ends[0].Listen();
    // The messages have to be in the guest's queue before DropQueued. Taken in later, the frames
    // and the input would escape the drop and be heard.
    guest.transport.ReceiveNetPackets();
    guest.transport.QueueAs(kHostId, kHostLost);
    guest.transport.DropQueued();
    ends[0].transport.Send(kEverybody, MakeMessage(31));
    ends.Run(10);
    // DropQueued takes away the two server frames and the input, but leaves the three messages
    // about leaving in their order, as well as the notice that a player left. Message 31, sent
    // afterwards, arrives as usual.
    EXPECT_EQ(guest.heard, Stream({{kHostId, kDropPlayer, {}},
                                   {kHostId, kHostLeaves, {}},
                                   {kHostId, kHostLost, {}},
                                   {kHostId, 31, {}}}));
    EXPECT_EQ(guest.CountNotices(SessionNotice::PlayerLeft), 1);
}

TEST(Transport, LeavesMessagesOfTheFlightBehind)
{
    Ends ends(1);
    for (const int type : {5, 100, 20, 50, 101}) {
        ends[0].transport.Send(ends[1].Id(), MakeMessage(type));
        ends.Run(10);
    }
    // Three of the five types must be left out. The size is asserted first because the next line
    // reads the second element.
    ASSERT_EQ(ends[1].heard.size(), 2u);
    EXPECT_EQ(ends[1].heard[1].type, 101);
}

TEST(Transport, LetsTheHostThroughAFlood)
{
    for (const TransportRules& rules : {kMenuRules, kFlightRules}) {
        Ends ends(2, rules);
        const std::int32_t busy = ends[1].Id();
        // Guest 1 isn't run during the flood, so everything piles up on its side. The first two
        // rounds of each hundred also send a message that the host doesn't hear, which makes 30
        // gaps among 1530 messages.
        for (int i = 0; i < 1500; ++i) {
            if (i % 100 < 2) SendUnheard(ends, 2, busy, MakeMessage(99));
            ends[2].transport.Send(busy, MakeMessage(99));
            ends[0].Listen();
        }
        ends[0].transport.Send(busy, MakeMessage(100));
        ends.Run(5000);
        ASSERT_FALSE(ends[1].heard.empty());
        EXPECT_TRUE(std::ranges::count(ends[1].heard, 100, &Heard::type));
        EXPECT_EQ(ends[1].transport.CountQueued(), 0u);
    }
}

// A guest's replies share a link with what the guest has to say.
TEST(Transport, LetsNobodyCrowdOutWhatAGuestSays)
{
    const struct {
        // This must stay a reference: the code below compares its address with that of
        // kFlightRules, and a copy would never be equal.
        const TransportRules& rules;
        std::uint8_t type;
        int pause;  // milliseconds
        bool fly;   // the others too, and so the host passes everything on
    } cases[] = {{kMenuRules, 100, 20, false},      {kFlightRules, kPong, 125, false},
                 {kFlightRules, kPing, 1, true},    {kFlightRules, kFrameRequest, 1, true},
                 {kFlightRules, kRequest, 1, true}, {kFlightRules, kKeepAlive, 1, true}};
    for (const auto& [rules, type, pause, fly] : cases) {
        Ends ends(9, rules);
        End& guest = ends[1];
        std::vector flyers{kHostId, guest.Id()};
        for (std::size_t other = 2; fly && other <= 9; ++other) flyers.push_back(ends[other].Id());
        // With flight rules the host listens to the flyers alone. If fly is false, those are the
        // host and the guest, and what the others send is ignored by its session.
        if (fly || &rules == &kFlightRules) ends[0].session.ListenOnlyTo(flyers);
        // This goes out while all ends are still in place. The eight others are taken out right
        // after it and their transports never run again.
        guest.transport.Send(kEverybody, MakeMessage(102));
        std::vector<std::unique_ptr<End>> others;  // who answer nothing themselves
        while (ends.ends.size() > 2) {
            others.push_back(std::move(ends.ends.back()));
            ends.ends.pop_back();
        }
        // Every pause milliseconds each of the eight others sends one packet straight through its
        // session, past its transport. A pause of 1 makes 8000 packets a second, a pause of 125
        // makes 64.
        ends.network.every_ms = [&, time = 0, sequence = 0]() mutable {
            if (++time % pause) return;
            // The seven bits wrap around: 0, 60, 120, then 180 & 127 = 52.
            sequence = (sequence + 60) & 0x7F;  // so that many seem to be missing
            constexpr std::array<std::int32_t, 5> kFirstMessage{};  // is missing
            ByteWriter packet;
            WritePacket(packet, {.type = type,
                                 .sequence = static_cast<std::uint8_t>(sequence),
                                 .content = AsBytes(kFirstMessage)});
            for (const auto& other : others) {
                while (other->session.Receive()) continue;
                other->session.Send(kEverybody, packet.Bytes());
            }
        };
        ends.Run(9000);
        EXPECT_FALSE(guest.session.IsOver()) << int{type};
        // The crowd goes on sending during this last second too, so 101 has to get through beside
        // it.
        guest.transport.Send(kHostId, MakeMessage(101));
        ends.Run(1000);
        EXPECT_TRUE(std::ranges::count(ends[0].heard, 101, &Heard::type)) << int{type};
    }
}

}  // namespace
