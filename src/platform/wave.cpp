/*
 * Turns a RIFF WAVE file in memory into 16-bit samples, or returns nothing when its form doesn't
 * suit. ParseWave lets FindChunks look up the format and the data, checks the former, and converts
 * the latter. Read and HasTag check no bounds, so their callers must compare sizes first.
 */
#include <algorithm>
#include <cstring>
#include <string_view>

#include "platform/media.h"

namespace platform {
namespace {

using Bytes = std::span<const std::uint8_t>;

constexpr std::size_t kHeaderSize = 12, kChunkHeaderSize = 8, kLeastFormatSize = 14;
constexpr std::uint16_t kPlainSamples = 1;

// Takes the bytes in the machine's own order, which matches the file's little-endian numbers only
// on a little-endian machine.
template <class Number>
Number Read(Bytes bytes, std::size_t offset)
{
    Number number;
    std::memcpy(&number, bytes.data() + offset, sizeof number);
    return number;
}

bool HasTag(Bytes bytes, std::size_t offset, std::string_view tag)
{
    return std::memcmp(bytes.data() + offset, tag.data(), tag.size()) == 0;
}

struct Chunks {
    Bytes format, data;
};

// Finds the first format chunk and the first data chunk, in any order. The rest doesn't matter.
std::optional<Chunks> FindChunks(Bytes file)
{
    if (file.size() < kHeaderSize || !HasTag(file, 0, "RIFF") || !HasTag(file, 8, "WAVE"))
        return {};
    // No chunk begins after this length, but the last one may reach past it.
    const std::uint64_t end = std::uint64_t{kChunkHeaderSize} + Read<std::uint32_t>(file, 4);

    Chunks chunks;
    for (std::size_t at = kHeaderSize; at < end && at + kChunkHeaderSize <= file.size();) {
        const std::size_t length = Read<std::uint32_t>(file, at + 4), start = at + kChunkHeaderSize;
        // The loop condition keeps start within the file, so the subtraction cannot wrap.
        if (length > file.size() - start) return {};
        const Bytes content = file.subspan(start, length);
        // An empty chunk counts as not found, so a later one of the same name can take its place.
        if (HasTag(file, at, "fmt ") && chunks.format.empty()) chunks.format = content;
        if (HasTag(file, at, "data") && chunks.data.empty()) chunks.data = content;
        if (!chunks.format.empty() && !chunks.data.empty()) return chunks;
        // Chunks start at even offsets: 5 bytes of content are followed by one of padding.
        at = start + length + length % 2;
    }
    return {};
}

std::int16_t Widen(std::uint8_t sample)
{
    // Silence is 128 in eight bits: 0 becomes -32768, 128 becomes 0, 255 becomes 32512.
    return static_cast<std::int16_t>((sample - 128) * 256);
}

}  // namespace

std::optional<Samples> ParseWave(Bytes file)
{
    const auto chunks = FindChunks(file);
    if (!chunks || chunks->format.size() < kLeastFormatSize) return {};
    const auto kind = Read<std::uint16_t>(chunks->format, 0);
    const auto channels = Read<std::uint16_t>(chunks->format, 2);
    const auto rate = Read<std::uint32_t>(chunks->format, 4);
    const auto frame_size = Read<std::uint16_t>(chunks->format, 12);
    if (kind != kPlainSamples || channels < 1 || channels > 2) return {};
    if (rate < 1000 || rate > 200'000) return {};
    // The frame size alone is ambiguous: 2 bytes are stereo in 8 bits or mono in 16.
    const bool has_8_bits = frame_size == channels, has_16_bits = frame_size == channels * 2;
    if (!has_8_bits && !has_16_bits) return {};

    // Drops an incomplete last frame: of 10 bytes in frames of 4, 8 remain.
    const Bytes data = chunks->data.first(chunks->data.size() / frame_size * frame_size);
    Samples samples{static_cast<int>(rate), channels, {}};
    if (has_8_bits) {
        samples.data.resize(data.size());
        std::ranges::transform(data, samples.data.begin(), Widen);
    } else {
        samples.data.resize(data.size() / 2);
        if (!data.empty()) std::memcpy(samples.data.data(), data.data(), data.size());
    }
    return samples;
}

}  // namespace platform
