// Builds a model from a parsed ".iv" scene: cuts its polygons into faces, and works out their
// edges, normals and texture axes.
#pragma once

#include "model/inventor.h"

// Throws ModelError where the scene asks for points that it does not have.
std::unique_ptr<Model> BuildModelFromInventor(const std::vector<InventorNode>& scene);
