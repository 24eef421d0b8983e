#pragma once

#include "binding/TweenPreset.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

/// How floating texts leave: they rise or sink, turn, swell for a moment, and fade.
struct FloatingTextAnimationSettings {
    struct FadeTweenSettings {
        static void Describe(TypeBuilder<FadeTweenSettings>& type);
        TweenPreset tweenSettings;
    };
    struct MovementTweenSettings {
        static void Describe(TypeBuilder<MovementTweenSettings>& type);
        TweenPreset tweenSettings;
        float verticalRange = 200;
        int horizontalRange = 50; ///< to either side, by chance
    };
    struct RotationTweenSettings {
        static void Describe(TypeBuilder<RotationTweenSettings>& type);
        TweenPreset tweenSettings;
        float rotationRange = 30; ///< in degrees, to either side
    };
    struct PunchTweenSettings {
        static void Describe(TypeBuilder<PunchTweenSettings>& type);
        TweenPreset tweenSettings;
        float punchFactor = 0.5f;
        int punchVibrato = 2;
        float punchElasticity = 1.5f;
    };
    static void Describe(TypeBuilder<FloatingTextAnimationSettings>& type);

    /// All at once. At the end of the fade the text is destroyed.
    void ApplyTo(SceneObject& text, bool sinks) const;

    FadeTweenSettings fade;
    bool applyMovement = true, applyRotation = true, applyScalePunch = true;
    MovementTweenSettings movement;
    RotationTweenSettings rotation;
    PunchTweenSettings scalePunch;
};

}
