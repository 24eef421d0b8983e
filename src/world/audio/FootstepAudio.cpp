/*
 * Turns the movement of its object into footsteps by measuring the way covered since the last
 * frame. The way is taken off the length of a step, and once the rest falls below zero the next
 * foot sounds and a new length is set. When the movement ends, one quieter step may close it. A
 * foot that still sounds refuses its turn, so the rest stays below zero and the step is tried
 * again in the next frame.
 */
#include "world/audio/FootstepAudio.h"

#include "engine/math/Random.h"
#include "engine/time/Clock.h"
#include "foundation/extensions/Sequences.h"

namespace merivo {

void FootstepAudio::Describe(TypeBuilder<FootstepAudio>& type) {
    type.Field("normalStepSize", &FootstepAudio::normalStepSize)
        .Field("velocityThreshold", &FootstepAudio::velocityThreshold)
        .Field("isRunningEnabled", &FootstepAudio::isRunningEnabled)
        .Field("runningStepSize", &FootstepAudio::runningStepSize)
        .Field("runningVelocity", &FootstepAudio::runningVelocity)
        .Field("audioPitchMax", &FootstepAudio::audioPitchMax)
        .Field("audioPitchMin", &FootstepAudio::audioPitchMin)
        .Field("stoppingStepVolumeDip", &FootstepAudio::stoppingStepVolumeDip)
        .Field("footStepsSounds", &FootstepAudio::footStepsSounds)
        .Field("audioSourceLeftFoot", &FootstepAudio::audioSourceLeftFoot)
        .Field("audioSourceRightFoot", &FootstepAudio::audioSourceRightFoot);
}

void FootstepAudio::Created() {
    for (auto& foot : {audioSourceLeftFoot, audioSourceRightFoot}) {
        if (!foot) continue;
        foot->SetPlaysAtStart(false);
        foot->SetLooping(false);
    }
}

void FootstepAudio::LateUpdate() {
    const float seconds = Clock::DeltaTime();
    const Vector3 position = Host().Position();
    const float way = Distance(std::exchange(previousPosition, position), position);
    // The threshold is a speed, so it is scaled by the frame time: at 0.5 and a frame of 0.02
    // seconds, more than 0.01 has to be covered.
    if (way > velocityThreshold * seconds) {
        distanceToNextStepSound -= way;
        if (distanceToNextStepSound < 0 && TryStep(1)) distanceToNextStepSound = StepSize(way / seconds);
        hasStoppingStepSoundPlayed = false;
        return;
    }
    auto sounds = [](const Ref<AudioSource>& foot) { return foot && foot->IsPlaying(); };
    if (!hasStoppingStepSoundPlayed && !sounds(audioSourceLeftFoot) && !sounds(audioSourceRightFoot))
        TryStep(stoppingStepVolumeDip);
    // Set even if no step was played, so the closing step gets its chance just in the first frame
    // of standing still.
    hasStoppingStepSoundPlayed = true;
    distanceToNextStepSound = normalStepSize;
}

float FootstepAudio::StepSize(float speed) const {
    if (!isRunningEnabled || !(speed > 0)) return normalStepSize;
    // With the default values a speed of 1.15 lies halfway between 0.5 and 1.8, which gives a step
    // of 0.35 + 0.5 * 0.65 = 0.675.
    return Lerp(normalStepSize, runningStepSize, (speed - velocityThreshold) / (runningVelocity - velocityThreshold));
}

bool FootstepAudio::TryStep(float volume) {
    auto& foot = alternateIsLeftFoot ? audioSourceLeftFoot : audioSourceRightFoot;
    if (!foot || foot->IsPlaying() || footStepsSounds.empty()) return false;
    foot->SetClip(RandomElement(footStepsSounds));
    foot->SetPitch(Random::Range(audioPitchMin, audioPitchMax));
    foot->SetVolume(volume);
    foot->Play();
    alternateIsLeftFoot = !alternateIsLeftFoot;
    return true;
}

}
