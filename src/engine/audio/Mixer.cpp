#include "engine/audio/Mixer.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/alc.h>
#include <AL/alext.h>

#include <set>

#include "engine/audio/AudioSource.h"
#include "engine/audio/Sound.h"
#include "engine/core/Exceptions.h"
#include "engine/core/PerRun.h"

namespace merivo {

namespace {

constexpr int Rate = 48000;

/// Stays open as long as the process, so that samples and sources never outlive it.
struct Output {
    ALCdevice* device = nullptr;
    bool isHeard = false;
    double due = 0;           ///< samples that the frames so far still ask for
    double sinceLastLook = 0; ///< whether the loudspeakers are still there

    void Close() {
        ALCcontext* context = alcGetCurrentContext();
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context);
        alcCloseDevice(std::exchange(device, nullptr));
    }
    ~Output() { Close(); }
};
Output output;

struct Pause {
    bool isWanted = false, isAside = false;

    bool IsOn() const { return isWanted || isAside; }
    void Change(bool Pause::* reason, bool value) {
        bool wasOn = IsOn();
        this->*reason = value;
        if (wasOn == IsOn() || !output.isHeard) return;
        if (wasOn) alcDeviceResumeSOFT(output.device);
        else alcDevicePauseSOFT(output.device);
    }
    ~Pause() {
        if (IsOn() && output.isHeard) alcDeviceResumeSOFT(output.device);
    }
};
PerRun<Pause> pause;
PerRun<std::function<void(std::span<const int16_t>)>> listener;

void Use(ALCdevice* device, const ALCint* attributes) {
    ALCcontext* context = device ? alcCreateContext(device, attributes) : nullptr;
    if (!context || !alcMakeContextCurrent(context)) throw InvalidOperationException("The sound library can't mix.");
    output.device = device;
}

ALCdevice* OpenForNobody() {
    static const auto open =
        reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
    return open(nullptr);
}
constexpr ALCint ForNobody[] = {
    ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_SHORT_SOFT, ALC_FREQUENCY, Rate, 0};

std::set<Sound*>& LiveSounds() {
    static auto& all = *new std::set<Sound*>; // the last ones go after everything else
    return all;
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
    if (!output.device) Use(OpenForNobody(), ForNobody);
}

bool Mixer::ChangeDevice() {
    ALCdevice* next = output.isHeard ? alcOpenDevice(nullptr) : OpenForNobody();
    if (!next) return false;
    auto looping = AudioSource::LoseAll();
    Sound::LoseAll();
    output.Close();
    Use(next, output.isHeard ? nullptr : ForNobody);
    if (output.isHeard && pause->IsOn()) alcDevicePauseSOFT(output.device);
    for (auto& source : looping) source->Play();
    return true;
}

/// A device that was pulled out, or whose server has ended, never comes back by itself.
static void FollowLoudspeakers(double seconds) {
    if ((output.sinceLastLook += seconds) < 1) return;
    output.sinceLastLook = 0;
    ALCint isThere = ALC_TRUE;
    alcGetIntegerv(output.device, ALC_CONNECTED, 1, &isThere);
    if (!isThere && !Mixer::ChangeDevice()) output.sinceLastLook = -4; // to ask takes a moment
}

void Mixer::Advance(double seconds) {
    AudioSource::MixAll();
    if (output.isHeard) FollowLoudspeakers(seconds);
    if (!output.device || output.isHeard || pause->IsOn()) return;
    static const auto render =
        reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
    output.due += seconds * Rate;
    int16_t unheard[2 * 4096];
    while (output.due >= 1) {
        int count = static_cast<int>(std::min(output.due, 4096.0));
        render(output.device, unheard, count);
        if (*listener) (*listener)({unheard, static_cast<size_t>(2 * count)});
        output.due -= count;
    }
}

void Mixer::SetListener(std::function<void(std::span<const int16_t>)> value) { *listener = std::move(value); }

bool Mixer::IsPaused() { return pause->IsOn(); }
void Mixer::SetPaused(bool value) { pause->Change(&Pause::isWanted, value); }
void Mixer::SetAside(bool value) { pause->Change(&Pause::isAside, value); }

/// How often in a second the loudness is known.
static constexpr int LevelRate = 50;

/// The mean power of a piece of the sound. Voices, which are recorded with some room above them, reach 1 when they are
/// at their loudest.
static uint8_t LevelOf(std::span<const int16_t> piece) {
    double power = 0;
    for (int16_t value : piece) power += value * value;
    double level = 4 * std::sqrt(power / static_cast<double>(piece.size())) / 32768;
    return static_cast<uint8_t>(std::min(level, 1.0) * 255);
}

Sound::Sound(const Samples& samples) : size(samples.values.size() * sizeof(int16_t)) {
    Mixer::Prepare();
    LiveSounds().insert(this);
    alGetError(); // of whoever stopped what was lost with its device
    alGenBuffers(1, &buffer);
    alBufferData(buffer, samples.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.values.data(),
                 static_cast<ALsizei>(size), samples.rate);
    if (alGetError() != AL_NO_ERROR) throw FormatException("The sound library can't play it");

    std::span<const int16_t> rest = samples.values;
    const size_t piece = std::max<size_t>(samples.channels * samples.rate / LevelRate, 1);
    for (; !rest.empty(); rest = rest.subspan(std::min(piece, rest.size())))
        levels.push_back(LevelOf(rest.first(std::min(piece, rest.size()))));
}

float Sound::Loudness(float seconds) const {
    auto index = static_cast<size_t>(std::max(seconds, 0.0f) * LevelRate);
    return index < levels.size() ? static_cast<float>(levels[index]) / 255 : 0;
}

void Sound::LoseAll() {
    for (auto* sound : LiveSounds()) {
        alDeleteBuffers(1, &sound->buffer);
        sound->buffer = 0;
    }
}

Sound::~Sound() {
    LiveSounds().erase(this);
    if (buffer) alDeleteBuffers(1, &buffer);
}

}
