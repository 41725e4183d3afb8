/*
 * Loads the menus' fonts into front.fonts, and measures and draws texts with them. A measuring or
 * drawing call finds its font by size and draws nothing when it is not loaded, so LoadFrontFont
 * has to come first. DrawLine and Wrapper both move a Pen, which keeps the place and colour and
 * hands glyphs to DrawFrontGlyph. Single lines go through DrawLine, wrapped ones through a Wrapper
 * that gathers letters into words before it places them.
 */
#include "frontend/ui/fonts.h"

#include <algorithm>
#include <optional>
#include <string>

#include "frontend/ui/font_file.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_state.h"
#include "platform/derived_files.h"
#include "platform/files.h"

namespace {

constexpr std::size_t kMostFonts = 10;
constexpr std::size_t kMostLetters = 255;  // of a word in one piece

const FrontFont* FindFont(int size)
{
    const auto font = std::ranges::find(front.fonts.loaded, size, &FrontFont::size);
    return font == front.fonts.loaded.end() ? nullptr : &*font;
}

// ---- Texts

bool IsColorCode(char character)
{
    return character >= TextColor::Plain && character <= TextColor::LightBlue;
}

int GetWidth(const FrontFont& font, char character)
{
    return IsColorCode(character)
               ? 0
               : font.widths[static_cast<std::uint8_t>(character)] + font.spacing;
}

int GetCellHeight(const FrontFont& font)  // more than the font's size
{
    return font.heights[0];
}

int MeasureWith(const FrontFont& font, std::string_view text)
{
    // Widths 5 and 7 with a spacing of 1 give 6 + 8 - 1 = 13: the gap after the last glyph does
    // not count.
    int width = 0;
    for (char character : text) width += GetWidth(font, character);
    return width - font.spacing;
}

// Where the next character goes and in which colour.
struct Pen {
    const FrontFont& font;
    int x, y;
    const FrontColor plain_color;
    const std::optional<FrontColor> behind_blue = {};
    FrontColor color = plain_color;
    bool is_blue = false;

    void TakeColor(char code)
    {
        // LightBlue does not count as blue here, so it gets no background.
        is_blue = code == TextColor::Blue;
        color = code == TextColor::Plain ? plain_color : front.fonts.text_colors[code];
    }
    int Put(char character)
    {
        const auto c = static_cast<std::uint8_t>(character);
        const FrontGlyph glyph{font.widths[c], font.heights[c],
                               font.glyphs.data() + font.offsets[c]};
        const int next = x + glyph.width + font.spacing;
        // Filled before the glyph is drawn, and as far as next - 1, so that the background also
        // covers the spacing and joins up between letters.
        if (is_blue && behind_blue)
            FillScreenRect({x, y + 1, next - 1, y + font.size + 1}, *behind_blue);
        const int cut = DrawFrontGlyph(glyph, x, y, color);
        x = next;
        return cut;
    }
};

int DrawLine(const FrontFont& font, std::string_view text, int x, int y, FrontColor color)
{
    Pen pen{font, x, y, color};
    int cut = 0;
    for (char character : text) {
        if (pen.x >= kScreenWidth) break;
        if (IsColorCode(character))
            pen.TakeColor(character);
        else
            cut |= pen.Put(character);
    }
    return cut;
}

// Puts words into a rectangle, from first_line on. Earlier lines are worked out but not drawn. A
// colour code colours all of its word, also the letters before it.
class Wrapper {
public:
    Wrapper(Pen pen, const ScreenRect& rect, int line_gap, int first_line)
        : pen_(pen), rect_(rect), pitch_(pen.font.size + line_gap), first_line_(first_line)
    {
    }

    void Run(std::string_view text)
    {
        for (const char character : text) {
            if (IsColorCode(character)) {
                pen_.TakeColor(character);
            } else if (character == '\n' || character == '$') {
                PutWord();
                BreakLine();
            } else if (character == ' ') {
                if (!at_line_start_) Add(character);
                PutWord();
            } else {
                at_line_start_ = false;
                Add(character);
            }
        }
        PutWord();
    }
    int GetLine() const { return line_; }

private:
    void Add(char character)
    {
        word_[letters_++] = character;
        // A full buffer is put out as a word of its own, so that the next letter has room.
        if (letters_ == word_.size()) PutWord();
    }
    // The margin is one font size wide: with the right edge at 200 and size 12, x may reach 188.
    bool IsPastMargin(int x) const { return x > rect_.right - pen_.font.size; }

    void PutWord()
    {
        const std::string_view word(word_.data(), letters_);
        letters_ = 0;
        if (word.empty()) return;
        if (IsPastMargin(pen_.x + MeasureWith(pen_.font, word))) BreakLine();
        for (char character : word) {
            // Skipped lines advance the pen by the same widths as drawn ones, so the breaks do not
            // depend on first_line.
            if (line_ >= first_line_)
                pen_.Put(character);
            else
                pen_.x += GetWidth(pen_.font, character);
            if (IsPastMargin(pen_.x)) MovePenToNextLine();  // inside a word that is too long
        }
    }

