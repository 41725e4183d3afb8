// The answers of tests without menus and without a flight engine: no second try, and a fatal error
// throws.
#include "support/foundation_reports.h"

#include <stdexcept>

#include "base/reports.h"
#include "net/reports.h"
#include "profile/reports.h"

std::vector<std::string> file_faults, session_faults;
Palette display_palette;

bool AskToRetryFile(std::string_view, std::string_view)
{
    return false;
}

void FatalError(FatalText, std::string_view detail)
{
    throw std::runtime_error(std::string(detail));
}

void SetDisplayPalette(const Palette& palette)
{
    display_palette = palette;
}

void ReportFileFault(std::string_view text)
{
    file_faults.emplace_back(text);
}

void SelectFirstMissions() {}

void ReportSessionFault(std::string_view text)
{
    session_faults.emplace_back(text);
}

bool GoOnWaiting()
{
    return true;
}

std::int32_t TellMissionClock()
{
    return 0;
}
