// The elements, colours, fonts and texts of the panel that several instruments know. What only one
// instrument uses is named in its source.
#pragma once

// Elements by their number within a bank (panel.h).
enum SharedElement : int {
    kTargetWindowElement = 2,
    kSpeedElement = 40,
    kThrottleElement = 41,
    kClockElement = 46,
    kFirstLightElement = 69,  // + a PanelSystem; the first one covers the target display
    kTargetSystemsElement = 82,
    kTargetShieldsElement = 85,
    kTargetHullElement = 86,
    kDetailShieldsElement = 102,  // in the view of the target
    kDetailHullElement = 103,
    kBlankDisplayElement = 108,
};

// Entries of the game palette.
constexpr int kPanelGround = 44;          // behind the panel's own texts
constexpr int kTargetDisplayGround = 48;  // behind the target and its figures
constexpr int kSegmentKey = 253;          // is not drawn in the segments of bars
constexpr int kPlainLabel = 47;           // labels without a colour of their own

// Numbers for SetTextFont, also in messages and boxes.
constexpr int kLabelFont = 0, kReadingFont = 1;

// Entries of TextSection::Panel.
enum PanelText : int {
    kDistanceText = 0,
    kShieldsText = 1,
    kHullText = 2,
    kSystemsText = 3,
};

// A percentage at or below these has the colour of a warning.
constexpr int kLowPercent = 50, kAlarmingPercent = 20;
