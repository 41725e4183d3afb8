#include "base/text_lines.h"

#include <charconv>

TextLines::TextLines(std::span<const std::uint8_t> file)
    : rest_(reinterpret_cast<const char*>(file.data()), file.size())
{
    rest_ = rest_.substr(0, rest_.find('\x1a'));
}

std::optional<std::string_view> TextLines::Next()
{
    if (rest_.empty()) return {};
    const std::size_t end = rest_.find('\n');
    std::string_view line = rest_.substr(0, end);
    rest_.remove_prefix(end == rest_.npos ? rest_.size() : end + 1);
    if (line.ends_with('\r')) line.remove_suffix(1);
    ++number_;
    return line;
}

std::string_view TakeWord(std::string_view& line)
{
    constexpr std::string_view kBlanks = " \t";
    line.remove_prefix(std::min(line.find_first_not_of(kBlanks), line.size()));
    const std::string_view word = line.substr(0, line.find_first_of(kBlanks));
    line.remove_prefix(word.size());
    return word;
}

std::optional<int> ParseNumber(std::string_view word)
{
    int number = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    if (error != std::errc() || end != word.data() + word.size()) return {};
    return number;
}
