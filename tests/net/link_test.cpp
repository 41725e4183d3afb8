/*
 * Runs two links against each other over a simulated line, in simulated milliseconds, so long
 * outages take no real time. A body goes into the first link, its datagrams pass through a queue
 * with loss, doubling and delay, and the second link has to give the bodies back in the order of
 * their numbers. Other tests skip the line and hand altered, repeated or invented datagrams
 * straight to a link. The random numbers for the line start from fixed seeds, while the keys are
 * new each time.
 */
#include "net/link.h"

#include <gtest/gtest.h>
#include <map>
#include <random>

#include "support/damage.h"

namespace {

using Buffer = std::vector<std::uint8_t>;

// The link is told said_speed, but the line moves at true_speed. A random extra delay of up to
// late milliseconds lets datagrams overtake each other.
struct Line {
    int lost = 0, doubled = 0;  // per cent
    std::uint32_t delay = 20, late = 0;
    std::uint32_t said_speed = 1'000'000, true_speed = 1'000'000;  // bytes a second
};

// Two links face each other. The first one sends numbered bodies, and the second checks them.
class Pair {
public:
    explicit Pair(const Line& quality, unsigned seed = 1) : line(quality), random_(seed) {}

    // The size must be at least 4, because the body starts with its number, by which the other
    // side checks the order.
    void Send(std::size_t size)
    {
        Buffer body(size, static_cast<std::uint8_t>(sent));
        std::memcpy(body.data(), &sent, sizeof sent);
        ++sent;
        links[0].Send(body);
    }
    // In each millisecond a side first takes what has arrived and then sends what is due, so an
    // answer can leave in the same step.
    void Run(std::uint32_t milliseconds)
    {
        for (; milliseconds > 0; --milliseconds, ++now)
            for (const int side : {0, 1}) {
                Deliver(side);
                while (const auto datagram = links[side].NextDatagram(now)) Carry(side, *datagram);
            }
    }

    Line line;
    std::uint32_t now = UINT32_MAX - 3000;  // the clock wraps in every test
    const platform::Key there = platform::MakeRandomKey(), back = platform::MakeRandomKey();
    // The keys are crossed: what one side seals with, the other opens with. The links read the
    // line, the clock and the keys, so those must be declared before them.
    Link links[2] = {{7, {there, back}, line.said_speed, now},
                     {7, {back, there}, line.said_speed, now}};
    // The count of ordered datagrams includes repeats and those that the line loses.
    int sent = 0, arrived = 0, ordered_datagrams = 0;
    double longest_queue = 0;  // milliseconds that a datagram has waited for the line

private:
    bool Chance(int percent) { return static_cast<int>(random_() % 100) < percent; }
    // The subtraction is unsigned, so the result stays right when the clock wraps.
    double Elapsed() const { return now - start_; }

    void Carry(int side, Bytes datagram)
    {
        ordered_datagrams += DatagramKind{datagram[0]} == DatagramKind::Ordered;
        longest_queue = std::max(longest_queue, free_at_[side] - Elapsed());
        // A datagram starts when the line is free and occupies it for its size over the true
        // speed: 336 bytes at 3360 a second take 100 ms. Lost ones take up that time as well, as
        // the loss is decided afterwards.
        free_at_[side] = std::max(free_at_[side], Elapsed()) +
                         1000.0 * static_cast<double>(datagram.size()) / line.true_speed;
        if (Chance(line.lost)) return;
        for (int copies = Chance(line.doubled) ? 2 : 1; copies > 0; --copies)
            coming_[1 - side].emplace(
                free_at_[side] + line.delay + static_cast<double>(random_() % (line.late + 1)),
                Buffer(datagram.begin(), datagram.end()));
    }
    void Deliver(int side)
    {
        // Sorted by time of arrival, whatever the order of sending.
        auto& coming = coming_[side];
        for (; !coming.empty() && coming.begin()->first <= Elapsed();
             coming.erase(coming.begin())) {
            links[side].Take(coming.begin()->second, now);
            while (const auto body = links[side].NextBody())
                ASSERT_EQ(ByteReader(*body).Read<int>(), arrived++);
        }
    }

