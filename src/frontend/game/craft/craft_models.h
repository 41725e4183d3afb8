// The craft that the menus show in space, and what they say about each.
#pragma once

#include <string>
#include <vector>

struct CraftModel {
    std::string file;
    int craft_type;
};
std::vector<CraftModel> LoadCraftModels();

struct CraftDescription {
    std::string name, builder, role, description, crew;
};
// Description d is of craft type d + 1. Without the file there are none.
std::vector<CraftDescription> LoadCraftDescriptions();
