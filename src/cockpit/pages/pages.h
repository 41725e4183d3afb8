// This header joins the panel to the display pages and the messages. Pages and messages are painted
// into a buffer of the view's size whenever something in them changes, and copied onto every
// frame's scene; the colour of the empty sky is see-through there. player/pages.h says which pages
// are open.
//
// The panel decides where pages lie, and when to call the functions below. The pages decide what
// they say, how they look and what their keys do.
#pragma once

#include "cockpit/cockpit_files.h"
#include "render/draw_target.h"

// ---- What the panel offers (cockpit/views.cpp)

// Returns element 0 to 143 of the current view's bank.
PanelElement GetPanelElement(int number);

// Of these elements only the place is used, unless a comment names more.
enum PageElement : int {
    kMessageLineElement = 117,
    kNoticeElement = 118,
    kChatElement = 119,
    kRosterElement = 130,   // on the map also the size of the own roster
    kMapPageElement = 131,  // the place of all other pages on the map
    kGoalsElement = 132,
    kDamageElement = 133,
    kScoreboardElement = 134,
    kStatusLineElement = 126,  // also its size
};

// ---- What the panel calls

void ResetPages();      // Closes all pages and clears the buffer, at the start of a flight.
void RedrawDisplays();  // Paints the open pages that are due into the buffer.
// messages/message_view.cpp: Draws the name of the player's own craft, in the two cockpit views.
void DrawStatusLine();
void ForgetDisplays();  // Has every open page painted anew, after a new layout.
// Tells whether the view shows the page; an open page is not shown where pages are not painted.
bool IsPageShown(int page);
void BlitDisplayAreas();  // Copies the open pages onto the frame's scene.

// Returns the buffer. Its lines above the message area are free for small parts of instruments.
DrawTarget GetPageTarget();
