/*
 * Turns slot numbers into sample names and lets the sample bank do the playing. Loading a list
 * puts each wave into the bank and its name into the slot table; from then on a slot is looked up
 * there and the bank is asked by name. Requests may also wait in a short queue, which a flush
 * plays from the front before it turns to the music. Clearing the slots leaves the samples in the
 * bank, so a shutdown needs both steps.
 */
#include "sound/sound_slots.h"

#include <algorithm>
#include <array>
#include <string>

#include "base/bounded_list.h"
#include "base/data_file.h"
#include "base/text_lines.h"
#include "sound/flight_music.h"
#include "sound/flight_sound.h"
#include "world/reports.h"

namespace {

struct QueuedSound {
    int slot;
    SoundRequest request;
};

struct FlightSounds {
    static constexpr std::size_t kMostSamples = 1000, kVoices = 8;
    SampleBank bank{kMostSamples, kVoices, SampleBank::SameSample::BeginsAgain};
    std::array<std::string, kSoundSlots> slots;  // the names of their samples
    BoundedList<QueuedSound, 4> queue;           // what matters most comes first
};
FlightSounds sounds;

// Numbers below 4 or from 838 on get the empty name instead of reading outside the table. That
// name is static because a reference to it is returned.
const std::string& GetSampleName(int slot)
{
    static const std::string kNone;
    return slot >= kEffectSlots && slot < kSoundSlots ? sounds.slots[slot] : kNone;
}

int CountQueued(int slot)
{
    return static_cast<int>(std::ranges::count(sounds.queue, slot, &QueuedSound::slot));
}

// A list that is too long must not reach into the next one's slots. Those of the wingmen follow
// each other.
int FindListEnd(int first_slot)
{
    if (first_slot >= kWingmanSlots && first_slot < kOfficerSlots)
        return std::min(first_slot + kWingmanLines, kOfficerSlots);
    // Finds the first start above first_slot, so 4 gives 95 and 696 gives 804. first_slot must lie
    // below 838, or there is no such start.
    constexpr int kStarts[] = {kMissionVoiceSlots, kWingmanSlots, kCommanderSlots, kSoundSlots};
    return *std::ranges::upper_bound(kStarts, first_slot);
}

}  // namespace

void InitSound()
{
    platform::GetSoundDevice();  // the first call opens it
}

void ShutdownSound()
{
    ClearSoundSlots();
    ReleaseAllSamples();
}

// ---- Lists

void ClearSoundSlots()
{
    // The queue holds slot numbers, so it must go with the names, or a waiting sound would play
    // whatever wave is loaded there next.
    sounds.slots.fill({});
    sounds.queue.Clear();
}

void LoadSoundList(std::string_view list_file, int first_slot)
{
    constexpr std::size_t kLongestLine = 255;
    const auto file = ReadOptionalFile(list_file);
    if (!file) return;
    const int end = FindListEnd(first_slot);
    TextLines lines(*file, kLongestLine);
    for (int slot = first_slot; slot < end;) {
        const auto line = lines.Next();
        if (!line) return;
        const std::string wave(line->substr(0, line->find('\r')));
        if (wave.empty()) continue;
        // A wave that the bank refuses still uses up its slot, so that the lines after it keep
        // their numbers.
        if (sounds.bank.AddSample("wave\\" + wave, wave)) sounds.slots[slot] = wave;
        ++slot;
        StepLoadingBar();
    }
}

void ReleaseAllSamples()
{
    sounds.bank.RemoveAllSamples();
}

// ---- Playing

int ScaleVolume(int setting)
{
    constexpr int kStep = 13;
    return std::min(setting * kStep, kFullVolume);
}

bool IsSlotLoaded(int slot)
{
    return !GetSampleName(slot).empty();
}

int CountSlotSounds(int slot)
{
    return CountQueued(slot) + sounds.bank.CountPlayingVoices(GetSampleName(slot));
}

void QueueSound(int slot, const SoundRequest& request)
{
    if (!IsSlotLoaded(slot)) return;
    // Equals keep their order of arrival: behind 200, 100, 100 a new 100 goes last, while a 150
    // goes second.
    const auto place = std::ranges::find_if(sounds.queue, [&](const QueuedSound& queued) {
        return queued.request.priority < request.priority;
    });
    sounds.queue.Insert(place, {slot, request});
}

void FlushSoundQueue()
{
    for (const QueuedSound& queued : sounds.queue) PlaySoundNow(queued.slot, queued.request);
    sounds.queue.Clear();
    PlayDueMusic();
}

bool PlaySoundNow(int slot, const SoundRequest& request)
{
    return sounds.bank.Play(GetSampleName(slot), request);
}

void StopSlotSound(int slot)
{
    // A slot can be queued several times, and all of these go, but only one playing voice stops.
    while (CountQueued(slot) > 0)
        sounds.queue.Remove(std::ranges::find(sounds.queue, slot, &QueuedSound::slot));
    sounds.bank.StopSound(GetSampleName(slot));
}

void StopAllSlotSounds()
{
    sounds.queue.Clear();
    sounds.bank.StopAllSounds();
}

void SetSlotSoundParam(int slot, SoundParam param, int value)
{
    if (param == SoundParam::Volume)
        sounds.bank.SetSoundVolume(GetSampleName(slot), value);
    else
        sounds.bank.SetSoundFrequency(GetSampleName(slot), value);
}
