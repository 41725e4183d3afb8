/*
 * Decodes sound files and films through FFmpeg, into 16-bit stereo at kMixRate and 16-bit pixels.
 * AudioFile is pulled: Read copies from a buffer of decoded samples, and whenever this runs dry
 * DecodeMore decodes the next frame, drops what lies before a sought position and refills it.
 * Movie is driven by Decode, which turns out one picture per call and on the way reads the file
 * far enough ahead to feed a SoundQueue. The stream that Sound returns empties this queue, on
 * another thread if need be, so the queue has its own lock. The rest of a Movie has no lock and
 * belongs to the thread that calls Decode.
 */
#include "platform/media.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/channel_layout.h>
#include <libswresample/swresample.h>
}

#include <algorithm>
#include <array>
#include <deque>
#include <mutex>

namespace platform {
namespace {

// Counted in sample frames, so it is half a second.
constexpr std::size_t kSoundAhead = kMixRate / 2;  // a film's sound runs ahead of its pictures

// The FFmpeg functions also null the pointer whose address they get. Here that is only the
// parameter, a copy, which does no harm because the unique_ptr is letting go of its own.
struct Free {
    void operator()(AVFormatContext* file) const { avformat_close_input(&file); }
    void operator()(AVCodecContext* codec) const { avcodec_free_context(&codec); }
    void operator()(SwrContext* resampler) const { swr_free(&resampler); }
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
};
template <class Resource>
using Owned = std::unique_ptr<Resource, Free>;
using Packet = Owned<AVPacket>;

// Reads only these formats. Others would let a file name further files and addresses to read.
Owned<AVFormatContext> OpenFile(const std::filesystem::path& path, const char* formats)
{
    // This holds for the whole process, not just for this file.
    av_log_set_level(AV_LOG_QUIET);
    AVDictionary* options = nullptr;
    av_dict_set(&options, "format_whitelist", formats, 0);
    av_dict_set(&options, "protocol_whitelist", "file", 0);
    AVFormatContext* opened = nullptr;
    // With the prefix FFmpeg takes the rest as a plain file name, even if it has a colon that
    // would otherwise look like the end of a protocol's name.
    const std::string name = "file:" + path.string();
    const int result = avformat_open_input(&opened, name.c_str(), nullptr, &options);
    // The call leaves the options it did not use in the dictionary, so it must be freed after
    // success and failure alike.
    av_dict_free(&options);
    if (result < 0) return nullptr;
    Owned<AVFormatContext> file(opened);
    // Some formats reveal their streams' parameters only in the packets, so a few are read here.
    // The move is spelled out because a conditional expression would otherwise copy the local,
    // which a unique_ptr forbids.
    return avformat_find_stream_info(opened, nullptr) < 0 ? nullptr : std::move(file);
}

// Returns a decoder for the file's best stream of a kind, or null when none can be decoded.
Owned<AVCodecContext> OpenStream(AVFormatContext* file, AVMediaType kind, int& stream)
{
    const AVCodec* decoder = nullptr;
    // Without a fitting stream this is a negative error code, which no packet's index equals.
    stream = av_find_best_stream(file, kind, -1, -1, &decoder, 0);
    if (stream < 0 || !decoder) return nullptr;
    Owned<AVCodecContext> codec(avcodec_alloc_context3(decoder));
    avcodec_parameters_to_context(codec.get(), file->streams[stream]->codecpar);
    return avcodec_open2(codec.get(), decoder, nullptr) < 0 ? nullptr : std::move(codec);
}

Owned<SwrContext> MakeResampler(const AVCodecContext* codec)
{
    AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO;
    AVChannelLayout from = codec->ch_layout;
    // Some files give only a number of channels and not which is which. The usual layout for that
    // number is then assumed, in a local copy, so the decoder's own stays as it is.
    if (from.order == AV_CHANNEL_ORDER_UNSPEC) av_channel_layout_default(&from, from.nb_channels);
    SwrContext* made = nullptr;
    if (swr_alloc_set_opts2(&made, &stereo, AV_SAMPLE_FMT_S16, kMixRate, &from, codec->sample_fmt,
                            codec->sample_rate, 0, nullptr) < 0)
        return nullptr;
    Owned<SwrContext> resampler(made);
    return swr_init(made) < 0 ? nullptr : std::move(resampler);
}

// Appends the frame's sound in three steps: make room for the most that can come, convert, cut off
// what stayed unused. If the room is 1100 frames and 1024 come out, the vector ends up 2048 values
// longer. A failed conversion counts as 0 frames and leaves it as it was.
void Resample(SwrContext* resampler, const AVFrame* frame, std::vector<std::int16_t>& stereo)
{
    const int room = swr_get_out_samples(resampler, frame->nb_samples);
    if (room <= 0) return;
    const std::size_t before = stereo.size();
    stereo.resize(before + static_cast<std::size_t>(room) * 2);
    // Taken after the resize, which may have moved the samples.
    auto* out = reinterpret_cast<std::uint8_t*>(stereo.data() + before);
    const int given =
        swr_convert(resampler, &out, room, const_cast<const std::uint8_t**>(frame->extended_data),
                    frame->nb_samples);
    stereo.resize(before + static_cast<std::size_t>(std::max(given, 0)) * 2);
}

// Sound on its way from the thread that decodes the film to the one that plays it.
class SoundQueue {
public:
    void Add(const std::vector<std::int16_t>& stereo)
    {
        std::lock_guard guard(lock_);
        samples_.insert(samples_.end(), stereo.begin(), stereo.end());
    }

