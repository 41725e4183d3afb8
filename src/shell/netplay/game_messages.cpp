#include "shell/netplay/game_messages.h"

#include "world/rollback/timed_inputs.h"

namespace {

constexpr std::uint8_t kHasKey = 0x80, kCode = 0x7F, kFullTick = 127;

// Wraps around instead of overflowing: the ticks that others send may be any number.
constexpr std::int32_t Subtract(std::int32_t a, std::int32_t b)
{
    return static_cast<std::int32_t>(static_cast<std::uint32_t>(a) - static_cast<std::uint32_t>(b));
}

std::uint8_t MakeHead(std::uint8_t code, const FlightInput& input)
{
    return code | (input.key ? kHasKey : 0);
}

// Writes what follows the tick: the key, if there is one, and the axes with the buttons in their
// lowest bits.
void WriteHands(ByteWriter& out, const FlightInput& input)
{
    const auto pack = [&](std::int8_t axis, int button) {
        return static_cast<std::uint8_t>((axis & ~1) | (input.buttons >> button & 1));
    };
    if (input.key) out.Write(input.key);
    out.Write(pack(input.x, 0));
    out.Write(pack(input.y, 1));
}

FlightInput ReadHands(ByteReader& in, std::uint8_t head)
{
    FlightInput input;
    if (head & kHasKey) input.key = in.Read<std::uint8_t>();
    const auto x = in.Read<std::uint8_t>(), y = in.Read<std::uint8_t>();
    input.x = static_cast<std::int8_t>(x & ~1);
    input.y = static_cast<std::int8_t>(y & ~1);
    input.buttons = static_cast<std::uint8_t>((x & 1) | (y & 1) << 1);
    return input;
}

// A distance that is too long for the first byte follows one of these codes.
enum FrameCode : std::uint8_t { kOneByte = 125, kTwoBytes = 126 };
// The first distance that needs two bytes, and the first in place of which the whole tick is sent.
constexpr std::int32_t kTwoByteDistance = 368, kFullDistance = 65536;

}  // namespace

void InputWriter::Write(ByteWriter& out, const SentInput& sent)
{
    constexpr int kLongestChain = 236;  // ticks without a full one
    const std::int32_t passed = Subtract(sent.tick, last_tick_);
    // The short code of a tick that ends in 127 would announce a full tick.
    const bool full = last_tick_ == 0 || passed < 0 || passed >= kFullTick ||
                      (sent.tick & kCode) == kFullTick ||
                      last_tick_ - last_full_tick_ > kLongestChain;
    out.Write(MakeHead(full ? kFullTick : sent.tick & kCode, sent.input));
    if (full) {
        out.Write(sent.tick);
        last_full_tick_ = sent.tick;
    }
    last_tick_ = sent.tick;
    WriteHands(out, sent.input);
}

SentInput InputReader::Read(ByteReader& in)
{
    constexpr std::int32_t kSpan = 128;
    const auto head = in.Read<std::uint8_t>();
    const std::uint8_t code = head & kCode;
    // A short code has the last bits of the tick, which is the next one that ends in them.
    const std::int32_t tick =
        code == kFullTick
            ? in.Read<std::int32_t>()
            : Subtract((last_tick_ & ~kCode) | code, (last_tick_ & kCode) > code ? -kSpan : 0);
    const FlightInput input = ReadHands(in, head);
    if (!in.Failed()) last_tick_ = tick;
    return {tick, input};
}

void WriteFrameInput(ByteWriter& out, std::int32_t frame_tick, const SentInput& sent)
{
    const std::int32_t distance = frame_tick - sent.tick;
    if (distance < kOneByte) {
        out.Write(MakeHead(static_cast<std::uint8_t>(distance), sent.input));
    } else if (distance < kTwoByteDistance) {
        out.Write(MakeHead(kOneByte, sent.input));
        out.Write(static_cast<std::uint8_t>(distance - kOneByte));
    } else if (distance < kFullDistance) {
        out.Write(MakeHead(kTwoBytes, sent.input));
        out.Write(static_cast<std::uint16_t>(distance));
    } else {
        out.Write(MakeHead(kFullTick, sent.input));
        out.Write(sent.tick);
    }
    WriteHands(out, sent.input);
}

SentInput ReadFrameInput(ByteReader& in, std::int32_t frame_tick)
{
    const auto head = in.Read<std::uint8_t>();
    std::int32_t tick = 0;
    switch (const std::uint8_t code = head & kCode) {
        case kFullTick:
            tick = in.Read<std::int32_t>();
            break;
        case kTwoBytes:
            tick = Subtract(frame_tick, in.Read<std::uint16_t>());
            break;
        case kOneByte:
            tick = Subtract(frame_tick, kOneByte + in.Read<std::uint8_t>());
            break;
        default:
            tick = Subtract(frame_tick, code);
    }
    return {tick, ReadHands(in, head)};
}
