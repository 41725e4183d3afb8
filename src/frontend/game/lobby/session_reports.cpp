// What the menus show and do for the session (net/reports.h).
#include "base/text_table.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/front_state.h"
#include "frontend/ui/launch_options.h"
#include "frontend/ui/screen_parts.h"
#include "net/reports.h"
#include "platform/instance.h"
#include "platform/window.h"
#include "profile/pilot_files.h"

void ReportSessionFault(SessionFault fault)
{
    const auto reason = GetErrorText(static_cast<int>(fault));
    // A fault with a text of its own is shown as a notice. NoConnection, and faults whose text is
    // missing or empty, get the warning box below.
    if (fault != SessionFault::NoConnection && reason && !reason->empty())
        return ShowNotice(*reason);
    ShowWarningBox(GetErrorText(static_cast<int>(SessionFault::NoConnection))
                       .value_or("WARNING:  Connection failure!\n\nMake sure your network\n"
                                 "settings are properly configured\n"
                                 "for this type of network game.\n\nPress Enter to continue."));
}

// Handles all waiting window events, then reads keys until none is left or one is Escape, which
// gives up the call. Other keys read here are used up.
bool GoOnCalling()
{
    while (const auto event = GetMainWindow().Poll()) HandleFrontEvent(*event);
    while (const int key = ReadFrontKey())
        if (key == kEscape) return false;
    return !IsFrontEndClosing();
}

// The menus end as if the window were closed, and the program starts again once they have.
void ReportUnansweredClose(bool quiet)
{
    if (IsFrontEndClosing()) return;
    // The pilot and configuration are saved before the front end closes, and a quiet close ends
    // without a restart.
    SavePilotAndConfig();
    CloseFrontEnd();
    if (quiet) return;
    std::vector<std::string> words{"skipintro"};
    // Passed on so that a windowed game comes back in a window.
    if (launch_options.windowed) words.push_back("nofullscreen");
    platform::AskForRestart(words);
}
