#include "net/session_search.h"

#include <algorithm>

#include "platform/clock.h"

void SessionSearch::Ask(const platform::NetAddress& whom)
{
    constexpr std::uint32_t kPause = 1000;
    const std::uint32_t now = platform::NowMs();
    if (last_asked_ && now - last_asked_ < kPause) return;
    if (!socket_.IsOpen() && !socket_.Open()) return;
    if (!key_) key_ = MakeSessionKey();
    last_asked_ = now;
    ByteWriter question;
    socket_.Send(whom, BeginMessage(question, SessionMessage::Search, key_).Bytes());
}

std::span<const FoundSession> SessionSearch::Sessions()
{
    constexpr std::uint32_t kFresh = 3500;
    TakeAnswers();
    const std::uint32_t now = platform::NowMs();
    std::erase_if(found_,
                  [now](const FoundSession& session) { return now - session.last_heard > kFresh; });
    return found_;
}

void SessionSearch::TakeAnswers()
{
    constexpr std::size_t kMost = 32;
    std::array<std::uint8_t, 256> buffer;
    while (const auto datagram = socket_.Receive(buffer)) {
        ByteReader answer(datagram->bytes);
        const bool known = answer.Read<std::uint32_t>() == kSessionProtocol &&
                           answer.Read<SessionMessage>() == SessionMessage::Found &&
                           answer.Read<std::uint32_t>() == key_;
        const auto instance = answer.Read<std::uint32_t>();
        const auto players = answer.Read<std::uint8_t>();
        SessionText name;
        SetReceivedText(name, answer.Read<SessionText>());
        if (!known || answer.Failed() || instance == 0) continue;

        std::erase_if(found_, [instance](const FoundSession& session) {
            return session.instance == instance;
        });
        if (found_.size() >= kMost) continue;
        found_.push_back(
            {std::string(GetText(name)), instance, datagram->from, players, platform::NowMs()});
        std::ranges::stable_sort(found_, {}, &FoundSession::name);
    }
}
