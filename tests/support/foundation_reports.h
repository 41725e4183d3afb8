// What the lowest layers reported in a test.
#pragma once

#include <string>
#include <vector>

#include "base/palette.h"
#include "net/reports.h"

extern std::vector<std::string> file_faults;
extern Palette display_palette;

struct SessionReports {
    std::vector<SessionFault> faults;
    std::vector<bool> unanswered_closes;  // whether each was quiet
    bool gives_up = false;                // the player's answer while a call lasts
};
extern SessionReports session_reports;
