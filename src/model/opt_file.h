// The ".opt" files that models are kept in: the tree of nodes as it once lay in memory, with the
// address at which it began. There are three layouts; a model that is read from one of the two
// older ones has yet to be upgraded.
#pragma once

#include "model/model.h"

enum class OptLayout : std::int32_t {
    Oldest = 0,     // faces without indexes of normals
    Previous = -1,  // points belong to single levels of detail
    Current = -2,   // every component has one list of points
};

struct OptModel {
    OptLayout layout;
    std::unique_ptr<Model> model;  // FinishModel has not run on it yet.
};

// Reads a file of any layout. Throws ModelError if it is cut short or damaged.
OptModel ReadOptModel(std::span<const std::uint8_t> file);

// Returns the bytes of a model's file. The oldest layout cannot be written.
std::vector<std::uint8_t> WriteOptModel(const Model& model, OptLayout layout = OptLayout::Current);

// model_upgrade.cpp: Upgrades a model of an older layout: every component gets one list each
// of points, texture points and normals for all its levels, and faces that are always drawn
// together become one list. Nothing changes in a model that has all this.
void UpgradeModel(Model& model);
