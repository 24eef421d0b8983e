#include "binding/ValueAnimators.h"

namespace merivo {

void ValueAnimator::Describe(TypeBuilder<ValueAnimator>& type) {
    type.Field("settings", &ValueAnimator::settings).Refers(&ValueAnimator::currentTween);
}

template <class T>
Ref<Tween> ValueAnimator::Start(T from, T to, float delta, Action<Value> setter) {
    return Tweens::To<T>(
        this, [from] { return from; }, [setter = std::move(setter)](T step) { setter(step); }, to,
        settings.CalculateDuration(delta));
}

Ref<Tween> ValueAnimator::Prepare(const Ref<Tween>& tween) {
    tween->OnKill(Bind<&ValueAnimator::OnTweenKilled>(this));
    return settings.ApplyTo(tween);
}

void ValueAnimator::Stop() {
    if (currentTween) currentTween->Kill();
}

void ValueAnimator::Disabled() {
    if (currentTween) currentTween->Complete();
}

bool NumericPropertyValueAnimator::IsTypeSupported(const Type& type) const {
    return &type == &TypeOf<int>() || &type == &TypeOf<float>();
}

void NumericPropertyValueAnimator::Receive(const Value& value, Action<Value> setter) {
    if (!AnimateValueBoxing(value, setter)) setter(value);
}

bool NumericPropertyValueAnimator::AnimateValueBoxing(const Value& toValue, const Action<Value>& withSetter) {
    if (toValue.Is<float>()) {
        auto previous = TryGetPreviousValue<float>(toValue);
        if (!previous) return false;
        Stop();
        currentTween = AnimateFloatValue(*previous, withSetter, toValue.Get<float>());
        return true;
    }
    if (!toValue.Is<int>()) return false;
    auto previous = TryGetPreviousValue<int>(toValue);
    if (!previous) return false;
    Stop();
    currentTween = AnimateIntValue(*previous, withSetter, toValue.Get<int>());
    return true;
}

Ref<Tween> NumericPropertyValueAnimator::AnimateFloatValue(float fromValue, Action<Value> setter, float toValue) {
    return Prepare(Start(fromValue, toValue, std::abs(fromValue - toValue), std::move(setter)));
}

Ref<Tween> NumericPropertyValueAnimator::AnimateIntValue(int fromValue, Action<Value> setter, int toValue) {
    auto delta = static_cast<float>(std::abs(static_cast<double>(fromValue) - toValue));
    return Prepare(Start(fromValue, toValue, delta, std::move(setter)));
}

bool ColorValueAnimator::IsTypeSupported(const Type& type) const { return &type == &TypeOf<Color>(); }

void ColorValueAnimator::Receive(const Value& value, Action<Value> setter) {
    auto previous = TryGetPreviousValue<Color>(value);
    if (!previous) return setter(value);
    const auto target = value.Get<Color>();
    Stop();
    currentTween = Prepare(Animate(*previous, target, std::move(setter)));
}

Ref<Tween> ColorValueAnimator::Animate(Color from, Color to, Action<Value> setter) {
    const Color d = from - to;
    return Start(from, to, std::sqrt(d.r * d.r + d.g * d.g + d.b * d.b + d.a * d.a), std::move(setter));
}

}
