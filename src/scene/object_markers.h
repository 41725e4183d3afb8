// Squares around objects in the scene: other players' craft, and whoever leads in a game of teams.
#pragma once

constexpr int kTargetMarkerColor = 59;  // an entry of the game palette

void DrawObjectMarkers();  // around the craft of other players
// Corners around an object, or around one component of it.
void DrawObjectMarker(int row, int component, int color);

int GetObjectSide(int row);
int GetSideColor(int side);
