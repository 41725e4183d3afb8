// The ten systems of a craft that hits knock out and repairs bring back, in the order in which its
// record keeps their repairs.
#pragma once

#include <array>
#include <cstdint>

// Bits of `systems_fitted_b` and `systems_working_b`.
enum SystemBit : std::uint16_t {
    kShieldSystem = 0x001,
    kCountermeasureSystem = 0x002,
    kTargetingSystem = 0x004,
    kLauncherSystem = 0x008,
    kLaserSystem = 0x010,
    kFlightControls = 0x020,
    kEngineSystem = 0x040,
    kJumpDrive = 0x080,
    kBeamSystem = 0x100,
    kRadioSystem = 0x200,
    kAllSystems = 0x3ff,
};

struct ShipSystem {
    SystemBit bit;
    std::int16_t text;  // its name in the flight's texts
    std::uint16_t repair_seconds;
};
inline constexpr std::array<ShipSystem, 10> kShipSystems = {{
    {kEngineSystem, 90, 15},
    {kFlightControls, 91, 20},
    {kShieldSystem, 98, 30},
    {kLaserSystem, 92, 25},
    {kTargetingSystem, 96, 35},
    {kLauncherSystem, 100, 20},
    {kBeamSystem, 95, 40},
    {kRadioSystem, 101, 20},
    {kCountermeasureSystem, 97, 20},
    {kJumpDrive, 99, 100},
}};
constexpr int kLaserSystemIndex = 3;

// States of a system in message 86.
constexpr int kSystemDamagedText = 87, kSystemRepairedText = 88, kSystemGoneText = 89;
