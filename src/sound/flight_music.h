// Begins the track that UpdateMusicCue has chosen: a file is opened for it, which a step must not
// do.
#pragma once

void PlayDueMusic();