    // What is still queued plays out first. From now on Take gives short counts instead of
    // silence.
    void End()
    {
        std::lock_guard guard(lock_);
        ended_ = true;
    }

    // A short count tells the mixer that the stream is over, so until End a shortage is filled
    // with silence and counts as full. With 300 frames queued and 512 wanted, 212 are silence and
    // 512 is returned; after End the same call returns 300 and leaves the rest of the buffer
    // untouched.
    int Take(std::int16_t* stereo, int frames)
    {
        std::lock_guard guard(lock_);
        const std::size_t wanted = static_cast<std::size_t>(frames) * 2;
        const std::size_t given = std::min(wanted, samples_.size());
        std::copy_n(samples_.begin(), given, stereo);
        samples_.erase(samples_.begin(), samples_.begin() + static_cast<std::ptrdiff_t>(given));
        if (ended_) return static_cast<int>(given / 2);
        std::fill(stereo + given, stereo + wanted, std::int16_t{0});
        return frames;
    }

private:
    std::mutex lock_;
    std::deque<std::int16_t> samples_;
    bool ended_ = false;
};

// The frame must be PAL8, whose second plane holds 256 colours of 32 bits. Each is cut to 5, 6 and
// 5 bits: 0xFF8040 gives 0xF800 for red, 0x0400 for green and 0x0008 for blue, together 0xFC08.
std::array<std::uint16_t, 256> ReadPalette(const AVFrame* frame)
{
    std::array<std::uint16_t, 256> palette;
    const auto* colours = reinterpret_cast<const std::uint32_t*>(frame->data[1]);
    std::transform(colours, colours + 256, palette.begin(), [](std::uint32_t rgb) {
        return static_cast<std::uint16_t>((rgb >> 8 & 0xF800) | (rgb >> 5 & 0x07E0) |
                                          (rgb >> 3 & 0x001F));
    });
    return palette;
}

}  // namespace

struct AudioFile::Decoder {
    Owned<AVFormatContext> file;
    Owned<AVCodecContext> codec;
    Owned<SwrContext> resampler;
    Packet packet{av_packet_alloc()};
    Owned<AVFrame> frame{av_frame_alloc()};
    int stream = -1;
    std::vector<std::int16_t> ready;  // decoded samples
    // Counts single values, two to a frame, and does not exceed ready.size(). Skipped samples
    // count as given out.
    std::size_t taken = 0;            // how many of these were given out
    // After a seek: the sample frame that was asked for (-1: it is found), and how many sample
    // frames before it are still to be dropped.
    std::int64_t wanted = -1, skip = 0;
    // Starts as zeros, which no decoded frame matches, so the first frame replaces the resampler
    // that Open made.
    struct Format {
        int channels = 0, samples = 0, rate = 0;
        bool operator==(const Format&) const = default;
    } format;  // that the resampler takes

    bool ReadPacket()
    {
        do {
            av_packet_unref(packet.get());
            if (av_read_frame(file.get(), packet.get()) < 0) return false;
        } while (packet->stream_index != stream);
        return true;
    }

    // EAGAIN means that the decoder wants more input. Once the file has no more packets it gets a
    // null one, which makes it hand out the frames it still holds and then report the end, and
    // that ends the loop.
    bool DecodeFrame()
    {
        int result;
        while ((result = avcodec_receive_frame(codec.get(), frame.get())) == AVERROR(EAGAIN))
            avcodec_send_packet(codec.get(), ReadPacket() ? packet.get() : nullptr);
        return result >= 0;
    }

    // A file may hold several recordings in a row, each with its own channels and rate.
    bool FollowFormat()
    {
        const Format now{frame->ch_layout.nb_channels, frame->format, frame->sample_rate};
        // The resampler carries the tail of one frame over into the next, so it is kept as long as
        // the format stays the same.
        if (now == format) return true;
        format = now;
        resampler = MakeResampler(codec.get());
        return resampler != nullptr;
    }

