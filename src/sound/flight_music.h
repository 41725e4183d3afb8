// The part of the flight's music that runs between two steps of the world. A step only chooses the
// next track (UpdateMusicCue), because it must not open a file.
#pragma once

// Begins the track that UpdateMusicCue has chosen, if there is one.
void PlayDueMusic();
