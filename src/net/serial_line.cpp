/*
 * Carries datagrams over a byte line, where each travels as an escaped frame with its CRC at the
 * end. Send builds the whole frame in out_ and writes it in one go. Receive draws bytes through
 * NextByte and collects them in frame_, which keeps its contents from call to call, so a datagram
 * may arrive in pieces. Once the line is found broken, Send does nothing and NextByte hands out
 * only what it had already read.
 */
#include "net/serial_line.h"

#include "platform/clock.h"

namespace {

constexpr std::uint8_t kEnd = 0xC0, kEscape = 0xDB, kEscapedEnd = 0xDC, kEscapedEscape = 0xDD;

// Returns the CRC-16 of the bytes. It is 0 when they end in that of the others, high byte first.
std::uint16_t ComputeCrc16(Bytes bytes)
{
    constexpr unsigned kPolynomial = 0x1021, kHighestBit = 0x8000;
    unsigned sum = 0xFFFF;
    for (const unsigned byte : bytes) {
        sum ^= byte << 8;
        // Bits pushed above the sixteenth stay in the wider sum but never reach the test of bit
        // 15, and the cast at the end drops them.
        for (int bit = 0; bit < 8; ++bit) sum = sum << 1 ^ (sum & kHighestBit ? kPolynomial : 0);
    }
    return static_cast<std::uint16_t>(sum);
}
constexpr std::size_t kCrcSize = 2;

// A data byte of C0 goes out as DB DC, and DB as DB DD. So C0 itself occurs only as an end mark,
// and a receiver can find the next frame after any damage.
void AppendEscaped(std::vector<std::uint8_t>& frame, std::uint8_t byte)
{
    if (byte == kEnd || byte == kEscape) frame.push_back(kEscape);
    frame.push_back(byte == kEnd ? kEscapedEnd : byte == kEscape ? kEscapedEscape : byte);
}

}  // namespace

SerialLine::SerialLine(std::unique_ptr<platform::Terminal> terminal, std::uint32_t baud)
    : terminal_(std::move(terminal)), baud_(baud)
{
}

// A frame stands between two end marks: the first ends whatever noise, or part of a frame, went
// before.
void SerialLine::Send(const platform::NetAddress&, Bytes datagram, const platform::IpAddress&)
{
    if (is_broken_) return;
    const std::uint16_t sum = ComputeCrc16(datagram);
    out_.assign(1, kEnd);
    for (const std::uint8_t byte : datagram) AppendEscaped(out_, byte);
    AppendEscaped(out_, static_cast<std::uint8_t>(sum >> 8));
    AppendEscaped(out_, static_cast<std::uint8_t>(sum));
    out_.push_back(kEnd);
    terminal_->Write(out_);
}

std::optional<std::uint8_t> SerialLine::NextByte()
{
    if (unread_.empty() && !is_broken_) {
        const auto size = terminal_->Read(read_);
        // No value means that the line has failed, while a size of 0 only means that nothing has
        // come yet.
        is_broken_ = !size;
        unread_ = std::span(read_).first(size.value_or(0));
    }
    if (unread_.empty()) return std::nullopt;
    const std::uint8_t byte = unread_.front();
    unread_ = unread_.subspan(1);
    // The byte is still returned, and so are those behind it in unread_.
    if (EndsLine(byte)) is_broken_ = true;
    return byte;
}

std::optional<platform::Datagram> SerialLine::Receive(std::span<std::uint8_t> buffer)
{
    const std::size_t largest = buffer.size() + kCrcSize;
    while (const auto byte = NextByte()) {
        const bool was_escaped = std::exchange(is_escaped_, byte == kEscape);
        if (byte == kEnd) {
            const std::size_t size = frame_.size();
            // Two end marks in a row give a frame of size 0, which is dropped here without harm.
            const bool is_whole = size > kCrcSize && size <= largest && ComputeCrc16(frame_) == 0;
            if (is_whole) std::copy_n(frame_.begin(), size - kCrcSize, buffer.begin());
            frame_.clear();
            if (is_whole) return platform::Datagram{{}, buffer.first(size - kCrcSize)};
        } else if (!is_escaped_ && frame_.size() <= largest) {
            frame_.push_back(!was_escaped ? *byte : byte == kEscapedEnd ? kEnd : kEscape);
        }
    }
    return std::nullopt;
}

void SerialLine::Close()
{
    constexpr int kLongestDrain = 500;  // milliseconds
    // What was written last gets a limited time to leave, so a stuck line cannot hold up the end
    // of the program.
    for (int waited = 0; waited < kLongestDrain && !terminal_->IsAllSent(); ++waited)
        platform::SleepMs();
}

std::unique_ptr<Carrier> OpenSerialCable()
{
    auto terminal = platform::Terminal::Open(platform::TerminalUse::Cable);
    if (!terminal) return nullptr;
    return std::make_unique<SerialLine>(std::move(terminal), platform::kTerminalBaud);
}