    // A seek lands on a frame that begins before the wanted sample.
    void FindWhatToSkip()
    {
        if (wanted < 0) return;
        const std::int64_t first = frame->best_effort_timestamp;
        const AVRational time_base = file->streams[stream]->time_base;
        // If sample frame 44100 is wanted and this frame begins at 43000, 1100 are to be dropped.
        // Without a timestamp skip stays 0, and the sound starts where the seek landed.
        if (first != AV_NOPTS_VALUE) skip = wanted - av_rescale_q(first, time_base, {1, kMixRate});
        wanted = -1;
    }

    bool DecodeMore()
    {
        // One frame may leave nothing to give, because the resampler holds it back or because it
        // lies wholly before the wanted position. With skip at 1500 and frames of 1024, the first
        // is dropped whole and the second starts at its sample frame 476, so taken is 952.
        while (taken == ready.size()) {
            ready.clear();
            taken = 0;
            if (!DecodeFrame() || !FollowFormat()) return false;
            FindWhatToSkip();
            Resample(resampler.get(), frame.get(), ready);
            const auto frames = static_cast<std::int64_t>(ready.size() / 2);
            // The lower bound matters when the seek landed late and skip is negative: then nothing
            // is dropped.
            const std::int64_t skipped = std::clamp<std::int64_t>(skip, 0, frames);
            skip -= skipped;
            taken = static_cast<std::size_t>(skipped) * 2;
        }
        return true;
    }
};

AudioFile::AudioFile() : decoder_(std::make_unique<Decoder>()) {}
// Defined here because the unique_ptr can delete a Decoder only where the type is complete.
AudioFile::~AudioFile() = default;

std::unique_ptr<AudioFile> AudioFile::Open(const std::filesystem::path& path)
{
    std::unique_ptr<AudioFile> audio(new AudioFile);
    Decoder& decoder = *audio->decoder_;
    decoder.file = OpenFile(path, "wav,flac,ogg");
    if (!decoder.file) return nullptr;
    decoder.codec = OpenStream(decoder.file.get(), AVMEDIA_TYPE_AUDIO, decoder.stream);
    if (!decoder.codec) return nullptr;
    decoder.resampler = MakeResampler(decoder.codec.get());
    return decoder.resampler ? std::move(audio) : nullptr;
}

std::uint32_t AudioFile::LengthMs() const
{
    // An unknown duration is a negative number and becomes 0. SeekMs then takes each position as
    // beyond the end and goes to the beginning.
    const std::int64_t microseconds = decoder_->file->duration;
    return microseconds > 0 ? static_cast<std::uint32_t>(microseconds / 1000) : 0;
}

// The decoder, the resampler and the ready samples all still hold sound from the old position.
// Each is emptied, or a remnant would be heard after the jump.
void AudioFile::SeekMs(std::uint32_t position)
{
    Decoder& decoder = *decoder_;
    if (position >= LengthMs()) position = 0;
    const std::int64_t microseconds = std::int64_t{position} * 1000;
    // The target is also the upper limit, so the seek aims at or before it: DecodeMore can drop
    // surplus sound but cannot make up for missing sound.
    avformat_seek_file(decoder.file.get(), -1, INT64_MIN, microseconds, microseconds, 0);
    avcodec_flush_buffers(decoder.codec.get());
    swr_close(decoder.resampler.get());  // forgets what it kept from before
    swr_init(decoder.resampler.get());
    decoder.ready.clear();
    decoder.taken = 0;
    decoder.wanted = std::int64_t{position} * kMixRate / 1000;
    decoder.skip = 0;
}

int AudioFile::Read(std::int16_t* stereo, int frames)
{
    Decoder& decoder = *decoder_;
    const std::size_t wanted = static_cast<std::size_t>(frames) * 2;
    std::size_t done = 0;
    while (done < wanted && decoder.DecodeMore()) {
        const std::size_t part = std::min(wanted - done, decoder.ready.size() - decoder.taken);
        std::copy_n(decoder.ready.data() + decoder.taken, part, stereo + done);
        decoder.taken += part;
        done += part;
    }
    return static_cast<int>(done / 2);
}

struct Movie::State {
    Owned<AVFormatContext> file;
    Owned<AVCodecContext> picture, sound;
    Owned<SwrContext> resampler;
    // Serves both decoders in turn. DecodePicture therefore reads ahead, which may decode sound,
    // before it decodes the picture that Movie::Decode then copies.
    Owned<AVFrame> frame{av_frame_alloc()};
    int picture_stream = -1, sound_stream = -1;

