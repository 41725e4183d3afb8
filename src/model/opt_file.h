// The ".opt" files that models are kept in: the tree of nodes as it once lay in memory, with every
// address counted from the stored place of the whole. There are three layouts; the two older ones
// are only read, and their models have yet to be upgraded.
#pragma once

#include "model/model.h"

enum class OptLayout : std::int32_t {
    Oldest = 0,     // faces without indexes of normals
    Previous = -1,  // points belong to single levels of detail
    Current = -2,   // every component has one list of points
};

struct OptModel {
    OptLayout layout;
    std::unique_ptr<Model> model;  // not finished
};

// Throws ModelError for anything that is not whole.
OptModel ReadOptModel(std::span<const std::uint8_t> file);

// Never in the oldest layout.
std::vector<std::uint8_t> WriteOptModel(const Model& model, OptLayout layout = OptLayout::Current);

// Turns a model of an older layout into what the next one has: every component gets one list each
// of points, texture points and normals for all its levels, and faces that are always drawn
// together become one list. Nothing changes in a model that has all this.
void ConvertModel(Model& model);
