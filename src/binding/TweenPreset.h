#pragma once

#include "engine/time/Tween.h"

namespace merivo {

/// How a change is animated, as scenes and templates say it.
struct TweenPreset {
    enum class DurationMode { Duration, Speed };
    static constexpr float AmplitudeDefault = EaseParameters().amplitude, PeriodDefault = EaseParameters().period;

    DurationMode durationMode = DurationMode::Duration;
    float duration = 0.5f;
    float valueSpeed = 25; ///< units of the value in a second
    Ease easing = Ease::Linear;
    bool isUsingAdvancedSettings = false; ///< amplitude and period also for eases that mostly do without
    float amplitude = AmplitudeDefault;
    float period = PeriodDefault;
    float delay = 0;

    TweenPreset() = default;
    /// As `Copy` does. An assignment takes all.
    TweenPreset(const TweenPreset& settings) { Copy(settings, *this); }
    TweenPreset(TweenPreset&&) = default;
    TweenPreset& operator=(const TweenPreset&) = default;
    TweenPreset& operator=(TweenPreset&&) = default;

    static void Describe(TypeBuilder<TweenPreset>& type);
    /// All but `isUsingAdvancedSettings`, which stays each preset's own.
    static void Copy(const TweenPreset& from, TweenPreset& to);

    /// For a change of this size.
    float CalculateDuration(float delta) const;
    /// Sets ease and delay.
    Ref<Tween> ApplyTo(const Ref<Tween>& tween) const;
    static bool ShouldUseAdvancedParametersFor(Ease easing);
};

/// One preset for many users.
class TweenPresetAsset : public Object {
    TYPE(TweenPresetAsset, Object)
    static void Describe(TypeBuilder<TweenPresetAsset>& type) {
        type.Field("presetData", &TweenPresetAsset::presetData);
    }

public:
    /// A preset of the user's own with these settings; none when the asset is missing or destroyed.
    static std::optional<TweenPreset> CopyOf(const Ref<TweenPresetAsset>& asset);

    TweenPreset presetData;
};

}
