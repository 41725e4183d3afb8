// The cockpit that the local player sits in: its views, the places and pictures of its instruments.
// It is read when it is first shown, and again when the player takes a craft with another cockpit.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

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
    std::array<std::unique_ptr<ViewArt>, kCockpitViews> art;  // of the views shown so far
};
extern CockpitData cockpit;

// Reads the cockpit that a craft type names, unless it is loaded already.
void LoadCockpit(std::string_view name);
void UnloadCockpit();
// Returns the view whose art this view shows; most views show their own.
int GetArtView(int view);
const ViewArt& GetViewArt(int view);
// Returns a picture of the ".PNL" file, or an empty one for an unknown number.
std::span<const std::uint8_t> GetPanelImage(int number);
