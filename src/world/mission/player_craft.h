// A craft goes from hand to hand: a player takes one of his flight group's, or leaves his to the
// computer. What he had set in the last one he finds again in the next.
#pragma once

#include <cstdint>
#include <span>

#include "base/fixmath.h"
#include "world/session_records.h"

// A player's hand on a craft of the groups that are his.
bool TakeOverFlightGroupCraft(int player, int start_row, int serial,
                              bool reset);  // true: flies one
bool CanBeTaken(int row, int player);       // a craft that he could fly now
bool ReleasePlayerCraft(int player, bool only_if_others, bool give_orders);
void CopyCraftStatusToPlayer(int player);
Vector32 GetEyeOffset(int row);  // of the pilot's eye from the craft, in the world
void MapNetworkPlayers(std::span<const std::int32_t> ids);  // of the session's players, by slot

void ResetPlayer(int player);                        // as he comes into the mission
void ForgetTargets(PlayerRecord& player, bool all);  // all: those that his keys remember, too
void ResetSeat(int player);  // he looks ahead from the craft that he has just been given
