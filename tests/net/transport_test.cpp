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
        next = std::find(next, sent.end(), message);
        if (next == sent.end()) {
            ADD_FAILURE() << "message " << &message - heard.data() << " is out of order";
            return sent.size();
        }
        ++next;
    }
    return sent.size() - heard.size();
}

// Everybody writes to all and to the next one, in all sizes.
std::size_t CountMissing(const TransportRules& rules, const LinkQuality& quality, int pause,
                         unsigned seed)
{
    constexpr int kMessages = 250;
    constexpr std::size_t kEnds = 3;
    Ends ends(kEnds - 1, rules, seed);
    ends.network.quality = quality;
    std::array<std::array<Stream, 2>, kEnds> sent;
    for (int i = 0; i < kMessages; ++i) {
        for (std::size_t who = 0; who < kEnds; ++who) {
            const int to_one = (i + static_cast<int>(who)) % 2, type = 64 + 2 * (i % 30) + to_one;
            const auto message = MakeMessage(type, 4 + static_cast<std::size_t>(i * 37 % 509));
            ends[who].transport.Send(to_one ? ends[(who + 1) % kEnds].Id() : kEverybody, message);
            sent[who][static_cast<std::size_t>(to_one)].push_back(
                {ends[who].Id(), type, {message.begin() + 4, message.end()}});
        }
        ends.Run(pause);
    }
    ends.Run(60'000);

    std::size_t missing = 0;
    for (std::size_t who = 0; who < kEnds; ++who)
        for (std::size_t from = 0; from < kEnds; ++from)
            for (const int to_one : {0, 1}) {
                Stream heard;
                std::ranges::copy_if(
                    ends[who].heard, std::back_inserter(heard), [&](const Heard& message) {
                        return message.from == ends[from].Id() && message.type % 2 == to_one;
                    });
                const bool addressed = !to_one || (from + 1) % kEnds == who;
                missing += CountMissing(
                    addressed ? sent[from][static_cast<std::size_t>(to_one)] : Stream(), heard);
            }
    return missing;
}

TEST(Transport, DeliversAllOnceAndInOrderOverABadLine)
{
    constexpr LinkQuality kBad{.lost = 20, .doubled = 10, .delay = 20, .late = 60};
    constexpr LinkQuality kFair{.lost = 3, .doubled = 3, .delay = 20, .late = 60};
    for (const unsigned seed : {1u, 2u, 3u}) {
        EXPECT_EQ(CountMissing(kMenuRules, kBad, 250, seed), 0u);
        EXPECT_EQ(CountMissing(kFlightRules, kFair, 33, seed), 0u);
        // A flight rather goes on without a message than to wait for long.
        EXPECT_LT(CountMissing(kFlightRules, kBad, 33, seed), 50u) << "of 1500";
    }
}

TEST(Transport, FetchesServerFramesByTheirTick)
{
    constexpr std::int32_t kStep = 29, kMark = static_cast<std::int32_t>(0x80000000);
    Ends ends(1, kFlightRules);
    ends[1].transport.SetFrameStep(kStep);
    std::vector<std::int32_t> sent, heard;
    for (std::int32_t frame = 1; frame <= 20; ++frame) {
        const bool is_lost = frame % 10 > 5;
        if (is_lost) ends.network.filter = [](auto&, auto&, auto) { return false; };
        sent.push_back(frame * kStep | (frame % 3 ? 0 : kMark));
        ByteWriter message;
        message.Write(std::int32_t{kServerFrame});
        message.Write(sent.back());
        ends[0].transport.Send(kEverybody, message.Bytes());
        ends.network.filter = {};
        ends.Run(100);
    }
    ends.Run(10'000);
    for (const Heard& message : ends[1].heard)
        heard.push_back(ByteReader(message.content).Read<std::int32_t>());
    EXPECT_EQ(heard, sent);
}

TEST(Transport, LeavesMessagesOfTheFlightBehind)
{
    Ends ends(1);
    for (const int type : {5, 100, 20, 50, 101}) {
        ends[0].transport.Send(ends[1].Id(), MakeMessage(type));
        ends.Run(10);
    }
    ASSERT_EQ(ends[1].heard.size(), 2u);
    EXPECT_EQ(ends[1].heard[1].type, 101);
}

TEST(Transport, LetsTheHostThroughAFlood)
{
    for (const TransportRules& rules : {kMenuRules, kFlightRules}) {
        Ends ends(2, rules);
        const std::int32_t busy = ends[1].Id();
        for (int i = 0; i < 1500; ++i) {
            ends.network.quality.lost = i % 100 < 2 ? 100 : 0;
            ends[2].transport.Send(busy, MakeMessage(99, 500));
            ends[0].Listen();
        }
        ends[0].transport.Send(busy, MakeMessage(100));
        ends.Run(5000);
        ASSERT_FALSE(ends[1].heard.empty());
        EXPECT_TRUE(std::ranges::count(ends[1].heard, 100, &Heard::type));
        EXPECT_EQ(ends[1].transport.CountQueued(), 0u);
    }
}

}  // namespace
