#pragma once

#include "engine/animation/AnimatorController.h"

namespace merivo {

/// What one layer of an animator plays: a state, and during a blend also those that it takes over from.
class LayerPlayback {
public:
    struct Playing {
        const AnimatorController::State* state;
        float weight = 1;
        float time = 0, before = 0; ///< in seconds of the clip, now and at the last frame
        int rounds = 0;             ///< how often it started again since
        bool hasEnded = false;      ///< now or earlier
        bool endsNow = false;
    };

    explicit LayerPlayback(const AnimatorController::Layer& layer);

    /// At once.
    void Play(int state, float start);
    /// By and by.
    void Enter(int state, float fade);
    /// `seconds` are those of the clip for each of them: their speeds differ.
    template <class Speed>
    void Advance(float seconds, Speed speedOf) {
        for (auto& each : playing) Advance(each, seconds * speedOf(*each.state));
        Blend(seconds);
    }

    const std::vector<Playing>& All() const { return playing; }
    /// The one that is there to stay; none in a layer without states.
    const Playing* Newest() const { return playing.empty() ? nullptr : &playing.back(); }
    bool IsBlending() const { return playing.size() > 1; }

    const AnimatorController::Layer& Layer() const { return *layer; }

private:
    static void Advance(Playing& each, float seconds);
    void Blend(float seconds);

    const AnimatorController::Layer* layer;
    std::vector<Playing> playing;
    float fade = 0, faded = 0;
};

}
