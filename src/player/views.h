// Which way a player looks, and from where: the cockpit's views, cameras outside of the craft and
// the map. All of it lies in the player's record and is the same on every machine.
#pragma once

#include <cstdint>

#include "world/session_records.h"

struct PlayerView {  // 1 to 15 look aside by eighths of a turn, and from 8 on also upwards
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
// Sets the view, and has the cockpit painted anew.
void ResetPlayerView(int view, int player);
void ReturnToCockpit(int player, int view = PlayerView::Cockpit);
// Runs after one of the outside views was switched on or off.
void UpdateOutsideView(int player);
// Remembers the cockpit's view, so that the player comes back to it from outside.
void KeepCockpitView(int player);

// The values of PlayerRecord::map_mode on the map. Between the first two the camera is on its way.
constexpr std::uint8_t kTiltedMap = 1;          // it flies freely or follows an object
constexpr std::uint8_t kFlatMap = 0xff;         // it looks straight down
constexpr std::uint8_t kMapTransition = 0x7f;   // the bits that count how far it has risen, from 1
constexpr std::uint8_t kMapReturnsFlat = 0x80;  // the bit that makes it rise and look straight down
// Switches a player who has left the craft to the map.
void ShowMapToPlayer(int player);
void CentreMapOn(PlayerRecord& player, int row);
// Starts the map's camera on its way to look straight down, or back to follow an object.
void TiltMap(int player);
