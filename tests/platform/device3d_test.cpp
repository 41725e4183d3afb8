/*
 * Draws hand-made buffers with the first 3D device of the list into a small 16-bit frame and looks
 * at the pixels. A buffer holds the vertices first and the instructions behind them, and Execute
 * is told the offset where the instructions begin. BufferWriter puts such buffers together, and
 * TestFrame keeps a strip of known pixels on either side of the frame. One test looks for gaps and
 * overlaps between triangles, one feeds the device random buffers, and one checks exact shades.
 */
#include "platform/device3d.h"

#include <algorithm>
#include <bit>
#include <gtest/gtest.h>
#include <random>

namespace {

using namespace platform;

constexpr int kWidth = 64, kHeight = 48;
constexpr std::uint16_t kUntouched = 0x1234;

// A frame in the middle of memory that nobody may write to.
struct TestFrame {
    // The members are initialised in this order, and each needs the one before: pixels points into
    // memory, and device draws to pixels. Memory holds three frames of 64 * 48 = 3072 pixels, of
    // which the middle one is drawn to. A copied TestFrame would still point into the memory of
    // the first.
    std::vector<std::uint16_t> memory =
        std::vector<std::uint16_t>(3 * kWidth * kHeight, kUntouched);
    std::uint16_t* pixels = memory.data() + kWidth * kHeight;
    Device3D device{GetDevices3D().front(), {pixels, kWidth, kHeight, kWidth * 2}};

    std::span<std::uint16_t> Pixels() { return {pixels, std::size_t(kWidth * kHeight)}; }
    bool IsAroundUntouched() const
    {
        const auto is_untouched = [](std::uint16_t pixel) { return pixel == kUntouched; };
        const auto part = std::ssize(memory) / 3;
        return std::all_of(memory.begin(), memory.begin() + part, is_untouched) &&
               std::all_of(memory.end() - part, memory.end(), is_untouched);
    }
};

// Appends records byte for byte as they lie in memory, so they must be plain data in the layout
// that the device reads.
class BufferWriter {
public:
    template <class Record>
    void Write(const Record& record)
    {
        const auto* from = reinterpret_cast<const std::byte*>(&record);
        bytes.insert(bytes.end(), from, from + sizeof record);
    }
    template <class Record>
    void Write(Opcode code, const std::vector<Record>& records)
    {
        // The instruction carries the size and the number of the records that follow it. The
        // number has 16 bits, so a list may hold at most 65535 records; an empty list writes the
        // instruction alone.
        Write(Instruction{code, sizeof(Record), std::uint16_t(records.size())});
        for (const Record& record : records) Write(record);
    }

