#include "binding/ValueAnimators.h"

namespace merivo {

void ValueAnimator::Describe(TypeBuilder<ValueAnimator>& type) {
    type.Field("settings", &ValueAnimator::settings).Refers(&ValueAnimator::currentTween);
}

static float Difference(float a, float b) { return std::abs(a - b); }
static float Difference(int a, int b) { return static_cast<float>(std::abs(static_cast<double>(a) - b)); }
static float Difference(Color a, Color b) {
    Color d = a - b;
    return std::sqrt(d.r * d.r + d.g * d.g + d.b * d.b + d.a * d.a);
}

template <class T>
void ValueAnimator::Animate(const Value& value, Action<Value> setter) {
    const Value previous = std::exchange(previousValue, value);
    if (previous.IsNone() || value.IsNone()) return setter(value);

    const T from = previous.Get<T>(), to = value.Get<T>(); // it leads only between values of one type
    if (currentTween) currentTween->Kill();
    currentTween = Tweens::To<T>(
        this, [from] { return from; }, [setter = std::move(setter)](T step) { setter(step); }, to,
        settings.CalculateDuration(Difference(from, to)));
    currentTween->OnKill(Bind(this, [this] { currentTween = nullptr; }));
    settings.ApplyTo(currentTween);
}

void ValueAnimator::Disabled() {
    if (currentTween) currentTween->Complete();
}

bool NumericPropertyValueAnimator::IsTypeSupported(const Type& type) const {
    return &type == &TypeOf<int>() || &type == &TypeOf<float>();
}

void NumericPropertyValueAnimator::Receive(const Value& value, Action<Value> setter) {
    if (value.Is<int>()) Animate<int>(value, std::move(setter));
    else if (value.Is<float>()) Animate<float>(value, std::move(setter));
    else setter(value);
}

bool ColorValueAnimator::IsTypeSupported(const Type& type) const { return &type == &TypeOf<Color>(); }

void ColorValueAnimator::Receive(const Value& value, Action<Value> setter) { Animate<Color>(value, std::move(setter)); }

}
