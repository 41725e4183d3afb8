/*
 * Feeds small texts to the reader of the credits and checks the pages that come out. A page is ten
 * numbers, which may be spread over several lines, followed by its text up to a line with a star
 * or the end. A colour set by a tilde holds until the next one, even across pages.
 */
#include <gtest/gtest.h>

#include "frontend/game/credits_page.h"

namespace {

std::vector<CreditsPage> Read(std::string_view text)
{
    // ReadCredits takes bytes, so the text is passed on as a view of the same memory, which must
    // outlive the call.
    return ReadCredits({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

TEST(Credits, KeepTheirColourFromPageToPage)
{
    const auto pages = Read(R"(60 80 1 200
240 1 400 60 0 0
Dravolis
// not shown
~255 0 0
made by
*
10 20 7 48 100 2 30 40 0 0
still red
~0 0 255 somebody
)");
    ASSERT_EQ(pages.size(), 2u);
    const CreditsPage &first = pages[0], &second = pages[1];
    EXPECT_EQ(first.text_place, (ScreenPoint{60, 80}));
    EXPECT_EQ(first.logo_place, (ScreenPoint{400, 60}));
    EXPECT_EQ(first.duration, 240);
    // Blocks count from 1 in the text and from 0 in the page: the 1 after the duration of 240
    // becomes 0.
    EXPECT_EQ(first.block, 0u);
    EXPECT_EQ(second.block, 1u);

    constexpr CreditsLine::Color kWhiteText{}, kRed{255, 0, 0}, kBlue{0, 0, 255};
    const auto is = [](const CreditsLine& line, std::string_view text, CreditsLine::Color color) {
        return line.text == text && line.color == color;
    };
    ASSERT_EQ(first.lines.size(), 3u);
    EXPECT_TRUE(is(first.lines[0], "Dravolis", kWhiteText));
    // A colour with no words after it still makes an empty line, while the line with slashes makes
    // none.
    EXPECT_TRUE(is(first.lines[1], "", kRed));
    EXPECT_TRUE(is(first.lines[2], "made by", kRed));
    ASSERT_EQ(second.lines.size(), 2u);
    EXPECT_TRUE(is(second.lines[0], "still red", kRed));
    EXPECT_TRUE(is(second.lines[1], "somebody", kBlue));
}

TEST(Credits, EndWithTheFileAndCutLongPages)
{
    std::string text = "1 2 1 3 4 0 0 0 0 0\n";
    for (int line = 0; line < 40; ++line) text += "Somebody\n";
    EXPECT_EQ(Read(text).at(0).lines.size(), 32u);
    EXPECT_EQ(Read(text + "*\n" + text).size(), 2u);
    EXPECT_TRUE(Read("").empty());
    // A huge place is cut to less than 65536, because adding line heights to the largest int would
    // overflow.
    EXPECT_LT(Read("1 2147483647 1 3 4 0 0 0 0 0\nfar below\n").at(0).text_place.y, 1 << 16)
        << "lines are added to it";
}

}  // namespace
