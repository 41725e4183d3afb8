// The words of the game: most files are in the form that the game reads and are only checked.
#include <algorithm>
#include <map>

#include "base/text_lines.h"
#include "base/text_table.h"
#include "cockpit/text_sections.h"
#include "formats.h"

namespace {

bool IsComment(std::string_view line)
{
    return line.starts_with("//");
}

// Takes away blanks only; a tab stays and CheckLetters complains of it.
std::string_view TrimBlanks(std::string_view text)
{
    while (text.starts_with(' ')) text.remove_prefix(1);
    while (text.ends_with(' ')) text.remove_suffix(1);
    return text;
}

void CheckLetters(const Source& source, const TextLines& lines, std::string_view line)
{
    // Bytes above 127 fail whether char is signed or not: they are either below the blank or above
    // the tilde.
    const auto plain = [](char letter) { return letter >= ' ' && letter <= '~'; };
    if (!std::all_of(line.begin(), line.end(), plain))
        source.Complain(lines.Number(), "only plain letters (32 to 126) can be shown");
}

Bytes CheckText(const Source& source)
{
    TextLines lines(source.Content());
    while (const auto line = lines.Next()) CheckLetters(source, lines, *line);
    // The content goes out unchanged, comments included, whatever was complained about.
    return {source.Content().begin(), source.Content().end()};
}

// ---- specdesc.txt: five lines for each object type, from type 1 on

// A comment that is only a number, such as "// 12", must stand before the lines of that type.
Bytes CheckCraftTexts(const Source& source)
{
    constexpr int kLinesOfType = 5;
    TextLines lines(source.Content());
    // Every line that is no comment counts, even an empty one, since a type's lines are known only
    // by their place.
    for (int count = 0; const auto line = lines.Next();) {
        if (!IsComment(*line)) {
            ++count;
        } else if (const auto type = ParseNumber(TrimBlanks(line->substr(2)))) {
            // "// 3" needs the 10 lines of types 1 and 2 before it.
            const int lines_before = (*type - 1) * kLinesOfType;
            if (count != lines_before)
                source.Complain(lines.Number(), "lines were lost or added before this");
            // Counting goes on as if the comment were right, so one lost line is not reported
            // again at each later type.
            count = lines_before;
        }
    }
    // The letters are checked in a second pass, which also makes the output.
    return CheckText(source);
}

// ---- fronttxt.txt: the menus' texts by number, one a line

constexpr int kFrontTexts = 860;

struct NumberedText {
    int number;
    std::string_view text;
};

// Reads a line like 12 = text, or 12 = "text" where blanks at its ends count.
std::optional<NumberedText> ParseFrontText(std::string_view line)
{
    // The first equals sign divides the line, so the text itself may contain others.
    const std::size_t equals = line.find('=');
    if (equals == line.npos) return {};
    const auto number = ParseNumber(TrimBlanks(line.substr(0, equals)));
    // MakeFrontTexts relies on this range: it writes the numbers from 0 to kFrontTexts - 1 and no
    // others.
    if (!number || *number < 0 || *number >= kFrontTexts) return {};
    std::string_view text = TrimBlanks(line.substr(equals + 1));
    // The size is tested so that a single quotation mark is not taken for both the opening and the
    // closing one. The blanks inside the marks are no longer trimmed.
    if (text.size() >= 2 && text.front() == '"' && text.back() == '"')
        text = text.substr(1, text.size() - 2);
    return NumberedText{*number, text};
}

// Texts that have little room on their screens, in letters.
struct Room {
    // Both ends belong to the range.
    int first, last;
    std::size_t letters;
};
constexpr Room kRooms[] = {
    {21, 120, 18},                                 // craft
    {122, 146, 20}, {154, 178, 8},                 // ranks, in full and short
    {470, 470, 9},                                 // end of a game's name
    {580, 589, 6},  {590, 598, 4}, {610, 625, 6},  // short warheads, other equipment, craft
    {790, 793, 45},                                // taunts
};

void CheckFrontText(const Source& source, int line, const NumberedText& entry)
{
    constexpr int kTextMission = 344, kTextOnly = 532, kTextTaunt = 795;
    const auto& [number, text] = entry;
    std::size_t room = kLongestFrontText;
    // The ranges do not overlap, so at most one replaces the general limit; text 590 has room for
    // 4 letters, text 589 for 6.
    for (const Room& known : kRooms)
        if (number >= known.first && number <= known.last) room = known.letters;
    if (text.size() > room)
        source.Complain(line, "the text has room for " + std::to_string(room) + " letters");
    if (IsComment(text)) source.Complain(line, "a text cannot begin with two slashes");
    // ParseFrontText trims bare texts, so only a text in quotation marks can end with a blank and
    // pass this.
    if ((number == kTextMission || number == kTextTaunt) && !text.ends_with(' '))
        source.Complain(line, "a number follows this text: end it with a blank");
    if (number == kTextOnly && text.find("%d") == text.npos)
        source.Complain(line, "%d is missing, the place of a number");
}

// Turns numbered lines in any order into a file where the place of a line is its number. Comments
// and blank lines are left out of the result.
Bytes MakeFrontTexts(const Source& source)
{
    std::map<int, std::string_view> texts;
    TextLines lines(source.Content());
    while (const auto line = lines.Next()) {
        if (IsComment(*line) || TrimBlanks(*line).empty()) continue;
        CheckLetters(source, lines, *line);
        const auto entry = ParseFrontText(*line);
        if (!entry) {
            source.Complain(lines.Number(), "is not \"number = text\" with a number from 0 to " +
                                                std::to_string(kFrontTexts - 1));
            continue;
        }
        CheckFrontText(source, lines.Number(), *entry);
        // The first of two texts with the same number is kept, the second only complained about.
        if (!texts.emplace(entry->number, entry->text).second)
            source.Complain(lines.Number(),
                            "text " + std::to_string(entry->number) + " stands here again");
    }
    std::string file;
    // A number without a text gets an empty line here, so text n is always the line after n others
    // and the file has kFrontTexts lines.
    for (int number = 0; number < kFrontTexts; ++number) file.append(texts[number]) += '\n';
    return {file.begin(), file.end()};
}

// ---- strings.txt: the words of the flight, by their place

// What the flight puts into its messages, in order: * is a text, 3 a number of up to three digits.
struct MessagePlaces {
    int message;
    std::string_view places;
};
constexpr MessagePlaces kMessagePlaces[] = {
    {86, "**"},    {110, "*"},    {111, "**"},   {113, "*"},   {114, "2*3"},  {115, "2*3"},
    {133, "**3*"}, {134, "***"},  {147, "**3*"}, {148, "***"}, {157, "**3*"}, {158, "***"},
    {196, "*"},    {197, "2"},    {199, "5"},    {200, "5"},   {207, "*"},    {234, "**"},
    {235, "**3"},  {236, "2**3"}, {269, "**"},   {270, "*"},   {271, "*"},    {272, "*"},
    {273, "*"},    {274, "*"},    {275, "*"},    {276, "*"},   {277, "*"},    {278, "*"},
    {287, "1"},    {289, "**3"},  {290, "**3"},  {291, "**3"}, {292, "**3"},  {305, "*"},
    {306, "**"},   {308, "*"},    {309, "****"}, {374, "**"},  {375, "*"},    {376, "*"},
    {377, "*"},    {380, "*"},    {381, "*"},    {382, "1"},   {385, "**"},   {386, "**3"},
    {387, "3*"},   {398, "*"},    {399, "**"},
};

// Lists a message's places for texts and numbers, as the table above does. A backslash and two
// letters are one byte; & is followed by such a byte, the number's digits.
std::string FindPlaces(std::string_view text)
{
    std::string places;
    // The step looks at the letter just handled: a backslash skips its two letters as well, so
    // they are not taken for places.
    for (std::size_t i = 0; i < text.size(); i += text[i] == '\\' ? 3 : 1) {
        if (text[i] == '*') places += '*';
        // For "* has &\03 left" the result is "*3": the backslash and 0 must follow the &, and the
        // digit after them is the place. Anything else gives a question mark, which matches no
        // entry of the table and so leads to a complaint.
        if (text[i] == '&') places += text.substr(i + 1, 2) == "\\0" ? text.substr(i + 3, 1) : "?";
    }
    return places;
}

void CheckMessage(const Source& source, int line, int message, std::string_view text)
{
    // An escape takes three letters here but is one byte of the message, so each one allows two
    // letters more: with 2 escapes the line may be 4 letters longer than kLongestMessage.
    const auto escapes = static_cast<std::size_t>(std::ranges::count(text, '\\'));
    if (text.size() > kLongestMessage + 2 * escapes)
        source.Complain(line, "the message is too long");

    const auto* known = std::ranges::find(kMessagePlaces, message, &MessagePlaces::message);
    // A message that is not in the table must have no places at all. An empty message passes even
    // if the table expects some.
    const std::string_view expected = known == std::end(kMessagePlaces) ? "" : known->places;
    if (const std::string places = FindPlaces(text); places != expected && !text.empty())
        source.Complain(line, "message " + std::to_string(message) + " has the places \"" + places +
                                  "\" for texts and numbers; it needs \"" + std::string(expected) +
                                  '"');
}

// Follows the entries of the file through its sections.
class FlightTextCheck {
public:
    explicit FlightTextCheck(const Source& source) : source_(source) {}