    std::vector<std::byte> bytes;
};

// A net of half-transparent triangles over the whole frame, with its inner knots moved about. A
// pixel that is left out or painted twice has another colour.
TEST(Device3D, LeavesOutNoPixelBetweenTrianglesAndPaintsNoneTwice)
{
    constexpr int kColumns = 9, kRows = 7;
    std::minstd_rand random(5);
    for (int round = 0; round < 200; ++round) {
        TestFrame frame;
        std::ranges::fill(frame.Pixels(), 0);
        BufferWriter buffer;
        // Gives -1.875 to 1.875 in steps of 1/256. Knots are 8 apart, so a side keeps at least
        // 4.25 of its length and leans by 3.75 at most. As 4.25 * 4.25 - 3.75 * 3.75 = 4 is above
        // zero, no triangle can turn over and cover its neighbour.
        const auto move = [&] { return float(random() % 961) / 256 - 1.875f; };
        for (int row = 0; row < kRows; ++row)
            for (int column = 0; column < kColumns; ++column) {
                // The outer knots stay where they are, from 0 to 64 and from 0 to 48, so that the
                // net covers the frame exactly.
                const bool inside = column % (kColumns - 1) != 0 && row % (kRows - 1) != 0;
                buffer.Write(Vertex3D{float(column * 8) + (inside ? move() : 0),
                                      float(row * 8) + (inside ? move() : 0), .5f, 1, 0x80ffffff, 0,
                                      0, 0});
            }
        const std::size_t first = buffer.bytes.size();
        std::vector<TriangleRecord> triangles;
        for (int row = 0; row + 1 < kRows; ++row)
            for (int column = 0; column + 1 < kColumns; ++column) {
                const auto a = std::uint16_t(row * kColumns + column);
                const auto b = std::uint16_t(a + 1), c = std::uint16_t(a + kColumns);
                const auto d = std::uint16_t(c + 1);
                // Both triangles share the side from a to d and go round in the same direction. In
                // row 1, column 2 the corners are a = 11, b = 12, c = 20 and d = 21.
                triangles.push_back({{a, b, d}});
                triangles.push_back({{c, a, d}});
            }
        buffer.Write(Opcode::Vertices, std::vector{VerticesRecord{.count = kColumns * kRows}});
        // All knots have the same depth. A depth test could hide a pixel that is painted twice, so
        // every pixel has to pass.
        buffer.Write(Opcode::States, std::vector<StateRecord>{{RenderState::ZFunction, kAlways},
                                                              {RenderState::AlphaBlendEnable, 1}});
        buffer.Write(Opcode::Triangles, triangles);
        buffer.Write(Instruction{Opcode::Exit});
        ASSERT_EQ(frame.device.Execute(buffer.bytes, first), DeviceResult::Ok);
        const std::uint16_t half = frame.pixels[0];
        EXPECT_NE(half, 0);
        ASSERT_EQ(std::ranges::count(frame.Pixels(), half), kWidth * kHeight) << "round " << round;
    }
}

// Plausible instructions with wild numbers in them, and now and then anything at all.
class WildBuffers {
public:
    std::vector<std::byte> Make()
    {
        BufferWriter buffer;
        const std::uint32_t vertices = random_() % 12;
        for (std::uint32_t i = 0; i < vertices; ++i)
            buffer.Write(Vertex3D{Place(), Place(), Any(), Any(), Bits(), 0, Any(), Any()});
        // This is mostly the true offset, but one time in 16 it is a number up to 599, which may
        // lie among the vertices or behind the end. Make sets it anew, so it belongs to the buffer
        // made last.
        first_instruction = Rarely() ? random_() % 600 : buffer.bytes.size();
        buffer.Write(Opcode::Vertices,
                     std::vector{VerticesRecord{.count = Rarely() ? Bits() : vertices}});
        for (std::uint32_t i = random_() % 8; i > 0; --i) {
            buffer.Write(Opcode::States, MakeStates());
            buffer.Write(Opcode::Triangles, MakeTriangles(vertices));
        }
        if (!Rarely()) buffer.Write(Instruction{Opcode::Exit});
        if (Rarely())
            for (int i = 0; i < 8; ++i)
                buffer.bytes[random_() % buffer.bytes.size()] = std::byte(random_());
        return buffer.bytes;
    }
    std::size_t first_instruction = 0;

private:
    bool Rarely() { return random_() % 16 == 0; }
    std::uint32_t Bits() { return std::uint32_t(random_()); }
    float Any()
    {
        // Three times in four a number from -1 to just below 3, otherwise any pattern of bits,
        // which may also be an infinity or not a number.
        return random_() % 4 ? float(random_() % 4096) / 1024 - 1 : std::bit_cast<float>(Bits());
    }
    // The usual range is -32 to 95.875 in eighths, so triangles reach over all four edges of the
    // frame of 64 by 48.
    float Place() { return Rarely() ? Any() * 1e5f : float(random_() % 1024) / 8 - 32; }
    std::vector<StateRecord> MakeStates()
    {
        // The handle is one of six numbers while the test makes four textures, so some handles
        // name none of them.
        std::vector<StateRecord> states = {
            {RenderState::TextureHandle, std::uint32_t(random_() % 6)}};
        // The list ends with a chance of 1 in 16 before each state, which makes 15 more states on
        // average.
        while (!Rarely())
            states.push_back({RenderState(random_() % 70), Rarely() ? Bits() : Bits() % 9});
        return states;
    }
    std::vector<TriangleRecord> MakeTriangles(std::uint32_t vertices)
    {
        std::vector<TriangleRecord> triangles(random_() % 6);
        // With 5 vertices the divisor is mostly 5 + 1 - 1 = 5, which gives the valid corners 0 to
        // 4, and rarely 5 + 9 - 1 = 13, which gives up to 12. Without vertices it is 1 or 9, so it
        // never becomes zero, but then no corner is valid.
        for (TriangleRecord& triangle : triangles)
            for (std::uint16_t& corner : triangle.corners)
                corner =
                    std::uint16_t(random_() % (vertices + (Rarely() ? 9 : 1) - (vertices > 0)));
        return triangles;
    }

