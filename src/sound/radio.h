// The radio speaks one line at a time, in the order in which they were asked for. A message may
// have several lines, which are dropped together.
#pragma once

#include <cstdint>

#include "world/records.h"

enum class LineSource : std::uint8_t { Effect, Wingman, Officer, Commander };

struct VoiceMessage {
    int slot = 0;
    LineSource source = LineSource::Effect;
    std::uint8_t kind = 0;         // An officer's line about a craft has kPilotSpeaker.
    bool continues = false;        // The line belongs to the one before it.
    std::uint16_t craft = kNoRow;  // the serial of the craft that it is about
};
bool QueueLine(const VoiceMessage& line);  // Returns false if the line will not be heard.
bool IsVoiceQueueEmpty();

// ---- radio_lines.cpp

void ForgetSaidLines();
int RandomBelow(int n);  // Draws from this machine's own generator, not from the world's.
