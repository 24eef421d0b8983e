#pragma once

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/audio/Sound.h"

namespace merivo {

class RenderTexture;

/// A video on the disk: its pictures one after the other, and all of its sound at once. To open one throws a
/// FormatException that says what is wrong with it.
class Video {
public:
    virtual ~Video() = default;

    double Length() const { return length; }
    float FrameRate() const { return static_cast<float>(rate); }
    int64_t FrameCount() const { return std::max<int64_t>(std::llround(length * rate), 1); }
    int Width() const { return width; }
    int Height() const { return height; }
    virtual bool CanSeek() const { return true; }

    /// Decodes its sound for so many seconds of real time. True when that is done.
    virtual bool DecodeSound(double) { return true; }
    /// None before that, and when it has none.
    virtual std::optional<Samples> TakeSound() { return {}; }

    /// Begins anew somewhere before that time.
    virtual void SeekTo(double) {}
    /// Decodes on to the picture of that time. False when that took longer than so many seconds of real time.
    virtual bool GoTo(double time, double patience) = 0;
    /// False when the texture has the present picture already.
    virtual bool Show(RenderTexture& target) = 0;
    /// Another texture gets it as well.
    void ShowAgain() { isShown = false; }

protected:
    double length = 0, rate = 25;
    int width = 0, height = 0;
    bool isShown = false;
};

}
