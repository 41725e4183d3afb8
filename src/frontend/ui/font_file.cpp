/*
 * Turns a rasterised typeface into a FrontFont and moves such a font to and from the bytes of its
 * file. RasteriseFont packs each glyph row as a run-length line, MakeFontFile writes the tables
 * and then these lines as one block, and ReadFontFile takes them apart in the same order. A font
 * from a file is handed out only after AreGlyphsWhole has walked the lines of characters 1 to 255.
 */
#include "frontend/ui/font_file.h"

#include <algorithm>

#include "base/bmp_file.h"
#include "base/bytes.h"
#include "platform/font.h"

namespace {

// True when the line holds exactly `width` pixels and nothing else.
bool IsRunLine(std::span<const std::uint8_t> codes, int width)
{
    // `at` steps over the value bytes of a run, so one that equals kRunLineEnd does not end the
    // line. Values that run past the end leave `at` beyond the size, and the test below fails.
    std::size_t at = 0;
    int pixels = 0;
    while (at < codes.size() && codes[at] != kRunLineEnd) {
        const RunCode run = ReadRunCode(codes[at++]);
        pixels += run.pixels;
        at += static_cast<std::size_t>(run.values);
    }
    return at + 1 == codes.size() && pixels == width;
}

bool AreGlyphsWhole(const FrontFont& font)
{
    for (std::size_t c = 1; c < 256; ++c) {
        ByteReader glyphs(font.glyphs);
        glyphs.SeekTo(static_cast<std::uint32_t>(font.offsets[c]));
        for (int row = 0; row < font.heights[c]; ++row) {
            // The stored length counts its own four bytes: a length of 20 is followed by 16 bytes
            // of codes.
            const auto length = glyphs.Read<std::uint32_t>();
            const auto codes = glyphs.ReadBytes(length - sizeof length);
            if (glyphs.Failed() || !IsRunLine(codes, font.widths[c])) return false;
        }
    }
    return true;
}

}  // namespace

std::optional<FrontFont> RasteriseFont(int size)
{
    const auto glyphs = platform::RasteriseTimes(size);
    if (!glyphs) return {};
    FrontFont font;
    font.size = size;
    for (std::size_t c = 1; c < 256; ++c) {
        const platform::Glyph& glyph = (*glyphs)[c];
        font.offsets[c] = static_cast<std::int32_t>(font.glyphs.size());
        font.heights[c] = static_cast<std::uint8_t>(std::min(glyph.height, 255));
        font.widths[c] = static_cast<std::uint8_t>(std::min(glyph.width, 255));
        const std::span<const std::uint8_t> ink(glyph.ink);
        // Rows lie glyph.width apart in the ink, even where the font keeps only 255 pixels of
        // each.
        for (std::size_t row = 0; row < font.heights[c]; ++row)
            EncodeRunLine(ink.subspan(row * static_cast<std::size_t>(glyph.width), font.widths[c]),
                          font.glyphs);
    }
    font.heights[0] = font.heights[1];
    return font;
}

std::string GetFontFileName(int size)
{
    return "times" + std::to_string(size) + ".abp";
}

std::vector<std::uint8_t> MakeFontFile(const FrontFont& font)
{
    // The order and types here must match ReadFontFile.
    ByteWriter file;
    file.Write(static_cast<std::int32_t>(font.glyphs.size()));
    file.Write(font.offsets);
    file.Write(font.heights);
    file.Write(font.widths);
    file.Write<std::int32_t>(font.size);
    file.Write(std::array<std::uint8_t, 3>{1, font.spacing, 1});  // in use, spacing, complete
    file.WriteBytes(font.glyphs);
    return std::move(file.Bytes());
}

std::optional<FrontFont> ReadFontFile(std::span<const std::uint8_t> bytes, int size)
{
    ByteReader file(bytes);
    FrontFont font;
    const auto glyph_bytes = file.Read<std::uint32_t>();
    font.offsets = file.Read<decltype(font.offsets)>();
    font.heights = file.Read<decltype(font.heights)>();
    font.widths = file.Read<decltype(font.widths)>();
    font.size = file.Read<std::int32_t>();
    const bool in_use = file.Read<std::uint8_t>();
    font.spacing = file.Read<std::uint8_t>();
    file.Skip(1);  // the flag "complete"
    const auto glyphs = file.ReadBytes(glyph_bytes);
    // The size in the file must agree with the one asked for, since FindFont looks fonts up by it.
    if (file.Failed() || !in_use || font.size != size) return {};
    font.glyphs.assign(glyphs.begin(), glyphs.end());
    if (!AreGlyphsWhole(font)) return {};
    font.widths[0] = 0;  // a text may hold a 0 after all, for which there is no glyph
    return font;
}
