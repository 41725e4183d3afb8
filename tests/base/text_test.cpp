/*
 * Checks the reading of text and records: lines, words and numbers, the numbered front and error
 * texts, and data files. The first two tests work on strings in memory. The others put files into
 * the "own" folder of a FreshHome and then ask for them by bare name, so a home has to exist
 * before a loader is called.
 */
#include <gmock/gmock.h>

#include "base/data_file.h"
#include "base/text_lines.h"
#include "base/text_table.h"
#include "support/fresh_home.h"

using testing::ElementsAre;

namespace {

// Copies each line into a string until Next has no more. Without a limit in longest no line is
// split.
std::vector<std::string> ReadLines(std::string_view text,
                                   std::size_t longest = std::string_view::npos)
{
    TextLines lines({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()}, longest);
    std::vector<std::string> all;
    while (auto line = lines.Next()) all.emplace_back(*line);
    return all;
}

TEST(TextLines, EndInEitherWayAndTheFileAtAByte26)
{
    // A \r is dropped only in front of \n, so the one inside "two\rtwo" stays. Byte 26 ends the
    // text even if more follows, and a line that is too long goes on as further lines.
    EXPECT_THAT(ReadLines("one\r\n\ntwo\rtwo\nlast"), ElementsAre("one", "", "two\rtwo", "last"));
    EXPECT_THAT(ReadLines("one\n\x1a two\n"), ElementsAre("one"));
    EXPECT_THAT(ReadLines("abcde\nab\n", 2), ElementsAre("ab", "cd", "e", "ab"));
    EXPECT_THAT(ReadLines(""), ElementsAre());
}

TEST(TextLines, GiveWordsAndNumbers)
{
    std::string_view line = "  12\tname -x ";
    // TakeWord cuts the word off the front of line, so each call goes on behind the last.
    EXPECT_EQ(ParseNumber(TakeWord(line)), 12);
    EXPECT_EQ(TakeWord(line), "name");
    EXPECT_EQ(ParseNumber(TakeWord(line)), std::nullopt);
    EXPECT_EQ(TakeWord(line), "");

    // Unlike ParseNumber this takes what it can: text behind the number is ignored, no number
    // gives 0, and values outside 32 bits stop at the ends.
    const struct {
        std::string_view text;
        int number;
    } cases[] = {{" 7 apples", 7},
                 {"-12", -12},
                 {"+3", 3},
                 {"none", 0},
                 {"", 0},
                 {"99999999999", 2147483647},
                 {"-99999999999", -2147483647 - 1}};
    for (const auto& [text, number] : cases) EXPECT_EQ(ParseLeadingNumber(text), number) << text;
}

TEST(FrontTexts, AreNumberedWithoutTheComments)
{
    FreshHome home;
    LoadFrontTexts("fronttxt.txt");
    EXPECT_EQ(GetFrontText(0), "No text.");
    home.Put("own/fronttxt.txt", "// a comment\r\nword\r\n\r\n//\r\nlast text");
    LoadFrontTexts("fronttxt.txt");
    EXPECT_EQ(GetFrontText(0), "word");
    EXPECT_EQ(GetFrontText(1), "");
    EXPECT_EQ(GetFrontText(2), "last text");
    for (int number : {3, -1}) EXPECT_EQ(GetFrontText(number), "No text.");
    // A failed load leaves the earlier texts in place; FreeFrontTexts is what clears them.
    LoadFrontTexts("missing.txt");
    EXPECT_EQ(GetFrontText(0), "word");
    FreeFrontTexts();
    EXPECT_EQ(GetFrontText(0), "No text.");
}

TEST(FrontTexts, OfErrorsHaveTheirOwnFile)
{
    FreshHome home;
    // Asking before the file is there must not settle the answer: the next call finds the new
    // file.
    EXPECT_EQ(GetErrorText(0), std::nullopt);
    home.Put("own/qlserr.txt", "first\nwith\\nbreak\n");
    EXPECT_EQ(GetErrorText(0), "first");
    // The file holds a backslash and an n, which become a real line break.
    EXPECT_EQ(GetErrorText(1), "with\nbreak");
    EXPECT_EQ(GetErrorText(2), std::nullopt);
}

TEST(DataFiles, AreNamedWhenTheyAreMissing)
{
    FreshHome home;
    home.Put("own/there.dat", "x");
    EXPECT_THAT(ReadWholeFile("there.dat"), ElementsAre('x'));
    try {
        ReadWholeFile("MISSING.FNT");
        // Reached only if nothing was thrown.
        ADD_FAILURE();
    } catch (const std::runtime_error& error) {
        EXPECT_TRUE(
            std::string(error.what()).starts_with("cannot read MISSING.FNT: not found in /"));
    }
}

TEST(DataFiles, OfRecordsEndInAnEmptyOne)
{
    FreshHome home;
    home.Put("own/ended.pnl", "\1\2\xff\3\xff");
    home.Put("own/open.pnl", "\1");
    // A record keeps its closing 0xff, and a lone 0xff is added behind the last one. If the file
    // stops inside a record, as in open.pnl, that record gets the missing 0xff and no empty one
    // follows.
    EXPECT_THAT(ReadRecordList("ended.pnl"),
                ElementsAre(ElementsAre(1, 2, 0xff), ElementsAre(3, 0xff), ElementsAre(0xff)));
    EXPECT_THAT(ReadRecordList("open.pnl"), ElementsAre(ElementsAre(1, 0xff)));
}

}  // namespace
