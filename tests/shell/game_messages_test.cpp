/*
 * Writes inputs into bytes, reads them back and compares every field. MakeInput derives an input
 * from its tick alone, so the expected value can be made again at the reading end. InputWriter and
 * InputReader are kept as a pair through a run of inputs, while the frame functions need the same
 * frame tick on both sides.
 */
#include "shell/netplay/game_messages.h"

#include <gtest/gtest.h>

namespace {

// Keys come and go, and the axes and buttons take all values that can travel.
SentInput MakeInput(std::int32_t tick)
{
    SentInput sent{tick};
    // Tick 30 gives key 30 and tick 31 gives none. The casts here and below wrap, so tick 100
    // gives an x of -56.
    sent.input.key = static_cast<std::uint8_t>(tick % 3 ? 0 : tick);
    sent.input.x = static_cast<std::int8_t>(2 * tick);
    sent.input.y = static_cast<std::int8_t>(-6 * tick);
    sent.input.buttons = static_cast<std::uint8_t>(tick / 5 % 4);
    return sent;
}

auto GetFields(const SentInput& sent)
{
    return std::tuple(sent.tick, sent.input.key, sent.input.x, sent.input.y, sent.input.buttons);
}

TEST(GameMessages, InputsArriveAtTheirTicks)
{
    const struct {
        std::int32_t first, step;
    } cases[] = {{1, 1}, {31, 8}, {123, 4}, {30, 9}, {1, 126}, {1, 127}, {5, 128}, {60'000, -7}};
    for (const auto [first, step] : cases) {
        InputWriter writer;
        InputReader reader;
        // The row with step -7 runs backwards, so ticks need not rise.
        for (std::int32_t tick = first; tick > 0 && tick <= 60'000; tick += step) {
            ByteWriter message;
            writer.Write(message, MakeInput(tick));
            ByteReader in(message.Bytes());
            ASSERT_EQ(GetFields(reader.Read(in)), GetFields(MakeInput(tick))) << "step " << step;
            ASSERT_TRUE(in.AtEnd() && !in.Failed());
        }
    }
}

TEST(GameMessages, ABrokenInputDoesNotMoveTheNextOne)
{
    InputWriter writer;
    InputReader reader;
    ByteWriter message;
    writer.Write(message, MakeInput(301));
    writer.Write(message, MakeInput(394));
    // Neither 301 nor 394 is divisible by 3, so no key adds a byte to either size.
    EXPECT_EQ(message.Size(), 7u + 3u);
    ByteReader in(message.Bytes());
    reader.Read(in);

    // The failed read falls between two good ones. The reader must keep 301 as its last tick, or
    // the second input would not come out as 394.
    const std::uint8_t cut[] = {0x7F, 0, 0};
    ByteReader broken(cut);
    reader.Read(broken);
    EXPECT_TRUE(broken.Failed());
    EXPECT_EQ(reader.Read(in).tick, 394);
}

TEST(GameMessages, OlderInputsTakeMoreRoomInAFrame)
{
    constexpr std::int32_t kFrameTick = 100'000;
    const struct {
        std::int32_t distance;
        std::size_t bytes;
    } cases[] = {{0, 3}, {124, 3}, {125, 4}, {367, 4}, {368, 5}, {65'535, 5}, {65'536, 7}};
    for (const auto [distance, bytes] : cases) {
        const SentInput sent = MakeInput(kFrameTick - distance);
        ByteWriter frame;
        WriteFrameInput(frame, kFrameTick, sent);
        // A key costs one byte more: distance 124 is tick 99,876 with key 36, so 4 bytes in all.
        EXPECT_EQ(frame.Size(), bytes + (sent.input.key != 0)) << distance;
        ByteReader in(frame.Bytes());
        EXPECT_EQ(GetFields(ReadFrameInput(in, kFrameTick)), GetFields(sent));
    }
}

}  // namespace
