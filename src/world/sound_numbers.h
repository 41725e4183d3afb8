// The sound effects by their slot in data/audio/sounds.tsv, in ascending order.
#pragma once

enum SoundNumber : int {
    kSoundBoostOn = 93,
    kSoundBoostOff = 94,
};
