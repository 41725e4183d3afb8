// The models and pictures that a mission needs, as the graphics lists name them. The simulation
// loads the models alone: without them nothing could be hit.
#pragma once

#include <string>
#include <vector>

struct NeededGraphics {
    std::string file;
    bool is_model;           // else a set of images
    std::vector<int> types;  // the object types that it shows
};
// Of what is always needed and what the mission's craft are marked for. The lists for screens of
// 320 and of 640 columns name smaller and larger images, but the same models.
std::vector<NeededGraphics> FindNeededGraphics(int columns);

// Loads the models of all these types and tells the type tables their measures.
void LoadNeededModels();
