// The films of a campaign, and how several players watch them in step: a film runs on until all
// have skipped it or seen its end, and the host says when that is.
#pragma once

#include <cstdint>

#include "frontend/shared/lobby_send.h"
#include "frontend/ui/list_files.h"

// Plays the films of the current campaign mission, if it has any. Returns false when the player of
// an open game has given up waiting, or was told that a film cannot be shown; the caller then has
// to leave the game.
bool PlayMissionCutscene(CutsceneStage stage);

// Applies a MovieState message. Returns false when its sender may not say it.
bool TakeMovieWord(std::int32_t from, MovieWord word, std::int32_t player);
