// What the simulation wishes from this machine's display (world/reports.h) is done between two
// steps.
#pragma once

void ServeWishes();
