#pragma once

#include "binding/TweenPreset.h"
#include "binding/ValueEventPlugin.h"

namespace merivo {

/// Leads from each value to the next. The first one is shown at once, and so is one that comes after none.
class ValueAnimator : public ValueEventPlugin {
    TYPE(ValueAnimator, ValueEventPlugin)
    static void Describe(TypeBuilder<ValueAnimator>& type);

public:
    TweenPreset settings;

    void OnTweenKilled() { currentTween = nullptr; }

protected:
    template <class T>
    Ref<Tween> Start(T from, T to, float delta, Action<Value> setter);
    /// Gives it the ease and the delay of the settings, and lets go of it when it ends.
    Ref<Tween> Prepare(const Ref<Tween>& tween);
    /// The tween that runs goes no further.
    void Stop();
    /// Jumps to the end, so that no value is left half way.
    void Disabled() override;

    Ref<Tween> currentTween;
};

/// Counts from number to number.
class NumericPropertyValueAnimator : public ValueAnimator {
    TYPE(NumericPropertyValueAnimator, ValueAnimator)

public:
    bool IsTypeSupported(const Type& type) const override;
    void Receive(const Value& value, Action<Value> setter) override;

    /// False when it is no number, or the first one.
    bool AnimateValueBoxing(const Value& toValue, const Action<Value>& withSetter);
    Ref<Tween> AnimateFloatValue(float fromValue, Action<Value> setter, float toValue);
    Ref<Tween> AnimateIntValue(int fromValue, Action<Value> setter, int toValue);
};

/// Fades from colour to colour.
class ColorValueAnimator : public ValueAnimator {
    TYPE(ColorValueAnimator, ValueAnimator)

public:
    bool IsTypeSupported(const Type& type) const override;
    void Receive(const Value& value, Action<Value> setter) override;

    /// Without ease and delay, which `Receive` adds.
    Ref<Tween> Animate(Color from, Color to, Action<Value> setter);
};

}
