// The models and pictures that a mission needs, as the graphics lists name them. The simulation
// loads the models alone: without them nothing could be hit.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "base/handles.h"

struct NeededGraphics {
    std::string file;
    bool is_model;           // else a set of images
    std::vector<int> types;  // the object types that it shows
};
// Lists what is always needed and what the mission's craft are marked for. The lists for screens of
// 320 and of 640 columns name smaller and larger images, but the same models.
std::vector<NeededGraphics> FindNeededGraphics(int columns);

// Makes a model or an image set the graphics of these types, which own it together from now on.
void SetTypeGraphics(std::span<const int> types, Handle graphics);
void FreeTypeGraphics();

// Frees the graphics of all types, loads the models that the mission needs, and puts their geometry
// into the type tables.
void LoadNeededModels();
