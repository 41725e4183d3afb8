// The compiler of the file that holds the pilots' plans. The way into it is LoadPlans (pilots.h).
#pragma once

#include <optional>
#include <string_view>

// Returns the code of an order by its name in the plan language, or nothing if there is none.
std::optional<int> FindOrderName(std::string_view name);
