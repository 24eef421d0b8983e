#pragma once

#include <memory>
#include <span>

#include "engine/audio/Sound.h"

namespace merivo {

class VorbisFile;

/// How a sound is mixed.
struct Treatment {
    float left = 1, right = 1, pitch = 1;
    float highPass = 0, lowPass = 0; ///< their cutoffs in hertz; 0 while they are off
    float distortion = 0;            ///< from 0 to 1
};

/// A sound that is played. Loudspeakers have it mixed on a thread of their own, so every call waits until that has done
/// the next hundredth of a second.
class Voice {
public:
    enum class State { Stopped, Paused, Playing };

    explicit Voice(std::shared_ptr<const Samples> sound);
    Voice(const Voice&) = delete;
    ~Voice();

    /// From the start, or from where it was paused or put while it was silent.
    void Play();
    void Pause();
    void Stop();
    State Now() const;
    /// In seconds; 0 when it was stopped or has ended.
    float Time() const;
    void SetTime(float seconds);
    void SetLooping(bool value);
    void Treat(const Treatment& value);
    /// Of this moment, from 0 to 1, whatever the volume. Voices, which are recorded with some room above them, reach 1
    /// when they are at their loudest.
    float Loudness() const;
    const std::shared_ptr<const Samples>& Sound() const { return sound; }

    /// Adds all that play to what is heard, left and right in turn.
    static void MixAll(std::span<float> heard);
    static constexpr int Rate = 48000;

private:
    struct Ear {
        float gain = 0, low = 0, lower = 0; ///< what the filters remember
        float last = 0;
    };
    void Mix(std::span<float> heard);
    float Filter(float value, Ear& ear) const;
    bool Reach(size_t sample);
    void Cut();

    const std::shared_ptr<const Samples> sound;
    State state = State::Stopped;
    bool isLooping = false, isCut = true;
    double place = 0; ///< in samples of each channel
    Treatment how;
    float highShare = 0, lowShare = 0;
    Ear left, right;

    std::unique_ptr<VorbisFile> decoder;
    std::vector<int16_t> decoded;
    std::span<const int16_t> values; ///< that are at hand
    size_t first = 0;                ///< the place of the first of them
};

}
