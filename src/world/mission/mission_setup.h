// From a mission file to an empty world that is ready for its first craft.
#pragma once

#include <string>
#include <string_view>

// Loads the file and fits the mission to the launch; the world is empty then, its clock at 0. With
// `seats_by_number` seats are given out by their numbers, not by the launch screen. Returns an
// empty string, or what is wrong with the file.
std::string SetupMission(std::string_view name, bool seats_by_number = false);

// Marks the types of all groups' craft as needed. Returns true when some were not needed before,
// and so have no model yet.
bool MarkNeededTypes();
