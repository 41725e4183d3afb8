// The craft that the menus show in space, and what they say about each.
#pragma once

#include <string>
#include <vector>

struct FrontSpecEntry {
    std::string model;  // its file
    int craft_type;
};
std::vector<FrontSpecEntry> LoadFrontSpecList();

struct SpecRecord {
    std::string name, builder, role, description, crew;
};
// Record r describes craft type r + 1. Without the file there are none.
std::vector<SpecRecord> LoadSpecDescriptions();
