// Builds a model from the scene that a person wrote.
#pragma once

#include "model/inventor.h"

// Throws ModelError where the scene asks for points that it does not have.
std::unique_ptr<Model> BuildModelFromInventor(const std::vector<InventorNode>& scene);