    // Walks through the lines with section_ and entry_ as the current place, both from 0. Headings
    // check the place and may move it; all other lines, empty ones too, are entries and advance
    // it.
    void Run()
    {
        TextLines lines(source_.Content());
        while (const auto line = lines.Next()) {
            CheckLetters(source_, lines, *line);
            if (IsComment(*line)) {
                CheckHeading(lines.Number(), *line);
            } else {
                CheckEntry(lines.Number(), *line);
            }
        }
        // The last entry of the last section moves section_ to the size of sections_, so a smaller
        // value means that entries are missing.
        if (section_ < sections_.size())
            source_.Complain(lines.Number(), "the file ends in section " + DescribePlace());
    }

private:
    // "// ==== Section 5: ..." must stand where the section begins. After a complaint the heading
    // is believed, so that each lost line is named once.
    void CheckHeading(int line, std::string_view text)
    {
        constexpr std::string_view kMark = "// ==== Section ";
        if (!text.starts_with(kMark)) return;
        text.remove_prefix(kMark.size());
        const auto number = ParseNumber(text.substr(0, text.find(':')));
        // A heading whose number cannot be read is passed over like any other comment.
        if (!number || *number < 1) return;
        const auto named = static_cast<std::size_t>(*number - 1);
        // A complete section has already moved the place to the start of the next one, so a
        // heading that stands right finds its own section with entry_ at 0. "Section 5" is
        // section_ 4.
        if (named != section_ || entry_ != 0)
            source_.Complain(line, "lines were lost or added before this: they end in section " +
                                       DescribePlace());
        section_ = named;
        entry_ = 0;
    }

