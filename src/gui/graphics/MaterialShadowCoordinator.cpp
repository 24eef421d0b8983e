#include "gui/graphics/MaterialShadowCoordinator.h"

#include "engine/ui/LayoutElement.h"
#include "gui/graphics/CircleShadow.h"

namespace merivo {

static constexpr std::array layerNames{"AmbientLightShadow", "KeyLight1Shadow", "KeyLight2Shadow"};
static constexpr float highest = 24, closeEnough = 0.0001f;

void MaterialShadowCoordinator::Describe(TypeBuilder<MaterialShadowCoordinator>& type) {
    type.Needs<UiRect>()
        .Field("elevation", &MaterialShadowCoordinator::elevation)
        .Refers(&MaterialShadowCoordinator::shadows)
        .Field("alphaMultiplier", &MaterialShadowCoordinator::alphaMultiplier)
        .Field("isCircleShadow", &MaterialShadowCoordinator::isCircleShadow)
        .Field("cornerRadius", &MaterialShadowCoordinator::cornerRadius)
        .Property("elevation", &MaterialShadowCoordinator::Elevation, &MaterialShadowCoordinator::SetElevation)
        .Property("alphaMultiplier", &MaterialShadowCoordinator::AlphaMultiplier,
                  &MaterialShadowCoordinator::SetAlphaMultiplier)
        .Property("isCircleShadow", &MaterialShadowCoordinator::IsCircleShadow,
                  &MaterialShadowCoordinator::SetIsCircleShadow);
}

std::array<MaterialShadowCoordinator::Layer, 3> MaterialShadowCoordinator::Layers() const {
    const float e = elevation, m = alphaMultiplier;
    auto between = [](float from, float to, float share) { return from + (to - from) * Clamp01(share); };
    const bool isHigh = e >= 8; // from here on all grows with the height
    const float rise = (e - 8) / 16;
    return {Layer{isHigh ? e * 0.375f : 1, e * (e <= 6 ? 2.5f : 2.0f), isHigh ? e / between(4, 3, rise) : 1,
                  Clamp01(between(0.05f, 0.1f, (e - 1) / 23) * m)},
            Layer{isHigh  ? e * 0.625f
                  : e > 2 ? between(0, 5, e / 8)
                          : 0,
                  e * 1.5f, std::max(0.0f, e / 8), Clamp01(std::max(0.1f, e / 125) * m)},
            Layer{isHigh ? e * 0.625f : between(1, 5, e / 8), std::max(3.0f, e * 0.75f),
                  isHigh ? between(-1, -7, rise) : 0, Clamp01(0.32f * m)}};
}

void MaterialShadowCoordinator::SetElevation(float value) {
    const float before = std::exchange(elevation, std::abs(value) < closeEnough ? 0 : std::clamp(value, 0.0f, highest));
    const bool isFlat = std::abs(value) < closeEnough;
    for (auto& shadow : shadows)
        if (shadow) shadow->Host().SetActive(!isFlat);
    if (!isFlat && before != elevation) UpdateShadows();
}

void MaterialShadowCoordinator::SetIsCircleShadow(bool value) {
    if (std::exchange(isCircleShadow, value) == value) return;
    for (auto& shadow : shadows)
        if (auto old = std::exchange(shadow, nullptr)) DestroyNow(&old->Host());
    UpdateShadows();
}

void MaterialShadowCoordinator::SetAlphaMultiplier(float value) {
    value = std::clamp(value, 0.0f, 10.0f);
    if (std::exchange(alphaMultiplier, value) != value) UpdateShadows();
}

Ref<SoftShadow> MaterialShadowCoordinator::FindLayer(size_t index) {
    if (auto present = Host().Find(layerNames[index])) return present->GetComponent<SoftShadow>();
    auto layer = SceneObject::Create(layerNames[index], &Host());
    Ref<SoftShadow> shadow;
    if (isCircleShadow) shadow = layer->AddComponent<CircleShadow>();
    else shadow = layer->AddComponent<BoxShadow>();
    shadow->SetCatchesRays(false);
    layer->AddComponent<LayoutElement>()->SetIgnoresLayout(true);
    FillParent(shadow->Rect());
    layer->SetActive(elevation > 0);
    return shadow;
}

void MaterialShadowCoordinator::UpdateShadows() {
    if (!Host().IsActiveInHierarchy()) return;
    const auto layers = Layers();
    for (size_t i = 0; i < shadows.size(); i++) {
        auto& shadow = shadows[i];
        if (!shadow) shadow = FindLayer(i);
        if (!shadow) continue;
        shadow->SetOffset({0, layers[i].offsetY});
        shadow->SetBlur(layers[i].blur);
        shadow->SetSpread(layers[i].spread);
        shadow->SetColor(layers[i].GetColor());
        shadow->SetFillCenter(true);
        if (auto circle = As<CircleShadow>(shadow)) circle->SetSegments(50);
        if (auto box = As<BoxShadow>(shadow)) {
            box->SetCornerRounding(1);
            box->SetCornerRadius(cornerRadius);
        }
    }
}

Ref<Tween> MaterialShadowCoordinator::TweenElevationTo(float endValue, float duration) {
    return Tweens::To(Ref(this), &MaterialShadowCoordinator::Elevation, &MaterialShadowCoordinator::SetElevation,
                      endValue, duration);
}

Ref<Tween> MaterialShadowCoordinator::StartTween(float elevationTarget, float duration) {
    if (elevationTarget < 0) throw ArgumentOutOfRangeException("elevationTarget");
    if (duration < 0) throw ArgumentOutOfRangeException("duration");
    return std::abs(elevation - elevationTarget) < closeEnough ? nullptr : TweenElevationTo(elevationTarget, duration);
}

void MaterialShadowCoordinator::TweenElevation(float elevationTarget, float duration, Easing easing) {
    if (auto tween = StartTween(elevationTarget, duration)) tween->SetEase(TweenEnumConverter::AsTweenEase(easing));
}

void MaterialShadowCoordinator::TweenElevation(float elevationTarget, float duration, MaterialEasing easing) {
    if (auto tween = StartTween(elevationTarget, duration)) tween->SetEase(TweenEnumConverter::AsEaseFunction(easing));
}

}
