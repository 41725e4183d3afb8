// What happens when a file is missing or the program cannot go on. Whatever is shown, the standard
// error stream has it too.
#include <cstdlib>
#include <iostream>
#include <string>

#include "base/reports.h"
#include "cockpit/flight_texts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/front_state.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/screen_parts.h"
#include "platform/sound.h"
#include "shell/boxes.h"
#include "shell/flight_window.h"

bool AskToRetryFile(std::string_view name, std::string_view fault)
{
    std::cerr << "Dravolis: " << fault << '\n';
    if (!CanShowFlightBoxes()) return ShowRetryBox(fault);
    while (!IsWindowClosed()) {
        const std::uint8_t key = ShowRetryFailBox(name, fault);
        if (key == 'r' || key == 'R') return true;
        if (key == 'f' || key == 'F') break;
    }
    return false;
}

void ReportFileFault(std::string_view fault)
{
    std::cerr << "Dravolis: " << fault << '\n';
    if (AreMenusShown() && !IsFrontEndClosing() && FindNamedBitmap("dialogbox"))
        ShowNotice(fault);
    else if (CanShowFlightBoxes() && !IsWindowClosed())
        ShowFlightMessageBox(fault);
    else
        ShowWarningBox(fault);
}

void FatalError(FatalText text, std::string_view detail)
{
    const int number = static_cast<int>(text);
    std::string message(GetFlightText(TextSection::Engine, number));  // none before they are read
    if (!message.empty()) message += ' ';
    message += detail;
    std::cerr << "Dravolis: " << message << std::endl;
    if (CanShowFlightBoxes())
        ShowFlightMessageBox(message);
    else if (text != FatalText::DataFile)  // the player was just asked about the file
        ShowWarningBox(message);
    ShutdownFrontEnd();
    platform::CloseSoundDevice();
    std::exit(1 + number);
}
