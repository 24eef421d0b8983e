/*
 * Supplies the tweens and layers of the single effects. The base classes decide when TurnOn and
 * TurnOff are called and put the resulting tween in place of the running one, so the methods here
 * only build and return it. Effects on targets get the value read in SetTargets as the original to
 * go back to. Effects with a layer prepare it in SetupEffect and later change only its colour,
 * alpha or scale.
 */
#include "ui/components/UiEffects.h"

#include "engine/ui/Selectable.h"
#include "ui/components/GraphicTweens.h"

namespace merivo {

Ref<Tween> ColorEffect::TurnOn(const Ref<Graphic>& target, const Color&) {
    return TweenColor(target, targetColor, TweenTime());
}

Ref<Tween> ColorEffect::TurnOff(const Ref<Graphic>& target, const Color& original) {
    return TweenColor(target, original, TweenTime());
}

// Unlike the base version, this leaves `started` alone, because EndEffect of this class turns off
// without asking for it. A yoyo gets -1 loops, which is endless, instead of one trip there and
// back.
void ColorEffect::StartEffect() {
    RunTweenEffect([this](auto& target, auto& original) {
        auto tween = TurnOn(target, original);
        return Yoyo() ? tween->SetLoops(-1, LoopType::Yoyo) : tween;
    });
}

Ref<Tween> FadeEffect::TurnOn(const Ref<CanvasGroup>& target, const float&) {
    return TweenAlpha(target, targetValue, TweenTime());
}

Ref<Tween> FadeEffect::TurnOff(const Ref<CanvasGroup>& target, const float& original) {
    return TweenAlpha(target, original, TweenTime());
}

/// Its colour may have changed since the targets were given.
static Ref<Tween> FadeOutline(const Ref<Outline>& target, float alpha, float seconds) {
    auto* outline = target.Get(); // kept by the tween
    // Colour is read afresh at every step and only its alpha replaced, so a change of colour
    // during the fade isn't undone.
    return Tweens::To<float>(
        target, [outline] { return outline->GetColor().a; },
        [outline](float value) { outline->SetColor(outline->GetColor().WithAlpha(value)); }, alpha, seconds);
}

Ref<Tween> OutlineEffect::TurnOn(const Ref<Outline>& target, const float&) { return FadeOutline(target, 1, FixedTime); }
// Goes to 0 and not to the original alpha, so an outline that was visible at first ends up clear
// too.
Ref<Tween> OutlineEffect::TurnOff(const Ref<Outline>& target, const float&) {
    return FadeOutline(target, 0, FixedTime);
}

static Ref<Tween> Rotate(const Ref<SceneObject>& target, Vector3 angles, float seconds) {
    return Tweens::To(target, &SceneObject::LocalRotation, &SceneObject::SetLocalRotation, Quaternion::Euler(angles),
                      seconds);
}

Ref<Tween> RotateImageEffect::TurnOn(const Ref<SceneObject>& target, const Vector3& original) {
    // Added to the original angles and not to the present ones, so starting twice doesn't turn
    // further: from 10 degrees with an amount of 90 the goal is 100 each time.
    return Rotate(target, original + Vector3(0, rotateAmount), FixedTime);
}

Ref<Tween> RotateImageEffect::TurnOff(const Ref<SceneObject>& target, const Vector3& original) {
    return Rotate(target, original, FixedTime);
}

Ref<Tween> ScaleEffect::TurnOn(const Ref<SceneObject>& target, const float&) {
    return TweenScale(target, targetValue, TweenTime());
}

Ref<Tween> ScaleEffect::TurnOff(const Ref<SceneObject>& target, const float& original) {
    return TweenScale(target, original, TweenTime());
}

Ref<Tween> ShakeEffect::TurnOn(const Ref<SceneObject>& target, const Vector3&) {
    // Endless whether or not Yoyo is set. Only EndEffect, another start or KillAll stops it.
    return ShakePosition(target, strength, TweenTime())->SetLoops(-1, LoopType::Yoyo);
}

Ref<Tween> ShakeEffect::TurnOff(const Ref<SceneObject>& target, const Vector3& original) {
    // The shake is killed when this tween takes its place, wherever the target is at that moment,
    // so the way back needs a tween of its own.
    return Tweens::To(target, &SceneObject::Position, &SceneObject::SetPosition, original, FixedTime);
}

// The base version would set two loops for a yoyo, on top of the endless ones from TurnOn.
void ShakeEffect::StartEffect() {
    RunTweenEffect([this](auto& target, auto& original) { return TurnOn(target, original); });
}

/// What shows the target; of many buttons it is one of their parts.
static Ref<Graphic> GroundOf(const SceneObject& target) {
    auto own = target.GetComponent<Graphic>();
    auto control = target.GetComponent<Selectable>();
    // A graphic on the object itself wins. Only when there is none does a control's target stand
    // in, and without either the result is empty.
    return own || !control ? own : control->Target();
}

/// A layer with the corners of the target.
static CornerImage& AddImage(const SceneObject& target, SceneObject& layer) {
    auto image = layer.GetOrAddComponent<CornerImage>();
    // Lying over the target, the layer would otherwise catch the pointer in its place.
    image->SetCatchesRays(false);
    // Empty when the ground is another kind of graphic or missing; the layer then gets square
    // corners with radius 0.
    auto model = As<CornerImage>(GroundOf(target));
    if (model && model->GetCorners() == CornerImage::Corners::Full) image->SetFull();
    else image->SetUniform(model ? model->Radius() : 0);
    return *image; // kept by the layer
}

void GlowEffect::SetupEffect(const SceneObject& target, SceneObject& layer) {
    auto& image = AddImage(target, layer);
    auto graphic = GroundOf(target);
    // A quarter lighter in each channel than the ground, so 0.5 becomes 0.75. Alpha starts at 0
    // for TurnOn to fade it in.
    image.SetColor(((graphic ? graphic->GetColor() : Color()) + Color{0.25f, 0.25f, 0.25f}).WithAlpha(0));
    image.SetFalloff(50);
}

Ref<Tween> GlowEffect::TurnOn(SceneObject& layer) { return TweenAlpha(layer.GetComponent<Graphic>(), 1, TweenTime()); }
Ref<Tween> GlowEffect::TurnOff(SceneObject& layer) { return TweenAlpha(layer.GetComponent<Graphic>(), 0, TweenTime()); }

void InlineEffect::SetupEffect(const SceneObject& target, SceneObject& layer) {
    auto& image = AddImage(target, layer);
    // The colour is read here and again at each TurnOn, so a later change of targetColor shows
    // from the next start on.
    image.SetColor(targetColor);
    image.SetFalloff(3);
    image.SetBorderWidth(5);
}

Ref<Tween> InlineEffect::TurnOn(SceneObject& layer) {
    return TweenColor(layer.GetComponent<Graphic>(), targetColor, TweenTime());
}

Ref<Tween> InlineEffect::TurnOff(SceneObject& layer) {
    return TweenColor(layer.GetComponent<Graphic>(), Color::Clear(), TweenTime());
}

void InlineShadowEffect::SetupEffect(const SceneObject& target, SceneObject& layer) {
    auto& image = AddImage(target, layer);
    // Replaces the corners that AddImage has just taken over from the target.
    image.SetUniform(5);
    image.SetColor(Color32(0, 0, 0, 25));
    // Without width the shade can't be seen until TurnOn widens it. This has to follow Cover,
    // which sets the scale to 1 on all axes; SetTargets keeps that order.
    layer.SetLocalScale({0, 1, 1});
}

Ref<Tween> InlineShadowEffect::TurnOn(SceneObject& layer) {
    return Tweens::To(layer, &SceneObject::LocalScale, &SceneObject::SetLocalScale, {1, 1, 1}, TweenTime());
}

Ref<Tween> InlineShadowEffect::TurnOff(SceneObject& layer) {
    return Tweens::To(layer, &SceneObject::LocalScale, &SceneObject::SetLocalScale, {0, 1, 1}, TweenTime());
}

}
