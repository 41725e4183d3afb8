// The radio speaks one line at a time, in the order in which they were asked for. A message may
// have several lines, which are dropped together.
#pragma once

#include <cstdint>
#include <optional>

struct VoiceMessage {
    int slot = 0;
    bool continues = false;  // The line belongs to the one before it.
    // The serial of the craft that the officer speaks of. Once it is lost, the line is dropped.
    std::optional<std::uint16_t> craft{};
};
bool QueueLine(const VoiceMessage& line);  // Returns false if the line will not be heard.
bool IsVoiceQueueEmpty();

// ---- radio_lines.cpp

void ForgetSaidLines();
int RandomBelow(int n);  // Draws from this machine's own generator, not from the world's.
