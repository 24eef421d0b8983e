/*
 * Moves mouth shapes by the loudness of a voice and tells the animator whether somebody is
 * talking. Each LateUpdate reads the loudness, decides whether a new syllable begins, and eases
 * the spoken shape open while the others close.
 */
#include "engine/animation/Mouth.h"

#include "engine/animation/Animator.h"
#include "engine/audio/VoiceLevel.h"
#include "engine/math/Random.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace merivo {

void Mouth::Describe(TypeBuilder<Mouth>& type) {
    type.Refers(&Mouth::voice).Refers(&Mouth::animator).Needs<VoiceLevel>().AtMostOnePerObject();
}

void Mouth::FindShapes() {
    if (!shapes.empty()) return;
    constexpr std::pair<const char*, float> names[] = {{"MouthA", 0.75f}, {"MouthE", 0.7f}, {"MouthO", 0.8f},
                                                       {"MouthI", 0.65f}, {"MouthU", 0.7f}, {"MouthM", 0.5f}};
    for (auto& [name, openness] : names)
        if (BlendedShape shape(Host(), name); shape) shapes.push_back({std::move(shape), openness});
}

void Mouth::LateUpdate() {
    if (!voice) voice = GetComponent<VoiceLevel>();
    float loudness = voice ? voice->Loudness() : 0, seconds = Clock::DeltaTime();
    // Comes before the early return, so a body without mouth shapes still gets its gestures.
    TellAnimator(loudness, seconds);
    if (shapes.empty()) return;

    // A voice that has sunk and rises again speaks the next syllable.
    since += seconds;
    loudest = std::max(loudest, loudness);
    quietest = std::min(quietest, loudness);
    // With a peak of 0.5, the voice must fall below 0.3; from a low of 0.2 it must then climb
    // above 0.28.
    bool hasSunk = quietest<loudest * 0.6f, rises = loudness> quietest + 0.08f;
    if (since > 0.09f && ((hasSunk && rises) || since > 0.3f)) {
        // With six shapes this moves on by 1 to 5, so the same shape doesn't come twice running.
        spoken =
            (spoken + 1 + static_cast<size_t>(Random::Range(0, static_cast<int>(shapes.size()) - 1))) % shapes.size();
        loudest = quietest = loudness;
        since = 0;
    }
    // The root lifts quiet voices: a loudness of 0.25 opens half way.
    float open = std::sqrt(Clamp01(loudness)), share = 1 - std::exp(-seconds / 0.035f);
    for (size_t i = 0; i < shapes.size(); i++) {
        auto& shape = shapes[i];
        shape.value += ((i == spoken ? open * shape.openness : 0) - shape.value) * share;
        shape.shape.Set(shape.value < 1e-3f ? 0 : shape.value);
    }
}

void Mouth::TellAnimator(float loudness, float seconds) {
    if (!animator) animator = GetComponent<Animator>();
    silentFor = loudness > 0.01f ? 0 : silentFor + seconds;
    // A breath between two sentences is no end.
    if (animator) animator->SetFloat("Talking", silentFor < 0.5f ? 1 : 0, 0.2f, seconds);
}

}
