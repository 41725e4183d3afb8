// What the lowest layers reported in a test.
#pragma once

#include <string>
#include <vector>

#include "base/palette.h"

extern std::vector<std::string> file_faults, session_faults;
extern Palette display_palette;
