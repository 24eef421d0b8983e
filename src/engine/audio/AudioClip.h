#pragma once

#include <memory>
#include <string_view>

#include "engine/core/Object.h"

namespace merivo {

/// Decoded samples in the mixer's memory.
struct Sound;
struct Samples;

enum class AudioClipLoadState { Unloaded = 0, Loading = 1, Loaded = 2, Failed = 3 };

/// Something to hear. Destroying it gives up its share of the samples: a source that plays them still does.
class AudioClip : public Object {
    TYPE(AudioClip, Object)

public:
    /// Takes the samples of a WAV, Ogg Vorbis or MP3 file, whatever it is called. When it is broken or too long, that
    /// is logged, and the answer is false.
    bool Decode(std::string_view file);

    /// The same for samples that were decoded elsewhere.
    void SetSamples(const Samples& samples);

    AudioClipLoadState LoadState() const { return state; }
    /// In seconds.
    float Length() const { return length; }

    const std::shared_ptr<Sound>& Content() const { return sound; }

protected:
    void Free() override { sound = nullptr; }

private:
    AudioClipLoadState state = AudioClipLoadState::Unloaded;
    float length = 0;
    std::shared_ptr<Sound> sound;
};

}
