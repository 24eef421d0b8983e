#pragma once

#include <functional>
#include <future>
#include <memory>
#include <string_view>

#include "engine/core/Object.h"

namespace merivo {

struct Samples;

enum class AudioClipLoadState { Unloaded = 0, Loading = 1, Loaded = 2, Failed = 3 };

/// Something to hear. Destroying it gives up its share of the samples: a source that plays them still does.
class AudioClip : public Object {
    TYPE(AudioClip, Object)

public:
    ~AudioClip() override { AudioClip::Free(); }

    /// Takes the samples of a WAV, Ogg Vorbis or MP3 file, whatever it is called. When it is broken or too long, that
    /// is logged, and the answer is false.
    bool Decode(std::string_view file);

    /// The same when somebody first wants to know or hear something of it. Most of the app's sounds are never heard in
    /// a session, and all of them together would hold up its start.
    void DecodeWhenNeeded(std::function<std::shared_ptr<const std::string>()> read) { readFile = std::move(read); }
    /// Begins with it beside the frames, for what will soon be heard.
    void Prepare();
    bool IsPreparing() const;
    /// The same for samples that were decoded elsewhere.
    void SetSamples(Samples samples);

    AudioClipLoadState LoadState() const { return Known().state; }
    /// In seconds.
    float Length() const { return Known().length; }

    /// Samples that nobody has heard for long are let go, and decoded anew here.
    std::shared_ptr<const Samples> Content() const;

protected:
    void Free() override;

private:
    const AudioClip& Known() const {
        if (state == AudioClipLoadState::Unloaded) const_cast<AudioClip*>(this)->Load();
        return *this;
    }
    bool IsHere() const { return !sound.expired(); } ///< else its samples were never there, or are let go
    bool Load();
    void Take(std::shared_ptr<const Samples> samples);

    std::function<std::shared_ptr<const std::string>()> readFile; ///< none when the samples came from elsewhere
    std::future<std::shared_ptr<const Samples>> decoding;
    AudioClipLoadState state = AudioClipLoadState::Unloaded;
    float length = 0;
    std::shared_ptr<const Samples> own; ///< which no file could bring back
    std::weak_ptr<const Samples> sound;
};

}
