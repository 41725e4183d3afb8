// What the cockpit will show of the simulation's reports: messages and instruments.
#include "player/reports.h"

void RefreshSystemLights() {}
void RefreshTargetDisplay() {}
void RefreshCockpitLayout(int) {}
void NoteCockpitView(int, int) {}
void NoteShieldHit(int) {}

// Stand-ins: a real definition takes the place of its stand-in by itself.
#include "cockpit/cockpit.h"
#include "cockpit/pages.h"
#include "render/flight_display.h"
#include "render/pixel_draw.h"
#include "render/text_output.h"
#include "world/world.h"

// Without instruments there is nothing but the sky under the scene.
[[gnu::weak]] void DrawCockpit(int)
{
    const TextStateScope text;
    SetClipRect(0, 0, -1, -1);
    text_state.back_color = flight_display.background_index;
    FillClipWindow();
    RedrawDisplays();
    DrawStatusLine();
}
[[gnu::weak]] void DrawTargetCamera(int) {}

// Where words stand until the panels are read.
[[gnu::weak]] PanelElement GetPanelElement(int number)
{
    constexpr struct {
        int number;
        PanelElement element;
    } kPlaces[] = {
        {kMessageLineElement, {101, 3, 0, 0, 0, 0}}, {kNoticeElement, {85, 306, 0, 0, 0, 0}},
        {kChatElement, {130, 293, 0, 0, 0, 0}},      {kStatusLineElement, {240, 465, 0, 0, 160, 9}},
        {kRosterElement, {407, 52, 0, 0, 225, 98}},  {kMapPageElement, {405, 368, 0, 0, 0, 0}},
        {kGoalsElement, {8, 52, 0, 0, 0, 0}},        {kDamageElement, {432, 149, 0, 0, 0, 0}},
        {kScoreboardElement, {8, 162, 0, 0, 0, 0}},
    };
    constexpr PanelElement kRosterOnMap = {12, 371, 0, 0, 225, 98};
    const bool on_map = world.players[local_flight.player].map_mode;
    const auto scale = [](std::int16_t size) {
        return static_cast<std::int16_t>(size * flight_display.view_width / 640);
    };
    for (const auto& [place, element] : kPlaces) {
        if (place != number) continue;
        const PanelElement& e = on_map && number == kRosterElement ? kRosterOnMap : element;
        return {scale(e.x), scale(e.y), 0, 0, scale(e.field_8), scale(e.field_10)};
    }
    return {};
}
