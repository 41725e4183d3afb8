// Films on the front end's canvas, with subtitles under them.
#pragma once

#include <string_view>

enum class MovieResult { Played, Missing, TooLarge, GivenUp };

// Until its end, a key or a click. Together: all players of the game watch it, and it ends for all
// when the last of them is done.
MovieResult PlayMovie(std::string_view name, bool together = false);

// The first screen of an ordinary start: the opening film, then the credits.
void InitOpeningScreen();
bool RunOpeningScreen(int frame);
