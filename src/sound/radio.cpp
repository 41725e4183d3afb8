#include "sound/radio.h"

#include <algorithm>

#include "base/bounded_list.h"
#include "profile/engine_options.h"
#include "profile/settings.h"
#include "sound/flight_sound.h"
#include "sound/sound_slots.h"
#include "world/line_numbers.h"
#include "world/reports.h"
#include "world/world.h"

namespace {

struct Radio {
    BoundedList<VoiceMessage, 128> queue;
    int speaking = 0;  // the slot, 0 none
};
Radio radio;

bool IsAlive(std::uint16_t serial)
{
    for (int row = 0; row < kCraftRows; ++row)
        if (IsCraft(row) && world.objects[row].serial == serial)
            return world.craft[row].state != CraftState::Dying &&
                   world.craft[row].state != CraftState::Gone;
    return false;
}

void RemoveLine(std::size_t place)
{
    radio.queue.Remove(radio.queue.begin() + place);
}

bool Continues(std::size_t place)
{
    return place < radio.queue.size() && radio.queue[place].continues;
}

// Removes the line at a place and all lines that continue it.
void RemoveMessage(std::size_t place)
{
    do RemoveLine(place);
    while (Continues(place));
}

// Of a message about a craft that is lost by now, only the craft's name and the lines that tell of
// the loss stay. A message without such lines is dropped whole.
void DropLinesAboutLostCraft()
{
    constexpr int kIsLost[] = {kOfficerSlots + kLineDestroyed, kOfficerSlots + kLineLost};
    const auto stays_whole = [](const VoiceMessage& name) {
        return !name.craft || name.continues || IsAlive(*name.craft);
    };
    const auto tells_loss = [&](std::size_t place) {
        return std::ranges::count(kIsLost, radio.queue[place].slot) > 0;
    };
    for (std::size_t first = 0; first < radio.queue.size();) {
        if (stays_whole(radio.queue[first])) {
            ++first;
            continue;
        }
        std::size_t next = first + 1;
        while (Continues(next) && !tells_loss(next)) ++next;
        if (!Continues(next)) {
            RemoveMessage(first);
            continue;
        }
        for (++first; Continues(first);)
            if (tells_loss(first))
                ++first;
            else
                RemoveLine(first);
    }
}

}  // namespace

void ResetVoiceState()
{
    radio = {};
    ForgetSaidLines();
}

bool IsVoiceQueueEmpty()
{
    return radio.queue.IsEmpty();
}

bool QueueLine(const VoiceMessage& line)
{
    if (step.predicting || !engine_options.voice_on || settings.voice_volume == 0 ||
        !IsSlotLoaded(line.slot) || radio.queue.IsFull())
        return false;
    // The officer does not name the same craft twice in a row.
    if (line.craft && !line.continues && !radio.queue.IsEmpty() &&
        radio.queue[radio.queue.size() - 1].craft == line.craft)
        return false;
    radio.queue.Add(line);
    return true;
}

void QueueVoiceMessage(int slot)
{
    QueueLine({.slot = slot});
}

void PlayNextVoiceMessage()
{
    constexpr int kPriority = 126;
    DropLinesAboutLostCraft();
    if (CountSlotSounds(radio.speaking)) return;
    radio.speaking = 0;
    if (radio.queue.IsEmpty()) return;
    const int slot = radio.queue[0].slot;
    RemoveLine(0);
    if (PlaySoundNow(
            slot,
            {.priority = kPriority, .volume = ScaleVolume(settings.voice_volume), .pan = kCentre}))
        radio.speaking = slot;
}