    std::mt19937 random_{11};
};

TEST(Device3D, StaysInItsFrameWhateverABufferSays)
{
    TestFrame frame;
    const std::vector<std::uint16_t> texels(32 * 8, 0xf81f);
    for (int i = 0; i < 4; ++i) {
        std::uint32_t handle = 0;
        // The widths are 32, 16, 8 and 4. Every second texture has a colour key equal to the
        // colour of all its texels.
        const int width = 32 >> i;
        const TexturePicture picture{width,
                                     8,
                                     std::span(texels).first(std::size_t(width * 8)),
                                     {0xf800, 0x7e0, 0x1f},
                                     i % 2 ? std::optional(0xf81f) : std::nullopt};
        ASSERT_EQ(frame.device.CreateTexture(picture, handle), DeviceResult::Ok);
    }
    WildBuffers buffers;
    int finished = 0;
    for (int i = 0; i < 20000; ++i) {
        const auto buffer = buffers.Make();
        finished += frame.device.Execute(buffer, buffers.first_instruction) == DeviceResult::Ok;
    }
    // Checked once after all buffers, so a failure tells that something was written outside the
    // frame, but not by which buffer.
    EXPECT_TRUE(frame.IsAroundUntouched());
    EXPECT_GT(finished, 5000) << "too few of them say anything";
    EXPECT_LT(finished, 19000) << "too few of them are wrong";
}

TEST(Device3D, MultipliesATexelByTheGreyOfTheCorners)
{
    // The greens agree with (grey + 1) * 63 / 256 rounded down: 49 * 63 / 256 gives 12 and 129 *
    // 63 / 256 gives 31. Rounding grey * 63 / 255 to the nearest would give 32 for 128.
    const struct {
        std::uint32_t grey;
        int green;  // of 63
    } cases[] = {{0, 0}, {48, 12}, {128, 31}, {255, 63}};
    for (const auto [grey, green] : cases) {
        TestFrame frame;
        const std::uint16_t white[] = {0xffff};
        std::uint32_t texture = 0;
        frame.device.CreateTexture({1, 1, white, {0xf800, 0x07e0, 0x001f}, {}}, texture);
        BufferWriter buffer;
        // The factor 0x10101 repeats the grey in red, green and blue, so 48 becomes 0x303030. The
        // texture is a single white texel, so all corners can share the same texture coordinates.
        for (const auto& [x, y] : {std::pair(0.f, 0.f), {20.f, 0.f}, {0.f, 20.f}})
            buffer.Write(Vertex3D{x, y, .5f, 1, 0xff000000 | grey * 0x10101, 0, 0, 0});
        const std::size_t first = buffer.bytes.size();
        buffer.Write(Opcode::Vertices, std::vector{VerticesRecord{.count = 3}});
        buffer.Write(Opcode::States,
                     std::vector<StateRecord>{{RenderState::ZFunction, kAlways},
                                              {RenderState::TextureHandle, texture}});
        buffer.Write(Opcode::Triangles, std::vector{TriangleRecord{{0, 1, 2}}});
        buffer.Write(Instruction{Opcode::Exit});
        ASSERT_EQ(frame.device.Execute(buffer.bytes, first), DeviceResult::Ok);
        // Pixel (2, 2) lies well inside the triangle, away from its edges. The shift and the mask
        // take the six bits of green out of it.
        EXPECT_EQ(frame.pixels[2 * kWidth + 2] >> 5 & 63, green) << grey;
    }
}

}  // namespace
