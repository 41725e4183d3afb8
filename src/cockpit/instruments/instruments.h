// The instruments of the panel. Each draws what has changed since it was drawn last; the elements
// that it draws into are in the table of the cockpit (data/art/cockpit).
#pragma once

#include "cockpit/instruments/own_craft.h"

// ---- instrument_passes.cpp

void SetCockpitLayout();  // all of them anew, on a panel that was just painted

using Instrument = void(const OwnCraft&);

// ---- radar.cpp

Instrument UpdateRadar;
void ForgetRadar();  // its points are gone with the old panel

// ---- weapon_instruments.cpp

Instrument DrawCannonDisplays;
Instrument DrawLockIndicator;  // after the cannons: would a shot hit?
Instrument DrawWarheadDisplays;
Instrument DrawBeamGauge;

// ---- threat_warnings.cpp

Instrument DrawThreatWarnings;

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

// ---- target_display.cpp, target_details.cpp: these work on the map, without a craft, too

void DrawTargetDisplay();
void DrawTargetDetails();       // the page of the view that shows the target
void DrawTargetWeaponLights();  // on it
