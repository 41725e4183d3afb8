/*
 * Keeps the uncommented lines of one file in memory and hands them out by row number. A load swaps
 * the whole table at once, so references handed out before it end there. Error texts bypass the
 * table: their file is read afresh at each call.
 */
#include "base/text_table.h"

#include <utility>
#include <vector>

#include "base/data_file.h"
#include "base/text_lines.h"
#include "platform/files.h"

namespace {

std::vector<std::string> front_texts;

}  // namespace

void LoadFrontTexts(std::string_view file_name)
{
    const auto file = ReadOptionalFile(file_name);
    if (!file) return;

    std::vector<std::string> texts;
    TextLines lines(*file, kLongestFrontText);
    while (const auto line = lines.NextUncommented()) texts.emplace_back(*line);
    front_texts = std::move(texts);
}

void FreeFrontTexts()
{
    front_texts = {};
}

const std::string& GetFrontText(int number)
{
    static const std::string kNoText = "No text.";
    const auto row = static_cast<std::size_t>(number);
    const std::string& text = row < front_texts.size() ? front_texts[row] : kNoText;
    // A row that is empty and one beyond the end are both reported, but not while the table itself
    // is empty.
    if (!front_texts.empty() && (text.empty() || &text == &kNoText))
        ReportMissing("text " + std::to_string(number));
    return text;
}

const std::string& GetRankTitle(int rank)
{
    constexpr int kTextRankTitles = 122;
    return GetFrontText(kTextRankTitles + rank);
}

std::optional<std::string> GetErrorText(int line_number)
{
    const auto file = ReadOptionalFile("qlserr.txt", platform::Places::Local);
    if (!file) return {};
    TextLines lines(*file);
    // Number() is 1 after this call, so line_number 0 takes this line at once, and 2 goes on until
    // Number() is 3.
    std::optional<std::string_view> line = lines.Next();
    while (line && lines.Number() <= line_number) line = lines.Next();
    if (!line) return {};

    std::string text(*line);
    for (std::size_t at; (at = text.find("\\n")) != text.npos;) text.replace(at, 2, 1, '\n');
    return text;
}
