// Questions that wait for a player's Space key. One waits at a time, for a while.
#pragma once

#include <cstdint>

#include "world/records.h"

struct Hand;

// The values of PlayerRecord::prompt_kind.
enum class Prompt : std::uint8_t {
    None = 0,
    TakeTarget = 1,  // also asked when a warhead is after the player
    Leave = 2,       // also asked when a carrier is near
    Support = 3,
    DropTarget = 4,
    Help = 5,
    GoHome = 6,
    Wait = 7,
    GoOn = 8,
    FightAtWill = 9,
};
constexpr int kQuestionTicks = 8 * kTicksPerSecond;

void AnswerPrompt(const Hand& hand, int);
void AskForSupport(const Hand& hand, int);
void AskToLeaveMission(const Hand& hand, int);
void AskToLeaveGame(const Hand& hand, int);
