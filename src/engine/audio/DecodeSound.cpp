/*
 * Turns a sound file in memory into 16-bit samples, or keeps a long Vorbis file undecoded for
 * later. DecodeSound lets DecodeVorbis try first; what that declines goes through FFmpeg, which
 * gets its bytes from Input. Packets of the best audio stream go into a SoundTrack, whose codec
 * makes frames of them and whose converter, made at the first frame, turns these into interleaved
 * values. Finish has to come last, since it fetches what the codec still holds. Errors of the
 * library become a FormatException in CheckMedia, and the Media holders free its objects on the
 * way out.
 */
#include <cstring>

#include "engine/audio/SoundTrack.h"
#include "engine/audio/VorbisFile.h"
#include "engine/core/Exceptions.h"

namespace merivo {

void MediaDeleter::operator()(AVIOContext* input) const {
    // The library may have replaced the buffer that it was given, so the present one is freed, and
    // before the context that points to it.
    av_freep(&input->buffer);
    avio_context_free(&input);
}
void MediaDeleter::operator()(AVFormatContext* format) const { avformat_close_input(&format); }
void MediaDeleter::operator()(AVCodecContext* codec) const { avcodec_free_context(&codec); }
void MediaDeleter::operator()(AVPacket* packet) const { av_packet_free(&packet); }
void MediaDeleter::operator()(AVFrame* frame) const { av_frame_free(&frame); }
void MediaDeleter::operator()(SwrContext* converter) const { swr_free(&converter); }

void CheckMedia(int result) {
    char reason[AV_ERROR_MAX_STRING_SIZE] = "";
    if (result < 0 && av_strerror(result, reason, sizeof reason) >= 0) throw FormatException(reason);
}

Media<AVCodecContext> OpenCodec(const AVStream& stream, int threads) {
    const AVCodec* decoder = avcodec_find_decoder(stream.codecpar->codec_id);
    if (!decoder) throw FormatException("Nobody can decode it");
    Media<AVCodecContext> codec(avcodec_alloc_context3(decoder));
    CheckMedia(avcodec_parameters_to_context(codec.get(), stream.codecpar));
    codec->thread_count = threads;
    CheckMedia(avcodec_open2(codec.get(), decoder, nullptr));
    return codec;
}

void SoundTrack::Take(const AVPacket* packet) {
    // A broken piece in the middle is a short silence, not the end.
    if (avcodec_send_packet(codec.get(), packet) >= 0) TakeFrames();
}

Samples SoundTrack::Finish() {
    // No packet means the end: the codec then gives out the frames that it was holding back.
    Take(nullptr);
    if (samples.values.empty()) throw FormatException("There is no sound in it");
    return std::move(samples);
}

void SoundTrack::TakeFrames() {
    while (avcodec_receive_frame(codec.get(), frame.get()) >= 0) {
        if (!converter) Prepare();
        if (FormOfFrame() != form) continue; // the converter would read past the end of such a piece
        size_t size = samples.values.size();
        // This is an upper bound, so the values grow by that much and shrink again to what was
        // written. With 2000 stereo values, space for 1152 and a count of 1100, they grow to 4304
        // and end at 4200.
        int space = swr_get_out_samples(converter.get(), frame->nb_samples);
        if (size + static_cast<size_t>(space) * samples.channels > MostSamples) throw FormatException("It is too long");
        samples.values.resize(size + static_cast<size_t>(space) * samples.channels);
        auto* out = reinterpret_cast<uint8_t*>(samples.values.data() + size);
        int count = swr_convert(converter.get(), &out, space, const_cast<const uint8_t**>(frame->extended_data),
                                frame->nb_samples);
        CheckMedia(count);
        samples.values.resize(size + static_cast<size_t>(count) * samples.channels);
    }
}

// Waits for a first frame because the converter needs its real form. The rate stays as it is; only
// the sample format and the channels change: six channels become two, and one stays one.
void SoundTrack::Prepare() {
    form = FormOfFrame();
    samples.rate = frame->sample_rate;
    samples.channels = std::min(frame->ch_layout.nb_channels, 2);
    AVChannelLayout layout;
    av_channel_layout_default(&layout, samples.channels);
    SwrContext* made = nullptr;
    CheckMedia(swr_alloc_set_opts2(&made, &layout, AV_SAMPLE_FMT_S16, samples.rate, &frame->ch_layout,
                                   static_cast<AVSampleFormat>(frame->format), samples.rate, 0, nullptr));
    converter.reset(made);
    CheckMedia(swr_init(made));
}

namespace {

/// The bytes of a file as the library reads them.
struct Input {
    std::string_view file;
    int64_t at = 0;

