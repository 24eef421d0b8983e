#pragma once

#include "engine/audio/AudioSource.h"

namespace merivo {

/// Lets a person's steps be heard, one for each length of the way, left and right in turn.
class FootstepAudio final : public Component {
    TYPE(FootstepAudio, Component)
    static void Describe(TypeBuilder<FootstepAudio>& type);

protected:
    void Created() override;
    void Started() override { distanceToNextStepSound = normalStepSize; }
    void LateUpdate() override; // after all that moves people, in the same frame

private:
    float StepSize(float speed) const;
    /// False while the foot whose turn it is still sounds.
    bool TryStep(float volume);

    float normalStepSize = 0.35f, velocityThreshold = 0.5f;
    bool isRunningEnabled = false;
    float runningStepSize = 1, runningVelocity = 1.8f;
    float audioPitchMax = 1.2f, audioPitchMin = 0.8f;
    float stoppingStepVolumeDip = 0.2f;
    std::vector<Ref<AudioClip>> footStepsSounds;
    Ref<AudioSource> audioSourceLeftFoot, audioSourceRightFoot;

    bool hasStoppingStepSoundPlayed = false, alternateIsLeftFoot = false;
    float distanceToNextStepSound = 0;
    Vector3 previousPosition;
};

}
