/*
 * Draws text with bitmap fonts into the current view. The setters change the shared text_state,
 * and the drawing functions read it and move its cursor, so position, clip, colours and font must
 * be set before a string is drawn. DrawString interprets colour codes and blanks and passes the
 * rest to DrawGlyph, which breaks lines and has PaintGlyph fill the clipped cell. Centring, right
 * alignment and wrapping rest on GetTextWidth, which must skip the same codes as DrawString.
 * TextBuffer collects text in a fixed space.
 */
#include "render/text_output.h"

#include <algorithm>
#include <charconv>

#include "base/bytes.h"
#include "render/flight_display.h"
#include "render/pixel_draw.h"
#include "render/pixels.h"

namespace {

// GetFont indexes this by FontSize, so the order must follow that enumeration.
std::array<FlightFont, 3> fonts{{{5, 3, false}, {8, 4, true}, {10, 5, true}}};

FlightFont& GetFont(FontSize size)
{
    return fonts[static_cast<std::size_t>(size)];
}

// Returns the font that a number means in a view of the current width.
FontSize FindFontSize(int font)
{
    using enum FontSize;
    // Fonts 1 and 2 get the same size here. In a middle view, 0 gives Small and both others give
    // Middle.
    const bool reading = font != 0;
    switch (GetViewSize()) {
        case kNarrowView:
            return Small;
        case kMiddleView:
            return reading ? Middle : Small;
        default:
            return reading ? Large : Middle;
    }
}

constexpr int kLastColorByte = 15;

std::uint8_t FindTextColor(int code)
{
    constexpr std::uint8_t kLetterColors['_' - '@' + 1] = {
        44, 45, 46, 47, 48,  49,  50,  51,  52, 53, 54, 55, 56, 57, 58, 59,
        60, 61, 62, 63, 213, 213, 212, 211, 44, 45, 46, 47, 44, 45, 46, 47};
    // Only the low byte of a code counts. 'A' is one past '@' and gives 45; codes outside '@' to
    // '_' are used as they are.
    const auto entry = static_cast<std::uint8_t>(code);
    // The entry of the empty sky may happen to lie among the letters.
    const bool is_letter = entry >= '@' && entry <= '_' && entry != flight_display.background_index;
    return is_letter ? kLetterColors[entry - '@'] : entry;
}

const FlightFont::Glyph& FindGlyph(std::uint8_t character)
{
    // Font 0 shows its own glyphs for lower-case codes. The others borrow the capitals if the font
    // has no lower case.
    const bool as_capital = text_state.font_number != 0 && !text_state.font->has_lower_case &&
                            character >= 'a' && character <= 'z';
    // The character must be at least kFirstGlyph, or the index would fall before the table.
    // DrawGlyph and GetTextWidth check that.
    return text_state.font->glyphs[character - (as_capital ? 'a' - 'A' : 0) - kFirstGlyph];
}

void BreakLine(int line_distance)
{
    // This comes before the cursor moves, while it still stands on the line that is ending.
    if (text_state.clear_to_eol) ClearTextLine();
    text_state.cursor_x = text_state.clip_left;
    text_state.cursor_y += line_distance;
}

// The cell of a glyph is filled whole: ink, shadow and ground. Ground 0 leaves what lies there.
template <class Pixel>
void PaintGlyph(const FlightFont::Glyph& glyph)
{
    const TextState& text = text_state;
    const PixelWindow clip = GetClipWindow();
    const int left = std::max(text.cursor_x, clip.left);
    // A shadow reaches one column past the advance, so the cell is a column wider with it.
    const int right = std::min(text.cursor_x + glyph.advance + text.shadow_on, clip.right);
    const int top = std::max(text.cursor_y, clip.top);
    const int bottom = std::min(text.cursor_y + glyph.rows, clip.bottom);
    if (left >= right) return;

    const Pixel ground = MakePixel<Pixel>(text.back_color), ink = MakePixel<Pixel>(text.text_color),
                shade = MakePixel<Pixel>(text.shadow_color);
    const bool has_ground = text.back_color != 0;
    // Columns cut off at the left are shifted out of the masks: with the cursor at 7 and the clip
    // at 10, three. The limit is 63 because shifting 64 bits by 64 or more is undefined.
    const int first_column = std::min(left - text.cursor_x, 63);
    for (int y = top; y < bottom; ++y) {
        // Bit 63 is the column to paint next; a shadow lies one to the right of the row above.
        const int row = y - text.cursor_y;
        // The mask's bit 31, its leftmost column, moves up to bit 63.
        std::uint64_t inked = std::uint64_t{glyph.masks[row]} << 32 << first_column;
        // One shift less than the ink puts the shadow a column to the right. Row 0 has no row
        // above it to cast one.
        std::uint64_t shaded = text.shadow_on && row > 0
                                   ? std::uint64_t{glyph.masks[row - 1]} << 31 << first_column
                                   : 0;
        Pixel* pixel = GetTargetRow<Pixel>(y) + left;
        for (Pixel* const end = pixel + (right - left); pixel < end; ++pixel) {
            // The order decides overlaps: ink covers shadow, and shadow covers ground.
            if (inked >> 63)
                *pixel = ink;
            else if (shaded >> 63)
                *pixel = shade;
            else if (has_ground)
                *pixel = ground;
            inked <<= 1;
            shaded <<= 1;
        }
    }
}

// Returns what the text has before its first blank.
std::string_view GetNextWord(std::string_view text)
{
    // Without a blank, find returns npos and substr then takes the whole text.
    return text.substr(0, text.find(' '));
}

bool WordFits(std::string_view word)
{
    constexpr int kMargin = 2;
    // The blank counts too, as it is not drawn yet. With the clip's right edge at 100, the word
    // must end at 98 or before.
    return text_state.cursor_x + GetTextWidth(" ") + GetTextWidth(word) <=
           text_state.clip_right - kMargin;
}

}  // namespace

