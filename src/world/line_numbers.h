// The radio lines by their places in the lists of the voices, each kind in ascending order.
#pragma once

// What a wingman speaks of. Each type has several lines.
enum WingmanLineType : int {
    kWingmanCallSigns = 0,
    kWingmanOrderAnswers = 1,
    kWingmanInTrouble = 2,  // call signs, too
    kWingmanUnderFire = 3,
    kWingmanSystemLost = 5,
    kWingmanDying = 6,
    kWingmanKilledFighter = 9,
    kWingmanKilledShip = 10,
    kWingmanWarheadComing = 12,
    kWingmanComradeLost = 16,
    kWingmanNames = 17,
    kWingmanPraise = 21,
    kWingmanPartShotOff = 23,
};

// What the officer who watches the battle says.
enum ReactionLine : int {
    kLineGoingHome = 15,
    kLineShieldsDown = 16,
    kLineHullDamaged = 20,
    kLineHullBadlyDamaged = 21,
    kLineHullFailing = 22,
    kLineAttacked = 24,
    kLineAttackedByFighter = 25,
    kLineAttackedByShip = 26,
    kLineDestroyed = 27,
    kLineDisabled = 28,
    kLineRepairThanks = 29,
    kLineBeingBoarded = 30,
    kLineSurrenders = 31,
    kLineLost = 36,
    kLineComesToHelp = 37,
    kLineGoodsAreOver = 38,
    kLineComesToTake = 39,
    kLineBoardingDone = 40,
    kLineHitByMissile = 43,
    kLineHitByTorpedo = 44,
    kLineHitBySiegeRocket = 45,
    kLineHitBySinker = 46,
    kLineFriendShotDown = 57,
};

// What the commander says of the outcome.
enum CommandLine : int {
    kCommandMissionWon = 0,
    kCommandCombatWon = 1,
    kCommandMissionLost = 6,
    kCommandCombatLost = 7,
};
