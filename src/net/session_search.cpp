/*
 * Asks the nearby networks for open sessions and keeps a list of those that answer. Ask sends a
 * question with a ticket; EnumLobbySessions takes the answers that repeat it, drops sessions that
 * have been silent for longer than kFresh and sorts the rest. Answers are read only there, so both
 * have to be called again and again.
 */
#include "net/session_search.h"

#include <algorithm>

#include "platform/clock.h"

namespace {

constexpr std::uint32_t kFresh = 3500;  // milliseconds: two questions may get lost

}  // namespace

bool SessionSearch::Ask(std::uint16_t port)
{
    // After a break, at 10000, a known session counts as last heard at 7000 and falls out after
    // 10500 unless it answers.
    constexpr std::uint32_t kPause = 1000, kAnswerTime = 500;
    const std::uint32_t now = platform::NowMs();
    if (last_asked_ && now - last_asked_ < kPause) return has_asked_;
    // After a break, those that are still there have this long to answer.
    if (now - last_asked_ > 2 * kPause)
        for (FoundSession& session : found_) session.last_heard = now - kFresh + kAnswerTime;
    last_asked_ = now;
    // The ticket changes only when the socket is opened, so late answers to earlier questions
    // still count while it stays open.
    if (!socket_.IsOpen() && socket_.Open()) ticket_ = platform::MakeRandomNumber();
    const FindDatagram question{{DatagramKind::Find, ticket_}};
    has_asked_ = false;
    for (const platform::IpAddress& network : platform::ListNearbyNetworks())
        has_asked_ |= socket_.Send({network, port}, AsBytes(question));
    return has_asked_;
}

std::span<const FoundSession> SessionSearch::EnumLobbySessions()
{
    constexpr int kMostDatagrams = 256;
    std::array<std::uint8_t, sizeof(FoundDatagram)> buffer;
    for (int count = 0; count < kMostDatagrams; ++count) {
        const auto datagram = socket_.Receive(buffer);
        if (!datagram) break;
        TakeAnswer(*datagram);
    }
    const std::uint32_t now = platform::NowMs();
    std::erase_if(found_,
                  [now](const FoundSession& session) { return now - session.last_heard > kFresh; });
    std::ranges::stable_sort(found_, {}, &FoundSession::name);
    return found_;
}

// A session may answer by several ways, each of which leads to it.
void SessionSearch::TakeAnswer(const platform::Datagram& datagram)
{
    constexpr std::size_t kMost = 32;
    const auto answer = ReadWhole<FoundDatagram>(datagram.bytes);
    if (!answer || answer->head.kind != DatagramKind::Found || answer->head.ticket != ticket_ ||
        answer->instance == 0)
        return;
    SessionText name;
    SetReceivedText(name, answer->game);
    const FoundSession session{std::string(GetText(name)), answer->instance, datagram.from,
                               answer->players, platform::NowMs()};
    // The instance decides whether a session is known, and the latest answer replaces its entry,
    // address included. A 33rd session is left out.
    const auto known = std::ranges::find(found_, session.instance, &FoundSession::instance);
    if (known != found_.end())
        *known = session;
    else if (found_.size() < kMost)
        found_.push_back(session);
}
