// What hits can put out of action: ten systems, which repairs bring back, and the instruments.
#pragma once

#include <array>
#include <concepts>
#include <cstdint>

#include "world/message_numbers.h"
#include "world/records.h"
#include "world/reports.h"

// Bits of `systems_fitted` and `systems_working`.
enum SystemBit : std::uint16_t {
    kShieldBit = 0x001,
    kCountermeasureBit = 0x002,
    kTargetingBit = 0x004,
    kLauncherBit = 0x008,
    kLaserBit = 0x010,
    kControlsBit = 0x020,
    kEngineBit = 0x040,
    kJumpDriveBit = 0x080,
    kBeamBit = 0x100,
    kRadioBit = 0x200,
    kAllSystemBits = 0x3ff,
};

enum class PanelSystem : int {
    TargetDisplay,
    UpperGuns,
    LowerGuns,
    Warheads,
    BeamGauge,
    Shields,
    Speed,
    FrontRadar,
    RearRadar,
    LaserEnergy,
    EngineEnergy,
    ShieldEnergy,
    BeamEnergy,
};
constexpr int kPanelSystems = 13;
// Returns the bits that stand for these systems in `panel_fitted` and `panel_working`.
constexpr std::uint16_t GetPanelBits(std::same_as<PanelSystem> auto... systems)
{
    return ((1 << static_cast<int>(systems)) | ...);
}

struct ShipSystem {
    SystemBit bit;
    std::int16_t text;  // its name in the flight's texts
    std::uint16_t repair_seconds;
};
// In the order in which a craft's record keeps their repairs.
inline constexpr std::array<ShipSystem, kRepairedSystems> kShipSystems = {{
    {kEngineBit, 90, 15},
    {kControlsBit, 91, 20},
    {kShieldBit, 98, 30},
    {kLaserBit, 92, 25},
    {kTargetingBit, 96, 35},
    {kLauncherBit, 100, 20},
    {kBeamBit, 95, 40},
    {kRadioBit, 101, 20},
    {kCountermeasureBit, 97, 20},
    {kJumpDriveBit, 99, 100},
}};
constexpr int kLaserSystemIndex = 3;

// Makes a system that has just failed wait for its repair.
inline void StartRepair(CraftRecord& craft, int system)
{
    craft.repair_marker[system] = 0;
    craft.repair_countdown[system] = kShipSystems[system].repair_seconds;
}

// Says whether a system waits for its repair. One that the craft never had does not.
inline bool WaitsForRepair(const CraftRecord& craft, int system)
{
    return craft.repair_marker[system] == 0 && (craft.systems_fitted & kShipSystems[system].bit);
}

// A message about a system is made of two texts, its name and its state. These are their numbers.
constexpr int kSystemDamagedText = 87, kSystemRepairedText = 88, kSystemGoneText = 89;
constexpr int kGunText = 92, kLauncherText = 94;  // the number of a bank is added to the guns' text
constexpr int GetSystemText(SystemBit bit)
{
    for (const ShipSystem& system : kShipSystems)
        if (system.bit == bit) return system.text;
    return 0;
}
inline void ReportSystem(int system_text, int player, int state = kSystemDamagedText)
{
    ShowFlightMessage(kMessageSystemState, player, {system_text, state});
}
