// Between the panel and what it shows in words. The display pages and the messages are painted into
// a buffer of the view's size whenever something in them changes, and copied onto every frame's
// scene; the colour of the empty sky is see-through there. Which pages are open stands in
// player/pages.h.
//
// The panel knows the places, and calls the functions below at its time. What is said, how it is
// painted and what the pages' keys do is the pages' own.
#pragma once

#include "cockpit/cockpit_files.h"
#include "render/draw_target.h"
#include "render/flight_display.h"

// ---- From the panel

// One of the current view's bank, 0 to 143.
PanelElement GetPanelElement(int number);

enum PageElement : int {  // only the last uses more than the place
    kMessageLineElement = 117,
    kNoticeElement = 118,
    kChatElement = 119,
    kRosterElement = 130,   // on the map also the size of the own roster: field 8 and 10
    kMapPageElement = 131,  // of all other pages there
    kGoalsElement = 132,
    kDamageElement = 133,
    kScoreboardElement = 134,
    kStatusLineElement = 126,  // field 8 width, field 10 height
};

// ---- For the panel

void RedrawDisplays();    // with the instruments of every view: paints what has changed
void DrawStatusLine();    // the same in views 0 and 19, on the draw target: the player's own craft
void ForgetDisplays();    // after a new layout: every open page is painted anew
void BlitDisplayAreas();  // with every frame's scene

// The buffer itself. Its lines above the message area are free for small parts of instruments.
DrawTarget GetPageTarget();
