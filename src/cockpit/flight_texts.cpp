#include "cockpit/flight_texts.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "base/data_file.h"
#include "base/reports.h"
#include "base/text_lines.h"
#include "cockpit/text_sections.h"
#include "world/objects/type_tables.h"

namespace {

constexpr char kFile[] = "strings.txt";
constexpr int kMasculinePhrases = 5, kFemininePhrases = 26, kNeuterPhrases = 27;

std::array<std::vector<std::string>, kNeuterPhrases + 1> sections;  // by number; 0 is none

constexpr std::array<int, kInflectionRows> kPhraseStarts = [] {
    std::array<int, kInflectionRows> starts{};
    for (int row = 1; row < kInflectionRows; ++row)
        starts[row] = starts[row - 1] + GetInflectionRowCount(row - 1);
    return starts;
}();

void ReadSection(TextLines& lines, int number, int entries)
{
    std::vector<std::string>& section = sections[number];
    section.clear();
    while (static_cast<int>(section.size()) < entries) {
        const auto line = lines.NextUncommented();
        if (!line)
            FatalError(FatalText::TextTable, kFile + (": section " + std::to_string(number)) +
                                                 " ends after " + std::to_string(section.size()) +
                                                 " of " + std::to_string(entries) + " texts");
        section.emplace_back(*line);
    }
}

// "\07" stands for the byte 7. If another character than 0 follows the backslash, the byte is the
// code of the character after that, less 40.
std::string DecodeMessage(std::string_view text)
{
    constexpr int kOffset = 40;
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\\' && i + 2 < text.size()) {
            decoded += static_cast<char>(text[i + 2] - (text[i + 1] == '0' ? '0' : kOffset));
            i += 2;
        } else {
            decoded += text[i];
        }
    }
    return decoded;
}

// Splits entries such as "f Corvette" into a gender and a name.
void NameCraftTypes()
{
    constexpr std::string_view kGenders = "mfn";
    for (int row = 0; row < kCraftTypes; ++row) {
        std::string& text = sections[kCraftNameSection][row];
        if (text.size() < 2 || kGenders.find(text[0]) == kGenders.npos)
            FatalError(FatalText::TextEntry, kFile + (": the name \"" + text) +
                                                 "\" of craft type " + std::to_string(row) +
                                                 " does not begin with m, f or n");
        craft_types[row].name_gender = text[0];
        text.erase(0, 2);
        craft_types[row].long_name = text;
    }
}

bool HasGender(char gender)
{
    return std::ranges::find(craft_types, gender, &CraftTypeRecord::name_gender) !=
           craft_types.end();
}

}  // namespace

void LoadStringTable()
{
    const auto file = ReadWholeFile(kFile);
    TextLines lines(file, kLongestText);
    for (std::size_t i = 0; i < kTextSections.size(); ++i)
        ReadSection(lines, static_cast<int>(i) + 1, kTextSections[i]);
    for (std::string& message : sections[kMessageSection]) message = DecodeMessage(message);
    NameCraftTypes();
    if (HasGender('f')) ReadSection(lines, kFemininePhrases, kInflectionEntries);
    if (HasGender('n')) ReadSection(lines, kNeuterPhrases, kInflectionEntries);
}

namespace {

std::string_view GetText(int section, int entry)
{
    const std::vector<std::string>& texts = sections[section];
    return entry >= 0 && entry < static_cast<int>(texts.size()) ? std::string_view(texts[entry])
                                                                : std::string_view();
}

}  // namespace

std::string_view GetFlightText(TextSection section, int entry)
{
    return GetText(static_cast<int>(section), entry);
}

std::string_view GetGoalPhrase(char gender, int row, int amount)
{
    const int section = gender == 'f'   ? kFemininePhrases
                        : gender == 'n' ? kNeuterPhrases
                                        : kMasculinePhrases;
    return GetText(section, kPhraseStarts[row] + (GetInflectionRowCount(row) > 1 ? amount : 0));
}
