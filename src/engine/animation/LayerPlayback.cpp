#include "engine/animation/LayerPlayback.h"

#include "engine/math/Random.h"

namespace merivo {

/// Somebody who is told something new in every frame blends from the last few things alone.
constexpr size_t MostAtOnce = 6;

LayerPlayback::LayerPlayback(const AnimatorController::Layer& layer) : layer(&layer) {
    playing.reserve(MostAtOnce + 1);
    if (layer.states.empty()) return;
    // People don't breathe in step.
    bool isBreath = layer.states[0].clipNumber >= 0 && layer.states[0].startsAgain;
    Play(0, isBreath ? Random::Range(0.0f, 1.0f) : 0);
}

void LayerPlayback::Play(int state, float start) {
    auto& played = layer->states[state];
    float time = played.length * Clamp01(start);
    playing.assign(1, {&played, 1, time, time});
}

void LayerPlayback::Enter(int state, float seconds) {
    if (seconds <= 0 || playing.empty()) return Play(state, 0);
    if (playing.size() == MostAtOnce) {
        // The faintest goes; what it showed is shared out.
        auto faintest = std::ranges::min_element(playing, {}, &Playing::weight);
        float rest = 1 - faintest->weight;
        playing.erase(faintest);
        for (auto& each : playing) each.weight /= rest;
    }
    playing.push_back({&layer->states[state], 0});
    fade = seconds;
    faded = 0;
}

void LayerPlayback::Advance(Playing& each, float seconds) {
    auto& state = *each.state;
    each.rounds = 0;
    each.endsNow = false;
    each.before = each.time;
    each.time += std::min(std::max(0.0f, seconds), 1e4f);
    if (each.time < state.length) return;
    if (!state.startsAgain) {
        each.time = state.length;
        each.endsNow = !each.hasEnded;
        each.hasEnded = true;
        return;
    }
    // However short a clip is, a frame has only so many of its rounds.
    each.rounds = static_cast<int>(std::min(each.time / state.length, 100.0f));
    each.time = std::fmod(each.time, state.length);
}

void LayerPlayback::Blend(float seconds) {
    if (!IsBlending()) return;
    faded = std::min(1.0f, faded + seconds / fade);
    float weight = faded * faded * (3 - 2 * faded), before = playing.back().weight;
    if (faded == 1) {
        playing.erase(playing.begin(), playing.end() - 1);
        playing.back().weight = 1;
        return;
    }
    for (auto& each : playing) each.weight *= (1 - weight) / (1 - before);
    playing.back().weight = weight;
}

}
