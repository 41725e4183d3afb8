// What a player's keys want of the cockpit and of the network, besides the reports of the world.
// The same rules hold: none of these changes the world, and answers are fixed in simulation tests.
#pragma once

#include <string_view>

#include "world/reports.h"

// Names as the cockpit writes them. They last until the next one is made.
enum NameStyle {
    kTypeAlone = 1,
    kGroupAlone = 2,
    kTypeAndGroup = 3,
    kCompactName = 7,  // the same without a blank
};
std::string_view FormatObjectName(int row, int style);
std::string_view FormatCraftName(int row);  // short type, group and number

// Shows what the target is, and what the mission wants of it.
void DescribeTarget(int row, int player);
// Empties the message area.
void SetupMessageArea();

// Tells the guests that the host has ended the game.
void SendQuitMessage();
