#include "binding/TweenPreset.h"

namespace merivo {

void TweenPreset::Describe(TypeBuilder<TweenPreset>& type) {
    type.Field("durationMode", &TweenPreset::durationMode)
        .Field("duration", &TweenPreset::duration)
        .Field("valueSpeed", &TweenPreset::valueSpeed)
        .Field("easing", &TweenPreset::easing)
        .Field("isUsingAdvancedSettings", &TweenPreset::isUsingAdvancedSettings)
        .Field("amplitude", &TweenPreset::amplitude)
        .Field("period", &TweenPreset::period)
        .Field("delay", &TweenPreset::delay);
}

void TweenPreset::Copy(const TweenPreset& from, TweenPreset& to) {
    bool own = to.isUsingAdvancedSettings;
    to = from;
    to.isUsingAdvancedSettings = own;
}

std::optional<TweenPreset> TweenPresetAsset::CopyOf(const Ref<TweenPresetAsset>& asset) {
    if (!asset) return {};
    return TweenPreset(asset->presetData);
}

float TweenPreset::CalculateDuration(float delta) const {
    if (durationMode == DurationMode::Duration) return duration;
    return valueSpeed > 0 ? delta / valueSpeed : 0;
}

Ref<Tween> TweenPreset::ApplyTo(const Ref<Tween>& tween) const {
    if (isUsingAdvancedSettings || ShouldUseAdvancedParametersFor(easing)) tween->SetEase(easing, amplitude, period);
    else tween->SetEase(easing);
    if (std::abs(delay) > 0.001f) tween->SetDelay(delay);
    return tween;
}

bool TweenPreset::ShouldUseAdvancedParametersFor(Ease easing) {
    return easing >= Ease::InElastic && easing <= Ease::InOutFlash;
}

}
