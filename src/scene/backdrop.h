// What lies infinitely far away: the mission's suns, planets and clouds, and the stars.
#pragma once

void DrawBackdropPictures();  // Draws the mission's pictures of suns, planets and clouds.
void DrawPointStars();        // Draws the stars on those pixels that still show the empty sky.
