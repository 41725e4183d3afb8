// The lines of a text file as the game has always read them: a line ends in LF or CR LF, and the
// file at a byte 26.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

class TextLines {
public:
    // What is longer than the longest line goes on as the next one.
    explicit TextLines(std::span<const std::uint8_t> file,
                       std::size_t longest = std::string_view::npos);
    std::optional<std::string_view> Next();  // without its end; points into the file
    int Number() const { return number_; }   // of the line that Next gave last, from 1

private:
    std::string_view rest_;
    std::size_t longest_;
    int number_ = 0;
};

// The next word of a line, cut off its front; words are separated by blanks and tabs.
std::string_view TakeWord(std::string_view& line);
std::optional<int> ParseNumber(std::string_view word);  // none unless the whole word is a number
int ParseLeadingNumber(std::string_view text);  // what follows the number does not count; else 0

// Breaks a text into lines for which `fits` holds: at blanks and before slashes, and inside a
// word that is too long.
std::vector<std::string> BreakIntoLines(std::string_view text,
                                        const std::function<bool(std::string_view)>& fits);
