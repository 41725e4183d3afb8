// The simulation only notes what it wishes from this machine's display (world/reports.h). The frame
// loop serves those wishes between two steps.
#pragma once

void ServeWishes();
