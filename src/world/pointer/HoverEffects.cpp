/*
 * Shows that a pointer rests on something: by a mouse cursor, a larger scale, another text style
 * or colour, or a blinking colour. The base class calls OnHoverStart and OnHoverEnd, and each
 * effect turns them into a cursor on a stack or into a tween. The scale, text and blink effects
 * remember the look of their target in OnAwake, as they return to it afterwards. A tween that
 * still runs is killed before another takes its place, since both would write the same value.
 */
#include "world/pointer/HoverEffects.h"

#include "engine/input/Input.h"
#include "engine/time/Clock.h"

namespace merivo {

void HoverCursor::Describe(TypeBuilder<HoverCursor>& type) { type.Field("cursorAsset", &HoverCursor::cursorAsset); }

void HoverCursor::OnHoverStart(const Ref<PointerData>& data) {
    // What is hovered is a chain, from the frontmost object up. The cursors of those before this one stay on top.
    std::vector<Ref<MouseCursorAsset>> inFront;
    if (data)
        for (auto& object : data->hovered) {
            if (object == &Host()) break;
            for (auto& other : object->GetComponents<HoverCursor>())
                if (other->isShown) inFront.push_back(other->cursorAsset);
        }
    // Takes the cursors in front off, puts this one down and lays them back in reverse order. With
    // an icon before a button, the list holds the icon's cursor: the button's goes below it, and
    // the icon's stays on top.
    for (auto& cursor : inFront) MouseCursor::Pop(cursor);
    MouseCursor::Push(cursorAsset);
    isShown = true;
    for (auto cursor = inFront.rbegin(); cursor != inFront.rend(); ++cursor) MouseCursor::Push(*cursor);
}

void HoverCursor::OnHoverEnd(const Ref<PointerData>&) {
    isShown = false;
    MouseCursor::Pop(cursorAsset);
}

void HoverScaleObject::TransitionEvents::Describe(TypeBuilder<TransitionEvents>& type) {
    type.Field("onAnimate", &TransitionEvents::onAnimate)
        .Field("onAnimateIn", &TransitionEvents::onAnimateIn)
        .Field("onAnimateInCompleted", &TransitionEvents::onAnimateInCompleted)
        .Field("onAnimateOut", &TransitionEvents::onAnimateOut)
        .Field("onAnimateOutCompleted", &TransitionEvents::onAnimateOutCompleted);
}

void HoverScaleObject::Describe(TypeBuilder<HoverScaleObject>& type) {
    using Self = HoverScaleObject;
    type.Field("hoverScale", &Self::hoverScale)
        .Field("scaleFactors", &Self::scaleFactors)
        .Field("inDelay", &Self::inDelay)
        .Field("inDuration", &Self::inDuration)
        .Field("inEase", &Self::inEase)
        .Field("inOvershoot", &Self::inOvershoot)
        .Field("outDelay", &Self::outDelay)
        .Field("outDuration", &Self::outDuration)
        .Field("outEase", &Self::outEase)
        .Field("outOvershoot", &Self::outOvershoot)
        .Field("events", &Self::events)
        .Refers(&Self::tween);
}

void HoverScaleObject::OnAwake() {
    if (auto object = Target()) defaultScale = object->LocalScale();
}

void HoverScaleObject::ResetToDefault() {
    if (tween) tween->Kill();
    animationDirection = Direction::Idle;
    if (auto object = Target(); object && defaultScale) object->SetLocalScale(*defaultScale);
}

// Growing ends at HoverScale() itself, by default {2, 2, 2}, whatever the scale was before;
// shrinking ends at the scale from OnAwake, or at 1 if none is known. The start events come at
// once, even if the tween still waits for its delay.
void HoverScaleObject::Animate(Direction way) {
    if (tween) tween->Kill();
    bool grows = way == Direction::Growing;
    animationDirection = way;
    tween = Tweens::To(Target(), &SceneObject::LocalScale, &SceneObject::SetLocalScale,
                       grows ? HoverScale() : defaultScale.value_or(Vector3{1, 1, 1}), grows ? inDuration : outDuration)
                ->SetEase(TweenEnumConverter::AsTweenEase(grows ? inEase : outEase),
                          (grows ? inOvershoot : outOvershoot) - 1, 0)
                ->SetDelay(grows ? inDelay : outDelay)
                ->OnComplete(Bind(this, [this, grows] {
                    (grows ? events.onAnimateInCompleted : events.onAnimateOutCompleted).Invoke();
                    animationDirection = Direction::Idle;
                }));
    events.onAnimate.Invoke();
    (grows ? events.onAnimateIn : events.onAnimateOut).Invoke();
}

// Keeps the pointer's position along with the halted tween, because Update measures from it
// whether the pointer has moved.
void HoverScaleObject::Pause() {
    pausedPos = Input::PointerPosition();
    if (tween) tween->Pause();
}

void HoverScaleObject::OnHoverStart(const Ref<PointerData>&) {
    isInside = true;
    if (animationDirection == Direction::Shrinking) return Pause();
    // Growing but halted means that OnHoverEnd has paused it, so the same tween goes on and the
    // start events aren't repeated.
    bool isPaused = animationDirection == Direction::Growing && tween && tween->IsActive() && !tween->IsPlaying();
    if (isPaused) tween->Play();
    else Animate(Direction::Growing);
}

// Exit has already stored the new exit position, so two equal ones mean that the pointer left
// twice at the same spot. Without data, as when the component is disabled, the object shrinks at
// once.
void HoverScaleObject::OnHoverEnd(const Ref<PointerData>& data) {
    isInside = false;
    // Only what moves can have moved its edge. What stands still would stay large for as long as the pointer rests, and
    // what is switched off for good.
    bool hasOwnEdgeMoved =
        data &&
        (animationDirection == Direction::Growing ||
         (animationDirection == Direction::Shrinking && CurrentPointerExitPosition() == PreviousPointerExitPosition()));
    if (hasOwnEdgeMoved) Pause();
    else Animate(Direction::Shrinking);
}

void HoverScaleObject::Update() {
    bool isPaused = tween && tween->IsActive() && !tween->IsPlaying();
    // A finger that was lifted, or a mouse that left the window, doesn't move any more.
    bool isPointerThere = Input::HasMouse() || !Input::Touches().empty();
    // Up to 2 units from where it paused, the pointer counts as resting: from (100, 50) to (101,
    // 50) the tween waits, at (103, 50) it goes on. The direction then follows isInside, whichever
    // hover event caused the pause.
    if (!isPaused || (isPointerThere && Distance(Input::PointerPosition(), pausedPos) <= 2)) return;
    if (isInside && animationDirection == Direction::Shrinking) Animate(Direction::Growing);
    else if (!isInside && animationDirection == Direction::Growing) Animate(Direction::Shrinking);
    else tween->Play();
}

void HoverTextEffect::Describe(TypeBuilder<HoverTextEffect>& type) {
    using Self = HoverTextEffect;
    type.Field("effects", &Self::effects)
        .Field("hoverStyle", &Self::hoverStyle)
        .Field("hoverColor", &Self::hoverColor)
        .Field("colorMultiplier", &Self::colorMultiplier)
        .Field("useCrossFadingForColor", &Self::useCrossFadingForColor)
        .Field("duration", &Self::duration)
        .Refers(&Self::fade);
}

void HoverTextEffect::OnAwake() {
    if (auto text = Target()) {
        initialHoverStyle = text->Style();
        initialColor = text->GetColor();
    }
}

void HoverTextEffect::Apply(FontStyle style, merivo::Color color) {
    auto text = Target();
    if (!text) return; // a drag ends on objects without one, too
    auto has = [this](TextHoverEffect effect) { return static_cast<int>(effects) & static_cast<int>(effect); };
    // The effects are bits: 1 sets the style, 2 the colour, 3 both.
    if (has(TextHoverEffect::FontStyle)) text->SetStyle(style);
    if (!has(TextHoverEffect::Color)) return;
    if (!useCrossFadingForColor) return text->SetColor(color);
    if (fade) fade->Kill();
    // Its own colour: a tint would be multiplied with that, and turn most texts dark.
    fade = Tweens::To(text, &Text::GetColor, &Text::SetColor, color * colorMultiplier, duration);
    fade->SetEase(Ease::Linear)->SetUnscaled();
}

void HoverTextEffect::OnHoverStart(const Ref<PointerData>&) { Apply(hoverStyle, hoverColor); }
void HoverTextEffect::OnHoverEnd(const Ref<PointerData>&) { Apply(initialHoverStyle, initialColor); }

void GraphicBlinkHoverEffect::Describe(TypeBuilder<GraphicBlinkHoverEffect>& type) {
    using Self = GraphicBlinkHoverEffect;
    type.Field("blinkColor", &Self::blinkColor)
        .Field("mode", &Self::mode)
        .Field("duration", &Self::duration)
        .Field("easing", &Self::easing)
        .Field("looping", &Self::looping)
        .Field("isSmoothStopEnabled", &Self::isSmoothStopEnabled)
        .Refers(&Self::colorTween);
}

void GraphicBlinkHoverEffect::OnAwake() { RememberColor(); }

void GraphicBlinkHoverEffect::RememberColor() {
    if (auto graphic = Target(); graphic && !originalColor) originalColor = graphic->GetColor();
}

void GraphicBlinkHoverEffect::OnStart() {
    if (mode == BlinkHoverSetting::ConstantBlinkStopOnHover) StartBlinking();
}

void GraphicBlinkHoverEffect::StartBlinking() {
    if (isBlinking || !HasTarget()) return;
    RememberColor();
    time = 0;
    wantToStopBlinking = false;
    isBlinking = true;
    // The tween serves only as a clock: its value is ignored, and each step of its endless loop
    // calls Advance with the frame's time.
    colorTween = Tweens::To<float>(
                     this, [] { return 0.0f; }, [this](float) { Advance(Clock::DeltaTime()); }, 1, 1)
                     ->SetLoops(-1);
}

void GraphicBlinkHoverEffect::StopBlinking() {
    if (!isBlinking) return;
    if (!isSmoothStopEnabled) return Reset();
    wantToStopBlinking = true;
    // Mirrored in time, the colour doesn't jump: with a duration of 1, time 0.3 becomes 1.7, which
    // Advance turns into 2 - 1.7 = 0.3 again. From there it runs to 2, where Reset ends the
    // effect.
    if (time < duration) time = 2 * duration - time; // back the way it came
}

void GraphicBlinkHoverEffect::Advance(float seconds) {
    if (!HasTarget()) return;
    time += seconds;
    bool comesBack = looping == Looping::Yoyo || wantToStopBlinking;
    float round = comesBack ? 2 * duration : duration;
    if (time >= round) {
        if (wantToStopBlinking) return Reset();
        // Keeps what is left over, so the rhythm doesn't drift: 2.1 in a round of 2 goes on at
        // 0.1. With a round of 0, fmod would return NaN.
        time = round > 0 ? std::fmod(time, round) : 0;
    }
    float way = duration > 0 ? time / duration : 0;
    Show(Evaluate(TweenEnumConverter::AsTweenEase(easing), way > 1 ? 2 - way : way));
}

// Adds only the difference to the last share, so what others do to the colour between two steps is
// kept. If the blink colour is 1 lower in a channel, going from a share of 0.25 to 0.5 takes off
// another 0.25. StartBlinking has filled originalColor by then, and Advance has checked the
// target.
void GraphicBlinkHoverEffect::Show(float share) {
    auto graphic = Target();
    Color wanted = (blinkColor - *originalColor) * share;
    graphic->SetColor(graphic->GetColor() + (wanted - added));
    added = wanted;
}

void GraphicBlinkHoverEffect::Reset() {
    isBlinking = wantToStopBlinking = false;
    if (colorTween) colorTween->Kill();
    added = Color(0, 0, 0, 0);
    if (auto graphic = Target()) graphic->SetColor(*originalColor);
}

}
