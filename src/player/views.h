// Which way a player looks, and from where: the cockpit's views, cameras outside of his craft and
// the map. All of it lies in his record and is the same on every machine.
#pragma once

#include <cstdint>

#include "world/session_records.h"

struct PlayerView {  // 1 to 15 look aside from the cockpit, in eighths of a turn; from 8 on upwards
    enum Code : std::uint8_t {
        Cockpit = 0,
        Up = 16,
        Outside = 18,
        ReducedCockpit = 19,
        Target = 20,
        Map = 21,
    };
};

void SetPlayerView(int view, int player);
void ResetPlayerView(int view, int player);  // the same, and the cockpit begins anew
void ReturnToCockpit(int player, int view = PlayerView::Cockpit);
void RefreshTargetView(int player);  // after one of the outside views was switched on or off
void KeepCockpitView(int player);    // to come back to it from outside

constexpr std::uint8_t kMapReturnsFlat =
    0x80;                                // in map_mode: the camera rises to look straight down
constexpr std::uint8_t kFlatMap = 0xff;  // it does
constexpr std::uint8_t kMapTransition = 0x7f;  // how far it is on its way, 1 to 127
constexpr int kMapHeight = 0x40000;
void ShowMapToPlayer(int player);  // he has left his craft
void CentreMapOn(PlayerRecord& player, int row);
void TiltMap(int player);  // to look straight down, or to follow what he looks at
