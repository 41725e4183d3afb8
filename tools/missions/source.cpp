/*
 * Cuts a mission's text into sections, lines and words, and hands the words out with checks.
 * ReadSections takes one source line at a time: a heading opens a section, SplitWords divides
 * ordinary lines, and the lines of plain-text sections go whole to AddPlainLine. The words end up
 * in Line objects, whose Take functions move one shared cursor forward, so a reader has to ask for
 * them in the order they stand. Whatever does not fit is thrown as a Mistake; while sections are
 * read, Attempt catches it for each line, so one wrong line does not stop the rest.
 */
#include "source.h"

#include <algorithm>
#include <charconv>

#include "base/bytes.h"
#include "base/text_lines.h"

namespace {

// These end a word even without a blank before them: any) gives the two words any and ).
constexpr std::string_view kBrackets = "()", kWordEnds = " ()\"#";

char TakeEscape(std::string_view& rest)
{
    // At the end of the text the letter becomes 0, which is no escape and so ends in the Mistake
    // below.
    const char letter = rest.empty() ? '\0' : rest.front();
    rest.remove_prefix(std::min<std::size_t>(rest.size(), 1));
    if (letter == 'n') return '\n';
    if (letter != 'x') {
        if (letter != '"' && letter != '\\') throw Mistake{"there is no escape like this"};
        return letter;
    }
    const auto value = ParseHexadecimal(rest.substr(0, 2));
    // substr may return a single digit, which parses well, so the length is checked too. \x41
    // gives the letter A.
    if (rest.size() < 2 || !value) throw Mistake{"\\x takes two hexadecimal digits"};
    rest.remove_prefix(2);
    return static_cast<char>(*value);
}

// Expects rest to begin with the opening quotation mark and leaves it just behind the closing one.
// An escaped mark does not end the text, because TakeEscape has already taken it.
Word TakeQuoted(std::string_view& rest)
{
    Word word{{}, true};
    rest.remove_prefix(1);
    while (!rest.empty()) {
        const char letter = rest.front();
        rest.remove_prefix(1);
        if (letter == '"') return word;
        word.text += letter == '\\' ? TakeEscape(rest) : letter;
    }
    throw Mistake{"a quotation mark is missing"};
}

std::vector<Word> SplitWords(std::string_view rest)
{
    std::vector<Word> words;
    while (true) {
        rest.remove_prefix(std::min(rest.find_first_not_of(' '), rest.size()));
        if (rest.empty() || rest.front() == '#') return words;
        if (rest.front() == '"') {
            words.push_back(TakeQuoted(rest));
            continue;
        }
        // A bracket is a word of its own. Otherwise the first letter is no word end, as blanks, #,
        // quotation marks and brackets are dealt with before, so size is at least 1 and the loop
        // moves on.
        const std::size_t size = kBrackets.find(rest.front()) != kBrackets.npos
                                     ? 1
                                     : std::min(rest.find_first_of(kWordEnds), rest.size());
        words.push_back({std::string(rest.substr(0, size))});
        rest.remove_prefix(size);
    }
}

// Returns the words of a heading like [group "Sky 1"], without the brackets.
std::vector<Word> SplitHeading(std::string_view line)
{
    std::vector<Word> words = SplitWords(line.substr(1));
    // The ] sticks to a bare last word, as in [won], but stands alone after a quoted one. It is
    // cut off in both cases, and a word left empty is dropped. A ] inside quotation marks closes
    // nothing.
    if (words.empty() || words.back().quoted || !words.back().text.ends_with(']'))
        throw Mistake{"a ] is missing at the end"};
    words.back().text.pop_back();
    if (words.back().text.empty()) words.pop_back();
    return words;
}

bool IsPlainText(const Section& section)
{
    return section.kind == "description" || section.kind == "won" || section.kind == "lost";
}

// Lines are joined by blanks; an empty one begins a paragraph. A line in quotation marks stands as
// it is, with nothing added; one that only begins with a quotation is like any other.
void AddPlainLine(std::string& text, std::string_view line)
{
    line = line.substr(0, line.find_last_not_of(' ') + 1);
    if (line.starts_with('#')) return;
    if (line.starts_with('"')) {
        std::string_view rest = line;
        const Word quoted = TakeQuoted(rest);
        const std::size_t behind = rest.find_first_not_of(' ');
        if (behind == rest.npos || rest[behind] == '#') {
            // A quoted line is the way to add line breaks or blanks of one's own. If it ends with
            // \n, the next line follows without a blank.
            text += quoted.text;
            return;
        }
    }
    if (line.empty()) {
        // Several empty lines in a row make one break only, and those before the first text make
        // none.
        if (!text.empty() && text.back() != '\n') text += "\n\n";
    } else {
        if (!text.empty() && text.back() != '\n') text += ' ';
        text += line;
    }
}

}  // namespace

std::optional<int> ParseHexadecimal(std::string_view digits)
{
    int value = 0;
    const char* end = digits.data() + digits.size();
    const auto [stop, error] = std::from_chars(digits.data(), end, value, 16);
    // The whole text must be digits: 4G stops early and gives nothing, as does an empty text.
    return error == std::errc() && stop == end ? std::optional(value) : std::nullopt;
}

