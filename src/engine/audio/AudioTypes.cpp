/*
 * Registers the audio components and a loader for clips. The loader only hands the clip a function
 * that reads the file, so finding a clip costs neither the reading nor the decoding.
 */
#include "engine/audio/AudioTypes.h"

#include "engine/audio/AudioFilters.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/VoiceLevel.h"
#include "engine/resources/AssetSource.h"

namespace merivo {

void AddAudioTypes() {
    Types::Add<AudioSource, DistortionFilter, HighPassFilter, LowPassFilter, VoiceLevel>();
    auto loadClip = [](std::function<std::string()> read) -> Ref<Object> {
        auto clip = New<AudioClip>();
        clip->DecodeWhenNeeded([read = std::move(read)] { return std::make_shared<const std::string>(read()); });
        return clip;
    };
    AssetSource::AddLoader({&TypeOf<AudioClip>(), {".ogg", ".wav", ".mp3"}, {}, loadClip});
}

}
