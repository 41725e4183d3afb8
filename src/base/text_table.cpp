#include "base/text_table.h"

#include <utility>
#include <vector>

#include "base/data_file.h"
#include "base/text_lines.h"
#include "platform/files.h"

namespace {

// The texts lie one after the other, each with its 0.
struct TextTable {
    std::string texts;
    std::vector<std::size_t> offsets;
} front_texts;

}  // namespace

void LoadFrontTexts(std::string_view file_name)
{
    const auto file = ReadOptionalFile(file_name);
    if (!file) return;

    TextTable table;
    table.texts.reserve(file->size() + 1);
    TextLines lines(*file, kLongestFrontText);
    while (const auto line = lines.Next()) {
        if (line->starts_with("//")) continue;
        table.offsets.push_back(table.texts.size());
        table.texts += *line;
        table.texts += '\0';
    }
    front_texts = std::move(table);
}

void FreeFrontTexts()
{
    front_texts = {};
}

const char* GetFrontText(int number)
{
    const auto row = static_cast<std::size_t>(number);
    const bool exists = row < front_texts.offsets.size();
    const char* text = exists ? front_texts.texts.c_str() + front_texts.offsets[row] : "No text.";
    if (!front_texts.offsets.empty() && (!exists || !*text))
        ReportMissing("text " + std::to_string(number));
    return text;
}

const char* GetRankTitle(int rank)
{
    constexpr int kTextRankTitles = 122;
    return GetFrontText(kTextRankTitles + rank);
}

std::optional<std::string> GetErrorText(int line_number)
{
    const auto file = ReadOptionalFile("qlserr.txt", platform::Places::Local);
    if (!file) return {};
    TextLines lines(*file);
    std::optional<std::string_view> line = lines.Next();
    while (line && lines.Number() <= line_number) line = lines.Next();
    if (!line) return {};

    std::string text(*line);
    for (std::size_t at; (at = text.find("\\n")) != text.npos;) text.replace(at, 2, 1, '\n');
    return text;
}
