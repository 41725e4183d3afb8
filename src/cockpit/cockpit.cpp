#include "cockpit/cockpit.h"

#include "cockpit/messages/messages.h"
#include "cockpit/pages/page_painting.h"
#include "player/reports.h"

void ResetCockpit()
{
    ResetPages();
    SetupMessageArea();
    ResetMessageLog();
}
