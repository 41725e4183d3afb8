// One model by itself, turned and lit as a screen of the menus wants it. All models are shown at
// the same size.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/vec3.h"

struct ViewerPose {
    float pitch = 0, heading = 0, roll = 0;  // degrees
    Vector32 position{};                     // from the middle of the picture
    Vector32 light{1, 1, 1};                 // the way to it
    std::uint8_t markings = 0;
};

bool LoadViewerModel(std::string_view file);  // false: the model before stays
const std::string& GetViewerModel();          // its file; empty: none
int GetViewerModelScale();                    // how long it is, in metres

// On what the menus are drawing on.
void DrawViewerModel(const ViewerPose& pose, int x, int y, int width, int height);
