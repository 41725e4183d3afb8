// How far a player's jump into hyperspace has come: the values of PlayerRecord::hyperspace_stage.
#pragma once

#include <cstdint>

enum JumpStage : std::uint8_t { kNoJump, kLevelling, kJumping };
