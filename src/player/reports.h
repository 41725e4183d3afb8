// What a player's keys ask of the cockpit and the network. The rules of world/reports.h hold here
// too: no function changes the world, and in simulation tests the answers are fixed.
#pragma once

#include <string_view>

#include "world/reports.h"

// Styles of the names that the cockpit writes. A name lasts until the next one is made.
enum NameStyle {
    kTypeAlone = 1,
    kGroupAlone = 2,
    kTypeAndGroup = 3,
    kCompactName = 7,  // the same without a blank after the colon
};
std::string_view FormatObjectName(int row, int style);
std::string_view FormatCraftName(int row);  // short type, group and number

// Shows what the target is, and what the mission wants of it.
void DescribeTarget(int row, int player);
// Empties the message area.
void ClearAllMessages();

// Tells the guests that the host has ended the game.
void SendQuitMessage();
