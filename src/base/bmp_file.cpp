#include "base/bmp_file.h"

#include <algorithm>
#include <cstring>
#include <iostream>

#include "base/bytes.h"
#include "platform/files.h"

namespace {

#pragma pack(push, 1)
struct BmpHeader {  // the file header and the info header, which follow each other
    char type[2] = {'B', 'M'};
    std::uint32_t file_size = 0, reserved = 0, pixel_offset = 0;
    std::uint32_t info_size = 40;
    std::int32_t width = 0, height = 0;  // rows go from the bottom to the top
    std::uint16_t planes = 1, bits = 0;
    std::uint32_t compression = 0, image_size = 0;
    std::uint32_t resolution_x = 0, resolution_y = 0, colors_used = 0, colors_important = 0;
};
struct BmpColor {
    std::uint8_t blue, green, red, unused;
};
#pragma pack(pop)
static_assert(sizeof(BmpHeader) == 54);

constexpr std::uint32_t kPlain = 0, kRle8 = 1;
// The codes of RLE8 after a count of 0. From 3 on they announce as many single values.
enum Rle8Escape : std::uint8_t { kEndOfRow, kEndOfPicture, kMove, kFewestValues };
constexpr std::int32_t kLargestSide = 8192;
constexpr std::size_t kWidestEncodedRow = 640;  // no screen is wider

constexpr std::size_t PadRow(std::size_t bytes)
{
    return (bytes + 3) / 4 * 4;
}

// Calls take with each stored row and its pixels in the bitmap. What a short file lacks stays 0.
template <class Take>
void ReadRows(ByteReader& file, int bits, Bitmap& bitmap, Take take)
{
    const auto width = static_cast<std::size_t>(bitmap.width);
    for (int y = bitmap.height - 1; y >= 0; --y) {
        const std::size_t stored = (width * bits + 7) / 8;
        const auto row = file.ReadBytes(std::min(stored, file.Left()));
        file.Skip(std::min(PadRow(stored) - stored, file.Left()));
        take(row, std::span(bitmap.pixels).subspan(y * width, width));
    }
}

// Reads pairs of a count and a value, or of 0 and an escape. Pixels right of the picture are
// dropped, and nothing comes after its last row.
void ReadRle8(ByteReader& file, Bitmap& bitmap)
{
    int x = 0, y = bitmap.height - 1;
    const auto find_room = [&](int count) {
        const bool inside = x < bitmap.width && y >= 0;
        auto* pixels = bitmap.pixels.data() + (inside ? std::size_t(y) * bitmap.width + x : 0);
        return std::span(pixels, inside ? std::min(count, bitmap.width - x) : 0);
    };
    for (; y >= 0 && !file.AtEnd(); x = std::min(x, bitmap.width)) {
        const int count = file.Read<std::uint8_t>();
        const int value = file.Read<std::uint8_t>();
        if (count > 0) {
            std::ranges::fill(find_room(count), static_cast<std::uint8_t>(value));
            x += count;
        } else if (value == kEndOfRow) {
            x = 0;
            --y;
        } else if (value == kEndOfPicture) {
            return;
        } else if (value == kMove) {
            x += file.Read<std::uint8_t>();
            y -= file.Read<std::uint8_t>();
        } else {
            const auto values = file.ReadBytes(value);
            const auto room = find_room(static_cast<int>(values.size()));
            std::copy_n(values.begin(), room.size(), room.begin());
            x += value;
            file.Skip(value % 2);
        }
    }
}

void ReadBmp4(ByteReader& file, const BmpHeader& header, Bitmap& bitmap)
{
    if (header.compression != kPlain) return;
    ReadRows(file, header.bits, bitmap, [](auto row, auto pixels) {
        for (std::size_t x = 0; x < std::min(pixels.size(), row.size() * 2); ++x)
            pixels[x] = x % 2 ? row[x / 2] & 15 : row[x / 2] >> 4;
    });
}

void ReadBmp8(ByteReader& file, const BmpHeader& header, Bitmap& bitmap)
{
    if (header.compression == kRle8) ReadRle8(file, bitmap);
    if (header.compression != kPlain) return;
    ReadRows(file, header.bits, bitmap,
             [](auto row, auto pixels) { std::ranges::copy(row, pixels.begin()); });
}

std::size_t CountEqual(const std::uint8_t* first, const std::uint8_t* end)
{
    const std::uint8_t* next = first + 1;
    const std::uint64_t pattern = *first * 0x0101010101010101u;
    for (std::uint64_t eight; end - next >= 8; next += 8) {
        std::memcpy(&eight, next, 8);
        if (eight != pattern) break;
    }
    while (next < end && *next == *first) ++next;
    return static_cast<std::size_t>(next - first);
}

void WriteRle8Row(std::span<const std::uint8_t> row, ByteWriter& out)
{
    constexpr std::size_t kMostPixels = 255, kWorthwhileRun = 4;
    const auto write = [&out](std::size_t count, std::uint8_t value) {
        out.Write(static_cast<std::uint8_t>(count));
        out.Write(value);
    };
    const std::uint8_t* const end = row.data() + row.size();
    for (const std::uint8_t* next = row.data(); next < end;) {
        std::size_t literal = 0;  // how many values stand before the next worthwhile run
        while (next + literal < end && literal < kMostPixels &&
               CountEqual(next + literal, std::min(end, next + literal + kWorthwhileRun)) <
                   kWorthwhileRun)
            ++literal;
        if (literal >= kFewestValues) {
            write(0, static_cast<std::uint8_t>(literal));
            out.WriteBytes({next, literal});
            if (literal % 2) out.Write(std::uint8_t{0});
            next += literal;
        } else {
            const std::size_t equal = CountEqual(next, end), run = std::min(equal, kMostPixels);
            if (*next == 0 && next + equal == end) break;  // what is not written is 0
            write(run, *next);
            next += run;
        }
    }
    write(0, kEndOfRow);
}

std::vector<std::uint8_t> JoinBmpFile(BmpHeader header, std::span<const BmpColor> colors,
                                      std::span<const std::uint8_t> pixels)
{
    header.image_size = static_cast<std::uint32_t>(pixels.size());
    header.pixel_offset = static_cast<std::uint32_t>(sizeof header + colors.size_bytes());
    header.file_size = header.pixel_offset + header.image_size;
    ByteWriter file;
    file.Write(header);
    for (const BmpColor& color : colors) file.Write(color);
    file.WriteBytes(pixels);
    return std::move(file.Bytes());
}

BmpColor ReadPixel(const std::uint8_t* pixel, PixelFormat format,
                   std::span<const ImageColor> palette)
{
    if (format == PixelFormat::Indexed) {
        const ImageColor color = *pixel < palette.size() ? palette[*pixel] : ImageColor{};
        return {color.blue, color.green, color.red, 0};
    }
    std::uint16_t value;
    std::memcpy(&value, pixel, sizeof value);
    const auto part = [value](int shift, int bits) {
        return static_cast<std::uint8_t>((value >> shift & ((1 << bits) - 1)) << (8 - bits));
    };
    if (format == PixelFormat::Rgb555) return {part(0, 5), part(5, 5), part(10, 5), 0};
    return {part(0, 5), part(5, 6), part(11, 5), 0};
}

}  // namespace

