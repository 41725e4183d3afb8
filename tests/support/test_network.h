// A network inside a test: what the sockets of this program send each other goes through it, and
// gets lost, comes twice or late as the test wants. The same seed gives the same accidents.
#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <random>
#include <vector>

#include "platform/clock.h"
#include "platform/datagram.h"

struct LineQuality {
    int lost = 0, doubled = 0;          // per cent
    std::uint32_t delay = 0, late = 0;  // milliseconds: always, and up to this much more by chance
};

class TestNetwork {
public:
    explicit TestNetwork(unsigned seed = 1) : random_(seed)
    {
        platform::UseManualClock([this](std::uint32_t) {
            if (every_ms) every_ms();
        });
        platform::GetDatagramHooks() = {
            [this](auto& from, auto& to, auto bytes) { Carry(from, to, bytes); },
            [this](auto& at, auto buffer) { return Deliver(at, buffer); }};
    }
    ~TestNetwork()
    {
        platform::GetDatagramHooks() = {};
        platform::UseSystemClock();
    }
    TestNetwork(const TestNetwork&) = delete;
    TestNetwork& operator=(const TestNetwork&) = delete;

    LineQuality quality{};
    // Sees every datagram; false: it gets lost.
    std::function<bool(const platform::NetAddress& from, const platform::NetAddress& to,
                       std::span<const std::uint8_t>)>
        filter;
    std::function<void()> every_ms;  // the other ends' turn, while one of them waits

    void Carry(const platform::NetAddress& from, const platform::NetAddress& to,
               std::span<const std::uint8_t> bytes)
    {
        if ((filter && !filter(from, to, bytes)) || Chance(quality.lost)) return;
        for (int copies = Chance(quality.doubled) ? 2 : 1; copies > 0; --copies) {
            const std::uint32_t late = quality.late ? random_() % (quality.late + 1) : 0;
            auto& queue = queues_[to.port];
            const std::uint32_t due = platform::NowMs() + quality.delay + late;
            queue.insert(std::ranges::upper_bound(queue, due, {}, &OnItsWay::due),
                         {from, due, {bytes.begin(), bytes.end()}});
        }
    }

private:
    struct OnItsWay {
        platform::NetAddress from;
        std::uint32_t due;
        std::vector<std::uint8_t> bytes;
    };

    bool Chance(int percent) { return static_cast<int>(random_() % 100) < percent; }

    std::optional<platform::Datagram> Deliver(const platform::NetAddress& at,
                                              std::span<std::uint8_t> buffer)
    {
        auto& queue = queues_[at.port];
        if (queue.empty() || platform::NowMs() < queue.front().due) return std::nullopt;
        const OnItsWay datagram = std::move(queue.front());
        queue.erase(queue.begin());
        if (datagram.bytes.size() > buffer.size()) return Deliver(at, buffer);
        std::ranges::copy(datagram.bytes, buffer.begin());
        return platform::Datagram{datagram.from, buffer.first(datagram.bytes.size())};
    }

    std::mt19937 random_;
    std::map<std::uint16_t, std::vector<OnItsWay>> queues_;  // by the port of the addressee
};
