// The pictures of the object types that are drawn as sprites, with their colours as the display has
// them. Loaded for each flight; the type table owns them, and several types may share one.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "render/sprites.h"

struct TypeImage {
    std::vector<SpriteImage> frames;
};

// Returns null if the type is no sprite, or the flight has not loaded it.
const TypeImage* GetTypeImage(int object_type);
void LoadTypeImage(std::string_view file, std::span<const int> types);