std::optional<Bitmap> ReadBmpFile(std::span<const std::uint8_t> content)
{
    ByteReader file(content);
    const auto header = file.Read<BmpHeader>();
    const bool known = std::memcmp(header.type, "BM", 2) == 0 && header.planes == 1 &&
                       (header.bits == 4 || header.bits == 8);
    const auto is_side = [](std::int32_t side) { return side > 0 && side <= kLargestSide; };
    if (file.Failed() || !known || !is_side(header.width) || !is_side(header.height)) return {};

    Bitmap bitmap;
    bitmap.width = header.width;
    bitmap.height = header.height;
    for (int i = 0; i < 1 << header.bits; ++i) {
        const auto color = file.Read<BmpColor>();
        bitmap.palette[i] = {color.red, color.green, color.blue, 0};
    }
    bitmap.pixels.resize(static_cast<std::size_t>(header.width) * header.height);
    if (header.bits == 4)
        ReadBmp4(file, header, bitmap);
    else
        ReadBmp8(file, header, bitmap);
    return bitmap;
}

std::vector<std::uint8_t> MakeBmpFile(const Bitmap& bitmap)
{
    ByteWriter plain, packed;
    const auto width = static_cast<std::size_t>(bitmap.width);
    for (int y = bitmap.height - 1; y >= 0; --y) {
        const auto row = std::span(bitmap.pixels).subspan(y * width, width);
        plain.WriteBytes(row);
        plain.Bytes().resize(PadRow(width) * (bitmap.height - y));
        WriteRle8Row(row, packed);
    }
    packed.Write(std::uint8_t{0});
    packed.Write(kEndOfPicture);

    std::array<BmpColor, 256> colors;
    std::ranges::transform(bitmap.palette, colors.begin(), [](const ImageColor& color) {
        return BmpColor{color.blue, color.green, color.red, 0};
    });
    BmpHeader header;
    header.width = bitmap.width;
    header.height = bitmap.height;
    header.bits = 8;
    header.compression = packed.Size() < plain.Size() ? kRle8 : kPlain;
    return JoinBmpFile(header, colors, (header.compression ? packed : plain).Bytes());
}

