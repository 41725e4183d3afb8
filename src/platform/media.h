// Music files and films, decoded as they play.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <span>

#include "platform/sound.h"

namespace platform {

// Reads a wave file from memory (wave.cpp). Returns nothing for another kind of file or a damaged
// one.
std::optional<Samples> ParseWave(std::span<const std::uint8_t> file);

// Decodes a wav, flac or ogg file to stereo at kMixRate.
class AudioFile {
public:
    static std::unique_ptr<AudioFile> Open(const std::filesystem::path& path);
    ~AudioFile();
    std::uint32_t LengthMs() const;
    // A position beyond the end seeks to the beginning.
    void SeekMs(std::uint32_t position);
    int Read(std::int16_t* stereo, int frames);

private:
    AudioFile();
    struct Decoder;
    std::unique_ptr<Decoder> decoder_;
};

class Movie {
public:
    // Returns null for a file that is missing, unreadable or without pictures.
    static std::unique_ptr<Movie> Open(const std::filesystem::path& path);
    ~Movie();
    int Width() const;
    int Height() const;
    std::uint32_t DueMs(int frame) const;                 // from the start of the film
    bool Decode(std::uint16_t* pixels, int pitch_bytes);  // false after the last or a damaged frame

    // Returns the film's sound, from where the last such stream was stopped. It is decoded half a
    // second ahead of the pictures, so whoever lets the film stand still must stop the stream too.
    // After the last picture it ends by itself.
    SoundStream Sound();

private:
    Movie();
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace platform
