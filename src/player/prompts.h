// Questions that wait for a player's Space key. One waits at a time, for a while.
#pragma once

#include <cstdint>

struct Hand;

enum class Prompt : std::uint8_t {  // prompt_kind in his record
    None = 0,
    TakeTarget = 1,  // also: a warhead is after him
    Leave = 2,       // also: a carrier is near
    Support = 3,
    DropTarget = 4,
    Help = 5,
    GoHome = 6,
    Wait = 7,
    GoOn = 8,
    FightAtWill = 9,
};
constexpr int kQuestionTicks = 1888;

void AnswerPrompt(const Hand& hand, int);
void AskForSupport(const Hand& hand, int);
void AskToLeaveMission(const Hand& hand, int);
void AskToLeaveGame(const Hand& hand, int);
