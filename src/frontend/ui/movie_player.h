// Films on the front end's canvas, with subtitles under them.
#pragma once

#include <string_view>

enum class MovieResult { Played, Missing, TooLarge };

// Until its end, a key or a click. A missing film brings the question whether to try again.
MovieResult PlayMovie(std::string_view name);
// From a screen, which has to draw its background again. The menus' music waits.
MovieResult PlayMovieBetweenScreens(std::string_view name);

// The first screen of an ordinary start: the opening film, then the credits.
void InitOpeningScreen();
bool RunOpeningScreen(int frame);
