/*
 * Reads the flight's texts into one list per section and looks them up by section and entry. A
 * section is simply the next so many uncommented lines, so the order of the reads decides which
 * section a text belongs to. Once the numbered sections are in, the messages are decoded and the
 * craft names are split. The genders found there decide whether phrases for 'f' and 'n' are read
 * as well.
 */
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

using Section = std::vector<std::string>;
// Indexed by the section's own number. Entry 0 stays empty, since the numbers begin with 1.
std::array<Section, static_cast<int>(TextSection::NeuterPhrases) + 1> sections;  // by number

// Each row of phrases starts where the row before it ends: counts of 1, 3 and 2 would give the
// starts 0, 1 and 4.
constexpr std::array<int, kPhraseRows> kPhraseStarts = [] {
    std::array<int, kPhraseRows> starts{};
    for (int row = 1; row < kPhraseRows; ++row)
        starts[row] = starts[row - 1] + CountPhrases(row - 1);
    return starts;
}();

Section& GetSection(TextSection section)
{
    return sections[static_cast<std::size_t>(section)];
}

constexpr char kFile[] = "strings.txt";

[[noreturn]] void RefuseFile(FatalText text, const std::string& fault)
{
    FatalError(text, std::string(kFile) + ": " + fault);
}

void ReadSection(TextLines& lines, int number, int entries)
{
    Section& section = sections[static_cast<std::size_t>(number)];
    section.clear();
    while (static_cast<int>(section.size()) < entries) {
        const auto line = lines.NextUncommented();
        if (!line)
            RefuseFile(FatalText::TextTable, "section " + std::to_string(number) + " ends after " +
                                                 std::to_string(section.size()) + " of " +
                                                 std::to_string(entries) + " texts");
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
        // Needs two characters after the backslash; nearer to the end it is copied as it is. "\07"
        // gives 7, and "\1A" gives 65 - 40 = 25.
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
        std::string& text = GetSection(TextSection::CraftNames)[row];
        if (text.size() < 2 || kGenders.find(text[0]) == kGenders.npos)
            RefuseFile(FatalText::TextEntry, "the name \"" + text + "\" of craft type " +
                                                 std::to_string(row) +
                                                 " does not begin with m, f or n");
        craft_types[row].name_gender = text[0];
        // Cuts the section's own text, so GetFlightText also returns the name without its gender
        // letter.
        text.erase(0, 2);
        craft_types[row].long_name = text;
    }
}

// The phrases of a gender stand in the file only if some craft's name has it.
void ReadPhrases(TextLines& lines, char gender, TextSection section)
{
    if (std::ranges::count(craft_types, gender, &CraftTypeRecord::name_gender) > 0)
        ReadSection(lines, static_cast<int>(section), kGoalPhrases);
}

}  // namespace

void LoadStringTable()
{
    const auto file = ReadWholeFile(kFile);
    TextLines lines(file, kLongestText);
    for (std::size_t i = 0; i < kTextSections.size(); ++i)
        ReadSection(lines, static_cast<int>(i) + 1, kTextSections[i]);
    for (std::string& message : GetSection(TextSection::Messages)) message = DecodeMessage(message);
    // Has to run before ReadPhrases, which counts the genders that are set here. Otherwise the
    // phrase sections could be passed over.
    NameCraftTypes();
    ReadPhrases(lines, 'f', TextSection::FemininePhrases);
    ReadPhrases(lines, 'n', TextSection::NeuterPhrases);
}

std::string_view GetFlightText(TextSection section, int entry)
{
    const Section& texts = GetSection(section);
    // An entry out of range gives an empty view. A valid one points into the section and ends with
    // the next load.
    return entry >= 0 && entry < std::ssize(texts) ? std::string_view(texts[entry])
                                                   : std::string_view();
}

std::string_view GetGoalPhrase(char gender, int row, int form)
{
    const TextSection section = gender == 'f'   ? TextSection::FemininePhrases
                                : gender == 'n' ? TextSection::NeuterPhrases
                                                : TextSection::MasculinePhrases;
    // A row with a single phrase ignores the form. In other rows the form must stay below the
    // row's count, or it lands in the next row.
    return GetFlightText(section, kPhraseStarts[row] + (CountPhrases(row) > 1 ? form : 0));
}
