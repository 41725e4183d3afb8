// Films on the front end's canvas, with subtitles under them.
#pragma once

#include <string_view>

#include "frontend/ui/rects.h"

enum class MovieResult { Played, Missing, TooLarge, GivenUp };

struct MovieProgress {
    int frame;           // from 0; it counts on after the last one
    bool over;           // the last frame has been shown
    ScreenRect picture;  // the rest of the screen is black
};

// Decides when a film ends that several players watch. Such a film also runs while its window does
// not have the focus.
struct MovieSync {
    // Runs at each key and click. Returns true when the player gives up waiting for the others.
    bool (*take_input)(bool skips, int character);
    // Runs after each frame and may draw. Returns true to end the film.
    bool (*after_frame)(const MovieProgress& progress);
};

// Without `sync` the film runs until its end, a key or a click, and a missing one brings the
// question whether to try again. With `sync` a stand-in takes the place of a missing film.
MovieResult PlayMovie(std::string_view name, const MovieSync* sync = nullptr);
// Plays a film between two frames of a screen, which must then draw its background again. The
// menus' music pauses.
MovieResult PlayMovieBetweenScreens(std::string_view name, const MovieSync* sync = nullptr);

// The first screen of an ordinary start plays the opening film and goes on to the credits.
void InitOpeningScreen();
bool RunOpeningScreen(int frame);
