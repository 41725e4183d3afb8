/*
 * Loads the colours, fonts, icons, sounds and images of a flight and frees them again.
 * LoadFlightPalette comes first, since the colour table must fit the palette it sets.
 * InitFlightGraphics then brings texts and fonts and shows the loading screen, and
 * LoadMissionGraphics follows with the colour table and the craft. On an 8-bit display that table
 * is handed on through texture_options, so it has to be filled before models and images are
 * loaded.
 */
#include "shell/flight_graphics.h"

#include <algorithm>
#include <iostream>
#include <string>
#include <vector>

#include "base/data_file.h"
#include "base/palette.h"
#include "cockpit/cockpit.h"
#include "cockpit/flight_texts.h"
#include "cockpit/panel_numbers.h"
#include "model/texture.h"
#include "platform/derived_files.h"
#include "platform/files.h"
#include "profile/engine_options.h"
#include "profile/pilot_record.h"
#include "render/draw_target.h"
#include "render/flight_display.h"
#include "render/pixel_draw.h"
#include "render/scene_renderer.h"
#include "render/text_output.h"
#include "render/type_images.h"
#include "scene/map_labels.h"
#include "shell/engine_texts.h"
#include "sound/flight_sound.h"
#include "sound/sound_slots.h"
#include "world/mission/mission_setup.h"
#include "world/objects/type_models.h"
#include "world/reports.h"

namespace {

// On an 8-bit display: for each 5-6-5 colour the nearest entry of the game palette.
std::vector<std::uint8_t> inverse_colors;

bool IsPalettized()
{
    return flight_display.mode.bytes_per_pixel == 1;
}

// ---- Colours

// "train\\first.zun" has its colours in "train\\first.pal".
std::string GetMissionFile(std::string_view mission, std::string_view ending)
{
    return std::string(mission.substr(0, mission.rfind('.') + 1)) + std::string(ending);
}

constexpr char kStandardPalette[] = "newpal.act";
constexpr std::size_t kColorBytes = 3;

constexpr int kFrom6Bits = 1, kFrom8Bits = 4;  // divide a component, for the palette has 6 bits
std::vector<PaletteColor> ReadColors(std::span<const std::uint8_t> file, int divisor)
{
    constexpr int kBrightest = 63;
    std::vector<PaletteColor> colors;
    const auto part = [&](std::size_t at) {
        // An 8-bit 255 becomes 255 / 4 = 63, the brightest the palette knows. The mask matters for
        // files divided by 1, where a stray 64 would go beyond 6 bits and becomes 0.
        return static_cast<std::uint8_t>(file[at] / divisor & kBrightest);
    };
    // Bytes left over after the last full triple are ignored.
    for (std::size_t at = 0; at + kColorBytes <= file.size(); at += kColorBytes)
        colors.push_back({part(at), part(at + 1), part(at + 2)});
    return colors;
}

// The file has the last entry first, and 8 bits a component.
void LoadStandardPalette()
{
    constexpr std::size_t kSize = kPaletteSize * kColorBytes;
    auto file = ReadWholeFile(kStandardPalette);
    // Only a file of exactly 256 * 3 = 768 bytes gets past this loop, so the colours read from it
    // fill the whole palette.
    while (file.size() != kSize) {
        AskToReadAgain(kStandardPalette, "is no palette of 256 colours");
        file = ReadWholeFile(kStandardPalette);
    }
    auto colors = ReadColors(file, kFrom8Bits);
    std::ranges::reverse(colors);
    SetGamePaletteEntries(colors, 0);
}

// On an 8-bit display a mission brings its own colours, from kFirstMissionColor on.
void LoadMissionColors(std::string_view mission)
{
    const std::string name = GetMissionFile(mission, "pal");
    const auto file = ReadOptionalFile(name);
    if (!file) return;
    const auto colors = ReadColors(*file, kFrom6Bits);
    // A file with another number of colours is reported and dropped. The standard colours then
    // stay in place and the flight goes on.
    if (colors.size() == game_palette.size() - kFirstMissionColor)
        SetGamePaletteEntries(colors, kFirstMissionColor);
    else
        std::cerr << "Dravolis: " << name << " is no palette of 192 colours\n";
}

bool ReadInverseColors(const std::string& name, const std::string& palette)
{
    constexpr std::size_t kSize = 65536;
    // A table that no longer fits its palette counts as absent, and so does one that lacks an
    // entry for any of the 65536 values a 5-6-5 colour can have.
    if (!platform::IsDerivedFileCurrent(name, palette)) return false;
    auto colors = platform::ReadFile(name);
    if (!colors || colors->size() != kSize) return false;
    inverse_colors = std::move(*colors);
    return true;
}

// Reads the table from the file that fits the mission's palette, or else makes it and keeps it.
void LoadInverseColors(std::string_view mission)
{
    const std::string palette = GetMissionFile(mission, "pal");
    const std::string name = GetMissionFile(mission, "inv");
    if (ReadInverseColors(name, palette)) return;
    // A mission without a palette file keeps the standard colours, so the table made for those
    // serves it as well.
    if (!platform::FindFile(palette) && ReadInverseColors("newpal.inv", kStandardPalette)) return;
    inverse_colors = BuildRgb565Map(game_palette, kFirstMissionColor, kPaletteSize);
    platform::WriteDerivedFile(name, inverse_colors, palette);
}

}  // namespace

