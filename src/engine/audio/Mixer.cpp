/*
 * Turns the playing voices into 16-bit stereo, either for SDL, whose own thread asks for it
 * through a callback, or for nobody, in steps that follow the frames. Both ways meet in Mix, and
 * Advance takes the second only while no device is open, so the two do not run at once. Advance
 * looks after the device only once OpenLoudspeakers has succeeded. A pause halts both ways.
 */
#include "engine/audio/Mixer.h"

#include "engine/audio/AudioSource.h"
#include "engine/audio/Voice.h"
#include "engine/core/PerRun.h"
#include "engine/drawing/Sdl.h"

namespace merivo {

namespace {

struct Loudspeakers {
    SDL_AudioDeviceID device = 0; ///< 0 while there are none
    bool areWanted = false;
    double sinceLastLook = 0; ///< whether they are still there
};
Loudspeakers loudspeakers;

// Two independent reasons: ending one leaves the other in force, and sound goes on only when both
// are gone.
struct Pause {
    bool isWanted = false, isAside = false;

    bool IsOn() const { return isWanted || isAside; }
    void Change(bool Pause::* reason, bool value) {
        this->*reason = value;
        if (loudspeakers.device) SDL_PauseAudioDevice(loudspeakers.device, IsOn());
    }
};
PerRun<Pause> pause;
PerRun<std::function<void(std::span<const int16_t>)>> listener;
PerRun<double> due; ///< samples that the frames so far still ask for, while nobody hears them

/// Many loud sounds at once are turned down together: cut off, they would rattle.
float TurnDown(std::span<const float> samples) {
    static float gain = 1;
    float loudest = 1;
    for (float sample : samples) loudest = std::max(loudest, std::abs(sample));
    // It falls at once but rises by only 0.01 a piece: a peak of 2 gives 0.5, and 50 pieces that
    // stay within 1 bring it back. No sample times the gain exceeds 1, so 16 bits hold it.
    return gain = std::min(1 / loudest, gain + 0.01f);
}

void Mix(std::span<int16_t> heard) {
    // Even, so that the border between two pieces does not part left from right.
    constexpr size_t piece = 512;
    float sum[piece];
    for (; !heard.empty(); heard = heard.subspan(std::min(piece, heard.size()))) {
        const auto samples = std::span(sum).first(std::min(piece, heard.size()));
        std::ranges::fill(samples, 0.0f);
        Voice::MixAll(samples);
        const float gain = TurnDown(samples) * 32767;
        std::ranges::transform(samples, heard.begin(),
                               [gain](float sample) { return static_cast<int16_t>(std::lround(sample * gain)); });
    }
}

bool Open() {
    SDL_AudioSpec wanted{};
    wanted.freq = Voice::Rate;
    wanted.format = AUDIO_S16SYS;
    wanted.channels = 2;
    wanted.samples = 1024;
    wanted.callback = [](void*, uint8_t* bytes, int size) {
        Mix({reinterpret_cast<int16_t*>(bytes), static_cast<size_t>(size) / sizeof(int16_t)});
    };
    loudspeakers.device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    // SDL opens a device paused, so without this call it would stay silent.
    if (loudspeakers.device) SDL_PauseAudioDevice(loudspeakers.device, pause->IsOn());
    return loudspeakers.device;
}

/// Those that were pulled out, or whose server has ended, never come back by themselves.
void FollowLoudspeakers(double seconds) {
    if ((loudspeakers.sinceLastLook += seconds) < 1) return;
    loudspeakers.sinceLastLook = 0;
    if (loudspeakers.device) {
        if (SDL_GetAudioDeviceStatus(loudspeakers.device) != SDL_AUDIO_STOPPED) return;
        SDL_CloseAudioDevice(loudspeakers.device);
    }
    // The next attempt then comes after five seconds instead of one.
    if (!Open()) loudspeakers.sinceLastLook = -4; // to ask takes a moment
}

}

void Mixer::OpenLoudspeakers() {
    // A failure leaves areWanted false, so Advance goes on mixing for nobody.
    if (!loudspeakers.areWanted) loudspeakers.areWanted = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 && Open();
}

void Mixer::CloseLoudspeakers() {
    if (loudspeakers.device) SDL_CloseAudioDevice(loudspeakers.device);
    // This clears areWanted too, or Advance would soon open a device again.
    loudspeakers = {};
}

void Mixer::Advance(double seconds) {
    AudioSource::MixAll();
    if (loudspeakers.areWanted) FollowLoudspeakers(seconds);
    // Paused time is not added to what is due, so nothing has to be caught up afterwards.
    if (loudspeakers.device || pause->IsOn()) return;
    *due += seconds * Voice::Rate;
    int16_t unheard[2 * 1024];
    while (*due >= 1) {
        // A frame of 0.05 seconds asks for 2400 samples, done as 1024, 1024 and 352. A fraction
        // stays due for the next frame.
        const auto count = static_cast<size_t>(std::min(*due, 1024.0));
        const auto samples = std::span(unheard).first(2 * count);
        Mix(samples);
        if (*listener) (*listener)(samples);
        *due -= static_cast<double>(count);
    }
}

void Mixer::SetListener(std::function<void(std::span<const int16_t>)> value) { *listener = std::move(value); }

bool Mixer::IsPaused() { return pause->IsOn(); }
void Mixer::SetPaused(bool value) { pause->Change(&Pause::isWanted, value); }
void Mixer::SetAside(bool value) { pause->Change(&Pause::isAside, value); }

}
