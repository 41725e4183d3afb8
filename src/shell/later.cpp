// What the flight's frame loop will serve of the simulation's wishes, and its boxes.
#include <cstdio>
#include <cstdlib>
#include <string>

#include "base/reports.h"
#include "world/reports.h"

void WishFor(FlightWish) {}
void StepLoadingBar() {}

bool AskToRetryFile(std::string_view, std::string_view)
{
    return false;
}

void FatalError(FatalText text, std::string_view detail)
{
    std::fprintf(stderr, "%s\n", std::string(detail).c_str());
    std::exit(1 + static_cast<int>(text));
}

