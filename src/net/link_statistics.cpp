/*
 * Keeps a sum of round trips and the latest loss counters for each player in a fixed table.
 * Writers get their entry through FindOrAdd, getters through Find, and a stranger is dropped
 * silently when the table is full. Forget frees an entry, which is the only way to make room
 * again.
 */
#include "net/link_statistics.h"

#include <algorithm>
#include <utility>

namespace {

// What others report can be anything.
LinkCounters Limit(const LinkCounters& told)
{
    const auto LimitOne = [](std::int32_t count) { return std::clamp(count, 0, 1 << 30); };
    return {LimitOne(told.delivered), LimitOne(told.losses), LimitOne(told.requests)};
}

constexpr int kLongestPing = 750;

}  // namespace

int GetLossRate(const LinkCounters& counters)
{
    // 200 delivered, 4 losses and 1 request give 6 * 10000 / 200 = 300, or 3 percent. With nothing
    // delivered the divisor becomes 1, and a single loss gives the full 10000.
    constexpr std::int64_t kWhole = 10'000;
    const std::int64_t lost = 2 * std::int64_t{counters.requests} + counters.losses;
    return static_cast<int>(
        std::clamp<std::int64_t>(lost * kWhole / std::max(counters.delivered, 1), 0, kWhole));
}

void LinkStatistics::TakeAnswer(std::int32_t player, int milliseconds, const LinkCounters& counters)
{
    constexpr int kGuestsFrame = 40;    // milliseconds; a guest answers once a frame
    constexpr int kLargestExcess = 50;  // percent over the average; slower answers don't count
    const int taken = std::clamp(milliseconds - kGuestsFrame, 1, kLongestPing);
    Link* link = FindOrAdd(player);
    if (!link) return;
    // The counters are taken even if the time is then left out as too slow.
    link->counters = Limit(counters);
    if (link->samples) {
        const int average = std::max(link->total / link->samples, 1);
        // At an average of 100, 150 still counts and 151 does not. Faster answers always count,
        // and so does the first one, however slow.
        if (taken >= kLongestPing || (taken - average) * 100 / average > kLargestExcess) return;
    }
    link->total += taken;
    ++link->samples;
}

void LinkStatistics::SetPing(std::int32_t player, int milliseconds)
{
    if (Link* link = FindOrAdd(player)) {
        // Replaces the average; a later TakeAnswer goes on from this one sample.
        link->total = std::clamp(milliseconds, 0, kLongestPing);
        link->samples = 1;
    }
}

void LinkStatistics::SetCounters(std::int32_t player, const LinkCounters& counters)
{
    if (Link* link = FindOrAdd(player)) link->counters = Limit(counters);
}

void LinkStatistics::Forget(std::int32_t player)
{
    if (Link* link = Find(player)) *link = {};
}

int LinkStatistics::GetPing(std::int32_t player) const
{
    const Link* link = Find(player);
    if (!link) return 0;
    return link->samples ? link->total / link->samples : 1;
}

LinkCounters LinkStatistics::GetCounters(std::int32_t player) const
{
    const Link* link = Find(player);
    return link ? link->counters : LinkCounters();
}

const LinkStatistics::Link* LinkStatistics::Find(std::int32_t player) const
{
    const auto link = std::ranges::find(links_, player, &Link::player);
    // Free entries have player 0, so without this test a search for 0 would return one of them.
    return player == 0 || link == links_.end() ? nullptr : &*link;
}

LinkStatistics::Link* LinkStatistics::Find(std::int32_t player)
{
    return const_cast<Link*>(std::as_const(*this).Find(player));
}

LinkStatistics::Link* LinkStatistics::FindOrAdd(std::int32_t player)
{
    if (Link* known = Find(player)) return known;
    const auto free = std::ranges::find(links_, 0, &Link::player);
    if (player == 0 || free == links_.end()) return nullptr;
    *free = {.player = player};
    return &*free;
}
