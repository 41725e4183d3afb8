// The vocabulary of the plan language. Each function gives the code of a word, or nothing for a
// word that the language lacks. LoadPlans, the way into the compiler, is declared in pilots.h.
#pragma once

#include <optional>
#include <string_view>

std::optional<int> FindTargetName(std::string_view name);
std::optional<int> FindManoeuvreName(std::string_view name);
std::optional<int> FindOrderName(std::string_view name);
