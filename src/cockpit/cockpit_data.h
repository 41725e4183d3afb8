// The cockpit that the local player sits in: its views, the places and pictures of its instruments.
// It is read when he sees it for the first time, and when he changes to a craft with another one.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/handles.h"
#include "base/palette.h"
#include "cockpit/cockpit_files.h"

struct ViewArt {
    std::vector<std::uint8_t> painting, mask;
    std::vector<PaletteColor> colors;  // entries of the game palette, from 0 on
};

struct CockpitData {
    std::string name;  // empty: none is loaded
    std::array<CockpitView, kCockpitViews> views{};
    std::array<PanelElement, kPanelElements> elements{};
    std::vector<std::vector<std::uint8_t>> images;
    std::array<std::vector<std::uint8_t>, kPanelElements / kElementBank> target_masks;  // by bank
    std::array<Handle, kCockpitViews> art{};  // the ViewArt of each view that has been read
};
extern CockpitData cockpit;

void LoadCockpit(std::string_view name);  // a craft type's; nothing when it is there already
void UnloadCockpit();
int GetArtView(int view);  // the view whose art it shows, mostly itself
const ViewArt& GetViewArt(int view);
std::span<const std::uint8_t> GetPanelImage(int number);  // an unknown one draws nothing
