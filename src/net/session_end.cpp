/*
 * Guards what the game's thread and the serving thread share: the links, the time and the inbox.
 * Serve turns datagrams into bodies for the inbox, which Receive empties, and Send takes bodies
 * the other way. The derived class decides what each means, and runs with the mutex held except in
 * EndAll, which Close calls without it.
 */
#include "net/session_end.h"

#include "platform/clock.h"

SessionEnd::SessionEnd(std::unique_ptr<Carrier> carrier)
    : carrier_(std::move(carrier)), now_(platform::NowMs())
{
}

std::unique_lock<std::mutex> SessionEnd::Enter()
{
    // Reading the manual clock may run a test's other machines, so the end is not held yet.
    const std::uint32_t now = platform::NowMs();
    std::unique_lock held(mutex_);
    // Both threads read the clock before they wait for the mutex, so an older reading can get in
    // second. It must not turn now_ back.
    if (HasCome(now_, now)) now_ = now;
    return held;
}

// The end is free between two datagrams, so a flood keeps the game waiting for one at most.
void SessionEnd::Serve()
{
    constexpr int kMostDatagrams = 1024;
    std::array<std::uint8_t, kLargestDatagram> buffer;
    // Under a steady flood the loop still ends, so that what is due gets sent.
    for (int count = 0; count < kMostDatagrams; ++count) {
        const auto datagram = carrier_->Receive(buffer);
        if (!datagram) break;
        const auto held = Enter();
        TakeDatagram(*datagram);
    }
    const auto held = Enter();
    EndWhatIsOver();
    SendWhatIsDue();
}

void SessionEnd::Send(Bytes body)
{
    const auto held = Enter();
    TakeOwnBody(body);
    SendWhatIsDue();
}

bool SessionEnd::Receive(std::vector<std::uint8_t>& body)
{
    const std::lock_guard held(mutex_);
    if (inbox_.Size() == 0) return false;
    // The swap leaves the caller's old memory in the ring for a later body.
    body.swap(inbox_[0]);
    inbox_.Pop();
    return true;
}

bool SessionEnd::IsAllAcknowledged()
{
    const std::lock_guard held(mutex_);
    return !HasUnacknowledged();
}

LinkCounters SessionEnd::GetCounters(std::int32_t player)
{
    const std::lock_guard held(mutex_);
    const Link* const link = FindLinkTo(player);
    return link ? link->GetCounters() : LinkCounters();
}

void SessionEnd::Close()
{
    EndAll();
    carrier_->Close();
}

void SessionEnd::Transmit(Hop& hop)
{
    while (const auto datagram = hop.link.NextDatagram(now_))
        carrier_->Send(hop.address, *datagram, hop.called);
}

void SessionEnd::SayFarewell(Hop& hop)
{
    constexpr int kTimes = 3;
    // Data that is due goes out ahead of the farewell, which is repeated because no answer to it
    // is awaited.
    Transmit(hop);
    for (int time = 0; time < kTimes; ++time)
        carrier_->Send(hop.address, hop.link.MakeFarewell(), hop.called);
}

void SessionEnd::PostToGame(Bytes body)
{
    inbox_.Push().assign(body.begin(), body.end());
}
