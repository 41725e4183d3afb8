// How far a player's jump into hyperspace has come: the values of PlayerRecord::hyperspace_stage.
#pragma once

#include <cstdint>

enum JumpStage : std::uint8_t { kNoJump, kLevelling, kJumping };

// From this tick of the jump on, the player sees the craft from outside.
constexpr int kLeftBehind = 531;
