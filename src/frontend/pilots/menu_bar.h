// The buttons along the top of every screen: the only way between the front end's activities, and
// out of the program.
#pragma once

enum class MenuBar {
    Home,   // and the screens before a game: leaving needs no word to anybody
    Setup,  // a game is being set up: leaving it tells the other players
    Settings,
    Review,
    Debriefing,
};

// Call it after the screen's own content. Returns true when the player has confirmed leaving the
// program. It may also switch the screen, or open and close the settings and the craft review.
bool DrawMainMenuBar(MenuBar bar);

// Draws the leave button of the settings and of the review. True when it was pressed, or when the
// screen below has to react to another player.
bool MustClosePopup();
