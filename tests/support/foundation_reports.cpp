// The answers of tests without menus and without a flight engine: no second try, and a fatal error
// throws.
#include "support/foundation_reports.h"

#include <stdexcept>

#include "base/reports.h"
#include "profile/reports.h"

std::vector<std::string> file_faults;
SessionReports session_reports;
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

void ReportSessionFault(SessionFault fault)
{
    session_reports.faults.push_back(fault);
}

void ReportUnansweredClose(bool quiet)
{
    session_reports.unanswered_closes.push_back(quiet);
}

bool GoOnCalling()
{
    return !session_reports.gives_up;
}

bool GoOnWaiting()
{
    return true;
}

std::int32_t TellMissionClock()
{
    return 0;
}
