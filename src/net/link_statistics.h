// How good the line to each player is: how long a message takes there and back, and how many get
// lost. The host measures; the guests know what the host tells them.
#pragma once

#include <array>
#include <cstdint>

inline constexpr std::size_t kMostPeers = 40;  // that are remembered, with those who have left

struct LinkCounters {
    std::int32_t delivered = 0;  // datagrams
    std::int32_t losses = 0;     // each time that one had to be sent again
    std::int32_t requests = 0;   // for missing ones: always 0, but messages have the field
    friend LinkCounters operator+(const LinkCounters& a, const LinkCounters& b)
    {
        return {a.delivered + b.delivered, a.losses + b.losses, a.requests + b.requests};
    }
};

// Returns the loss in hundredths of a percent. A request counts as two losses.
int GetLossRate(const LinkCounters& counters);

class LinkStatistics {
public:
    // Records a guest's answer to the host, which came this many milliseconds after the question.
    void TakeAnswer(std::int32_t player, int milliseconds, const LinkCounters& counters);
    void SetPing(std::int32_t player, int milliseconds);
    void SetCounters(std::int32_t player, const LinkCounters& counters);
    void Forget(std::int32_t player);

    // Returns the average in milliseconds: 1 before the first measurement, 0 for a stranger.
    int GetPing(std::int32_t player) const;
    LinkCounters GetCounters(std::int32_t player) const;

private:
    struct Link {
        std::int32_t player = 0;  // 0: free
        std::int32_t total = 0, samples = 0;
        LinkCounters counters{};
    };
    Link* Find(std::int32_t player);
    const Link* Find(std::int32_t player) const;
    Link* FindOrAdd(std::int32_t player);

    std::array<Link, kMostPeers> links_{};
};
