/*
 * Asks Fontconfig for a font file, opens it with FreeType and copies one-bit glyph images into
 * cells of one byte per pixel. The cell is measured once, before the first glyph is loaded, so
 * glyphs share height and baseline and differ only in width. A failure to find, open or size the
 * font gives no result at all, while a character that fails to load only leaves its own glyph
 * empty.
 */
#include "platform/font.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>

#include "platform/windows1252.h"

namespace platform {
namespace {

// Families with the same widths. Fontconfig always finds a font, so it must be one of these.
constexpr std::string_view kFamilies[] = {"Times New Roman", "Liberation Serif", "Tinos"};

struct Free {
    void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
    void operator()(FT_Library library) const { FT_Done_FreeType(library); }
    void operator()(FT_Face face) const { FT_Done_Face(face); }
};
using Pattern = std::unique_ptr<FcPattern, Free>;
using Library = std::unique_ptr<FT_LibraryRec_, Free>;
using Face = std::unique_ptr<FT_FaceRec_, Free>;

// Copies the text, because the string belongs to the pattern and dies with it. A null pattern or
// an absent property gives an empty string.
std::string ReadProperty(FcPattern* pattern, const char* property)
{
    FcChar8* text = nullptr;
    if (!pattern || FcPatternGetString(pattern, property, 0, &text) != FcResultMatch) return {};
    return reinterpret_cast<const char*>(text);
}

// Returns an empty path when the best match is of another family; FT_New_Face then fails, and so
// does RasteriseTimes.
std::string FindFontFile()
{
    std::string path;
    {  // the patterns must be gone before FcFini
        Pattern wanted(FcNameParse(reinterpret_cast<const FcChar8*>("Times New Roman")));
        FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
        FcDefaultSubstitute(wanted.get());
        FcResult result;
        Pattern found(FcFontMatch(nullptr, wanted.get(), &result));
        if (std::ranges::count(kFamilies, ReadProperty(found.get(), FC_FAMILY)))
            path = ReadProperty(found.get(), FC_FILE);
    }
    FcFini();
    return path;
}

// The cell that has room for every character, by what the font's file says of itself.
struct Cell {
    int ascent, height;
};
Cell MeasureCell(FT_Face face, int pixel_size)
{
    const auto* metrics = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
    // Rounds up, so that no part of a pixel row is lost: 1825 units of 2048 at size 16 are 14.26
    // pixels and give 15.
    auto pixels = [&](int units) {
        return (units * pixel_size + face->units_per_EM - 1) / face->units_per_EM;
    };
    if (!metrics) return {pixels(face->ascender), pixels(face->ascender - face->descender)};
    const int ascent = pixels(metrics->usWinAscent);
    return {ascent, ascent + pixels(metrics->usWinDescent)};
}

Glyph CopyGlyph(const FT_GlyphSlot slot, const Cell& cell)
{
    Glyph glyph{static_cast<int>(slot->advance.x >> 6), cell.height, {}};
    glyph.ink.resize(static_cast<std::size_t>(glyph.width * glyph.height));
    const FT_Bitmap& bitmap = slot->bitmap;
    for (int row = 0; row < static_cast<int>(bitmap.rows); ++row) {
        // Bitmap_top counts upwards from the baseline: with an ascent of 15 and a top of 11, the
        // first row lands on y = 4. Ink outside the cell is cut off.
        const int y = cell.ascent - slot->bitmap_top + row;
        if (y < 0 || y >= glyph.height) continue;
        for (int column = 0; column < static_cast<int>(bitmap.width); ++column) {
            const int x = slot->bitmap_left + column;
            // Eight pixels share a byte, the leftmost in the highest bit: column 10 is bit 5 of
            // byte 1.
            const int bits = bitmap.buffer[row * bitmap.pitch + column / 8];
            if (x >= 0 && x < glyph.width && bits >> (7 - column % 8) & 1)
                glyph.ink[static_cast<std::size_t>(y * glyph.width + x)] = 255;
        }
    }
    return glyph;
}

}  // namespace

std::optional<std::array<Glyph, 256>> RasteriseTimes(int pixel_size)
{
    FT_Library opened_library = nullptr;
    if (FT_Init_FreeType(&opened_library)) return {};
    const Library library(opened_library);
    FT_Face opened_face = nullptr;
    if (FT_New_Face(library.get(), FindFontFile().c_str(), 0, &opened_face)) return {};
    // Declared after the library, so that it is destroyed before it.
    const Face face(opened_face);
    if (FT_Set_Pixel_Sizes(face.get(), 0, static_cast<FT_UInt>(pixel_size))) return {};

    const Cell cell = MeasureCell(face.get(), pixel_size);
    std::array<Glyph, 256> font;
    for (int c = 1; c < 256; ++c) {
        const FT_ULong character = FromWindows1252(static_cast<std::uint8_t>(c));
        // Each load overwrites the face's only glyph slot, so it is copied at once. CopyGlyph
        // relies on the one-bit rendering asked for here.
        if (FT_Load_Char(face.get(), character, FT_LOAD_TARGET_MONO | FT_LOAD_RENDER) == 0)
            font[static_cast<std::size_t>(c)] = CopyGlyph(face->glyph, cell);
    }
    return font;
}

}  // namespace platform
