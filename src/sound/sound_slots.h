// The flight's sounds by number: a list says which wave lies in which slot. What is queued begins
// with the next FlushSoundQueue. A slot without a wave is silent, whatever is asked of it.
#pragma once

#include "sound/sample_bank.h"

// Each list begins at one of these slots; kSoundSlots is the end of the last.
constexpr int kEffectSlots = 4, kMissionVoiceSlots = 95, kWingmanSlots = 114, kOfficerSlots = 696,
              kCommanderSlots = 804, kSoundSlots = 838;
constexpr int kWingmanLines = 97, kWingmanVoices = 6;

constexpr int kCentre = 64;    // the pan of what comes from no side, as good as the exact one
int ScaleVolume(int setting);  // Turns a setting (0 to 9) into a volume (0 to 127).

bool IsSlotLoaded(int slot);
int CountSlotSounds(int slot);  // Counts the slot's playing voices and its queued sounds.
void QueueSound(int slot, const SoundRequest& request);
bool PlaySoundNow(int slot, const SoundRequest& request);
void StopSlotSound(int slot);

// Changes the slot's newest voice: its volume from 0 to 127, or its frequency in hertz.
enum class SoundParam { Volume, Frequency };
void SetSlotSoundParam(int slot, SoundParam param, int value);