void LoadFlightPalette(std::string_view mission)
{
    // The standard colours go in first, because a mission replaces only the entries from
    // kFirstMissionColor on.
    LoadStandardPalette();
    if (IsPalettized()) LoadMissionColors(mission);
    ApplyPalette();
}

// ---- Texts, fonts, icons and the loading screen

namespace {

void LoadFont(FontSize size, std::string_view file)
{
    while (!LoadFlightFont(size, ReadWholeFile(file)))
        AskToReadAgain(file, "is no font of its size, or damaged");
}

void LoadMapIcons(std::string_view file)
{
    // The list is assigned inside the test, so map_icons holds what was read last, and the loop
    // ends only when that has enough icons for all blocks.
    while (std::ssize(map_icons = ReadRecordList(file)) < kIconBlocks * kIconsInBlock)
        AskToReadAgain(file, "has too few icons");
}

EngineText FindLoadingText()
{
    switch (pilot.selection.game_type) {
        case GameType::Training:
            return pilot.selection.sequence_flag == 1 ? EngineText::LoadingCampaign
                                                      : EngineText::LoadingTraining;
        case GameType::Melee:
        case GameType::Tournament:
            return EngineText::LoadingMelee;
        case GameType::Campaign:
            return EngineText::LoadingCampaign;
        default:
            return EngineText::LoadingCombat;
    }
}

void ShowNoHardwareNotice()
{
    constexpr int kNoticeColor = 54;
    SetTextColor(kNoticeColor);
    SetTextPos(0, draw_target.height / 2 + 8 * text_state.font->line_height);
    DrawStringCentered(GetEngineText(EngineText::NoHardware));
}

void ShowLoadingScreen()
{
    constexpr int kTitleColor = 250;
    const FlightTargetScope target(FlightBuffer::View);
    ClearScreen();
    SetClipRect(0, 0, draw_target.width, draw_target.height);
    SetTextBackColor(0);
    SetTextColor(kTitleColor);
    SetTextPos(0, draw_target.height / 2 - 3 * text_state.font->line_height);
    DrawStringCentered(GetEngineText(FindLoadingText()));
    // The display has been opened by now, so hardware_3d tells what came of the wish. The notice
    // is for a player who asked for 3-D hardware and did not get it.
    if (flight_display.asked_hardware_3d && !flight_display.hardware_3d) ShowNoHardwareNotice();
    CopyViewToBackBuffer();
    PresentFrame();
}

void LoadEffects()
{
    if (!engine_options.sound_effects_on) return;
    LoadSoundList("wave\\SFXBLAST.LST", kEffectSlots);
}

}  // namespace

void InitFlightGraphics()
{
    LoadStringTable();
    LoadFont(FontSize::Small, "MICRO32.FNT");
    LoadFont(FontSize::Middle, "MICRO48.FNT");
    if (GetViewSize() != kNarrowView) LoadFont(FontSize::Large, "MICRO64.FNT");
    // The reset comes before the choice of the reading font, which it would otherwise undo.
    text_state = {};
    SetTextFont(kReadingFont);
    // Shown as soon as texts and fonts are there, so that the player sees it while icons, effects,
    // models and sprites are still loading.
    ShowLoadingScreen();
    LoadMapIcons(GetViewSize() == kWideView ? "RESOURCE\\icons640.ico" : "RESOURCE\\mapicons.ico");
    LoadEffects();
}

// ---- Models and sprites

namespace {

void LoadCraftGraphics()
{
    // The options hold a bare pointer into inverse_colors. It is good only as long as that vector
    // is not refilled or cleared, so a new table calls for new options.
    texture_options = {flight_display.mode.bytes_per_pixel * 8, engine_options.fine_textures,
                       engine_options.mipmaps_on, inverse_colors.data()};
    LoadNeededModels();
    AllocSceneBuffers();
    const int columns = GetViewSize() == kNarrowView ? 320 : 640;
    for (const NeededGraphics& graphics : FindNeededGraphics(columns)) {
        // Models are left to LoadNeededModels above. Each image that remains counts as one step of
        // the loading bar.
        if (graphics.is_model) continue;
        StepLoadingBar();
        LoadTypeImage(graphics.file, graphics.types);
    }
}

}  // namespace

void LoadMissionGraphics(std::string_view mission)
{
    if (IsPalettized()) LoadInverseColors(mission);
    LoadCraftGraphics();
    constexpr PaletteColor kSky{0, 0, 2};
    // The search covers the whole palette, so a mission's own colours can supply the background
    // too.
    flight_display.background_index = NearestPaletteIndex(kSky, game_palette, 0, kPaletteSize);
}

void LoadMissingGraphics()
{
    // LoadCraftGraphics takes the colour table as it stands, so on an 8-bit display
    // LoadMissionGraphics must have filled it before.
    if (MarkNeededTypes()) LoadCraftGraphics();
}

void FreeFlightGraphics()
{
    ReleaseAllSamples();
    FreeFlightFonts();
    FreeCockpit();
    FreeTypeGraphics();
    map_icons = {};
    inverse_colors = {};
    texture_options = {};
}
