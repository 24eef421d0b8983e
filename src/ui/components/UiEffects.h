/*
 * Declares the effects that can be played on interface elements. Those built on TweenEffect change
 * the targets themselves and remember one original value for each; those built on LayerEffect
 * leave the target alone and change a layer over it. Set the targets first, then start and end the
 * effect. The overrides of Read, TurnOn and TurnOff are private because the base classes call them
 * as virtual methods.
 */
#pragma once

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CornerImage.h"
#include "engine/ui/MeshEffect.h"
#include "ui/components/UiEffect.h"

namespace merivo {

/// As a yoyo it goes on until it is ended.
class ColorEffect final : public TweenEffect<Graphic, Color> {
    TYPE(ColorEffect, TweenEffect<Graphic, Color>)
public:
    // Read whenever a tween is built, so a change takes effect at the next start.
    Color targetColor;
    void StartEffect() override;
    // Runs even when nothing was started, and then moves the targets to the colours they had at
    // first.
    void EndEffect() override { TurnAllOff(); }

private:
    // Called once for each target in SetTargets. Whatever colour it has at that moment is the one
    // to return to.
    Color Read(const Graphic& target) const override { return target.GetColor(); }
    Ref<Tween> TurnOn(const Ref<Graphic>& target, const Color& original) override;
    Ref<Tween> TurnOff(const Ref<Graphic>& target, const Color& original) override;
};

// Moves the alpha of whole groups to a given value and back to the one they had.
class FadeEffect final : public TweenEffect<CanvasGroup, float> {
    TYPE(FadeEffect, TweenEffect<CanvasGroup, float>)
public:
    // The default fades the group out completely; TurnOff brings back its own alpha.
    float targetValue = 0;

private:
    float Read(const CanvasGroup& target) const override { return target.Alpha(); }
    Ref<Tween> TurnOn(const Ref<CanvasGroup>& target, const float& original) override;
    Ref<Tween> TurnOff(const Ref<CanvasGroup>& target, const float& original) override;
};

/// Outlines that are clear until then.
class OutlineEffect final : public TweenEffect<Outline, float> {
    TYPE(OutlineEffect, TweenEffect<Outline, float>)
private:
    // Needed by the base class, but neither of the two turns uses it: they go to the fixed values
    // 1 and 0.
    float Read(const Outline& target) const override { return target.GetColor().a; }
    Ref<Tween> TurnOn(const Ref<Outline>& target, const float& original) override;
    Ref<Tween> TurnOff(const Ref<Outline>& target, const float& original) override;
};

/// A turn about the vertical axis.
class RotateImageEffect final : public TweenEffect<SceneObject, Vector3> {
    TYPE(RotateImageEffect, TweenEffect<SceneObject, Vector3>)
public:
    // In degrees, added to the y angle. With 0 the target stays as it is.
    float rotateAmount = 0;

private:
    // Angles and not a quaternion, so that TurnOn can add to a single axis.
    Vector3 Read(const SceneObject& target) const override { return target.LocalEulerAngles(); }
    Ref<Tween> TurnOn(const Ref<SceneObject>& target, const Vector3& original) override;
    Ref<Tween> TurnOff(const Ref<SceneObject>& target, const Vector3& original) override;
};

// Scales its targets to one number and back, over TweenTime.
class ScaleEffect final : public TweenEffect<SceneObject, float> {
    TYPE(ScaleEffect, TweenEffect<SceneObject, float>)
public:
    // An absolute scale, not a factor: a target at 2 with a value of 1.5 shrinks.
    float targetValue = 1;

private:
    // One axis stands for all of them, so targets should have the same scale on each.
    float Read(const SceneObject& target) const override { return target.LocalScale().x; }
    Ref<Tween> TurnOn(const Ref<SceneObject>& target, const float& original) override;
    Ref<Tween> TurnOff(const Ref<SceneObject>& target, const float& original) override;
};

/// Goes on until it is ended, and then returns to the places in the world where the targets were at first.
class ShakeEffect final : public TweenEffect<SceneObject, Vector3> {
    TYPE(ShakeEffect, TweenEffect<SceneObject, Vector3>)
public:
    // Read in TurnOn, so a shake that already runs keeps its old strength.
    float strength = 0;
    void StartEffect() override;
    // Doesn't look at `started`, which StartEffect of this class never sets.
    void EndEffect() override { TurnAllOff(); }

private:
    // In world space, to match the tween in TurnOff. If the parent moves in the meantime, the
    // target still goes back to the old place in the world.
    Vector3 Read(const SceneObject& target) const override { return target.Position(); }
    Ref<Tween> TurnOn(const Ref<SceneObject>& target, const Vector3& original) override;
    Ref<Tween> TurnOff(const Ref<SceneObject>& target, const Vector3& original) override;
};

/// A soft light around the target.
class GlowEffect final : public LayerEffect {
    TYPE(GlowEffect, LayerEffect)
private:
    // Sets the colour with alpha 0, so the layer stays unseen until the first start.
    void SetupEffect(const SceneObject& target, SceneObject& layer) override;
    Ref<Tween> TurnOn(SceneObject& layer) override;
    Ref<Tween> TurnOff(SceneObject& layer) override;
};

/// A ring along the edge of the target.
class InlineEffect final : public LayerEffect {
    TYPE(InlineEffect, LayerEffect)
public:
    // Set it before SetTargets, because SetupEffect already colours the layer with it.
    Color targetColor;

private:
    void SetupEffect(const SceneObject& target, SceneObject& layer) override;
    Ref<Tween> TurnOn(SceneObject& layer) override;
    Ref<Tween> TurnOff(SceneObject& layer) override;
};

/// A shade that grows over the target from its middle.
class InlineShadowEffect final : public LayerEffect {
    TYPE(InlineShadowEffect, LayerEffect)
private:
    void SetupEffect(const SceneObject& target, SceneObject& layer) override;
    // Works on the width of the layer alone; colour and alpha stay as SetupEffect set them.
    Ref<Tween> TurnOn(SceneObject& layer) override;
    Ref<Tween> TurnOff(SceneObject& layer) override;
};

}
