/*
 * Short ways to animate graphics, canvas groups and scene objects. Each function hands the object,
 * a way to read it and a way to write it to Tweens and returns the tween, so that the caller can
 * ease, chain or stop it.
 */
#pragma once

#include "engine/time/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"

namespace merivo {

/// Leaves the rest of the colour to others.
inline Ref<Tween> TweenAlpha(const Ref<Graphic>& graphic, float alpha, float seconds) {
    auto* target = graphic.Get(); // kept by the tween
    // The colour is read afresh at every step and only its alpha replaced, so a change of hue made
    // meanwhile survives.
    return Tweens::To<float>(
        graphic, [target] { return target->GetColor().a; },
        [target](float value) { target->SetColor(target->GetColor().WithAlpha(value)); }, alpha, seconds);
}
inline Ref<Tween> TweenAlpha(const Ref<CanvasGroup>& group, float alpha, float seconds) {
    return Tweens::To(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, alpha, seconds);
}
// Writes the whole colour, alpha included, so it competes with TweenAlpha on the same graphic.
inline Ref<Tween> TweenColor(const Ref<Graphic>& graphic, Color color, float seconds) {
    return Tweens::To(graphic, &Graphic::GetColor, &Graphic::SetColor, color, seconds);
}

// All three axes get the same scale, so an uneven one ends up even.
inline Ref<Tween> TweenScale(const Ref<SceneObject>& object, float scale, float seconds) {
    return Tweens::To(object, &SceneObject::LocalScale, &SceneObject::SetLocalScale, {scale, scale, scale}, seconds);
}
inline Ref<Tween> PunchScale(const Ref<SceneObject>& object, Vector3 punch, float seconds, int vibrato = 10,
                             float elasticity = 1) {
    auto* target = object.Get();
    return Tweens::Punch(
        object, [target] { return target->LocalScale(); }, [target](Vector3 value) { target->SetLocalScale(value); },
        punch, seconds, vibrato, elasticity);
}
inline Ref<Tween> ShakePosition(const Ref<SceneObject>& object, float strength, float seconds, int vibrato = 10,
                                float randomness = 90) {
    // As in TweenAlpha, the plain pointer relies on the object being handed to the tween too.
    auto* target = object.Get();
    return Tweens::Shake(
        object, [target] { return target->LocalPosition(); },
        [target](Vector3 value) { target->SetLocalPosition(value); }, {strength, strength, strength}, seconds, vibrato,
        randomness);
}

}