// The pointer refers to a font from the start, even before SetTextFont is called or a file is
// loaded.
TextState::TextState() : font(&GetFont(FontSize::Small)) {}
TextState text_state;

bool LoadFlightFont(FontSize size, std::span<const std::uint8_t> file)
{
    FlightFont& font = GetFont(size);
    ByteReader reader(file);
    // The glyphs are read into a copy, so a bad file leaves the present font untouched.
    decltype(font.glyphs) glyphs{};
    for (FlightFont::Glyph& glyph : glyphs) {
        const auto header = reader.Read<GlyphHeader>();
        if (header.rows > font.line_height) return false;
        glyph.advance = header.advance;
        glyph.rows = header.rows;
        // The file stores line_height rows for each glyph, even if the header counts fewer. All
        // must be read to reach the next header.
        for (int row = 0; row < font.line_height; ++row)
            glyph.masks[row] = reader.Read<GlyphRow>().mask;
    }
    // One check after all reads suffices, because nothing has been stored in the font yet.
    if (reader.Failed()) return false;
    font.glyphs = glyphs;
    font.loaded = true;
    return true;
}

void FreeFlightFonts()
{
    for (FlightFont& font : fonts) {
        font.loaded = false;
        // Only the glyphs go; the line height stays for the next load, and pointers to the font
        // remain valid.
        font.glyphs = {};
    }
}

void SetTextPos(int x, int y)
{
    text_state.cursor_x = x;
    text_state.cursor_y = y;
}

void SetClipRect(int left, int top, int right, int bottom)
{
    // A negative right or bottom edge means the view's.
    const auto bound = [](int edge, int most) { return edge < 0 ? most : std::min(edge, most); };
    // In a view of 320 by 200, the edges -5, 0, -1, 400 become 0, 0, 320, 200. The cursor is not
    // moved into the rectangle.
    text_state.clip_left = std::max(left, 0);
    text_state.clip_top = std::max(top, 0);
    text_state.clip_right = bound(right, flight_display.view_width);
    text_state.clip_bottom = bound(bottom, flight_display.view_height);
}

void SetTextColor(int code)
{
    text_state.text_color = FindTextColor(code);
}

void SetTextBackColor(int code)
{
    // An entry of 0 means no ground: PaintGlyph then leaves the pixels between the strokes alone.
    text_state.back_color = FindTextColor(code);
}

void SetTextShadowColor(int code)
{
    text_state.shadow_color = FindTextColor(code);
}

void SetTextWrap(bool on)
{
    text_state.wrap_on = on;
}

void SetClearToEol(bool on)
{
    text_state.clear_to_eol = on;
}

void SetTextFont(int font)
{
    text_state.font_number = static_cast<std::uint8_t>(font);
    // The size is chosen from the view's size now, so a change of view needs another call. Other
    // numbers keep the present font, but their font_number is stored.
    if (font >= 0 && font <= 2) text_state.font = &GetFont(FindFontSize(font));
}

void UseLargeFont()
{
    SetTextFont(1);
    // If the large font is not loaded, the one that SetTextFont chose for this view stays.
    if (GetFont(FontSize::Large).loaded) text_state.font = &GetFont(FontSize::Large);
}

