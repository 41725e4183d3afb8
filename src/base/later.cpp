// Comes within this piece of work: texts of the menus and the palette.
#include "base/palette.h"
#include "base/text_table.h"

void LoadFrontTexts(std::string_view) {}
void FreeFrontTexts() {}
const char* GetFrontText(int)
{
    return "No text.";
}
std::optional<std::string> GetErrorText(int)
{
    return {};
}

Palette game_palette;
HicolorTable hicolor_table;
std::uint32_t brightness_factor = 256;
void SetGamePaletteEntries(std::span<const PaletteColor>, int) {}
void ApplyPalette() {}
