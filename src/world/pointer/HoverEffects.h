#pragma once

#include "engine/time/Tween.h"
#include "engine/ui/Text.h"
#include "gui/motion/TweenEnumConverter.h"
#include "world/cursor/MouseCursor.h"
#include "world/pointer/PointerHoverBehaviour.h"

namespace merivo {

/// Another mouse cursor; that of the frontmost object counts.
class HoverCursor final : public PointerHoverBehaviour<SceneObject> {
    TYPE(HoverCursor, PointerHoverBehaviour<SceneObject>)
    static void Describe(TypeBuilder<HoverCursor>& type);

protected:
    void OnHoverStart(const Ref<PointerData>& data) override;
    void OnHoverEnd(const Ref<PointerData>& data) override;

private:
    Ref<MouseCursorAsset> cursorAsset;
    bool isShown = false; ///< or waits below that of something in front
};

/// Grows. When its edge moves under a resting pointer it waits for the pointer to move, in place of flickering.
class HoverScaleObject final : public PointerHoverBehaviour<SceneObject> {
    TYPE(HoverScaleObject, PointerHoverBehaviour<SceneObject>)
    static void Describe(TypeBuilder<HoverScaleObject>& type);

public:
    class TransitionEvents {
    public:
        static void Describe(TypeBuilder<TransitionEvents>& type);
        IEngineEvent<>& OnAnimate() { return onAnimate; }
        IEngineEvent<>& OnAnimateIn() { return onAnimateIn; }
        IEngineEvent<>& OnAnimateInCompleted() { return onAnimateInCompleted; }
        IEngineEvent<>& OnAnimateOut() { return onAnimateOut; }
        IEngineEvent<>& OnAnimateOutCompleted() { return onAnimateOutCompleted; }

    private:
        friend HoverScaleObject;
        Event<> onAnimate, onAnimateIn, onAnimateInCompleted, onAnimateOut, onAnimateOutCompleted;
    };
    TransitionEvents& Events() { return events; }
    Vector3 HoverScale() const { return scaleFactors * hoverScale; }
    void ResetToDefault();

protected:
    void OnAwake() override;
    void OnHoverStart(const Ref<PointerData>& data) override;
    void OnHoverEnd(const Ref<PointerData>& data) override;
    void Update() override;

private:
    enum class Direction { Shrinking = -1, Idle = 0, Growing = 1 };
    void Animate(Direction way);
    void Pause();

    float hoverScale = 2;
    Vector3 scaleFactors{1, 1, 1};
    float inDelay = 0, inDuration = 0.5f, inOvershoot = 1.5f;
    float outDelay = 0, outDuration = 0.25f, outOvershoot = 1.5f;
    Easing inEase = Easing::Linear, outEase = Easing::Linear;
    TransitionEvents events;

    Ref<Tween> tween;
    Direction animationDirection = Direction::Idle;
    std::optional<Vector3> defaultScale; ///< known once it was created
    bool isInside = false;
    Vector2 pausedPos; ///< of the pointer
};

/// Another style and colour of a text.
class HoverTextEffect final : public PointerHoverBehaviour<Text> {
    TYPE(HoverTextEffect, PointerHoverBehaviour<Text>)
    static void Describe(TypeBuilder<HoverTextEffect>& type);

public:
    enum class TextHoverEffect { FontStyle = 1, Color = 2 };

protected:
    void OnAwake() override;
    void OnHoverStart(const Ref<PointerData>& data) override;
    void OnHoverEnd(const Ref<PointerData>& data) override;

private:
    void Apply(FontStyle style, merivo::Color color);

    TextHoverEffect effects = TextHoverEffect::Color; ///< one or both
    FontStyle hoverStyle = FontStyle::Bold;
    merivo::Color hoverColor = merivo::Color::Red();
    float colorMultiplier = 1;
    bool useCrossFadingForColor = false;
    float duration = 0.85f;
    FontStyle initialHoverStyle = FontStyle::Normal;
    merivo::Color initialColor;
    Ref<Tween> fade;
};

/// A colour that comes and goes.
class GraphicBlinkHoverEffect final : public PointerHoverBehaviour<Graphic> {
    TYPE(GraphicBlinkHoverEffect, PointerHoverBehaviour<Graphic>)
    static void Describe(TypeBuilder<GraphicBlinkHoverEffect>& type);

public:
    enum class BlinkHoverSetting { BlinkOnHover, ConstantBlinkStopOnHover };

    void StartBlinking();
    /// At once, or when the colour is back where it began.
    void StopBlinking();
    void SetBlinkingState(bool isBlinking) { isBlinking ? StartBlinking() : StopBlinking(); }
    void ToggleBlinking() { SetBlinkingState(!IsBlinking()); }
    bool IsBlinking() const { return isBlinking; }

protected:
    void OnAwake() override;
    void OnStart() override;
    void OnHoverStart(const Ref<PointerData>&) override { SetBlinkingState(mode == BlinkHoverSetting::BlinkOnHover); }
    void OnHoverEnd(const Ref<PointerData>&) override { SetBlinkingState(mode != BlinkHoverSetting::BlinkOnHover); }

private:
    /// When it was created, or begins to blink before that.
    void RememberColor();
    void Advance(float seconds);
    void Show(float share);
    void Reset();

    Color blinkColor{0, 0.5f, 1, 1};
    BlinkHoverSetting mode = BlinkHoverSetting::BlinkOnHover;
    float duration = 1;
    Easing easing = Easing::InOutSine;
    Looping looping = Looping::Yoyo;
    bool isSmoothStopEnabled = true;

    std::optional<Color> originalColor;
    Color added;           ///< by the effect so far, so that others may change it too
    Ref<Tween> colorTween; ///< runs on while the effect is switched off, so that no colour stays halfway
    float time = 0;
    bool isBlinking = false, wantToStopBlinking = false;
};

}
