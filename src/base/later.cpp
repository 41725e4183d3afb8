// Comes within this piece of work: the palette.
#include "base/palette.h"

Palette game_palette;
HicolorTable hicolor_table;
std::uint32_t brightness_factor = 256;
void SetGamePaletteEntries(std::span<const PaletteColor>, int) {}
void ApplyPalette() {}
