// What the lowest layers ask of whoever shows the game: the flight engine's boxes, or a test.
#pragma once

#include <string_view>

#include "base/palette.h"

// A data file that the game cannot do without is missing or unreadable. True: try again.
bool AskToRetryFile(std::string_view name, std::string_view fault);

// Tells the player that a file cannot be read or written, or is damaged. The program goes on.
void ReportFileFault(std::string_view fault);

enum class FatalText { Memory = 0, DataFile = 1, TextTable = 2, TextEntry = 3 };
// Shows why and ends the program with exit status 1 + the text's number.
[[noreturn]] void FatalError(FatalText text, std::string_view detail = {});

// The colours of an 8-bit display from now on; with 16 bits they change nothing.
void SetDisplayPalette(const Palette& palette);
