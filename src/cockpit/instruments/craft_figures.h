// How a craft is doing, as instruments and pages show it.
#pragma once

int GetShieldPercent(int row);  // of both sides; 200: as full as they can be
int GetHullPercent(int row);    // 0 for a craft that is going down
