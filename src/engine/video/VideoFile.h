#pragma once

#include "engine/audio/SoundTrack.h"
#include "engine/math/Color.h"
#include "engine/video/Video.h"

namespace merivo {

class Exception;

/// A video of any usual kind.
class VideoFile final : public Video {
public:
    /// Tracks of sound count from 0; -1 takes none.
    VideoFile(const std::string& path, int audioTrack);
    ~VideoFile() override;

    bool CanSeek() const override;
    bool DecodeSound(double seconds) override;
    std::optional<Samples> TakeSound() override { return std::exchange(samples, {}); }
    void SeekTo(double time) override;
    bool GoTo(double time, double patience) override;
    bool Show(RenderTexture& target) override;

private:
    /// A picture of the stream, or none after the last one.
    bool DecodeNext();
    double TimeOf(const AVFrame& picture) const;
    /// People can watch it all the same.
    void StaySilent(const Exception& reason);
    static Media<AVFormatContext> Open(const std::string& path);

    Media<AVFormatContext> format;
    Media<AVCodecContext> codec;
    Media<AVPacket> packet{av_packet_alloc()};
    Media<AVFrame> present{av_frame_alloc()}, next{av_frame_alloc()};
    bool hasPresent = false, hasNext = false, isAtEnd = false;
    int index = 0;
    int turns = 0; // quarters with the clock, until its pictures are upright
    double start = 0;
    SwsContext* converter = nullptr;
    std::vector<Color32> converted, pixels;

    // Sound is read apart from the pictures, which come in step with the frames.
    Media<AVFormatContext> soundFormat;
    std::unique_ptr<SoundTrack> track;
    int soundIndex = -1;
    std::optional<Samples> samples;
};

}
