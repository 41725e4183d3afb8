// The three fonts of the flight, from one sheet of glyphs each, and those of the menus, from the
// system's roman typeface.
#include <stdexcept>

#include "base/bytes.h"
#include "formats.h"
#include "frontend/ui/font_file.h"
#include "picture.h"
#include "render/glyph_font.h"
#include "table.h"

namespace {

struct Font {
    std::string_view name, output;
    int rows;
};
constexpr Font kFonts[] = {
    {"small", "MICRO32.FNT", 5},
    {"middle", "MICRO48.FNT", 8},
    {"large", "MICRO64.FNT", 10},
};

void WriteGlyph(const Table::Row& row, const Picture& sheet, int rows, ByteWriter& font)
{
    // A row of a glyph is a mask of 32 bits, so no glyph can be wider.
    constexpr int kWidest = 32;
    const PictureArea area{row.Number("x"), row.Number("y"), row.Number("width", 0, kWidest), rows};
    if (!sheet.Contains(area)) {
        row.Complain("the glyph lies outside its sheet");
        return;
    }
    // The next character may not start inside this one, so the width is the least advance.
    const auto advance = static_cast<std::uint8_t>(row.Number("advance", area.width, 255));
    font.Write(GlyphHeader{advance, static_cast<std::uint8_t>(rows)});
    for (int y = 0; y < rows; ++y) {
        GlyphRow glyph_row{};
        // The leftmost pixel is the highest bit: a pixel at x 2 sets 0x20000000.
        for (int x = 0; x < area.width; ++x)
            if (sheet.Row(area.y + y)[area.x + x]) glyph_row.mask |= 0x80000000u >> x;
        font.Write(glyph_row);
    }
}

// Writes the glyphs one after another without their codes, so a glyph's place in the file tells
// its character. The rows of a font must therefore count up from kFirstGlyph without a gap; rows
// of other fonts in between are skipped.
void MakeFont(Job& job, const Font& font)
{
    const Source source = job.Read("art/flight/fonts.tsv");
    const Table table(source);
    const Picture sheet =
        ReadPicture(job.Read("art/flight/fonts/" + std::string(font.name) + ".png"));
    ByteWriter file;
    int code = kFirstGlyph;
    for (const Table::Row& row : table) {
        if (row.Text("font") != font.name) continue;
        row.ExpectNumber("code", code++);
        WriteGlyph(row, sheet, font.rows, file);
    }
    // Catches glyphs missing at the end of the font, which the numbers of the rows alone cannot
    // show.
    if (code != kFirstGlyph + kGlyphs)
        source.Complain(0, "the font " + std::string(font.name) + " has not all characters");
    job.Write(std::string(font.output), std::move(file.Bytes()));
}

// Makes them all in one job: typefaces are looked up one at a time.
void MakeMenuFonts(Job& job)
{
    for (int size : {10, 12, 15, 20}) {
        const auto font = RasteriseFont(size);
        if (!font) throw std::runtime_error("no roman typeface is installed");
        job.Write(GetFontFileName(size), MakeFontFile(*font));
    }
}

}  // namespace

void PlanFonts(Plan& plan)
{
    // The menu fonts need no source, so they are planned before the check for the table.
    plan.Add("menu fonts", MakeMenuFonts);
    if (!plan.Has("art/flight/fonts.tsv")) return;
    for (const Font& font : kFonts)
        plan.Add(std::string(font.output), [&font](Job& job) { MakeFont(job, font); });
}
