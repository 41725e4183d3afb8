/*
 * Takes text apart: a file into lines, a line into words, words into numbers, and a long text into
 * lines that fit. TextLines and TakeWord cut pieces off the front of a view without copying, so
 * their results are good only as long as the caller's text.
 */
#include "base/text_lines.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <limits>

TextLines::TextLines(std::span<const std::uint8_t> file, std::size_t longest)
    : rest_(reinterpret_cast<const char*>(file.data()), file.size()), longest_(longest)
{
    constexpr char kEndOfText = 26;
    // Without the end mark, find returns npos and the whole file stays.
    rest_ = rest_.substr(0, rest_.find(kEndOfText));
}

std::optional<std::string_view> TextLines::Next()
{
    if (rest_.empty()) return {};
    ++number_;
    const std::size_t length = std::min(rest_.find('\n'), rest_.size());
    // A longer line comes in pieces, and each counts in number_: with a limit of 5, "abcdefgh"
    // gives "abcde" and "fgh". The limit must be at least 1, or the text would never get shorter.
    if (length > longest_) {
        const std::string_view piece = rest_.substr(0, longest_);
        rest_.remove_prefix(longest_);
        return piece;
    }
    std::string_view line = rest_.substr(0, length);
    rest_.remove_prefix(std::min(length + 1, rest_.size()));
    if (line.ends_with('\r')) line.remove_suffix(1);
    return line;
}

std::optional<std::string_view> TextLines::NextUncommented()
{
    auto line = Next();
    while (line && line->starts_with("//")) line = Next();
    return line;
}

// Returns an empty word when only blanks are left.
std::string_view TakeWord(std::string_view& line)
{
    constexpr std::string_view kBlanks = " \t";
    line.remove_prefix(std::min(line.find_first_not_of(kBlanks), line.size()));
    const std::string_view word = line.substr(0, line.find_first_of(kBlanks));
    line.remove_prefix(word.size());
    return word;
}

std::string LowerCase(std::string_view text)
{
    std::string lower(text);
    for (char& letter : lower)
        letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    return lower;
}

std::optional<int> ParseNumber(std::string_view word)
{
    int number = 0;
    const char* end = word.data() + word.size();
    const auto result = std::from_chars(word.data(), end, number);
    // The whole word must be a number: "12a", "+5" and an empty word give nothing.
    if (result.ec != std::errc() || result.ptr != end) return {};
    return number;
}

int ParseLeadingNumber(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    if (text.starts_with('+')) text.remove_prefix(1);
    int number = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), number);
    // Without digits the number is still 0. On overflow from_chars leaves it unchanged too, so the
    // sign in the text picks the limit.
    if (result.ec != std::errc::result_out_of_range) return number;
    return text.starts_with('-') ? std::numeric_limits<int>::min()
                                 : std::numeric_limits<int>::max();
}

std::vector<std::string> BreakIntoLines(std::string_view text,
                                        const std::function<bool(std::string_view)>& fits)
{
    std::vector<std::string> lines;
    while (!text.empty()) {
        // Takes at least one character even if none fits, so the loop ends.
        std::size_t length = 1;
        while (length < text.size() && fits(text.substr(0, length + 1))) ++length;
        // The search includes the character after the piece: if "fly to" just fits of "fly to
        // base", the gap is at 6 and both words stay. A break at '/' puts the slash on the next
        // line.
        std::size_t gap = text.rfind(' ', length);
        if (gap == text.npos) gap = text.rfind('/', length);
        if (length < text.size() && gap != text.npos && gap > 0) length = gap;
        lines.emplace_back(text.substr(0, length));
        text.remove_prefix(std::min(text.find_first_not_of(' ', length), text.size()));
    }
    return lines;
}
