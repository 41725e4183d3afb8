// What lies infinitely far away: the mission's suns, planets and clouds, and the stars.
#pragma once

void DrawBackdropStars();  // the pictures
void DrawPointStars();     // where nothing but the empty sky has been drawn