    std::deque<Packet> pictures;  // read but not decoded
    int decoded = 0;              // pictures
    // Counts all sound decoded since the start, not what waits in the queue.
    std::size_t sound_frames = 0;
    std::vector<std::int16_t> stereo;
    // Shared with the streams from Sound, so one that still plays when the film is destroyed keeps
    // its queue.
    std::shared_ptr<SoundQueue> queue = std::make_shared<SoundQueue>();

    AVRational TimeBase() const { return file->streams[picture_stream]->time_base; }

    void DecodeSound(const AVPacket* packet)
    {
        stereo.clear();
        avcodec_send_packet(sound.get(), packet);
        while (avcodec_receive_frame(sound.get(), frame.get()) >= 0)
            Resample(resampler.get(), frame.get(), stereo);
        sound_frames += stereo.size() / 2;
        queue->Add(stereo);
    }

    // Compares the sound decoded with the time of the pictures decoded. At 10 pictures a second,
    // 20 pictures call for 2.5 seconds of sound. A film without sound counts as ahead, so
    // ReadAhead waits for a picture only.
    bool SoundIsAhead() const
    {
        if (!resampler) return true;
        const std::int64_t shown = av_rescale_q(decoded, TimeBase(), {1, kMixRate});
        return sound_frames >= static_cast<std::size_t>(shown) + kSoundAhead;
    }

    // Pictures met on the way to more sound are queued undecoded. If the sound track is shorter
    // than the film, this reads on to the end of the file, and the queued pictures are then still
    // decoded one per call.
    void ReadAhead()
    {
        while (pictures.empty() || !SoundIsAhead()) {
            Packet packet(av_packet_alloc());
            if (av_read_frame(file.get(), packet.get()) < 0) return;
            if (packet->stream_index == picture_stream)
                pictures.push_back(std::move(packet));
            else if (resampler && packet->stream_index == sound_stream)
                DecodeSound(packet.get());
        }
    }

    bool DecodePicture()
    {
        ReadAhead();
        if (pictures.empty()) return false;
        const Packet packet = std::move(pictures.front());
        pictures.pop_front();
        // Counts before decoding, so a damaged picture also moves the film's time on.
        ++decoded;
        return avcodec_send_packet(picture.get(), packet.get()) >= 0 &&
               avcodec_receive_frame(picture.get(), frame.get()) >= 0 &&
               frame->format == AV_PIX_FMT_PAL8 && frame->width == picture->width &&
               frame->height == picture->height;
    }
};

Movie::Movie() : state_(std::make_unique<State>()) {}
Movie::~Movie() = default;

std::unique_ptr<Movie> Movie::Open(const std::filesystem::path& path)
{
    std::unique_ptr<Movie> movie(new Movie);
    State& state = *movie->state_;
    state.file = OpenFile(path, "smk");
    if (!state.file) return nullptr;
    state.picture = OpenStream(state.file.get(), AVMEDIA_TYPE_VIDEO, state.picture_stream);
    // DueMs and SoundIsAhead divide by this denominator.
    if (!state.picture || state.TimeBase().den <= 0) return nullptr;
    state.sound = OpenStream(state.file.get(), AVMEDIA_TYPE_AUDIO, state.sound_stream);
    // When this fails the film plays silently, as ReadAhead then passes over the sound packets.
    if (state.sound) state.resampler = MakeResampler(state.sound.get());
    return movie;
}

int Movie::Width() const
{
    return state_->picture->width;
}

int Movie::Height() const
{
    return state_->picture->height;
}

// One tick of the time base is taken as one picture: at 1/15 second, picture 20 is due at 1333 ms.
// Counting from the start keeps rounding errors from adding up.
std::uint32_t Movie::DueMs(int frame) const
{
    return static_cast<std::uint32_t>(av_rescale_q(frame, state_->TimeBase(), {1, 1000}));
}

bool Movie::Decode(std::uint16_t* pixels, int pitch_bytes)
{
    if (!state_->DecodePicture()) {
        // Lets the sound play out and its stream end, where it would otherwise go on as silence.
        state_->queue->End();
        return false;
    }
    const AVFrame* frame = state_->frame.get();
    const auto palette = ReadPalette(frame);
    for (int y = 0; y < frame->height; ++y) {
        const std::uint8_t* indexes = frame->data[0] + y * frame->linesize[0];
        // The pitch is in bytes and may exceed the width, so rows are stepped through as bytes.
        auto* row = reinterpret_cast<std::uint8_t*>(pixels) + std::ptrdiff_t{y} * pitch_bytes;
        std::transform(indexes, indexes + frame->width, reinterpret_cast<std::uint16_t*>(row),
                       [&](std::uint8_t index) { return palette[index]; });
    }
    return true;
}

SoundStream Movie::Sound()
{
    return [queue = state_->queue](std::int16_t* stereo, int frames) {
        return queue->Take(stereo, frames);
    };
}

}  // namespace platform
