// A craft goes from hand to hand: a player takes one of the flight group's, or leaves one to the
// computer. What the player had set in the last craft is set in the next.
#pragma once

#include <cstdint>
#include <span>

#include "base/fixmath.h"

// Puts the player of a slot into a craft of his own groups: into the one with this serial if it is
// there, else into the next one after `start_row`. That is the row of a craft that he has just left
// for another, or -1. Returns whether there was one.
bool TakeOverFlightGroupCraft(int slot, int start_row, int serial);
// Says whether the player could fly this craft now.
bool CanBeTaken(int row, int slot);
bool HasOtherCraft(int slot);  // that the player could take instead of his own
// Leaves the player's craft to the computer, which follows the group's orders or lets it drift.
// Returns false if he has none.
enum class Handover { ToOrders, Adrift };
bool ReleasePlayerCraft(int slot, Handover handover = Handover::ToOrders);
// Remembers how the player has set throttle, recharge, shields and weapons, for the next craft.
void KeepCraftSettings(int slot);
// Returns the way from the craft's centre to the pilot's eye, in world axes.
Vector32 GetEyeOffset(int row);
// Notes in the players' records the ids of those who take part: `ids` are the session's, by slot.
void NoteNetworkPlayers(std::span<const std::int32_t> ids);

// Makes the player's record what it is at the start of a mission.
void ResetPlayer(int slot);
