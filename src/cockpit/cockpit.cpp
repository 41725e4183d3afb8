/*
 * Clears the pages, the messages and their log in one go.
 */
#include "cockpit/cockpit.h"

#include "cockpit/messages/messages.h"
#include "cockpit/pages/pages.h"
#include "player/reports.h"

void ResetCockpit()
{
    ResetPages();
    ClearAllMessages();
    ResetMessageLog();
}
