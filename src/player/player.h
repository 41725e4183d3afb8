// A player's hand in the world: controls, keys, targets, orders to wingmen, death and what follows.
#pragma once

#include <cstdint>

#include "base/fixmath.h"
#include "world/records.h"

void UpdatePlayer(int player);  // applies his current input for the length of the step

int FindNearestTarget(int player);
void SetPlayerTarget(int row, int player);
void ValidatePlayerTarget(int player);
void ValidateAllTargets();
bool IsUntargetable(int row);
std::uint32_t GetDistanceToObject(int player, int row);
std::uint32_t GetObjectDistance(int from_row, int row, int component);
std::int32_t GetObjectRadius(int row);
struct TargetView {
    bool in_view;
    std::uint32_t distance;
    std::uint16_t aim_offset;
};
TargetView CheckTargetInView(int row, bool strict, int player);
bool IsFirstComponentOfKind(int type, int component);
int FindAttacker(int row, int excluded_row);

void KillPlayer(int player, int killer_row, int killer_player);
void RetirePlayer(int player);
void AnnouncePlayerOut(int player);  // to the others
bool PlayerHasCraftLeft(int player);
void CheckPlayersForRespawn();
void UpdatePlayerHyperspaceExit(int player);
void CountPlayersInGame();
bool IsSessionOver();
void MarkPlayerGone(int player);  // he left before the end, as the menus will say

void LoseLock(int player);  // of his warheads

void ResetPlayerView(int view_mode, int player);
int MapKeyToCommandIndex(int warhead_type);  // 0 to 6, as messages count the kinds of warheads
