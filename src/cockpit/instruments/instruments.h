// The instruments of the panel. Each draws what has changed since it was drawn last; the elements
// that it draws into are in the table of the cockpit (data/art/cockpit).
#pragma once

#include "cockpit/instruments/own_craft.h"

// ---- instrument_passes.cpp

void DrawNewPanel();  // Draws all instruments and labels on a freshly painted panel.

using Instrument = void(const OwnCraft&);  // the type of the functions declared with it

// ---- radar.cpp

Instrument UpdateRadar;
void ForgetRadar();  // Forgets the points, which vanished with the old panel.

// ---- weapon_instruments.cpp

Instrument DrawCannonDisplays;
// Draws the sight, and plays its tones. Call it after DrawCannonDisplays, which finds out whether a
// shot would hit.
Instrument DrawLockIndicator;
Instrument DrawWarheadDisplays;
Instrument DrawBeamGauge;

// ---- threat_warnings.cpp

Instrument DrawThreatWarnings;  // Draws the lamps, and sounds the alarm for a lock.
Instrument SoundIncomingLock;   // Sounds the alarm alone.

// ---- status_gauges.cpp

Instrument DrawSystemLights;
Instrument BlankMissingEquipment;
Instrument DrawShieldDisplays;
Instrument DrawSpeedNumber;
Instrument DrawThrottleNumber;
Instrument DrawMissionClock;
Instrument DrawEnergyBars;
Instrument DrawCountermeasureDisplay;
Instrument DrawCriticalAlert;
void ResetCriticalAlert();

// ---- target_display.cpp, target_details.cpp: these also work for a player without a craft

void DrawTargetDisplay();
void DrawTargetDetails();       // Draws the page below the view of the target.
void DrawTargetWeaponLights();  // Draws that page's shields, hull and weapon lamps.
