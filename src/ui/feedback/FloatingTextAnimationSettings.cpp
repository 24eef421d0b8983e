/*
 * Starts the tweens that carry a floating text away: fade, movement, turn and scale punch run side
 * by side on one object. For each of them ApplyTo works out how big the change is, has the
 * matching preset turn that into a duration, and lets the same preset finish the tween. The fade
 * can't be switched off, because its end is what destroys the text.
 */
#include "ui/feedback/FloatingTextAnimationSettings.h"

#include "engine/math/Random.h"
#include "engine/ui/CanvasGroup.h"
#include "ui/components/GraphicTweens.h"

namespace merivo {

void FloatingTextAnimationSettings::FadeTweenSettings::Describe(TypeBuilder<FadeTweenSettings>& type) {
    type.Field("tweenSettings", &FadeTweenSettings::tweenSettings);
}

void FloatingTextAnimationSettings::MovementTweenSettings::Describe(TypeBuilder<MovementTweenSettings>& type) {
    type.Field("tweenSettings", &MovementTweenSettings::tweenSettings)
        .Field("verticalRange", &MovementTweenSettings::verticalRange)
        .Field("horizontalRange", &MovementTweenSettings::horizontalRange);
}

void FloatingTextAnimationSettings::RotationTweenSettings::Describe(TypeBuilder<RotationTweenSettings>& type) {
    type.Field("tweenSettings", &RotationTweenSettings::tweenSettings)
        .Field("rotationRange", &RotationTweenSettings::rotationRange);
}

void FloatingTextAnimationSettings::PunchTweenSettings::Describe(TypeBuilder<PunchTweenSettings>& type) {
    type.Field("tweenSettings", &PunchTweenSettings::tweenSettings)
        .Field("punchFactor", &PunchTweenSettings::punchFactor)
        .Field("punchVibrato", &PunchTweenSettings::punchVibrato)
        .Field("punchElasticity", &PunchTweenSettings::punchElasticity);
}

void FloatingTextAnimationSettings::Describe(TypeBuilder<FloatingTextAnimationSettings>& type) {
    type.Field("fade", &FloatingTextAnimationSettings::fade)
        .Field("applyMovement", &FloatingTextAnimationSettings::applyMovement)
        .Field("movement", &FloatingTextAnimationSettings::movement)
        .Field("applyRotation", &FloatingTextAnimationSettings::applyRotation)
        .Field("rotation", &FloatingTextAnimationSettings::rotation)
        .Field("applyScalePunch", &FloatingTextAnimationSettings::applyScalePunch)
        .Field("scalePunch", &FloatingTextAnimationSettings::scalePunch);
}

/// Adds to whatever else moves the object.
static Ref<Tween> MoveBy(SceneObject& object, Vector3 way, float seconds) {
    // What this tween has added so far, starting at zero. Getter and setter share it, and it has
    // to outlive this call.
    auto moved = std::make_shared<Vector3>();
    auto* target = &object;
    return Tweens::To<Vector3>(
        object, [moved] { return *moved; },
        [moved, target](Vector3 value) {
            // Adds just the step since the last call: when the value goes from 10 to 14, the
            // object moves by 4 from wherever it is now. Setting the value outright would undo
            // what others did to the position in between.
            target->SetLocalPosition(target->LocalPosition() + value - std::exchange(*moved, value));
        },
        way, seconds);
}

void FloatingTextAnimationSettings::ApplyTo(SceneObject& text, bool sinks) const {
    auto start = [](const TweenPreset& preset, float change, auto make) {
        return preset.ApplyTo(make(preset.CalculateDuration(change)));
    };
    auto group = text.GetComponent<CanvasGroup>();
    if (!group) {
        group = text.AddComponent<CanvasGroup>();
        // Set on a newly added group only; one that came with the prototype keeps its own
        // settings.
        group->SetBlocksRays(false);
        group->SetIgnoresParents(true);
    }
    // Alpha runs between 0 and 1, so the change is taken as 1. The text is destroyed on kill,
    // which also covers a fade that is stopped early.
    start(fade.tweenSettings, 1, [&](float seconds) {
        return TweenAlpha(group, 0, seconds);
    })->OnKill(Bind(&text, [object = &text] { Destroy(Ref(object)); }));
    if (applyMovement) {
        // A range entered as -50 works like 50; without this the bounds would be the wrong way
        // round.
        const int side = std::abs(movement.horizontalRange);
        const Vector3 way(static_cast<float>(Random::Range(-side, side)),
                          sinks ? -movement.verticalRange : movement.verticalRange);
        // The duration follows the whole diagonal: 30 sideways and 200 up make a change of about
        // 202.
        start(movement.tweenSettings, way.Length(), [&](float seconds) { return MoveBy(text, way, seconds); });
    }
    if (applyRotation) {
        const float angle = Random::Range(-std::abs(rotation.rotationRange), std::abs(rotation.rotationRange));
        // The angle may be negative, but the change a duration is worked out from must not be.
        start(rotation.tweenSettings, std::abs(angle), [&](float seconds) {
            return Tweens::To(text, &SceneObject::LocalRotation, &SceneObject::SetLocalRotation,
                              Quaternion::Euler({0, 0, angle}), seconds);
        });
    }
    if (applyScalePunch) {
        const float factor = scalePunch.punchFactor;
        start(scalePunch.tweenSettings, factor, [&](float seconds) {
            return PunchScale(&text, {factor, factor, factor}, seconds, scalePunch.punchVibrato,
                              scalePunch.punchElasticity);
        });
    }
}

}
