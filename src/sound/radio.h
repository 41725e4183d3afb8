// The radio speaks one line at a time, in the order in which they were asked for. A message may
// have several lines, which are dropped together.
#pragma once

#include <cstdint>

#include "world/records.h"

enum class LineSource : std::uint8_t { Effect, Wingman, Officer, Commander };

struct VoiceMessage {
    int slot = 0;
    LineSource source = LineSource::Effect;
    std::uint8_t kind = 0;         // of an officer's line: kPilotSpeaker when it is about a craft
    bool continues = false;        // belongs to the line before it
    std::uint16_t craft = kNoRow;  // the serial of whom it is about
};
bool QueueLine(const VoiceMessage& line);  // false: it will not be heard
bool IsVoiceQueueEmpty();

void ForgetSaidLines();
int RandomBelow(int n);  // for this machine alone
