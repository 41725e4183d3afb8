// Music files and films, decoded as they play.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <span>

#include "platform/sound.h"

namespace platform {

// A wave file as it lies in memory. None: it is no wave file, or a damaged one.
std::optional<Samples> ParseWave(std::span<const std::uint8_t> file);

class AudioFile {  // wav, flac, ogg as 44100 Hz stereo
public:
    static std::unique_ptr<AudioFile> Open(const std::filesystem::path& path);
    ~AudioFile();
    std::uint32_t LengthMs() const;
    void SeekMs(std::uint32_t position);  // beyond the end: to the beginning
    int Read(std::int16_t* stereo, int frames);

private:
    AudioFile();
    struct Decoder;
    std::unique_ptr<Decoder> decoder_;
};

class Movie {
public:
    // None: missing, unreadable or without pictures.
    static std::unique_ptr<Movie> Open(const std::filesystem::path& path);
    ~Movie();
    int Width() const;
    int Height() const;
    std::uint32_t DueMs(int frame) const;                 // from the start of the film
    bool Decode(std::uint16_t* pixels, int pitch_bytes);  // false after the last or a damaged frame

    // The film's sound, from where the last such stream stopped; it runs half a second ahead of the
    // pictures, so a film that waits stops it. It ends by itself after the last picture.
    SoundStream Sound();

private:
    Movie();
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace platform
