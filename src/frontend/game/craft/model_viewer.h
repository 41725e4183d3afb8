// One model by itself, turned and lit as a screen of the menus wants it. All models are shown at
// the same size.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/fixmath.h"

struct ViewerPose {
    float pitch = 0, heading = 0, roll = 0;  // degrees
    Vector32 position{};                     // to the right, away from the eye, up
    Vector32 light{1, 1, 1};  // comes from the right, from the eye's side, from above
    std::uint8_t markings = 0;
};

// Returns false when the file cannot be loaded; the previous model then stays.
bool LoadViewerModel(std::string_view file);
// Returns the file of the loaded model, or an empty text.
const std::string& GetViewerModel();
// Returns the model's length in metres.
int GetViewerModelLength();

// Draws the model into the menus' current draw target.
void DrawViewerModel(const ViewerPose& pose, int x, int y, int width, int height);
