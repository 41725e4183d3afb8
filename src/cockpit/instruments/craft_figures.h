// The shields and the hull of any craft in per cent, as instruments and pages show them.
#pragma once

int GetShieldPercent(int row);  // Averages front and rear; fully charged shields read 200.
int GetHullPercent(int row);    // A craft that is going down reads 0, any other at least 1.
