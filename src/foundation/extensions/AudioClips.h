#pragma once

#include "engine/audio/AudioSource.h"
#include "engine/promises/Promise.h"

namespace merivo {

/// Resolves when the clip has played to its end, and is rejected as cancelled when something else takes the source
/// over.
class PlayAudioClipPromise : public Promise<> {
public:
    PlayAudioClipPromise() { GetContent()->progress = -1; } // until it plays

    /// The share that was played. A late listener hears it at once.
    const PlayAudioClipPromise& OnProgress(Action<float> listener) const {
        if (Progress() >= 0) listener(Progress());
        Promise::OnProgress(std::move(listener));
        return *this;
    }
};

class AudioClipExtensions {
public:
    static PlayAudioClipPromise Play(const Ref<AudioSource>& source, const Ref<AudioClip>& clip);
};

}
