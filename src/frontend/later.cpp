// What the menus will answer once they exist.
#include "profile/reports.h"

void ReportPilotFault(std::string_view) {}
void SelectFirstMissions() {}
