// The sound effects by their slot in data/audio/sounds.tsv, in ascending order.
#pragma once

enum SoundNumber : int {
    kSoundOwnCraftTaken = 15,
    kSoundJammer = 19,
    kSoundLargeBlast = 21,
    kSoundBlast = 22,        // or one of the next three
    kSoundPartTornOff = 26,  // or the next one
    kSoundImpact = 28,
    kSoundOwnShieldHit = 29,
    kSoundOwnSystemLost = 30,
    kSoundHullBlow = 31,
    kSoundHardHullBlow = 32,
    kSoundOwnIonHit = 33,
    kSoundCriticalAlarm = 34,
    kSoundTwoMinutesLeft = 35,
    kSoundAlert = 36,
    kSoundWarheadWarning = 37,  // also asks a question
    kSoundIncomingLock = 39,
    kSoundIncomingSeeker = 40,
    kSoundDone = 42,
    kSoundClick = 43,
    kSoundFirstRate = 44,  // + a recharge setting
    kSoundPicked = 49,
    kSoundLocking = 50,
    kSoundLocked = 51,
    kSoundTowStart = 52,  // each beam's loops follow its start
    kSoundJamStart = 55,
    kSoundVeilStart = 58,
    kSoundLampStart = 60,
    kSoundHeld = 63,
    kSoundHeldCreak = 64,  // or the next one
    kSoundJammed = 66,
    kSoundFirstPassing = 72,
    kSoundLargeWake = 78,
    kSoundWake = 79,
    kSoundKelmarinJump = 80,
    kSoundKelmarinJumpEnd = 81,
    kSoundTovanJump = 83,
    kSoundTovanJumpEnd = 84,
    kSoundDockLine = 86,
    kSoundTovanAlert = 87,
    kSoundShieldFailing = 89,
    kSoundChat = 90,
    kSoundCalled = 91,
    kSoundOneMinuteLeft = 92,
    kSoundBoostOn = 93,
    kSoundBoostOff = 94,
};
