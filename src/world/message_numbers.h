// The in-flight messages by the number of their template in data/strings.txt, in ascending order.
#pragma once

enum FlightMessageNumber : int {
    kMessageNoWarheadLeft = 38,     // + the kind of warhead
    kMessageWarheadFired = 48,      // + the kind of warhead
    kMessageTwoWarheadsFired = 58,  // + the kind of warhead
    kMessageThrottleClosed = 119,
    kMessageThrottleThird = 120,
    kMessageThrottleTwoThirds = 121,
    kMessageThrottleFull = 122,
    kMessageGunsLockedOut = 130,
    kMessageNoBoost = 229,
    kMessageBeamEmpty = 242,  // + the kind of beam
    kMessageBeamJammed = 256,
    kMessageBoostOn = 284,
    kMessageBoostOff = 285,
    kMessageNoChargeForBoost = 286,
    kMessageGunsHeldByBeam = 361,
    kMessageJammerOff = 368,
};
