// The wording of the menus, by number: every line of "fronttxt.txt" that is no comment.
#pragma once

#include <optional>
#include <string>
#include <string_view>

void LoadFrontTexts(std::string_view file_name);  // without the file the old table stays
void FreeFrontTexts();
const char* GetFrontText(int number);  // "No text." beyond the table; stays valid until a new load
const char* GetRankTitle(int rank);

// A line of "qlserr.txt", from 0; its "\n" become line breaks.
std::optional<std::string> GetErrorText(int line_number);
