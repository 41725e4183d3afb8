// What the cockpit will show of the simulation's reports: messages and instruments.
#include "player/reports.h"

void ShowFlightMessage(int, int, const MessageArguments&, MessageOrigin) {}
void ShowCraftMessage(int, int) {}
void ShowCraftEventMessage(int, int) {}
bool ShowFlightGroupEventMessage(int, int, int, bool)
{
    return false;
}
void ShowCraftGoesHome(int) {}
void ShowBoarding(int, int) {}
void ShowOwnCraftMessage(int) {}
void ShowFlightGroupRelation(int, int) {}
void AnnouncePlayerDone(int, int) {}
void ClearMessageQueue() {}
bool IsPriorityMessageShown(int)
{
    return false;
}
bool IsMessageQueued(int)
{
    return false;
}
void AgeMessageSlots() {}
void UpdateMessageArea() {}
void RefreshSystemLights() {}
void RefreshStatusLine() {}
void RefreshTargetDisplay() {}
void RefreshCockpitLayout(int) {}
void NoteCockpitView(int, int) {}
void NoteShieldHit(int) {}
std::string_view FormatCraftName(int)
{
    return {};
}
void ShowTargetDescription(int, int) {}
void ResetMessageArea() {}

// Stand-ins: a real definition takes the place of its stand-in by itself.
#include "cockpit/cockpit.h"
#include "render/flight_display.h"
#include "render/pixel_draw.h"
#include "render/text_output.h"

[[gnu::weak]] void ResetCockpit() {}
[[gnu::weak]] bool message_log_on = false;
[[gnu::weak]] void WriteMessageLog() {}
[[gnu::weak]] void DrawMessageFrame() {}
// Without instruments there is nothing but the sky under the scene.
[[gnu::weak]] void DrawCockpit(int)
{
    const TextStateScope text;
    SetClipRect(0, 0, -1, -1);
    text_state.back_color = flight_display.background_index;
    FillClipWindow();
}
[[gnu::weak]] void DrawTargetCamera(int) {}
[[gnu::weak]] void BlitDisplayAreas() {}
