#pragma once

#include <array>

#include "engine/audio/FFmpeg.h"
#include "engine/audio/Sound.h"

namespace merivo {

struct MediaDeleter {
    void operator()(AVIOContext* input) const;
    void operator()(AVFormatContext* format) const;
    void operator()(AVCodecContext* codec) const;
    void operator()(AVPacket* packet) const;
    void operator()(AVFrame* frame) const;
    void operator()(SwrContext* converter) const;
};
/// What the decoding library has made.
template <class T>
using Media = std::unique_ptr<T, MediaDeleter>;

/// Throws a FormatException with the library's reason when the result is a failure.
void CheckMedia(int result);
/// The decoder of a stream, opened.
Media<AVCodecContext> OpenCodec(const AVStream& stream, int threads = 1);

/// Turns the packets of one stream of sound into samples.
class SoundTrack {
public:
    explicit SoundTrack(const AVStream& stream) : codec(OpenCodec(stream)) {}

    /// None at the end of the stream.
    void Take(const AVPacket* packet);
    /// All that came. Throws when that is nothing.
    Samples Finish();

private:
    void TakeFrames();
    void Prepare();
    /// A broken file can change it in the middle.
    std::array<int, 3> FormOfFrame() const { return {frame->sample_rate, frame->format, frame->ch_layout.nb_channels}; }

    Media<AVCodecContext> codec;
    Media<SwrContext> converter;
    Media<AVFrame> frame{av_frame_alloc()};
    std::array<int, 3> form{}; ///< what the converter was made for
    Samples samples;
};

}
