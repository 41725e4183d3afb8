/*
 * Checks how text is measured, drawn, wrapped and kept in font files. Most checks compare whole
 * canvases, so a canvas is cleared before each picture that counts. The tests work on the shared
 * front.fonts.loaded: emptying it makes the next LoadFrontFont go back to the file, and assigning
 * to it puts one hand-made font in place. A changed or cut font file is thus tried without
 * starting the front end again.
 */
#include "frontend/ui/fonts.h"

#include <gtest/gtest.h>
#include <random>

#include "front_test.h"
#include "frontend/ui/front_display.h"
#include "support/fresh_home.h"

namespace {

class Fonts : public FrontTest {
protected:
    static Canvas Draw(std::string_view text, int size = 12)
    {
        ClearFrontCanvas();
        DrawWrappedText(size, text, {5, 5, 300, 200});
        return front.display.canvas;
    }
    FreshHome home_;
};

TEST_F(Fonts, KeepTheSpacingOfTheirFile)
{
    front.fonts.loaded.clear();
    ASSERT_TRUE(LoadFrontFont(10));
    const int narrow = MeasureText("abc", 10), first = MeasureText("a", 10);
    ClearFrontCanvas();
    DrawTextAt(10, "a", 20, 20);
    // The b is placed by hand where a spacing of 3 would put it: at the a's own width plus 3.
    DrawTextAt(10, "b", 20 + first + 3, 20);
    const Canvas expected = front.display.canvas;

    constexpr std::size_t kSpacingByte = 1545;
    std::string file = home_.Get("home/times10.abp");
    file.at(kSpacingByte) = 3;
    // The changed bytes replace the loaded font directly, so the file on disk stays as it was.
    front.fonts.loaded.assign(
        1, ReadFontFile(std::vector<std::uint8_t>(file.begin(), file.end()), 10).value());
    // Three characters have two gaps between them, so a spacing of 3 adds 6. This also needs the
    // file's own spacing to be 0, and no gap after the last character.
    EXPECT_EQ(MeasureText("abc", 10), narrow + 2 * 3);
    ClearFrontCanvas();
    DrawTextAt(10, "ab", 20, 20);
    EXPECT_TRUE(front.display.canvas == expected);
}

TEST_F(Fonts, AreKeptInAFileAndDamagedFilesAreRefused)
{
    constexpr std::string_view kText = "The quick brown fox jumps over the lazy dog. 0123456789";
    const std::string all(kText);
    front.fonts.loaded.clear();
    ASSERT_TRUE(LoadFrontFont(10));
    const Canvas expected = Draw(all, 10);
    const std::string file = home_.Get("home/times10.abp");
    ASSERT_GT(file.size(), 1547u);
    EXPECT_EQ(file[1284], 0) << "no character, no width";

    // The seed is fixed, so every run tries the same 2000 damaged files and a failure can be
    // repeated.
    std::mt19937 random(11);
    int refused = 0;
    for (int round = 0; round < 2000; ++round) {
        std::string damaged = file;
        // One to four bytes are written over. Odd rounds hit only the first 1547 bytes and even
        // rounds the whole file, so that both parts are damaged often enough.
        for (auto changes = 1 + random() % 4; changes > 0; --changes)
            damaged[random() % (round % 2 ? 1547 : damaged.size())] = static_cast<char>(random());
        // Rounds 0, 10, 20 and so on also lose their end. The remainder is below the old size, so
        // the file does get shorter, and may become empty.
        if (round % 10 == 0) damaged.resize(random() % damaged.size());
        const std::vector<std::uint8_t> bytes(damaged.begin(), damaged.end());
        const auto font = ReadFontFile(bytes, 10);
        refused += !font;
        if (!font) continue;
        front.fonts.loaded.assign(1, *font);  // whatever was accepted can be drawn
        for (int c = 1; c < 256; ++c) DrawTextAt(10, std::string(1, static_cast<char>(c)), 600, 5);
    }
    // More than half of the 2000 files must be refused, or the reader would hardly be checking
    // anything.
    EXPECT_GT(refused, 1000);

    // Loading must notice that the file is cut, still succeed, and write the same whole file back.
    home_.Put("home/times10.abp", file.substr(0, 3000));
    front.fonts.loaded.clear();
    ASSERT_TRUE(LoadFrontFont(10));
    EXPECT_EQ(Draw(all, 10), expected) << "made again";
    EXPECT_EQ(home_.Get("home/times10.abp"), file);
}

TEST_F(Fonts, WrapTextsIntoLines)
{
    ASSERT_TRUE(LoadFrontFont(12));
    const ScreenRect box{5, 5, 300, 200};
    // The last argument is the number of lines to skip before drawing, as for a text that has been
    // scrolled.
    auto lines = [&](std::string_view text, int first = 0) {
        ClearFrontCanvas();
        return DrawWrappedText(12, text, box, kWhite, 4, first);
    };
    EXPECT_EQ(lines("one$two"), 1);
    // A new canvas of this size holds zeros, which is what drawing nothing must leave after the
    // clearing.
    const Canvas nothing(front.display.canvas.size());
    EXPECT_EQ(lines("one$two", 1), 1);
    EXPECT_EQ(front.display.canvas, Draw("two")) << "the first line takes no room";
    EXPECT_EQ(lines("    "), 0);
    EXPECT_EQ(front.display.canvas, nothing);
    EXPECT_EQ(Draw("\x03wine"), Draw("wi\x03ne")) << "a word has the colour of its end";
    // The word ends in its own colour again, so by the same rule none of it is red.
    EXPECT_EQ(Draw("\x03wine\x01"), Draw("wine"));

    const std::string endless(2000, 'w');
    // A word wider than the box must be broken inside, or 2000 letters without a space would count
    // as one line.
    EXPECT_GT(lines(endless), 50);
    // Colour codes are part of the text but take no width.
    EXPECT_EQ(MeasureText("\x02on\x01", 12), MeasureText("on", 12));
    EXPECT_EQ(DrawTextAt(12, "cut", 630, 5), kCutRight);
    EXPECT_EQ(DrawTextAt(13, "not loaded", 630, 5), 0);
    // These eight sizes, 30 to 37, fill the last places, so the size after them is refused.
    for (int size = 30; size < 38; ++size) EXPECT_TRUE(LoadFrontFont(size));
    EXPECT_FALSE(LoadFrontFont(38)) << "ten fonts are loaded";
}

}  // namespace
