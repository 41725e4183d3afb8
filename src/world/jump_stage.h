// How far a player's jump into hyperspace has come: the values of PlayerRecord::hyperspace_stage.
#pragma once

#include <cstdint>

enum JumpStage : std::uint8_t { kNoJump, kLevelling, kJumping };

// The tick of the jump from which on the player's eye stays behind and sees the craft fly off.
constexpr int kLeftBehind = 531;
