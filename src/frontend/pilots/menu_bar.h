// The buttons along the top of every screen. They lead to the other activities, and out of the
// program.
#pragma once

enum class MenuBar {
    Home,   // also of the screens before a game, where leaving concerns nobody else
    Setup,  // of the screens that set up a game: whoever leaves tells the other players
    Settings,
    Review,
    Debriefing,
};

// Draws and runs the buttons. Call it after the screen's own content. Returns true when the player
// leaves the program. It may also switch the screen, or open and close the settings and the craft
// review.
bool DoMenuBar(MenuBar bar);

// Runs the leave button of the settings and of the review. Returns true when they must close: the
// button was pressed, or the screen below has to react to another player.
bool DoPopupLeaveButton();
