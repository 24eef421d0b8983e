#pragma once

#include "services/texts/LocalizedString.h"

namespace merivo {

/// A text with the names of a picture, a video and a sound that go with it.
struct MediaElement {
    static void Describe(TypeBuilder<MediaElement>& type);

    bool HasImage() const { return !image.empty(); }
    bool HasVideo() const { return !video.empty(); }
    bool HasAudio() const { return !audio.empty(); }
    bool HasRecording() const { return HasVideo() || HasAudio(); }
    /// The text, else the first name that there is.
    std::string ToText() const;

    LocalizedString text;
    std::string image, video, audio;
};

}
