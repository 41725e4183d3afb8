// The in-flight messages by the number of their template in data/strings.txt, in ascending order.
#pragma once

enum FlightMessageNumber : int {
    kMessageNoWarheadLeft = 38,     // + the kind of warhead
    kMessageWarheadFired = 48,      // + the kind of warhead
    kMessageTwoWarheadsFired = 58,  // + the kind of warhead
    kMessageSystemState = 86,
    kMessageWarheadAfterYou = 116,
    kMessageThrottleClosed = 119,
    kMessageThrottleThird = 120,
    kMessageThrottleTwoThirds = 121,
    kMessageThrottleFull = 122,
    kMessageGunsLockedOut = 130,
    kMessageJumpedOut = 135,
    kMessageDestroyed = 136,
    kMessageDisabled = 137,
    kMessageRepaired = 138,
    kMessageCaptured = 139,
    kMessageDocked = 141,
    kMessageIdentified = 142,
    kMessageBoardingFinished = 156,
    kMessageGoalsMet = 193,
    kMessageMissionText = 196,
    kMessagePointsWon = 199,
    kMessagePointsLost = 200,
    kMessageGoalsFailed = 206,
    kMessageColouredMissionText = 207,
    kMessageGoalsMetTooLate = 208,  // + 1 for teams other than 0
    kMessageLostAfterAll = 210,     // + 1 for teams other than 0
    kMessageAskToDock = 214,
    kMessageContact = 220,
    kMessageNoBoost = 229,
    kMessageBeamEmpty = 242,  // + the kind of beam
    kMessageBeamJammed = 256,
    kMessageHoldStill = 260,
    kMessageFriendShotDown = 281,
    kMessageStunnedWithoutGuns = 283,
    kMessageBoostOn = 284,
    kMessageBoostOff = 285,
    kMessageNoChargeForBoost = 286,
    kMessageTeamPlace = 305,
    kMessageIdentifiedPlace = 308,
    kMessageGoalCraft = 357,
    kMessageKeyCraft = 358,
    kMessageGunsHeldByBeam = 361,
    kMessageJammerOff = 368,
    kMessageWarheadTurnedAway = 369,
    kMessageGoesHomeEarly = 387,
};