    void CheckEntry(int line, std::string_view text)
    {
        // This also guards the index into sections_ below, as a heading may name a section beyond
        // the last one.
        if (section_ >= sections_.size()) {
            source_.Complain(line, "stands behind the last section");
            return;
        }
        if (text.size() > kLongestText) source_.Complain(line, "the text is too long");
        // The constants count sections from 1. This check must come before entry_ is advanced, as
        // entry_ is the message's number.
        if (section_ + 1 == kMessageSection) CheckMessage(source_, line, entry_, text);
        if (section_ + 1 == kCraftNameSection) CheckCraftName(line, text);
        if (++entry_ == sections_[section_]) StartNextSection();
    }

    void CheckCraftName(int line, std::string_view text)
    {
        // The length is tested first, so that text[0] and text[1] exist; the shortest name is a
        // gender, a blank and one letter.
        if (text.size() < 3 || text[1] != ' ' || std::string_view("mfn").find(text[0]) == text.npos)
            source_.Complain(line, "a craft's name begins with its gender: m, f or n and a blank");
        // One name of a gender is enough; StartNextSection needs both flags when the section of
        // names ends.
        feminine_ |= text.starts_with('f');
        neuter_ |= text.starts_with('n');
    }

    void StartNextSection()
    {
        entry_ = 0;
        // section_ counts from 0 and the constant from 1, so after the step they are equal just
        // when the section of craft names has ended.
        if (++section_ != kCraftNameSection) return;
        const int further_genders = feminine_ + neuter_;  // each adds a section of phrases
        // The new sections go to the end of the file's plan, each with kGoalPhrases entries. Names
        // that are all masculine add none, feminine and neuter ones together add two.
        sections_.insert(sections_.end(), further_genders, kGoalPhrases);
    }

    std::string DescribePlace() const
    {
        // The section is given from 1 as in the headings, the line from 0 as messages are
        // numbered.
        return std::to_string(section_ + 1) + ", before its line " + std::to_string(entry_);
    }

    const Source& source_;
    // A copy of kTextSections, the number of entries in each section, because StartNextSection may
    // lengthen it.
    std::vector<int> sections_{kTextSections.begin(), kTextSections.end()};
    std::size_t section_ = 0;
    int entry_ = 0;
    bool feminine_ = false, neuter_ = false;
};

Bytes CheckFlightTexts(const Source& source)
{
    FlightTextCheck(source).Run();
    return {source.Content().begin(), source.Content().end()};
}

}  // namespace

void PlanTexts(Plan& plan)
{
    // Only this text changes its form on the way; the conversions below check their files and pass
    // the bytes on as they are.
    plan.Convert("fronttxt.src", "fronttxt.txt", MakeFrontTexts);
    plan.Convert("strings.txt", "strings.txt", CheckFlightTexts);
    for (const std::string name : {"qlserr.txt", "credits.txt", "joystick.txt"})
        plan.Convert(name, name, CheckText);
    plan.Convert("specdesc.txt", "specdesc.txt", CheckCraftTexts);
    plan.Convert("campawds.lst", "frontres/campawds.lst", CheckText);
    plan.Copy("paiplan.pln", "paiplan.pln");
    plan.Copy("config.cfg", "config.cfg");
}
