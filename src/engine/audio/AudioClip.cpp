#include "engine/audio/AudioClip.h"

#include "engine/audio/Sound.h"
#include "engine/core/Exceptions.h"
#include "engine/log/Console.h"

namespace merivo {

bool AudioClip::Decode(std::string_view file) {
    return Take([&] { return std::make_shared<Samples>(DecodeSound(file)); });
}

void AudioClip::Prepare() {
    if (!readFile) return;
    decoding = std::async(std::launch::async, [file = std::exchange(readFile, {})()] {
        return std::make_shared<Samples>(DecodeSound(file));
    });
}

bool AudioClip::Take(const std::function<std::shared_ptr<Samples>()>& decode) {
    try {
        SetSamples(*decode());
        return true;
    } catch (const Exception& e) {
        Console::Error("Can't read a sound into " + ToText() + ": " + e.Message(), this);
        state = AudioClipLoadState::Failed;
        return false;
    }
}

void AudioClip::SetSamples(const Samples& samples) {
    sound = std::make_shared<Sound>(samples);
    length = samples.Length();
    state = AudioClipLoadState::Loaded;
}

}