    void MovePenToNextLine()
    {
        if (line_ >= first_line_) pen_.y += pitch_;
        ++line_;
        pen_.x = rect_.left;
    }
    void BreakLine()
    {
        MovePenToNextLine();
        at_line_start_ = true;  // where blanks are left out
    }

    Pen pen_;
    ScreenRect rect_;
    int pitch_, first_line_, line_ = 0;
    bool at_line_start_ = true;
    std::array<char, kMostLetters> word_;
    std::size_t letters_ = 0;
};

}  // namespace

std::string InColor(TextColor::Code color, std::string_view text)
{
    return std::string{color}.append(text);
}

bool LoadFrontFont(int size)
{
    size = std::clamp(size, 1, 255);
    if (FindFont(size)) return true;
    if (front.fonts.loaded.size() == kMostFonts) return false;

    std::optional<FrontFont> font;
    if (const auto file = platform::ReadFile(GetFontFileName(size)))
        font = ReadFontFile(*file, size);
    // A missing file and an unusable one end alike: the font is made anew and written out. The
    // result of the writing is not looked at. It has to come before the font is moved into the
    // list.
    if (!font) {
        font = RasteriseFont(size);
        if (!font) return false;
        platform::WriteDerivedFile(GetFontFileName(size), MakeFontFile(*font));
    }
    front.fonts.loaded.push_back(std::move(*font));
    return true;
}

// Green and blue are brighter from the first flight on.
void SetTextColors(TextShades shades)
{
    // The colours are made for the display's format, so this has to run after that is set. Plain
    // has no entry, because Pen takes it from the caller's colour.
    const bool after_flight = shades == TextShades::AfterFlight;
    auto& colors = front.fonts.text_colors;
    colors[TextColor::Green] =
        after_flight ? MakeFrontColor(0, 255, 0) : MakeFrontColor(64, 196, 64);
    colors[TextColor::Red] = MakeFrontColor(255, 0, 0);
    colors[TextColor::Yellow] = MakeFrontColor(255, 255, 0);
    colors[TextColor::Blue] =
        after_flight ? MakeFrontColor(50, 50, 255) : MakeFrontColor(0, 0, 255);
    colors[TextColor::LightBlue] = MakeFrontColor(128, 128, 255);
}

int MeasureText(std::string_view text, int size)
{
    const FrontFont* font = FindFont(size);
    return font ? MeasureWith(*font, text) : 0;
}

int DrawTextAt(int size, std::string_view text, int x, int y, FrontColor color)
{
    const FrontFont* font = FindFont(size);
    return font ? DrawLine(*font, text, x, y, color) : 0;
}

int DrawTextCentered(int size, std::string_view text, const ScreenRect& rect, FrontColor color)
{
    return DrawTextInRect(size, text, rect, TextAlign::Center, color);
}

int DrawTextInRect(int size, std::string_view text, const ScreenRect& rect, TextAlign align,
                   FrontColor color)
{
    const FrontFont* font = FindFont(size);
    if (!font) return 0;
    int x = rect.left, y = rect.top;
    // A rectangle 100 wide and a text of 31 give 50 - 15 = 35. A text of 140 starts 20 to the left
    // of the rectangle.
    if (align == TextAlign::Top || align == TextAlign::Center)
        x += ((rect.right - rect.left) >> 1) - (MeasureWith(*font, text) >> 1);
    if (align == TextAlign::Left || align == TextAlign::Center)
        y += ((rect.bottom - rect.top) >> 1) - (GetCellHeight(*font) >> 1);
    return DrawLine(*font, text, x, y, color);
}

void DrawCutText(int size, std::string_view text, const ScreenRect& rect, TextAlign align,
                 FrontColor color)
{
    // The clip is replaced, not narrowed: the rectangle is cut to the screen, but not to the clip
    // in force before.
    const ScreenRect clip = SetDrawClip(rect);
    DrawTextInRect(size, text, rect, align, color);
    SetDrawClip(clip);
}

int DrawWrappedText(int size, std::string_view text, const ScreenRect& rect, FrontColor color,
                    int line_gap, int first_line, std::optional<FrontColor> behind_blue)
{
    const FrontFont* font = FindFont(size);
    if (!font) return 0;
    const ScreenRect clip = SetDrawClip(rect);
    // Lines below the rectangle are still worked out: the clip hides them, but GetLine counts
    // them.
    Wrapper wrapper({*font, rect.left, rect.top, color, behind_blue}, rect, line_gap, first_line);
    wrapper.Run(text);
    SetDrawClip(clip);
    return wrapper.GetLine();
}

int CountWrappedLines(int size, std::string_view text, const ScreenRect& rect)
{
    constexpr int kBeyondAllLines = 1 << 30;  // nothing is drawn before the first line
    // Turns the index of the last line into a count. An empty text has one line and "a$" has two;
    // without the font the answer is also 1.
    return DrawWrappedText(size, text, rect, kWhite, 0, kBeyondAllLines) + 1;
}
