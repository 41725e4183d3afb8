/*
 * Copies received texts with characters 1 to 31 turned into blanks; a player's record is built
 * anew, with only its name treated so.
 */
#include "net/session_wire.h"

#include <algorithm>

void SetReceivedText(std::span<char> field, std::span<const char> received)
{
    SetText(field, GetText(received));
    std::ranges::replace_if(
        field, [](char letter) { return letter > 0 && letter < ' '; }, ' ');
}

SessionPlayer CleanReceivedPlayer(const SessionPlayer& received)
{
    SessionPlayer player{received.id, {}, {}};
    SetText(player.tag, GetText(received.tag));
    SetReceivedText(player.name, received.name);
    return player;
}
