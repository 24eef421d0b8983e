#pragma once

#include "engine/audio/SoundTrack.h"
#include "engine/math/Color.h"

namespace merivo {

class Exception;
class RenderTexture;

/// A video on the disk: its pictures one after the other, and all of its sound at once.
class VideoFile {
public:
    /// Throws a FormatException that says what is wrong with it. Tracks of sound count from 0; -1 takes none.
    VideoFile(const std::string& path, int audioTrack);
    ~VideoFile();

    double Length() const { return length; }
    float FrameRate() const { return static_cast<float>(rate); }
    int64_t FrameCount() const { return std::max<int64_t>(std::llround(length * rate), 1); }
    int Width() const { return codec->width; }
    int Height() const { return codec->height; }
    bool CanSeek() const;

    /// Decodes its sound for so many seconds of real time. True when that is done.
    bool DecodeSound(double seconds);
    /// None before that, and when it has none.
    std::optional<Samples> TakeSound() { return std::exchange(samples, {}); }

    /// Begins anew somewhere before that time.
    void SeekTo(double time);
    /// Decodes on to the picture of that time. False when that took longer than so many seconds of real time.
    bool GoTo(double time, double patience);
    /// False when the texture has the present picture already.
    bool Show(RenderTexture& target);
    /// Another texture gets it as well.
    void ShowAgain() { isShown = false; }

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
    bool hasPresent = false, hasNext = false, isAtEnd = false, isShown = false;
    int index = 0;
    double length = 0, rate = 25, start = 0;
    SwsContext* converter = nullptr;
    std::vector<Color32> converted, pixels;

    // Sound is read apart from the pictures, which come in step with the frames.
    Media<AVFormatContext> soundFormat;
    std::unique_ptr<SoundTrack> track;
    int soundIndex = -1;
    std::optional<Samples> samples;
};

}
