// Waves that tell by their level which sound of the flight they stand for. They last a fifth of a
// second and take the places of the effects and of the tovan voices, in the player's folder.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Below "wave" in the player's folder.
void PutSoundFile(const std::string& name, std::string_view content);
std::string MakeWave(std::uint32_t rate, std::span<const std::int16_t> samples);

// The lists of sounds. A sound's number is that of its list + its place there.
constexpr int kEffect = 0, kWingmanLine = 100, kOfficerLine = 200, kCommanderLine = 310;
void MarkSounds();

// Returns the number of the sound that a sample on the right belongs to, at a volume from 0 to 127,
// or nothing for silence.
constexpr int kMixture = 0x1000;  // several sounds at once
std::optional<int> Recognize(int sample, int volume);
double GetLevel(int volume);  // by which samples are multiplied
