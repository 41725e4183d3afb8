// Squares around objects in the scene: other players' craft, and whoever leads in a game of teams.
#pragma once

constexpr int kTargetMarkerColor = 59;  // an entry of the game palette

void DrawObjectMarkers();  // Marks other players' craft, and a melee's leaders and comrades.
// Draws four corners around one component of an object, or with kNoRow around all of it.
void DrawObjectMarker(int row, int component, int color);

int GetObjectSide(int row);
int GetSideColor(int side);  // Returns an entry of the game palette.
