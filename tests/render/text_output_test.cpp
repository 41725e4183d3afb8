/*
 * Tests how flight text is painted, coloured, wrapped, aligned and measured, by drawing with a
 * tiny made-up font and comparing the pixels as letters. The fixture loads that font as the small
 * one and sets a view of 320 x 240, since the view's width decides which font a number stands for.
 * Font, colours, cursor and window are shared state, and a new TestCanvas resets them, so the
 * tests make the canvas first and set the font and colours afterwards.
 */
#include "render/text_output.h"

#include <gtest/gtest.h>

#include "base/bytes.h"
#include "render/flight_display.h"
#include "test_canvas.h"

namespace {

// A font of five rows: 'A' is a post with a foot, 'a' only its foot, the blank is empty, and
// everything else a dot. All are 3 columns wide, the dot's cell 2.
std::vector<std::uint8_t> MakeTestFont()
{
    ByteWriter font;
    for (int character = kFirstGlyph; character < kFirstGlyph + kGlyphs; ++character) {
        const bool letter = character == 'A' || character == 'a' || character == ' ';
        font.Write(GlyphHeader{static_cast<std::uint8_t>(letter ? 3 : 2), 5});
        for (int row = 0; row < 5; ++row) {
            std::uint32_t mask = 0;
            // The highest bit is the leftmost column: 0xC0000000 sets the first two pixels, which
            // with a cell of 3 columns shows as "aab".
            if (character == 'A') mask = row == 4 ? 0xC0000000 : 0x80000000;
            if (character == 'a' && row == 4) mask = 0xC0000000;
            if (!letter && row == 0) mask = 0x80000000;
            font.Write(GlyphRow{mask, 0xFFFFFFFF});
        }
    }
    return font.Bytes();
}

class TextOutput : public testing::Test {
protected:
    TextOutput()
    {
        flight_display.view_width = 320;
        flight_display.view_height = 240;
        EXPECT_TRUE(LoadFlightFont(FontSize::Small, MakeTestFont()));
    }
    ~TextOutput() override
    {
        FreeFlightFonts();
        // The display settings are global, so they go back to their defaults for the tests that
        // follow.
        flight_display = {};
    }
};

TEST_F(TextOutput, PaintsWholeCellsInsideTheWindow)
{
    // The shadow lies one pixel right of and below the glyph and makes the painted cell 4 columns
    // wide instead of 3. At y = -3 just rows 3 and 4 of the glyph are left, and at x = 4 the edge
    // cuts off its third column.
    const struct {
        int x, y;
        bool shadow;
        const char* picture;
    } cases[] = {
        {1, 0, false, ".abb..\n.abb..\n.abb..\n.abb..\n.aab..\n......\n"},
        {1, 0, true, ".abbb.\n.acbb.\n.acbb.\n.acbb.\n.aabb.\n......\n"},
        {-1, 1, false, "......\nbb....\nbb....\nbb....\nbb....\nab....\n"},
        {-1, 0, true, "bbb...\ncbb...\ncbb...\ncbb...\nabb...\n......\n"},
        {4, -3, false, "....ab\n....aa\n......\n......\n......\n......\n"},
        {-3, 0, false, "......\n......\n......\n......\n......\n......\n"},
    };
    for (const int depth : kBothDepths)
        for (const auto& [x, y, shadow, picture] : cases) {
            const TestCanvas canvas(6, 6, depth);
            SetTextFont(0);
            SetTextColor(1);
            SetTextBackColor(2);
            SetTextShadowColor(3);
            text_state.shadow_on = shadow;
            SetTextPos(x, y);
            DrawGlyph('A');
            EXPECT_EQ(canvas.Show(), picture) << x << ' ' << y << ' ' << shadow;
            // The cursor moves by the cell's 3 columns even if the glyph was cut off or lay wholly
            // outside, and the shadow's extra column does not count.
            EXPECT_EQ(text_state.cursor_x, x + 3);
        }
}

TEST_F(TextOutput, KnowsItsColourCodes)
{
    // Codes up to 63 stand for themselves and 64 to 83 for the entry 20 lower, as 70 for 50. The
    // rows for 84, 87 and 95 follow no such step.
    const std::pair<int, int> cases[] = {{10, 10},  {63, 63},  {64, 44}, {70, 50},   {83, 63},
                                         {84, 213}, {87, 211}, {95, 47}, {251, 251}, {249, 249}};
    for (const auto& [code, entry] : cases) {
        SetTextColor(code);
        EXPECT_EQ(text_state.text_color, entry) << code;
    }
    // The display's background index is exempt from the mapping: 70 stays 70 here instead of
    // turning into 50.
    flight_display.background_index = 70;
    SetTextBackColor(70);
    EXPECT_EQ(text_state.back_color, 70);
}

TEST_F(TextOutput, ReadsColoursInATextAndMeasuresWithoutThem)
{
    const TestCanvas canvas(12, 5, 1);
    SetTextFont(0);
    // Colour 3 shows as 'c', the line feed as colour 10, 'j', and \xfe takes the byte after it as
    // the colour, here 2 or 'b'. The last \xfe has nothing after it and must not read past the
    // end.
    DrawString("\x03.\n.\xfe\x02.\xfe");  // a line feed is a colour here
    EXPECT_EQ(canvas.Show().substr(0, 12), "c.j.b.......");
    // Two 'A' and a dot make 3 + 3 + 2 = 8; the Z is the colour that belongs to \xfe and has no
    // width.
    EXPECT_EQ(GetTextWidth("AA\xfeZ.\x05"), 8);
    // Measuring, unlike drawing, ends at a line feed, so the three letters behind it add nothing.
    EXPECT_EQ(GetTextWidth("AA\nAAA"), 6);
    EXPECT_EQ(GetTextWidth(""), 0);
}

TEST_F(TextOutput, BreaksLinesBeforeWordsThatDoNotFit)
{
    // The window is 20 wide. "AA AAAA" needs 6 + 3 + 12 = 21, so its second word starts a new line
    // and ends at 12. Of eight letters six fit, which leaves two on the next line, at 6. A break
    // at a blank moves down 6 rows, a split word 7.
    const struct {
        const char* text;
        bool wrap;
        int x, y;  // of the cursor afterwards
    } cases[] = {
        {"AA AAA", true, 18, 0},    // ends 2 left of the edge
        {"AA AAAA", true, 12, 6},   // one pixel too many
        {"AA AAAA", false, 21, 0},  //
        {"AAAAAAAA", true, 6, 7},   // a word wider than the window, split where the edge is reached
        {"AA  A", true, 15, 0},
    };
    for (const auto& [text, wrap, x, y] : cases) {
        const TestCanvas canvas(20, 20, 1);
        SetTextFont(0);
        SetTextWrap(wrap);
        DrawString(text);
        EXPECT_EQ(text_state.cursor_x, x) << text;
        EXPECT_EQ(text_state.cursor_y, y) << text;
    }
    const TestCanvas canvas(6, 12, 1);
    SetTextFont(0);
    SetTextWrap(true);
    SetClearToEol(true);
    SetTextBackColor(2);
    // The dot, blank and 'A' need 8 of 6 columns, so the line breaks. The rest of the first line
    // is then filled with back colour 2; the dot itself has colour 0 and shows as '.'.
    DrawString(". A");
    EXPECT_EQ(canvas.Show().substr(0, 7), ".bbbbb\n");
}

TEST_F(TextOutput, AlignsInTheWindow)
{
    // In the first row the text is 32 wide: centred it begins at 10 + (100 - 32) / 2 = 44, and
    // right-aligned it ends 2 short of the edge, at 110 - 2 - 32 = 76. Text wider than the window
    // begins at its left edge.
    const struct {
        int left, right;
        std::string text;
        int centered, right_aligned;  // where it begins
    } cases[] = {
        {10, 110, std::string(10, 'A') + ".", 44, 76},
        {0, 100, std::string(10, 'A'), 35, 68},
        {10, 100, std::string(40, 'A'), 10, 10},
    };
    for (const auto& [left, right, text, centered, right_aligned] : cases) {
        const TestCanvas canvas(320, 8, 1);
        SetTextFont(0);
        SetClipRect(left, 0, right, 8);
        DrawStringCentered(text);
        EXPECT_EQ(text_state.cursor_x - GetTextWidth(text), centered);
        DrawStringRight(text);
        EXPECT_EQ(text_state.cursor_x - GetTextWidth(text), right_aligned);
    }
    // Edges outside the view are brought back to it, and a bottom of -1 gives the full height, not
    // an empty window.
    SetClipRect(-5, -3, 1000, -1);
    EXPECT_EQ(text_state.clip_left, 0);
    EXPECT_EQ(text_state.clip_top, 0);
    EXPECT_EQ(text_state.clip_right, 320);
    EXPECT_EQ(text_state.clip_bottom, 240);
}

TEST_F(TextOutput, DrawsNumbersRightAligned)
{
    // Digits are told by their glyphs' number of dots.
    ByteWriter font;
    for (int character = kFirstGlyph; character < kFirstGlyph + kGlyphs; ++character) {
        font.Write(GlyphHeader{1, 5});
        for (int row = 0; row < 5; ++row) {
            // One more than the digit, written in binary down the rows, so that '0' still has a
            // dot and differs from a blank. '9' is 10 and sets rows 1 and 3.
            const int value = character - '0' + 1;
            const bool on = value > 0 && value <= 10 && (value >> row & 1);
            font.Write(GlyphRow{on ? 0x80000000u : 0u, 0});
        }
    }
    ASSERT_TRUE(LoadFlightFont(FontSize::Small, font.Bytes()));
    // Too large a number keeps its last digits but shows 9 in the first place: 123 in two places
    // has 12 tens and gives "93". Places beyond those in shown stay blank instead of holding
    // leading zeros.
    const struct {
        int value, places, shown;
        const char* digits;
    } cases[] = {{7, 3, 1, "  7"},   {7, 3, 3, "007"},       {0, 2, 1, " 0"},
                 {123, 2, 1, "93"},  {65534, 5, 1, "65534"}, {kNoNumber, 3, 1, "000"},
                 {100, 4, 1, " 100"}};
    for (const auto& [value, places, shown, digits] : cases) {
        const TestCanvas canvas(8, 5, 1);
        SetTextFont(0);
        SetTextColor(1);
        DrawNumber(static_cast<std::uint16_t>(value), places, shown);
        std::string drawn;
        for (int x = 0; x < places; ++x) {
            int character = 0;
            for (int row = 0; row < 5; ++row) character |= (*draw_target.At(x, row) != 0) << row;
            drawn += character == 0 ? ' ' : static_cast<char>('0' + character - 1);
        }
        EXPECT_EQ(drawn, digits);
        EXPECT_EQ(text_state.text_color, 1);
    }
}

TEST_F(TextOutput, ChoosesTheFontByTheView)
{
    // The fixture loads the small font alone, so the heights 8 and 10 have to be known without any
    // glyphs.
    const struct {
        int view_width, font, line_height;
    } cases[] = {{320, 0, 5}, {320, 1, 5},  {480, 0, 5}, {480, 2, 8},
                 {640, 0, 8}, {640, 1, 10}, {640, 2, 10}};
    for (const auto& [view_width, font, line_height] : cases) {
        flight_display.view_width = view_width;
        SetTextFont(font);
        EXPECT_EQ(text_state.font->line_height, line_height) << view_width << ' ' << font;
    }
    flight_display.view_width = 320;
    for (const auto& [font, top_left] : {std::pair(1, 'a'), std::pair(0, '.')}) {
        const TestCanvas canvas(3, 5, 1);
        SetTextColor(1);
        SetTextFont(font);  // as font 1 the small font has capitals alone
        SetTextPos(0, 0);
        DrawGlyph('a');
        EXPECT_EQ(canvas.Show()[0], top_left);
    }
}

TEST_F(TextOutput, RefusesDamagedFonts)
{
    auto font = MakeTestFont();
    EXPECT_FALSE(LoadFlightFont(FontSize::Middle, font));
    // The second byte is the row count in the first glyph's header.
    font[1] = 6;  // more rows than there is room for
    EXPECT_FALSE(LoadFlightFont(FontSize::Small, font));
}

TEST(TextBuffer, PutsALineTogetherAndKeepsItsBounds)
{
    TextBuffer line;
    line.Set("Hull ");
    line.AppendInt(-123);
    line.AppendChar('%');
    EXPECT_EQ(line.View(), "Hull -123%");
    line.Set("");
    line.AppendInt(INT32_MIN);
    EXPECT_EQ(line.View(), "-2147483648");
    // The buffer already holds 11 characters. 398 whole strings bring it to 3991, and the next is
    // cut after 9 of its 10 characters.
    for (int i = 0; i < 500; ++i) line.Append("0123456789");
    EXPECT_EQ(line.View().size(), 4000u);
}

}  // namespace
