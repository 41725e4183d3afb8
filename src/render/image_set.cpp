/*
 * Converts between the bytes of an image set and frames in memory. Reading goes from the set's
 * header to a table of offsets, and through each frame's own header to its palette and codes; one
 * frame that cannot be read rejects the whole set. Writing lays the same parts in a row: header,
 * table, then the frames' records. The file counts the hot spot's y upward and the frames count it
 * downward, so its sign changes both ways.
 */
#include "render/image_set.h"

#include <algorithm>

#include "base/bytes.h"

namespace {

// Offsets count from the start of the record that they stand in.
struct SetRecord {
    std::uint32_t size = 0;         // of the file
    std::uint32_t color_count = 0;  // of all palettes together
    std::uint32_t unused_2 = 0;
    std::uint32_t palette = 0, frames = 0;
    std::uint32_t unused_5 = 0;
    std::uint32_t frame_count = 0;
    std::uint32_t unused_7[4] = {};
    std::uint32_t palette_depth = 0, palette_size = 0;
};
static_assert(sizeof(SetRecord) == 52);

struct FrameRecord {
    std::uint32_t unused_0 = 0;
    std::uint32_t palette = 0, pixels = 0;
    std::uint32_t unused_3 = 0;
    std::uint32_t width = 0, height = 0;
    std::uint32_t unused_6[2] = {};
    std::uint32_t run_bits = 0;
    std::uint32_t palette_depth = 0, palette_size = 0;
};
static_assert(sizeof(FrameRecord) == 44);

struct PixelRecord {  // the codes follow
    std::int32_t hot_x = 0, hot_y_upward = 0;
    std::uint32_t unused[2] = {};
};

constexpr std::uint32_t kHasPalette = 24;
constexpr std::uint32_t kMostColors = 1024, kLargestSide = 4096, kMostRunBits = 7;

// The range is the same on both sides of zero, so the y that passes can change its sign without
// overflow. The lowest 32-bit value could not.
bool IsNearPicture(std::int32_t hot_spot)
{
    constexpr std::int32_t kFarthest = 32767;  // pixels
    return hot_spot >= -kFarthest && hot_spot <= kFarthest;
}

// Returns no colours if the record names no palette and also if the palette cannot be read, so a
// bad palette does not reject the file. ReadImageSet then gives the frame the palette of the set.
// The size is checked before the vector is made, so a wrong number cannot ask for a huge one.
std::vector<ImageColor> ReadPalette(std::span<const std::uint8_t> record, std::uint32_t offset,
                                    std::uint32_t depth, std::uint32_t size)
{
    if (depth != kHasPalette || size > kMostColors) return {};
    ByteReader reader(record);
    reader.SeekTo(offset);
    std::vector<ImageColor> colors(size);
    for (ImageColor& color : colors) color = reader.Read<ImageColor>();
    if (reader.Failed()) colors.clear();
    return colors;
}

std::optional<ImageFrame> ReadFrame(std::span<const std::uint8_t> frame)
{
    ByteReader reader(frame);
    const auto record = reader.Read<FrameRecord>();
    reader.SeekTo(record.pixels);
    const auto pixels = reader.Read<PixelRecord>();
    if (reader.Failed() || std::max(record.width, record.height) > kLargestSide ||
        record.run_bits > kMostRunBits || !IsNearPicture(pixels.hot_x) ||
        !IsNearPicture(pixels.hot_y_upward))
        return {};

    // The frame's bytes reach to the end of the file, because no record holds a length. The codes
    // are therefore walked once, and only those up to the reader's last position are copied.
    const auto codes = frame.subspan(reader.Position());
    RunReader runs(codes, RunDialect::ImageSet, static_cast<int>(record.run_bits));
    while (runs.Next().kind != PixelRun::EndOfImage) {}  // finds where the codes end
    return ImageFrame{static_cast<int>(record.width),
                      static_cast<int>(record.height),
                      pixels.hot_x,
                      -pixels.hot_y_upward,
                      static_cast<int>(record.run_bits),
                      ReadPalette(frame, record.palette, record.palette_depth, record.palette_size),
                      {codes.begin(), codes.begin() + runs.Position()}};
}

void WriteFrame(const ImageFrame& frame, ByteWriter& out)
{
    FrameRecord record;
    record.palette = sizeof record;
    record.palette_size = static_cast<std::uint32_t>(frame.palette.size());
    record.palette_depth = kHasPalette;
    // The pixels follow the palette directly. Without colours both offsets are 44, the size of the
    // record.
    record.pixels = record.palette + record.palette_size * sizeof(ImageColor);
    record.width = static_cast<std::uint32_t>(frame.width);
    record.height = static_cast<std::uint32_t>(frame.height);
    record.run_bits = static_cast<std::uint32_t>(frame.run_bits);
    out.Write(record);
    for (const ImageColor& color : frame.palette) out.Write(color);
    out.Write(PixelRecord{frame.hot_x, -frame.hot_y});
    // The zeros that follow fill up to a multiple of four. The header and the table are multiples
    // of four too, so every record starts on one in the file.
    out.WriteBytes(frame.codes);
    while (out.Size() % 4) out.Write(std::uint8_t{0});
}

}  // namespace

std::optional<std::vector<ImageFrame>> ReadImageSet(std::span<const std::uint8_t> file)
{
    ByteReader reader(file);
    const auto set = reader.Read<SetRecord>();
    reader.SeekTo(set.frames);
    // Dividing the bytes that are left avoids a product that could overflow: 40 bytes allow at
    // most 10 offsets.
    if (reader.Failed() || set.frame_count > reader.Left() / sizeof(std::uint32_t)) return {};

    const auto palette = ReadPalette(file, set.palette, set.palette_depth, set.palette_size);
    std::vector<ImageFrame> frames;
    for (std::uint32_t i = 0; i < set.frame_count; ++i) {
        const auto offset = reader.Read<std::uint32_t>();
        // A subspan must not start beyond the end, so a larger offset is cut to the file's size.
        // That leaves no bytes for a record.
        auto frame = ReadFrame(file.subspan(std::min<std::size_t>(offset, file.size())));
        if (!frame) return {};
        if (frame->palette.empty()) frame->palette = palette;
        frames.push_back(std::move(*frame));
    }
    return frames;
}

std::vector<std::uint8_t> MakeImageSet(std::span<const ImageFrame> frames)
{
    // The set's own palette keeps depth 0, which reads as none. Each frame is written with its
    // colours, even if they came from a shared palette.
    SetRecord set;
    set.frames = sizeof set;
    set.frame_count = static_cast<std::uint32_t>(frames.size());
    // Offsets count from the start of the file, so the table's length must be known first: three
    // frames put the first record at 52 + 3 * 4 = 64.
    const std::size_t first_frame = sizeof set + frames.size() * sizeof(std::uint32_t);
    ByteWriter offsets, records;
    for (const ImageFrame& frame : frames) {
        offsets.Write(static_cast<std::uint32_t>(first_frame + records.Size()));
        WriteFrame(frame, records);
        set.color_count += static_cast<std::uint32_t>(frame.palette.size());
    }
    set.size = static_cast<std::uint32_t>(first_frame + records.Size());

    ByteWriter file;
    file.Write(set);
    file.WriteBytes(offsets.Bytes());
    file.WriteBytes(records.Bytes());
    return std::move(file.Bytes());
}
