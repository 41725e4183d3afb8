// Splits text files into lines and words. A line ends in LF or CR LF, and a byte 26 ends the file.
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
    // A line of more than `longest` characters goes on as the next line.
    explicit TextLines(std::span<const std::uint8_t> file,
                       std::size_t longest = std::string_view::npos);
    // Returns the next line without its line end. The view points into the file.
    std::optional<std::string_view> Next();
    // Does the same, but passes over comments: lines that begin with two slashes.
    std::optional<std::string_view> NextUncommented();
    // Returns the number of the line that Next returned last, counted from 1.
    int Number() const { return number_; }

private:
    std::string_view rest_;
    std::size_t longest_;
    int number_ = 0;
};

// Cuts the next word off the front of the line and returns it. Blanks and tabs separate words.
std::string_view TakeWord(std::string_view& line);
std::string LowerCase(std::string_view text);
// Returns nothing unless the whole word is a number.
std::optional<int> ParseNumber(std::string_view word);
// Returns the number with which the text begins, or 0 when there is none.
int ParseLeadingNumber(std::string_view text);

// Breaks a text into lines for which `fits` holds: at blanks and before slashes, and inside a
// word that is too long.
std::vector<std::string> BreakIntoLines(std::string_view text,
                                        const std::function<bool(std::string_view)>& fits);
