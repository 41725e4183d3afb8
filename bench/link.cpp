// What a packet and a stranger's datagram cost the session, without the system's sockets.
#include "net/link.h"

#include <benchmark/benchmark.h>

#include "net/host_end.h"
#include "platform/clock.h"

namespace {

// One packet from sealing to opening, with its share of the reports.
void SealAndOpen(benchmark::State& state)
{
    constexpr std::uint32_t kBytesPerSecond = 100'000'000;  // so that the links never wait
    const platform::Key there = platform::MakeRandomKey(), back = platform::MakeRandomKey();
    std::uint32_t now = 0;
    Link sender(1, {there, back}, kBytesPerSecond, now);
    Link receiver(1, {back, there}, kBytesPerSecond, now);
    const std::vector<std::uint8_t> body(static_cast<std::size_t>(state.range(0)), 1);
    std::int64_t arrived = 0;
    for (auto _ : state) {
        sender.Send(body);
        while (const auto datagram = sender.NextDatagram(now)) receiver.Take(*datagram, now);
        while (receiver.NextBody()) ++arrived;
        while (const auto datagram = receiver.NextDatagram(now)) sender.Take(*datagram, now);
        ++now;
    }
    if (arrived != state.iterations()) state.SkipWithError("packets were lost");
}
BENCHMARK(SealAndOpen)->Arg(24)->Arg(200)->Arg(1026);  // an input, a server frame, the largest

// Brings one datagram again and again, from ever new ports.
class Flood : public Carrier {
public:
    Flood(Bytes datagram, benchmark::State& state) : datagram_(datagram), state_(state) {}
    void Send(const platform::NetAddress&, Bytes, const platform::IpAddress&) override
    {
        ++answers;
    }
    std::optional<platform::Datagram> Receive(std::span<std::uint8_t>) override
    {
        is_over = is_over || !state_.KeepRunning();
        if (is_over) return std::nullopt;
        return platform::Datagram{{platform::MakeIpv4(0x0A000001), ++port_}, datagram_};
    }
    int Handle() const override { return -1; }
    std::uint32_t BytesPerSecond() const override { return 1; }

    bool is_over = false;
    double answers = 0;

private:
    Bytes datagram_;
    benchmark::State& state_;
    std::uint16_t port_ = 0;
};

template <class Datagram>
void Stranger(benchmark::State& state, Datagram datagram)
{
    auto carrier = std::make_unique<Flood>(AsBytes(datagram), state);
    const Flood& flood = *carrier;
    HostEnd host(std::move(carrier), "A game", {}, 16);
    while (!flood.is_over) {
        // A join costs most when its cookie is of the current period.
        if constexpr (requires { datagram.period; })
            datagram.period = static_cast<std::uint8_t>(platform::NowMs() / kCookiePeriod);
        host.Serve();
    }
    state.counters["answers"] = {flood.answers, benchmark::Counter::kAvgIterations};
}
BENCHMARK_CAPTURE(Stranger, Find, FindDatagram());
BENCHMARK_CAPTURE(Stranger, Hello,
                  HelloDatagram{{DatagramKind::Hello, 1}, kSessionProtocol, 0, {}});
BENCHMARK_CAPTURE(Stranger, Join, JoinDatagram{{DatagramKind::Join, 1}, 0, {}, {}});
BENCHMARK_CAPTURE(Stranger, Sealed, SealedHead{{DatagramKind::Ordered, 1}, 0});

}  // namespace
