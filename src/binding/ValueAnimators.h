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

protected:
    /// From the value received before, even when a tween has not got there yet.
    template <class T>
    void Animate(const Value& value, Action<Value> setter);
    /// Jumps to the end, so that no value is left half way.
    void Disabled() override;

private:
    Value previousValue;
    Ref<Tween> currentTween;
};

/// Counts from number to number.
class NumericPropertyValueAnimator : public ValueAnimator {
    TYPE(NumericPropertyValueAnimator, ValueAnimator)

public:
    bool IsTypeSupported(const Type& type) const override;
    void Receive(const Value& value, Action<Value> setter) override;
};

/// Fades from colour to colour.
class ColorValueAnimator : public ValueAnimator {
    TYPE(ColorValueAnimator, ValueAnimator)

public:
    bool IsTypeSupported(const Type& type) const override;
    void Receive(const Value& value, Action<Value> setter) override;
};

}
