// What players say to each other. A line is typed into the sender's record by the keys that every
// machine applies, so it needs no message of its own to reach the others.
#pragma once

struct Hand;

void BeginChatLine(const Hand& hand, int);
void SendTaunt(const Hand& hand, int taunt);
