extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
}

#include <array>
#include <cstring>

#include "engine/audio/Sound.h"
#include "engine/core/Exceptions.h"

namespace merivo {

namespace {

/// An hour in stereo would not fit.
constexpr size_t MostValues = 128 << 20;

struct Deleter {
    void operator()(AVIOContext* input) const {
        av_freep(&input->buffer);
        avio_context_free(&input);
    }
    void operator()(AVFormatContext* format) const { avformat_close_input(&format); }
    void operator()(AVCodecContext* codec) const { avcodec_free_context(&codec); }
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(SwrContext* converter) const { swr_free(&converter); }
};
template <class T>
using Held = std::unique_ptr<T, Deleter>;

void Check(int result) {
    char reason[AV_ERROR_MAX_STRING_SIZE] = "";
    if (result < 0 && av_strerror(result, reason, sizeof reason) >= 0) throw FormatException(reason);
}

/// The bytes of a file as FFmpeg reads them.
struct Input {
    std::string_view file;
    int64_t at = 0;

    static int Read(void* self, uint8_t* buffer, int size) {
        auto& input = *static_cast<Input*>(self);
        std::string_view rest = input.file.substr(input.at, size);
        if (rest.empty()) return AVERROR_EOF;
        std::memcpy(buffer, rest.data(), rest.size());
        input.at += static_cast<int64_t>(rest.size());
        return static_cast<int>(rest.size());
    }
    static int64_t Seek(void* self, int64_t offset, int origin) {
        auto& input = *static_cast<Input*>(self);
        auto size = static_cast<int64_t>(input.file.size());
        if (origin & AVSEEK_SIZE) return size;
        int64_t target = offset + (origin == SEEK_CUR ? input.at : origin == SEEK_END ? size : 0);
        return target < 0 || target > size ? AVERROR(EINVAL) : input.at = target;
    }
};

class Decoder {
public:
    explicit Decoder(std::string_view file) : input{file} {
        av_log_set_level(AV_LOG_QUIET); // what matters comes as an exception
        constexpr int size = 32 << 10;
        stream.reset(avio_alloc_context(static_cast<uint8_t*>(av_malloc(size)), size, 0, &input, Input::Read, nullptr,
                                        Input::Seek));
        AVFormatContext* opened = avformat_alloc_context();
        opened->pb = stream.get();
        // Without the list a file could also be a playlist, which makes FFmpeg open others.
        AVDictionary* options = nullptr;
        av_dict_set(&options, "format_whitelist", "wav,ogg,mp3", 0);
        int result = avformat_open_input(&opened, nullptr, nullptr, &options); // frees it when it fails
        av_dict_free(&options);
        Check(result);
        format.reset(opened);
        Check(avformat_find_stream_info(format.get(), nullptr));

        const AVCodec* decoder = nullptr;
        Check(index = av_find_best_stream(format.get(), AVMEDIA_TYPE_AUDIO, -1, -1, &decoder, 0));
        codec.reset(avcodec_alloc_context3(decoder));
        Check(avcodec_parameters_to_context(codec.get(), format->streams[index]->codecpar));
        Check(avcodec_open2(codec.get(), decoder, nullptr));
    }

    Samples Decode() {
        Held<AVPacket> packet(av_packet_alloc());
        while (av_read_frame(format.get(), packet.get()) >= 0) {
            // A broken piece in the middle is a short silence, not the end.
            if (packet->stream_index == index && avcodec_send_packet(codec.get(), packet.get()) >= 0) TakeFrames();
            av_packet_unref(packet.get());
        }
        avcodec_send_packet(codec.get(), nullptr);
        TakeFrames();
        if (samples.values.empty()) throw FormatException("There is no sound in it");
        return std::move(samples);
    }

private:
    void TakeFrames() {
        while (avcodec_receive_frame(codec.get(), frame.get()) >= 0) {
            if (!converter) Prepare();
            if (FormOfFrame() != form) continue; // the converter would read past the end of such a piece
            size_t size = samples.values.size();
            int space = swr_get_out_samples(converter.get(), frame->nb_samples);
            if (size + static_cast<size_t>(space) * samples.channels > MostValues)
                throw FormatException("It is too long");
            samples.values.resize(size + static_cast<size_t>(space) * samples.channels);
            auto* out = reinterpret_cast<uint8_t*>(samples.values.data() + size);
            int count = swr_convert(converter.get(), &out, space, const_cast<const uint8_t**>(frame->extended_data),
                                    frame->nb_samples);
            Check(count);
            samples.values.resize(size + static_cast<size_t>(count) * samples.channels);
        }
    }

    /// A broken file can change it in the middle.
    std::array<int, 3> FormOfFrame() const { return {frame->sample_rate, frame->format, frame->ch_layout.nb_channels}; }

    void Prepare() {
        form = FormOfFrame();
        samples.rate = frame->sample_rate;
        samples.channels = std::min(frame->ch_layout.nb_channels, 2);
        AVChannelLayout layout;
        av_channel_layout_default(&layout, samples.channels);
        SwrContext* made = nullptr;
        Check(swr_alloc_set_opts2(&made, &layout, AV_SAMPLE_FMT_S16, samples.rate, &frame->ch_layout,
                                  static_cast<AVSampleFormat>(frame->format), samples.rate, 0, nullptr));
        converter.reset(made);
        Check(swr_init(made));
    }

    Input input;
    Held<AVIOContext> stream;
    Held<AVFormatContext> format;
    Held<AVCodecContext> codec;
    Held<SwrContext> converter;
    Held<AVFrame> frame{av_frame_alloc()};
    int index = 0;
    std::array<int, 3> form{}; ///< what the converter was made for
    Samples samples;
};

}

Samples DecodeSound(std::string_view file) { return Decoder(file).Decode(); }

}
