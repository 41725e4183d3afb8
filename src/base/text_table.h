// The wording of the menus, by number: every line of "fronttxt.txt" that is no comment.
#pragma once

#include <optional>
#include <string>
#include <string_view>

inline constexpr std::size_t kLongestFrontText = 1023;  // what is longer goes on as the next text
void LoadFrontTexts(std::string_view file_name);        // without the file the old table stays
void FreeFrontTexts();
// Returns "No text." for a number beyond the table. The text is valid until the next load.
const std::string& GetFrontText(int number);
const std::string& GetRankTitle(int rank);

// Returns a line of "qlserr.txt", counted from 0. Each "\n" in it becomes a line break.
std::optional<std::string> GetErrorText(int line_number);
