#include "cockpit/cockpit.h"

#include "cockpit/messages.h"
#include "cockpit/page_painting.h"
#include "player/reports.h"

void ResetCockpit()
{
    ResetPages();
    ResetMessageArea();
    ResetMessageLog();
}