std::vector<Section> ReadSections(std::string_view source, std::vector<SourceMistake>& mistakes)
{
    std::vector<Section> sections;
    TextLines lines({reinterpret_cast<const std::uint8_t*>(source.data()), source.size()});
    while (const auto source_line = lines.Next()) {
        const Line place(lines.Number(), {});
        std::string line(*source_line);
        std::ranges::replace(line, '\t', ' ');  // no text can show a tab
        std::string_view text = line;
        text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
        Attempt(place, mistakes, [&] {
            // Tabs are blanks by now and pass. Bytes above 127 are refused whether char is signed,
            // when they are negative, or not.
            if (std::ranges::any_of(text, [](char c) { return c < 32 || c > 126; }))
                throw Mistake{"only plain ASCII characters can be shown"};
            if (text.starts_with('[')) {
                // Pushed before the heading is read, so that after a wrong heading the following
                // lines go to this section of no kind and not to the one before it.
                sections.push_back({{}, place, {}, {}});  // also when its heading is wrong
                Section& section = sections.back();
                section.heading = Line(place.number, SplitHeading(text));
                section.kind = LowerCase(section.heading.Take("the name of the section").text);
                return;
            }
            if (!sections.empty() && IsPlainText(sections.back())) {
                AddPlainLine(sections.back().text, text);
            } else if (auto words = SplitWords(text); !words.empty()) {
                if (sections.empty()) throw Mistake{"this line belongs to no [section]"};
                sections.back().lines.emplace_back(place.number, std::move(words));
            }
        });
    }
    // Removes the break that empty lines at the end of a section left. A text without other
    // letters gives npos + 1, which is 0, and is erased whole.
    for (Section& section : sections) section.text.erase(section.text.find_last_not_of('\n') + 1);
    return sections;
}

// The cursor stays where it is when the answer is false, so callers can try one keyword after
// another.
bool Line::Skip(std::string_view keyword)
{
    if (AtEnd() || words_[next_].quoted || !IsSameWord(words_[next_].text, keyword)) return false;
    ++next_;
    return true;
}

Word Line::Take(std::string_view expected)
{
    if (AtEnd()) throw Mistake{std::string(expected) + " is missing"};
    return words_[next_++];
}

std::string Line::TakeText(std::size_t longest)
{
    Word word = Take("a text");
    if (word.text.size() > longest)
        throw Mistake{"\"" + word.text + "\" has " + std::to_string(word.text.size()) +
                      " letters; " + std::to_string(longest) + " fit"};
    return std::move(word.text);
}

void Line::TakeText(std::span<char> field)
{
    // One place is kept for the 0 at the end: a field of 16 takes 15 letters.
    SetText(field, TakeText(field.size() - 1));
}

void Line::TakeText(std::string& text, std::size_t longest)
{
    if (!text.empty()) throw Mistake{"this would replace the text \"" + text + '"'};
    text = TakeText(longest);
}

int Line::TakeNumber(int least, int most)
{
    const Word word = Take("a number");
    const auto value = ParseNumber(word.text);
    if (!value || *value < least || *value > most)
        throw Mistake{"\"" + word.text + "\" is no number from " + std::to_string(least) + " to " +
                      std::to_string(most)};
    return *value;
}

int Line::TakeNumberOr(int default_value, int least, int most)
{
    // Only the end of the line gives the default. A word that is there but is no fitting number is
    // still a Mistake.
    return AtEnd() ? default_value : TakeNumber(least, most);
}

int Line::TakeCode(const NameList& names)
{
    const bool has_vowel = std::string_view("aeiou").find(names.kind[0]) != std::string_view::npos;
    const Word word = Take((has_vowel ? "an " : "a ") + std::string(names.kind));
    // A number from 0 to 255 is returned as it is, without a look into the list; 300 leads to the
    // Mistake at the end.
    if (const auto value = ParseNumber(word.text)) {
        if (*value >= 0 && *value <= 255) return *value;
    } else if (const auto code = names.Find(word.text)) {
        return ParseNumber(*code).value();
    }
    throw Mistake{"there is no " + std::string(names.kind) + " \"" + word.text + "\""};
}

int Line::TakeSeconds()
{
    const Word word = Take("a time");
    const std::size_t colon = word.text.find(':');
    if (colon != word.text.npos) {
        const auto minutes = ParseNumber(std::string_view(word.text).substr(0, colon)),
                   seconds = ParseNumber(std::string_view(word.text).substr(colon + 1));
        // 1:30 gives 90. The minutes go up to 255, so the longest time is 255:59, or 15359
        // seconds. A number without a colon is refused.
        if (minutes && seconds && *minutes >= 0 && *minutes <= 255 && *seconds >= 0 &&
            *seconds < 60)
            return *minutes * 60 + *seconds;
    }
    throw Mistake{"\"" + word.text + "\" is no time like 1:30"};
}

void Line::ExpectEnd() const
{
    if (!AtEnd()) throw Mistake{"\"" + words_[next_].text + "\" is one too many"};
}
