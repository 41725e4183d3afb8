// The films of a campaign, and how several players watch them in step: a film runs on until all
// have skipped it or seen its end, and the host says when that is.
#pragma once

#include <cstdint>

#include "frontend/shared/lobby_send.h"
#include "frontend/ui/list_files.h"

// Plays what belongs to the current campaign mission, which may be nothing. Returns false when the
// player of an open game must leave it, having given up waiting or been told that a film cannot be
// shown.
bool PlayMissionCutscene(CutsceneStage stage);

// False: the sender may not say it.
bool TakeMovieWord(std::int32_t from, MovieWord word, std::int32_t player);
