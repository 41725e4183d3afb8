/*
 * Draws the sound page and writes each change straight into `settings`, whose fields the widgets
 * take by reference. DoSoundPage puts the effects in the left column and the voices and the music
 * in the right one. The music code compares the settings before and after its widgets run, so that
 * a change is passed on to the music in the same call. ResetSoundPage restores the defaults and
 * then brings the music into line with them.
 */
#include "frontend/pilots/config_pages.h"
#include "frontend/pilots/config_widgets.h"
#include "frontend/ui/front_music.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/text_numbers.h"
#include "profile/settings.h"

namespace {

constexpr int kOffFewAll = 400, kQuietLoud = 403;

void DoSwitch(int column, int y, int label, std::uint8_t& setting)
{
    DrawLabel(GetColumnLine(column, y), label);
    DoOnOffSlot(setting, GetColumnLine(column, y + 15), kTextOffOn);
}

// Runs a slider for a volume, and plays a sound at the new volume after a change.
void DoVolume(int column, int y, std::uint8_t& volume)
{
    // The slider changes `volume` through its reference, so the old value has to be copied first.
    const std::uint8_t before = volume;
    DoSlider(volume, GetColumnLine(column, y), 10, kQuietLoud, SliderSound::None);
    // The sample depends on the datapad switch for every volume on this page, the voices included.
    if (volume != before && settings.sfx_datapad)
        PlayFrontSound("configsound", {.volume = volume * kVolumeStep});
}

void DoEffects()
{
    // The rows hold references, so the widgets change `settings` itself. Each block takes its
    // switch from y and its slider from y + 30: 111 and 141 for the first.
    const struct {
        int y, label;
        std::uint8_t &on, &volume;
    } rows[] = {{111, 408, settings.sfx_datapad, settings.sfx_datapad_volume},
                {196, 405, settings.sfx_exterior, settings.sfx_exterior_volume},
                {281, 406, settings.sfx_interior, settings.sfx_interior_volume},
                {366, 407, settings.sfx_engine, settings.sfx_engine_volume}};
    for (const auto& [y, label, on, volume] : rows) {
        DoSwitch(kLeftColumn, y, label, on);
        DoVolume(kLeftColumn, y + 30, volume);
    }
}

void DoVoices()
{
    const struct {
        int y, label;
        std::uint8_t& setting;
    } rows[] = {{111, 409, settings.voice_pilot}, {161, 410, settings.voice_tactical_officer}};
    for (const auto& [y, label, setting] : rows) {
        DrawLabel(GetColumnLine(kRightColumn, y), label);
        DoThreeWaySelector(setting, GetColumnLine(kRightColumn, y + 15), kOffFewAll);
    }
    DoSwitch(kRightColumn, 211, 411, settings.voice_commander);
    DoSwitch(kRightColumn, 246, 412, settings.voice_special);
    DrawLabel(GetColumnLine(kRightColumn, 286), 414);
    DoVolume(kRightColumn, 301, settings.voice_volume);
}

void DoMusic()
{
    // Both values are copied before the widgets below can change them.
    const std::uint8_t played = settings.datapad_music, volume = settings.music_volume;
    DoSwitch(kRightColumn, 336, 735, settings.datapad_music);
    if (settings.datapad_music != played) PlayOrStopMenuMusic();
    DoSwitch(kRightColumn, 366, 413, settings.music);
    DoSlider(settings.music_volume, GetColumnLine(kRightColumn, 396), 10, kQuietLoud);
    // A new volume is passed on only while the datapad music is switched on.
    if (settings.music_volume != volume && settings.datapad_music) UseChosenMusicVolume();
}

}  // namespace

void DoSoundPage()
{
    DoEffects();
    DoVoices();
    DoMusic();
}

void ResetSoundPage()
{
    const bool played = settings.datapad_music;
    // The cast limits the assignment to the SoundSettings part, so the other settings keep their
    // values.
    static_cast<SoundSettings&>(settings) = GetDefaultSettings();
    // `played` is the switch as it was before the reset; by now the setting holds its default.
    if (played)
        UseChosenMusicVolume();
    else
        PlayOrStopMenuMusic();
}
