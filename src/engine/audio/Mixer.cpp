#include "engine/audio/Mixer.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/alc.h>
#include <AL/alext.h>

#include "engine/audio/Sound.h"
#include "engine/core/Exceptions.h"

namespace merivo {

namespace {

constexpr int Rate = 48000;

/// Stays open as long as the process, so that samples and sources never outlive it.
struct Output {
    ALCdevice* device = nullptr;
    bool isHeard = false;
    double due = 0; ///< samples that the frames so far still ask for

    ~Output() {
        ALCcontext* context = alcGetCurrentContext();
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context);
        alcCloseDevice(device);
    }
};
Output output;

void Use(ALCdevice* device, const ALCint* attributes) {
    ALCcontext* context = device ? alcCreateContext(device, attributes) : nullptr;
    if (!context || !alcMakeContextCurrent(context)) throw InvalidOperationException("The sound library can't mix.");
    output.device = device;
}

}

void Mixer::OpenLoudspeakers() {
    if (output.device) return;
    if (ALCdevice* device = alcOpenDevice(nullptr)) {
        Use(device, nullptr);
        output.isHeard = true;
    }
}

void Mixer::Prepare() {
    if (output.device) return;
    static const auto open =
        reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
    const ALCint attributes[] = {
        ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_SHORT_SOFT, ALC_FREQUENCY, Rate, 0};
    Use(open(nullptr), attributes);
}

void Mixer::Advance(double seconds) {
    if (!output.device || output.isHeard) return;
    static const auto render =
        reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
    output.due += seconds * Rate;
    int16_t unheard[2 * 4096];
    while (output.due >= 1) {
        int count = static_cast<int>(std::min(output.due, 4096.0));
        render(output.device, unheard, count);
        output.due -= count;
    }
}

Sound::Sound(const Samples& samples) {
    Mixer::Prepare();
    alGenBuffers(1, &buffer);
    alBufferData(buffer, samples.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.values.data(),
                 static_cast<ALsizei>(samples.values.size() * sizeof(int16_t)), samples.rate);
    if (alGetError() != AL_NO_ERROR) throw FormatException("The sound library can't play it");
}

Sound::~Sound() { alDeleteBuffers(1, &buffer); }

}
