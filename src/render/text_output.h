// The flight's text: one current state (cursor, clip window, colours, font) through which every
// display writes. The clip window also bounds the rectangles and lines of pixel_draw.h, and the
// text's background colour is what they fill with.
//
// Colours are given as codes: a FlightTextColor, or any entry of the game palette but 64 to 95.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

#include "render/glyph_font.h"

// The letters that stand for colours, also in the texts of data/strings.txt.
enum FlightTextColor : char {
    kDarkText = '@',
    kDimGreyText = 'A',
    kGreyText = 'B',
    kWhiteText = 'C',
    kDimBlueText = 'E',
    kBlueText = 'F',
    kDimRedText = 'I',
    kRedText = 'J',
    kBrightRedText = 'K',
    kDimYellowText = 'M',
    kYellowText = 'N',
    kDimGreenText = 'Q',
    kGreenText = 'R',
    kDimOrchidText = 'U',
    kOrchidText = 'V',
};

constexpr char kColorEscape = '\xfe';  // in a text, the code of a colour follows it

struct FlightFont {
    struct Glyph {
        std::uint8_t advance = 0, rows = 0;
        std::array<std::uint32_t, 10> masks{};  // bit 31 is the leftmost pixel
    };
    int line_height;      // rows of a glyph; lines are one more apart
    int char_width;       // columns of figures are char_width + 1 apart
    bool has_lower_case;  // else fonts 1 and 2 (SetTextFont) write capitals for small letters
    bool loaded = false;
    std::array<Glyph, kGlyphs> glyphs{};  // nothing is drawn before the font is loaded
};
enum class FontSize { Small, Middle, Large };  // 5, 8 and 10 rows

// Returns false if the file is no font of this size.
bool LoadFlightFont(FontSize size, std::span<const std::uint8_t> file);
void FreeFlightFonts();

struct TextState {
    int cursor_x = 0, cursor_y = 0;
    int clip_left = 0, clip_top = 0, clip_right = 0, clip_bottom = 0;  // the last two lie outside
    std::uint8_t text_color = 0, shadow_color = 0;                     // entries, not codes
    // With 0, text has no background.
    std::uint8_t back_color = 0;
    bool shadow_on = false;     // one pixel right of and one below each glyph
    bool wrap_on = false;       // at the clip window's right edge
    bool clear_to_eol = false;  // a line break fills the rest of its line
    std::uint8_t font_number = 0;
    const FlightFont* font;

    TextState();
};
extern TextState text_state;

// Restores the text state at its end, so that drawing can be nested in other drawing.
class TextStateScope {
public:
    TextStateScope() : saved_(text_state) {}
    ~TextStateScope() { text_state = saved_; }
    TextStateScope(const TextStateScope&) = delete;
    TextStateScope& operator=(const TextStateScope&) = delete;

private:
    TextState saved_;
};

void SetTextPos(int x, int y);
void SetClipRect(int left, int top, int right, int bottom);  // bounded by the view
void SetTextColor(int code);
void SetTextBackColor(int code);
void SetTextShadowColor(int code);
void SetTextWrap(bool on);
void SetClearToEol(bool on);
void SetTextFont(int font);  // 0 for labels, 1 and 2 for reading: the wider the view, the larger
void UseLargeFont();         // font 1 if the large one is not loaded

// Draws a text at the cursor and leaves the cursor after it. In the text, byte 254 sets the text
// colour by the code that follows, and bytes 1 to 15 are colours themselves.
void DrawString(std::string_view text);
void DrawStringCentered(std::string_view text);  // between the clip window's edges
void DrawStringRight(std::string_view text);     // ends 2 pixels left of the right edge
void DrawGlyph(std::uint8_t character);          // '\n' breaks the line

// DrawNumber fills `places` cells: at least `shown` of them with digits, the others with blanks.
// kNoNumber draws dimmed zeros.
constexpr std::uint16_t kNoNumber = 0xffff;
void DrawNumber(std::uint16_t value, int places, int shown);
void DrawNumber32(std::int32_t value, int places, int shown);  // the same without kNoNumber

int GetTextWidth(std::string_view text);  // in pixels, up to the first line break

// A line that is put together before it is drawn, without allocating. What does not fit is cut.
class TextBuffer {
public:
    void Set(std::string_view text);
    void Append(std::string_view text);
    void AppendChar(char character);
    void AppendInt(std::int32_t value);
    std::string_view View() const { return {text_.data(), length_}; }
    operator std::string_view() const { return View(); }

private:
    std::array<char, 4000> text_;  // room for a goal about 48 groups
    std::size_t length_ = 0;
};
