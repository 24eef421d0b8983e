/*
 * Plays sounds by stepping a fractional place through their samples, and adds the result to a
 * shared stereo sum. MixAll goes through the registered voices under one lock; each Mix asks Reach
 * for the samples around its place, blends two of them, and sends the value through Filter and a
 * gliding gain. Short sounds have their samples at hand, while music is decoded into a small
 * window that begins at first. Whatever breaks the flow goes through Cut, which hands the last
 * output to the shared jumps to fade.
 */
#include "engine/audio/Voice.h"

#include <mutex>
#include <numbers>

#include "engine/audio/VorbisFile.h"
#include "engine/math/Numbers.h"

namespace merivo {

namespace {

/// What the thread of the loudspeakers and the app both use.
struct Playing {
    std::mutex mutex;
    std::vector<Voice*> voices;
    /// Sounds that begin or end in the middle would click. What they jump by is added, and fades.
    float leftJump = 0, rightJump = 0;

    static Playing& Get() {
        static auto& playing = *new Playing; // the last voices go after everything else
        return playing;
    }
};

// The mutex is not recursive: Cut, Mix and Reach run while it is held and must not ask for it.
std::scoped_lock<std::mutex> Lock() { return std::scoped_lock(Playing::Get().mutex); }

/// Of the way that a filter of one step goes in each sample.
float ShareOf(float cutoff) {
    // A cutoff of 1000 Hz gives about 0.12, and one of 0 gives 0.
    return 1 - std::exp(-2 * std::numbers::pi_v<float> * cutoff / static_cast<float>(Voice::Rate));
}

}

// The span points into what sound holds; sound is declared before it, and so is set first. For
// music it starts empty, and Reach fills it.
Voice::Voice(std::shared_ptr<const Samples> given) : sound(std::move(given)), values(sound->values) {
    if (sound->file) decoder = VorbisFile::Open(*sound->file);
    auto lock = Lock();
    Playing::Get().voices.push_back(this);
}

Voice::~Voice() {
    // Waits for a mix under way, so that the other thread does not hold a voice that is gone.
    auto lock = Lock();
    Cut();
    std::erase(Playing::Get().voices, this);
}

// Taking the last outputs leaves 0 behind, so a second call adds nothing. A voice silenced between
// two mixes at 0.5 leaves 0.5 in the jump, which is then heard as 0.495, 0.490 and so on.
void Voice::Cut() {
    Playing::Get().leftJump += std::exchange(left.last, 0);
    Playing::Get().rightJump += std::exchange(right.last, 0);
    isCut = true;
}

void Voice::Play() {
    auto lock = Lock();
    if (state == State::Playing) place = 0;
    // Pause has already cut a paused voice.
    if (state != State::Paused) Cut();
    state = State::Playing;
}

void Voice::Pause() {
    auto lock = Lock();
    if (state != State::Playing) return;
    state = State::Paused;
    Cut();
}

void Voice::Stop() {
    auto lock = Lock();
    state = State::Stopped;
    place = 0;
    Cut();
}

Voice::State Voice::Now() const {
    auto lock = Lock();
    return state;
}

float Voice::Time() const {
    auto lock = Lock();
    // A place that was set while stopped is not told here, but Play begins there.
    return state == State::Stopped ? 0 : static_cast<float>(place / sound->rate);
}

void Voice::SetTime(float seconds) {
    auto lock = Lock();
    // The end itself is allowed: the next Mix stops there, or goes on from the start when looping.
    place = std::clamp(double{seconds} * sound->rate, 0.0, static_cast<double>(sound->Count()));
    Cut();
}

void Voice::SetLooping(bool value) {
    auto lock = Lock();
    isLooping = value;
}

void Voice::Treat(const Treatment& value) {
    // What is no number would stay in all that is heard after it.
    if (!std::isfinite(value.left + value.right + value.pitch)) return;
    auto lock = Lock();
    how = value;
    highShare = ShareOf(how.highPass);
    lowShare = ShareOf(how.lowPass);
}

float Voice::Loudness() const {
    auto lock = Lock();
    if (state != State::Playing || values.empty()) return 0;
    // A fiftieth of a second: 1765 values for stereo at 44100.
    const size_t moment = std::min<size_t>(sound->rate * sound->channels / 50 + 1, values.size());
    const size_t start = (std::max(static_cast<size_t>(place), first) - first) * sound->channels;
    // Near the end of what is at hand the piece moves back, so that it keeps its full size.
    const auto piece = values.subspan(std::min(start, values.size() - moment), moment);
    double power = 0;
    for (int16_t value : piece) power += value * value;
    // A root mean square of 8192, a quarter of the full scale, already counts as 1.
    return std::min(4 * static_cast<float>(std::sqrt(power / static_cast<double>(piece.size()))) / 32768, 1.0f);
}

/// Decodes on from there when it has to. False when there is nothing.
bool Voice::Reach(size_t sample) {
    const size_t channels = sound->channels, end = first + values.size() / channels;
    // Blending needs the following sample too, except at the very end of the sound. Sounds without
    // a decoder are wholly at hand and end here.
    if (sample >= first && (sample + 1 < end || end == sound->Count())) return sample < end;
    if (!decoder) return false;
    constexpr size_t piece = 4096, most = 64; // samples, and those that a high pitch leaves out
    size_t kept = 0;
    // The decoder stands at end, so it can simply read on, without a seek. With 4096 samples at
    // hand and 4095 wanted, that one moves to the front and 4095 new ones follow it.
    if (sample >= first && sample < end + most) {
        kept = end - std::min(sample, end);
        std::ranges::copy(values.last(kept * channels), decoded.begin());
        first = end - kept;
    } else {
        decoder->GoTo(sample);
        first = sample;
    }
    decoded.resize(piece * channels);
    const size_t read = decoder->Read(std::span(decoded).subspan(kept * channels));
    values = std::span(decoded).first(kept * channels + read);
    return sample < first + values.size() / channels;
}

float Voice::Filter(float value, Ear& ear) const {
    if (how.distortion > 0) {
        // The 1.01 keeps the divisor above 0 at full distortion, where edge is 200.
        const float edge = 2 * how.distortion / (1.01f - how.distortion);
        value *= 0.5f * (1 + edge) / (1 + edge * std::abs(value)); // about as loud as before
    }
    if (how.highPass > 0) value -= ear.low += highShare * (value - ear.low);
    // Skipped at 0, because a share of 0 would hold the output still.
    if (how.lowPass > 0) value = ear.lower += lowShare * (value - ear.lower);
    return value;
}

void Voice::Mix(std::span<float> heard) {
    // A sound at 44100 with pitch 1 moves on by 0.91875 of its samples for each one heard.
    const double step = double{how.pitch} * sound->rate / Rate;
    const size_t channels = sound->channels;
    const auto length = static_cast<double>(sound->Count());
    // Nothing was heard just before, so the gains need not glide from old values.
    if (isCut) {
        left.gain = how.left;
        right.gain = how.right;
    }
    for (size_t i = 0; i < heard.size(); i += 2, place += step) {
        if (place >= length && isLooping) place = std::fmod(place, length);
        const auto sample = static_cast<size_t>(place);
        if (place >= length || !Reach(sample)) {
            state = State::Stopped;
            place = 0;
            return Cut();
        }
        const int16_t* now = &values[(sample - first) * channels];
        // The last sample at hand has no successor and is blended with itself.
        const int16_t* next = now + channels < values.data() + values.size() ? now + channels : now;
        const auto share = static_cast<float>(place - static_cast<double>(sample));
        auto hear = [&](size_t channel, Ear& ear, float gain, float& jump) {
            const float value =
                Lerp(static_cast<float>(now[channel]), static_cast<float>(next[channel]), share) / 32768;
            // Half of the way takes about 177 samples, less than 4 milliseconds.
            ear.gain += (gain - ear.gain) / 256; // a jump would click
            const float last = std::exchange(ear.last, Filter(value, ear) * ear.gain);
            // After a cut the jump takes the negative of the first value, so that the sound starts
            // from about 0.
            if (isCut) jump += last - ear.last;
            return ear.last;
        };
        heard[i] += hear(0, left, how.left, Playing::Get().leftJump);
        // Mono has channel 0 here as well, so both ears hear the same.
        heard[i + 1] += hear(channels - 1, right, how.right, Playing::Get().rightJump);
        isCut = false;
    }
}

void Voice::MixAll(std::span<float> heard) {
    auto& playing = Playing::Get();
    auto lock = Lock();
    for (auto* voice : playing.voices)
        if (voice->state == State::Playing) voice->Mix(heard);
    for (size_t i = 0; i < heard.size(); i += 2) {
        // The jumps outlast the voices and the call; they halve in about 69 samples.
        heard[i] += playing.leftJump *= 0.99f;
        heard[i + 1] += playing.rightJump *= 0.99f;
    }
}

}
