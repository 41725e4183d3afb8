// What the lowest layers ask of whoever shows the game: the flight engine's boxes, or a test.
#pragma once

#include <string_view>

#include "base/palette.h"

// Tells the player that a file which the game needs is missing or unreadable. Returns true when the
// player wants to try again.
bool AskToRetryFile(std::string_view name, std::string_view fault);

// Tells the player that a file cannot be read or written, or is damaged. The program goes on.
void ReportFileFault(std::string_view fault);

enum class FatalText { Memory = 0, DataFile = 1, TextTable = 2, TextEntry = 3 };
// Shows why and ends the program with exit status 1 + the text's number.
[[noreturn]] void FatalError(FatalText text, std::string_view detail = {});

// Sets the colours of an 8-bit display. A 16-bit display ignores them.
void SetDisplayPalette(const Palette& palette);
