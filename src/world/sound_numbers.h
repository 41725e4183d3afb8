// The sound effects by their slot in data/audio/sounds.tsv, in ascending order.
#pragma once

enum SoundNumber : int {
    kSoundLargeBlast = 21,
    kSoundBlast = 22,        // or one of the next three
    kSoundPartTornOff = 26,  // or the next one
    kSoundImpact = 28,
    kSoundOwnShieldHit = 29,
    kSoundOwnSystemLost = 30,
    kSoundHullBlow = 31,
    kSoundHardHullBlow = 32,
    kSoundOwnIonHit = 33,
    kSoundAlert = 36,
    kSoundTovanAlert = 87,
    kSoundShieldFailing = 89,
    kSoundBoostOn = 93,
    kSoundBoostOff = 94,
};