void EncodeRunLine(std::span<const std::uint8_t> row, std::vector<std::uint8_t>& lines)
{
    constexpr std::size_t kLongestRun = 63, kLongestLiteral = 127;
    const std::size_t start = lines.size();
    lines.resize(start + 4);
    std::size_t literal = 0;  // where the code of the literal that may grow stands

    const std::uint8_t* const end = row.data() + row.size();
    for (const std::uint8_t* next = row.data(); next < end;) {
        const std::size_t run =
            CountEqual(next, next + std::min<std::size_t>(end - next, kLongestRun));
        if (*next == 0) {
            lines.push_back(static_cast<std::uint8_t>(kSkipCode + run));
            literal = 0;
        } else if (run > 2) {
            lines.insert(lines.end(), {static_cast<std::uint8_t>(run), *next});
            literal = 0;
        } else {
            if (literal == 0 || lines[literal] - kValuesCode + run > kLongestLiteral) {
                literal = lines.size();
                lines.push_back(kValuesCode);
            }
            lines[literal] = static_cast<std::uint8_t>(lines[literal] + run);
            lines.insert(lines.end(), run, *next);
        }
        next += run;
    }
    lines.push_back(kRunLineEnd);
    const auto length = static_cast<std::uint32_t>(lines.size() - start);
    std::memcpy(lines.data() + start, &length, sizeof length);
}

void EncodeBitmapRuns(Bitmap& bitmap)
{
    if (bitmap.encoded) return;
    const auto width = static_cast<std::size_t>(bitmap.width);
    std::vector<std::uint8_t> lines;
    for (int y = 0; y < bitmap.height; ++y) {
        const auto row = std::span(bitmap.pixels).subspan(y * width, width);
        EncodeRunLine(row.first(std::min(width, kWidestEncodedRow)), lines);
        if (lines.size() > bitmap.pixels.size()) return;
    }
    lines.shrink_to_fit();
    bitmap.pixels = std::move(lines);
    bitmap.encoded = true;
}

bool SaveBmp(std::string_view name, const void* pixels, int width, int height, int pitch,
             PixelFormat format, std::span<const ImageColor> palette)
{
    if (format == PixelFormat::Indexed && palette.empty()) return false;
    const std::size_t pixel_size = format == PixelFormat::Indexed ? 1 : 2;
    const std::size_t row_size = PadRow(static_cast<std::size_t>(width) * 3);
    std::vector<std::uint8_t> rows(row_size * height);
    for (int y = 0; y < height; ++y) {
        const auto* source = static_cast<const std::uint8_t*>(pixels) + std::ptrdiff_t{pitch} * y;
        std::uint8_t* row = rows.data() + row_size * (height - 1 - y);
        for (int x = 0; x < width; ++x, source += pixel_size, row += 3) {
            const BmpColor color = ReadPixel(source, format, palette);
            std::memcpy(row, &color, 3);
        }
    }
    BmpHeader header;
    header.width = width;
    header.height = height;
    header.bits = 24;
    const platform::FileChange saved = platform::WriteFile(name, JoinBmpFile(header, {}, rows));
    if (!saved) std::cerr << "Dravolis: " << saved.fault << '\n';
    return static_cast<bool>(saved);
}
