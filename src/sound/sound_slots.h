// The flight's sounds by number: a list says which wave lies in which slot. What is queued begins
// with the next FlushSoundQueue. A slot without a wave is silent, whatever is asked of it.
#pragma once

#include "sound/sample_bank.h"

constexpr int kEffectSlots = 4, kMissionVoiceSlots = 95, kWingmanSlots = 114, kOfficerSlots = 696,
              kCommanderSlots = 804, kSoundSlots = 838;
constexpr int kWingmanLines = 97, kWingmanVoices = 6;

constexpr int kCentre = 64;    // the pan of what has no place
int ScaleVolume(int setting);  // a player's setting, 0 to 9, as a sound's volume

bool IsSlotLoaded(int slot);
int QuerySlotSound(int slot);  // counts the voices that play it, and its requests in the queue
void QueueSound(int slot, const SoundRequest& request);
bool PlaySoundNow(int slot, const SoundRequest& request);
void StopSlotSound(int slot);

// Changes the slot's newest voice: its volume from 0 to 127, or its frequency in hertz.
enum class SoundParam { Volume, Frequency };
void SetSlotSoundParam(int slot, SoundParam param, int value);
