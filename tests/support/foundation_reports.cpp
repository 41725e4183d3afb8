// The answers of tests without a flight engine: no second try, and a fatal error throws.
#include <stdexcept>
#include <string>

#include "base/reports.h"

bool AskToRetryFile(std::string_view, std::string_view)
{
    return false;
}

void FatalError(FatalText, std::string_view detail)
{
    throw std::runtime_error(std::string(detail));
}
