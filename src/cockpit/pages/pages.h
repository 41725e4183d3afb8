// How the panel shows the display pages and the messages. They are painted into a buffer of the
// view's size whenever something in them changes, and copied onto every frame's scene; the colour
// of the empty sky is see-through there. player/pages.h says which pages are open.
#pragma once

#include "render/draw_target.h"

// Elements by their number within a bank (panel.h). They give the places to which pages and
// messages are copied.
enum PageElement : int {
    kMessageLineElement = 117,
    kNoticeElement = 118,
    kChatElement = 119,
    kRosterElement = 130,   // on the map also the size of the own roster
    kMapPageElement = 131,  // for all other pages on the map
    kGoalsElement = 132,
    kDamageElement = 133,
    kScoreboardElement = 134,
    kOwnNameElement = 126,  // also its size
};

void ResetPages();      // Closes all pages and clears the buffer, at the start of a flight.
void PaintOpenPages();  // Paints the open pages that are due into the buffer.
void ForgetPages();     // Has every open page painted anew on a new panel.
// Tells whether the view shows the page; an open page is not shown where pages are not painted.
bool IsPageShown(int page);
void CopyPagesToScene();  // Copies the open pages onto the frame's scene.

// Returns the buffer. Its lines above the message area are free for small parts of instruments.
DrawTarget GetPageTarget();

// messages/message_view.cpp: Draws the name of the player's own craft, in the two cockpit views.
// The option tick_counter puts frame rates in its place.
void DrawOwnCraftName();