    std::uint32_t start_ = now;
    std::mt19937 random_;
    double free_at_[2]{};
    std::multimap<double, Buffer> coming_[2];
};

TEST(Link, DeliversAllOnceAndInOrder)
{
    const struct {
        Line line;
        std::uint32_t outage, catching_up;  // milliseconds
        int most_datagrams;                 // for 2,000 bodies
    } cases[] = {{{}, 0, 30, 2000},
                 {{.lost = 5, .late = 10}, 0, 300, 2300},
                 {{.lost = 30, .doubled = 20, .late = 80}, 0, 2500, 4500},
                 {{.lost = 5, .late = 10}, 28'000, 1500, 2900}};
    for (const auto& [line, outage, catching_up, most_datagrams] : cases) {
        Pair pair(line);
        for (int i = 0; i < 2000; ++i) {
            // From body 200 on nothing gets through. The 1800 bodies left take 28000 / 1800 = 15
            // ms each, which makes 27 seconds of silence that the link must survive.
            if (outage && i == 200) pair.line.lost = 100;
            // Sizes run from 4 up to exactly kLargestBody, and stay below 104 with an outage.
            pair.Send(4 + static_cast<std::size_t>(i * 37) % (outage ? 100 : kLargestBody - 3));
            pair.Run(outage ? outage / 1800 : 4);
        }
        pair.line = line;
        pair.Run(catching_up);
        EXPECT_EQ(pair.arrived, pair.sent) << line.lost;
        EXPECT_LE(pair.ordered_datagrams, most_datagrams) << line.lost;
        // The last acknowledgements still need time to travel back after the last body has
        // arrived.
        pair.Run(2000);
        EXPECT_EQ(pair.links[0].CountUnacknowledged(), 0u);
    }
}

// No later datagram follows that could show the gap, so the sender must repeat this one by itself.
// The single step sends it into a dead line.
TEST(Link, RepairsTheLastDatagramAsFastAsAnyOther)
{
    Pair pair({.lost = 100, .delay = 25});
    pair.Send(100);
    pair.Run(1);
    pair.line.lost = 0;
    pair.Run(160);
    EXPECT_EQ(pair.arrived, 1);
}

// A world of 50 kB goes over a modem, which in the second case is slower than it says.
TEST(Link, PacesItselfOnASlowLine)
{
    const struct {
        std::uint32_t speed, seconds;
        double longest_queue;
    } cases[] = {{3360, 22, 250}, {1440, 65, 4000}};
    for (const auto& [speed, seconds, longest_queue] : cases) {
        Pair pair({.lost = 5, .delay = 100, .said_speed = 3360, .true_speed = speed});
        // At 3360 bytes a second the bodies alone need about 15 seconds, at 1440 about 35. The
        // limits leave room for heads, loss and finding the true speed.
        for (int i = 0; i < 100; ++i) pair.Send(500);
        pair.Run(seconds * 1000);
        EXPECT_EQ(pair.arrived, 100);
        EXPECT_LT(pair.ordered_datagrams, 112) << "only what was lost is repeated";
        EXPECT_LT(pair.longest_queue, longest_queue);
    }
}

TEST(Link, EndsAfterSilenceOrWithTooMuchUnacknowledged)
{
    Pair idle({});
    // Two idle links must keep each other alive well past the limit. After the line dies, the
    // checks fall 1100 ms before the limit and 100 ms after it.
    idle.Run(2 * kLongestLinkSilence);
    idle.line.lost = 100;
    idle.Run(kLongestLinkSilence - 1100);
    EXPECT_FALSE(idle.links[1].IsOver(idle.now));
    idle.Run(1200);
    EXPECT_TRUE(idle.links[1].IsOver(idle.now));

    Pair full({});
    // Without a run nothing is acknowledged, so exactly the permitted number is waiting, and one
    // more ends the link.
    for (std::size_t i = 0; i < kMostUnacknowledged; ++i) full.Send(4);
    EXPECT_FALSE(full.links[0].IsOver(full.now));
    full.Send(4);
    EXPECT_TRUE(full.links[0].IsOver(full.now));
}

TEST(Link, TakesNothingForgedDamagedOrPlayedAgain)
{
    Pair pair({});
    auto& [sender, receiver] = pair.links;
    const auto Arrives = [&](Link& at, Bytes datagram, std::uint32_t time) {
        at.Take(datagram, time);
        return at.NextBody().has_value();
    };
    pair.Send(40);
    const Bytes next = *sender.NextDatagram(pair.now);
    // Copied, since the same bytes are used again after the sender has made its next datagram.
    const Buffer datagram(next.begin(), next.end());
    // Flips each bit in turn, in head, body and seal. The true datagram must still be accepted
    // afterwards, so a forged one must not use up its number.
    for (std::size_t bit = 0; bit < 8 * datagram.size(); ++bit) {
        Buffer forged = datagram;
        forged[bit / 8] ^= static_cast<std::uint8_t>(1 << bit % 8);
        ASSERT_FALSE(Arrives(receiver, forged, pair.now)) << bit;
    }
    EXPECT_FALSE(Arrives(sender, datagram, pair.now)) << "a mirror";
    EXPECT_TRUE(Arrives(receiver, datagram, pair.now));

    const Bytes made = *sender.NextDatagram(pair.now + 100);
    const Buffer report(made.begin(), made.end());
    receiver.Take(report, pair.now + 100);
    // The last honest report came at now + 100, so later + 101 is one millisecond past the limit.
    // Had the replayed report counted, the link would still be open.
    const std::uint32_t later = pair.now + kLongestLinkSilence;
    EXPECT_FALSE(Arrives(receiver, datagram, later));
    receiver.Take(report, later);
    EXPECT_TRUE(receiver.IsOver(later + 101)) << "a recording keeps no link alive";
}

// The other side has the keys and lies in its reports.
TEST(Link, SurvivesHostileReports)
{
    std::mt19937 random(3);
    int cut = 0;
    for (int round = 0; round < 300; ++round) {
        // The line loses everything, so the first link hears nothing but the invented reports.
        Pair pair({.lost = 100});
        for (std::uint32_t number = 0; number < 20; ++number) {
            for (auto bodies = random() % 60; bodies > 0; --bodies) pair.Send(4);
            pair.Run(10);
            ByteWriter report;
            const SealedHead head{{DatagramKind::Report, 7}, number};
            report.Write(head);
            report.Write(std::array{number, static_cast<std::uint32_t>(random()), number / 8});
            report.Write(static_cast<std::uint8_t>(random() % 2));
            for (auto map = random() % 65; map > 0; --map)
                report.Write(static_cast<std::uint8_t>(random()));
            // One report in ten is damaged, but before it is sealed, so the seal is valid and the
            // link has to cope with the content. The resize keeps at least a whole head and adds
            // room for the seal.
            Buffer datagram = random() % 10 ? report.Bytes() : Damage(report.Bytes(), random);
            datagram.resize(std::max(datagram.size(), sizeof head) + platform::kSealTagSize);
            platform::Seal(pair.back, std::uint64_t{9} << 32 | number, datagram, sizeof head);
            pair.links[0].Take(datagram, pair.now);
        }
        cut += pair.links[0].IsOver(pair.now);
    }
    // Both bounds are needed: some lies have to be noticed, yet not every round may end in a cut.
    EXPECT_GT(cut, 50) << "a lie ends the link";
    EXPECT_LT(cut, 300);
}

}  // namespace