void DrawGlyph(std::uint8_t character)
{
    if (character == '\n') return BreakLine(text_state.font->line_height + 1);
    if (character < kFirstGlyph) return;
    const FlightFont::Glyph& glyph = FindGlyph(character);
    const auto break_at_edge = [&](int x) {  // wrapped lines lie a pixel farther apart
        if (text_state.wrap_on && x >= text_state.clip_right) BreakLine(glyph.rows + 2);
    };
    // A glyph that would reach the right edge moves to the next line before it is painted.
    break_at_edge(text_state.cursor_x + glyph.advance);
    // The lambda's argument serves only for its type, which selects the PaintGlyph for the
    // target's pixels.
    WithTargetPixel([&]<class Pixel>(Pixel) { PaintGlyph<Pixel>(glyph); });
    text_state.cursor_x += glyph.advance;
    break_at_edge(text_state.cursor_x);
}

void DrawString(std::string_view text)
{
    for (std::size_t i = 0; i < text.size(); ++i) {
        const auto character = static_cast<std::uint8_t>(text[i]);
        if (text[i] == kColorEscape) {
            // The byte after the escape is consumed as a colour, whatever its value. An escape at
            // the very end is ignored. The colour stays set after the string.
            if (++i < text.size()) SetTextColor(static_cast<std::uint8_t>(text[i]));
        } else if (character <= kLastColorByte) {
            SetTextColor(character);
        } else if (character == ' ' && text_state.wrap_on &&
                   !WordFits(GetNextWord(text.substr(i + 1)))) {
            // The break replaces the blank, so the new line starts with the word itself.
            DrawGlyph('\n');
        } else {
            DrawGlyph(character);
        }
    }
}

void DrawStringCentered(std::string_view text)
{
    const int middle = (text_state.clip_left + text_state.clip_right) / 2;
    // For a clip from 0 to 320 and a width of 51 the text starts at 160 - 25 = 135. Text that is
    // too wide starts at the left edge.
    text_state.cursor_x = std::max(middle - GetTextWidth(text) / 2, text_state.clip_left);
    DrawString(text);
}

void DrawStringRight(std::string_view text)
{
    text_state.cursor_x =
        std::max({text_state.clip_right - GetTextWidth(text) - 2, 0, text_state.clip_left});
    DrawString(text);
}

void DrawNumber(std::uint16_t value, int places, int shown)
{
    if (value == kNoNumber) {
        const std::uint8_t color = text_state.text_color;
        const bool shadow = text_state.shadow_on;
        SetTextColor(kDarkText);
        text_state.shadow_on = false;
        for (int place = 0; place < places; ++place) DrawGlyph('0');
        // The saved colour is already looked up, so it is put back directly and not through
        // SetTextColor.
        text_state.text_color = color;
        text_state.shadow_on = shadow;
        return;
    }
    DrawNumber32(value, places, shown);
}

void DrawNumber32(std::int32_t value, int places, int shown)
{
    constexpr int kMostPlaces = 10;  // of 32 bits; a cockpit's file may ask for any number
    // With ten places the power reaches 1000000000, which still fits into an int; another would
    // overflow.
    places = std::min(places, kMostPlaces);
    int power = 1;
    for (int place = 1; place < places; ++place) power *= 10;
    bool begun = false;
    for (int place = places; place > 0; --place, power /= 10) {
        const int digit = value / power;
        value %= power;
        // Leading zeros become blanks except in the last shown places: 7 with 3 places and 2 shown
        // gives a blank, then 07.
        begun |= digit > 0 || place <= shown;
        // A value too large for its places gives a first digit above 9, and the clamp keeps the
        // character a digit.
        DrawGlyph(static_cast<std::uint8_t>(begun ? '0' + std::clamp(digit, 0, 9) : ' '));
    }
}

int GetTextWidth(std::string_view text)
{
    int width = 0;
    // Only the first line is measured, in the current font. Escapes with their colour byte, and
    // bytes below kFirstGlyph, add no width.
    for (std::size_t i = 0; i < text.size() && text[i] != '\n'; ++i) {
        const auto character = static_cast<std::uint8_t>(text[i]);
        if (text[i] == kColorEscape)
            ++i;
        else if (character >= kFirstGlyph)
            width += FindGlyph(character).advance;
    }
    return width;
}

void TextBuffer::Set(std::string_view text)
{
    length_ = 0;
    Append(text);
}

void TextBuffer::Append(std::string_view text)
{
    // What does not fit is cut off without notice, so length_ never exceeds the size of text_.
    text = text.substr(0, text_.size() - length_);
    std::ranges::copy(text, text_.begin() + length_);
    length_ += text.size();
}

void TextBuffer::AppendChar(char character)
{
    Append({&character, 1});
}

void TextBuffer::AppendInt(std::int32_t value)
{
    // Eleven characters hold the longest value, -2147483648, so to_chars cannot run out of room.
    std::array<char, 11> digits;
    const auto end = std::to_chars(digits.data(), digits.data() + digits.size(), value).ptr;
    Append({digits.data(), end});
}
