// Loads the voices of the local player's side, with one wingman's voice for each craft of the
// group. Sides that a mission names itself have a commander of their own, and borrow the others.
#include <algorithm>
#include <string>

#include "profile/engine_options.h"
#include "profile/settings.h"
#include "sound/flight_sound.h"
#include "sound/radio.h"
#include "sound/sound_slots.h"
#include "world/mission/mission_codes.h"
#include "world/world.h"

namespace {

void LoadOfficer(int side)
{
    const char one_or_two = GetLocalRandom() & 1 ? '1' : '2';
    LoadSoundList(
        (side == Side::Tovan ? "wave\\RTO" : "wave\\ITO") + std::string(1, one_or_two) + ".LST",
        kOfficerSlots);
}

void LoadCommander(int side)
{
    LoadSoundList(side == Side::Tovan      ? "wave\\RCMD.LST"
                  : side == Side::Kelmarin ? "wave\\ICMD.LST"
                                           : "wave\\PCMD.LST",
                  kCommanderSlots);
}

void LoadWingmen(int side)
{
    const auto own = std::ranges::find_if(world.groups, [](const FlightGroupRecord& group) {
        return group.player_slot == local_flight.player;
    });
    if (own == world.groups.end()) return;
    const auto player_groups = std::ranges::count_if(
        world.groups, [](const FlightGroupRecord& group) { return group.player_group != 0; });
    if (own->wave_size <= 1 && player_groups <= 1) return;  // nobody flies with the player

    const int first = RandomBelow(kWingmanVoices);
    for (int i = 0; i < std::min<int>(own->wave_size, kWingmanVoices); ++i) {
        const int voice = 1 + (first + i) % kWingmanVoices;
        LoadSoundList(
            (side == Side::Kelmarin ? "wave\\ISP" : "wave\\RSP") + std::to_string(voice) + ".LST",
            kWingmanSlots + i * kWingmanLines);
    }
}

// "train\first.zun" may have lines of its own: "wave\first.lst".
void LoadMissionVoices(std::string_view mission)
{
    const std::string_view name = mission.substr(mission.find('\\') + 1);
    LoadSoundList("wave\\" + std::string(name.substr(0, name.rfind('.'))) + ".lst",
                  kMissionVoiceSlots);
}

}  // namespace

void LoadVoiceLists(std::string_view mission)
{
    if (!engine_options.voice_on || settings.voice_volume == 0) return;
    const int side = GetOwnPlayer().side;
    if (settings.voice_tactical_officer) LoadOfficer(side);
    if (settings.voice_commander) LoadCommander(side);
    if (settings.voice_pilot) LoadWingmen(side);
    if (settings.voice_special) LoadMissionVoices(mission);
}
