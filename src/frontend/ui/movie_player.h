// Films on the front end's canvas, with subtitles under them.
#pragma once

#include <string_view>

#include "frontend/ui/rects.h"

enum class MovieResult { Played = 0, Missing = 2, TooLarge = 3, GivenUp = 5 };

struct MovieProgress {
    int frame;           // from 0; it counts on behind the last one
    bool over;           // the last frame has been shown
    ScreenRect picture;  // the rest of the screen is black
};

// Decides when a film ends that several players watch. Such a film runs without the focus too.
struct MovieSync {
    bool (*hook)(bool skips, int character);  // with each key or click; true: the player gives up
    bool (*frame)(const MovieProgress& progress);  // may draw; true ends the film
};

// Alone it runs until its end, a key or a click, and a missing film brings the question whether to
// try again. Among several players a stand-in takes the place of a missing one.
MovieResult PlayMovie(std::string_view name, const MovieSync* sync = nullptr);
// From a screen, which has to draw its background again. The menus' music waits.
MovieResult PlayMovieBetweenScreens(std::string_view name, const MovieSync* sync = nullptr);

// The first screen of an ordinary start: the opening film, then the credits.
void InitOpeningScreen();
bool RunOpeningScreen(int frame);
