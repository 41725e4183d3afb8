#include "sound/radio.h"

#include <algorithm>
#include <array>

#include "profile/settings.h"
#include "shell/engine_options.h"
#include "sound/flight_sound.h"
#include "sound/sound_slots.h"
#include "world/reports.h"
#include "world/world.h"

namespace {

struct Radio {
    std::array<VoiceMessage, 128> queue;
    std::size_t count = 0;
    int speaking = 0;  // the slot, 0 none
};
Radio radio;

bool IsAboutCraft(const VoiceMessage& line)
{
    return line.source == LineSource::Officer && line.kind == kPilotSpeaker;
}

bool IsAlive(std::uint16_t serial)
{
    for (int row = 0; row < kCraftRows; ++row)
        if (IsCraft(row) && world.objects[row].serial == serial)
            return world.craft[row].state != CraftState::Dying &&
                   world.craft[row].state != CraftState::Gone;
    return false;
}

// Takes a line off the queue, and those that belong to it.
void RemoveVoiceMessages(std::size_t first)
{
    const auto end = radio.queue.begin() + static_cast<std::ptrdiff_t>(radio.count);
    const auto begin = radio.queue.begin() + static_cast<std::ptrdiff_t>(first);
    const auto next =
        std::find_if(begin + 1, end, [](const VoiceMessage& line) { return !line.continues; });
    radio.count = static_cast<std::size_t>(std::move(next, end, begin) - radio.queue.begin());
}

// Nobody wants to hear of a lost craft that it is under fire; that it is lost, he does.
void DropDeadSpeakerLines()
{
    constexpr int kIsGone = kOfficerSlots + 27, kIsGoneToo = kOfficerSlots + 36;
    for (std::size_t i = 0; i < radio.count;) {
        const VoiceMessage& line = radio.queue[i];
        const int message = i + 1 < radio.count ? radio.queue[i + 1].slot : 0;
        if (IsAboutCraft(line) && !line.continues && message != kIsGone && message != kIsGoneToo &&
            !IsAlive(line.craft))
            RemoveVoiceMessages(i);
        else
            ++i;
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
    return radio.count == 0;
}

bool QueueLine(const VoiceMessage& line)
{
    if (step.predicting || !engine_options.voice_on || settings.voice_volume == 0 ||
        !IsSlotLoaded(line.slot) || radio.count == radio.queue.size())
        return false;
    if (IsAboutCraft(line) && !line.continues && radio.count > 0) {
        // He has just been named.
        const VoiceMessage& last = radio.queue[radio.count - 1];
        if (IsAboutCraft(last) && last.craft == line.craft) return false;
    }
    radio.queue[radio.count++] = line;
    return true;
}

void QueueVoiceMessage(int slot, int source, int kind, int continuation, int speaker)
{
    QueueLine({slot, static_cast<LineSource>(source), static_cast<std::uint8_t>(kind),
               continuation != 0, static_cast<std::uint16_t>(speaker)});
}

void PlayNextVoiceMessage()
{
    constexpr int kPriority = 126;
    DropDeadSpeakerLines();
    if (IsSlotPlaying(radio.speaking)) return;
    radio.speaking = 0;
    if (radio.count == 0) return;
    const int slot = radio.queue[0].slot;
    std::move(radio.queue.begin() + 1,
              radio.queue.begin() + static_cast<std::ptrdiff_t>(radio.count), radio.queue.begin());
    --radio.count;
    if (PlaySoundNow(
            slot,
            {.priority = kPriority, .volume = ScaleVolume(settings.voice_volume), .pan = kCentre}))
        radio.speaking = slot;
}