    static int Read(void* self, uint8_t* buffer, int size) {
        auto& input = *static_cast<Input*>(self);
        // Near the end the piece is shorter than asked for. The place never lies beyond the end,
        // as Seek refuses that, so substr can't throw.
        std::string_view rest = input.file.substr(input.at, size);
        if (rest.empty()) return AVERROR_EOF;
        std::memcpy(buffer, rest.data(), rest.size());
        input.at += static_cast<int64_t>(rest.size());
        return static_cast<int>(rest.size());
    }
    static int64_t Seek(void* self, int64_t offset, int origin) {
        auto& input = *static_cast<Input*>(self);
        auto size = static_cast<int64_t>(input.file.size());
        // Here the library only asks for the size, and the place must not move.
        if (origin & AVSEEK_SIZE) return size;
        int64_t target = offset + (origin == SEEK_CUR ? input.at : origin == SEEK_END ? size : 0);
        return target < 0 || target > size ? AVERROR(EINVAL) : input.at = target;
    }
};

}

/// None when the other libraries have to tell what it is, or what is wrong with it.
static std::optional<Samples> DecodeVorbis(const std::shared_ptr<const std::string>& file) {
    // At 44100 Hz in stereo this is just under six seconds.
    constexpr size_t music = 512 << 10; // values
    auto vorbis = VorbisFile::Open(*file);
    if (!vorbis) return {};
    Samples samples{vorbis->Channels(), vorbis->Rate(), {}, nullptr, vorbis->Length() * vorbis->Channels()};
    const bool isMusic = samples.fileLength > music;
    // Of a long file only one value per channel is read, to see that it can be decoded at all.
    // Those are then cleared, and the samples share the file instead.
    samples.values.resize(isMusic ? samples.channels : samples.fileLength);
    samples.values.resize(vorbis->Read(samples.values));
    if (samples.values.empty()) return {};
    if (isMusic) {
        samples.values.clear();
        samples.file = file;
    }
    return samples;
}

Samples DecodeSound(const std::shared_ptr<const std::string>& file) {
    if (auto samples = DecodeVorbis(file)) return *std::move(samples);
    av_log_set_level(AV_LOG_QUIET); // what matters comes as an exception
    // The order of these locals matters: they are destroyed in reverse, so the format is closed
    // while the stream and the input that it reads from still exist.
    Input input{*file};
    constexpr int size = 32 << 10;
    Media<AVIOContext> stream(
        avio_alloc_context(static_cast<uint8_t*>(av_malloc(size)), size, 0, &input, Input::Read, nullptr, Input::Seek));
    AVFormatContext* opened = avformat_alloc_context();
    opened->pb = stream.get();
    // Without the list a file could also be a playlist, which makes the library open others.
    AVDictionary* options = nullptr;
    av_dict_set(&options, "format_whitelist", "wav,ogg,mp3", 0);
    int result = avformat_open_input(&opened, nullptr, nullptr, &options); // frees it when it fails
    // Must come before the check, which may throw. For the same reason the format gets its holder
    // only after it: a failed opening has already freed it.
    av_dict_free(&options);
    CheckMedia(result);
    Media<AVFormatContext> format(opened);
    CheckMedia(avformat_find_stream_info(format.get(), nullptr));
    const int index = av_find_best_stream(format.get(), AVMEDIA_TYPE_AUDIO, -1, -1, nullptr, 0);
    CheckMedia(index);

    SoundTrack track(*format->streams[index]);
    Media<AVPacket> packet(av_packet_alloc());
    while (av_read_frame(format.get(), packet.get()) >= 0) {
        // The file may hold other streams, such as a cover picture. Their packets are skipped, but
        // have to be released like the rest.
        if (packet->stream_index == index) track.Take(packet.get());
        av_packet_unref(packet.get());
    }
    return track.Finish();
}

}
