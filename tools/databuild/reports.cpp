// What the game's code reports to whoever shows it: the builder shows nothing.
#include "base/reports.h"

#include "base/palette.h"

void SetDisplayPalette(const Palette&) {}
