/*
 * Draws a floating object's shadow as three soft layers whose offsets, blurs, spreads and alphas
 * are worked out from one height. The setters store a changed value and, unless the shadow goes
 * flat, call UpdateShadows, which finds or makes the children of the present kind, box or circle,
 * and gives each what Layers returns for it. While the object is inactive that call does nothing,
 * and Enabled catches up later. Tweens run through SetElevation, so an animated height takes the
 * same path as one set directly.
 */
#include "gui/graphics/MaterialShadowCoordinator.h"

#include "engine/ui/LayoutElement.h"

namespace merivo {

static constexpr std::array layerNames{"AmbientLightShadow", "KeyLight1Shadow", "KeyLight2Shadow"};
static constexpr float highest = 24, closeEnough = 0.0001f;
static constexpr int layerOfUi = 5;

void MaterialShadowCoordinator::Describe(TypeBuilder<MaterialShadowCoordinator>& type) {
    type.Needs<UiRect>()
        .Field("elevation", &MaterialShadowCoordinator::elevation)
        .Refers(&MaterialShadowCoordinator::boxShadows)
        .Refers(&MaterialShadowCoordinator::circleShadows)
        .Field("alphaMultiplier", &MaterialShadowCoordinator::alphaMultiplier)
        .Field("isCircleShadow", &MaterialShadowCoordinator::isCircleShadow)
        .Property("elevation", &MaterialShadowCoordinator::Elevation, &MaterialShadowCoordinator::SetElevation)
        .Property("alphaMultiplier", &MaterialShadowCoordinator::AlphaMultiplier,
                  &MaterialShadowCoordinator::SetAlphaMultiplier)
        .Property("isCircleShadow", &MaterialShadowCoordinator::IsCircleShadow,
                  &MaterialShadowCoordinator::SetIsCircleShadow);
}

// At height 8 the ambient layer has offset 3, blur 16 and spread 2, the first key light 5, 12 and
// 1, the second 5, 6 and -1. At 24 they are 9, 48 and 8, then 15, 36 and 3, then 15, 18 and -7.
// The alphas are held to 1 after the multiplier: 0.32 times 10 would be 3.2.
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
    const bool isFlat = std::abs(value) < closeEnough;
    // Below the tolerance the layers are only hidden and keep their last values, so nothing has to
    // be worked out for them.
    SetShadowsActive(!isFlat);
    const float wanted = isFlat ? 0 : std::clamp(value, 0.0f, highest);
    // The height is stored before the update, because Layers and CreateShadow read the field. From
    // 24 to 30 nothing changes, as both are held to 24.
    if (std::exchange(elevation, wanted) != wanted && !isFlat) UpdateShadows(false);
}

void MaterialShadowCoordinator::SetIsCircleShadow(bool value) {
    // The new kind must be stored first: UpdateShadows destroys both kinds but fills the list of
    // the one the flag names.
    if (std::exchange(isCircleShadow, value) != value) UpdateShadows(true);
}

void MaterialShadowCoordinator::SetAlphaMultiplier(float value) {
    value = std::clamp(value, 0.0f, 10.0f);
    if (std::exchange(alphaMultiplier, value) != value) UpdateShadows(false);
}

void MaterialShadowCoordinator::Enabled() {
    // Nobody saw it when it became round or square meanwhile.
    auto isThere = [](auto& shadow) { return !!shadow; };
    // Even without leftovers of the other kind the update is needed: it brings in a height or
    // alpha set while the object was inactive.
    UpdateShadows(isCircleShadow ? std::ranges::any_of(boxShadows, isThere)
                                 : std::ranges::any_of(circleShadows, isThere));
}

void MaterialShadowCoordinator::UpdateShadows(bool forceRespawn) {
    if (!Host().IsActiveInHierarchy()) return;
    if (forceRespawn) DestroyShadows();
    if (isCircleShadow) PopulateCircleShadowList();
    else PopulateBoxShadowList();
    const auto layers = Layers();
    // Layer, slot and name share one index, so both lists need three slots: this loop reads three,
    // and Populate takes a name for each slot.
    for (size_t i = 0; i < layers.size(); i++) {
        const auto& layer = layers[i];
        const Vector2 offset{0, layer.offsetY};
        if (isCircleShadow) SetCircleShadowValues(circleShadows[i], offset, layer.blur, layer.spread, layer.GetColor());
        else SetBoxShadowValues(boxShadows[i], offset, layer.blur, layer.spread, layer.GetColor());
    }
}

void MaterialShadowCoordinator::DestroyShadows() {
    // At once, since the new ones have the same names.
    auto destroy = [](auto& shadows) {
        // Emptying the slot as well makes Populate look for a layer again.
        for (auto& shadow : shadows)
            if (auto old = std::exchange(shadow, nullptr)) DestroyNow(&old->Host());
    };
    destroy(boxShadows);
    destroy(circleShadows);
}

void MaterialShadowCoordinator::SetShadowsActive(bool active) {
    auto set = [active](auto& shadows) {
        for (auto& shadow : shadows)
            if (shadow) shadow->Host().SetActive(active);
    };
    if (isCircleShadow) set(circleShadows);
    else set(boxShadows);
}

template <class T>
void MaterialShadowCoordinator::Populate(std::vector<Ref<T>>& shadows) {
    for (size_t i = 0; i < shadows.size(); i++)
        if (!shadows[i]) shadows[i] = GetShadow<T>(layerNames[i]);
}

template <class T>
Ref<T> MaterialShadowCoordinator::GetShadow(const std::string& childName) {
    // The name alone decides: a child already called that is taken over with its component, and no
    // second one is made.
    auto present = Host().Find(childName);
    return present ? present->GetComponent<T>() : CreateShadow<T>(childName);
}

template <class T>
Ref<T> MaterialShadowCoordinator::CreateShadow(const std::string& childName) {
    auto layer = SceneObject::Create(childName, &Host());
    auto shadow = layer->AddComponent<T>();
    shadow->SetCatchesRays(false);
    // Without this a layout on the object would arrange the shadow like content.
    layer->AddComponent<LayoutElement>()->SetIgnoresLayout(true);
    layer->SetLayer(layerOfUi);
    SetParentAndAlign(*layer);
    // An object that is flat gets its layers hidden; SetElevation shows them when it rises.
    layer->SetActive(elevation > 0);
    return shadow;
}

void MaterialShadowCoordinator::PopulateBoxShadowList() { Populate(boxShadows); }
void MaterialShadowCoordinator::PopulateCircleShadowList() { Populate(circleShadows); }
Ref<BoxShadow> MaterialShadowCoordinator::GetBoxShadow(const std::string& childName) {
    return GetShadow<BoxShadow>(childName);
}
Ref<CircleShadow> MaterialShadowCoordinator::GetCircleShadow(const std::string& childName) {
    return GetShadow<CircleShadow>(childName);
}
Ref<BoxShadow> MaterialShadowCoordinator::CreateBoxShadow(const std::string& childName) {
    return CreateShadow<BoxShadow>(childName);
}
Ref<CircleShadow> MaterialShadowCoordinator::CreateCircleShadow(const std::string& childName) {
    return CreateShadow<CircleShadow>(childName);
}

void MaterialShadowCoordinator::SetParentAndAlign(SceneObject& child) {
    child.SetParent(&Host(), Keep::LocalPlacement);
    auto* rect = child.Rect();
    // Only a child with a rectangle is stretched over the parent; turn and scale go back to
    // neutral first so that it matches the parent's shape.
    if (!rect) return;
    child.SetLocalRotation({});
    child.SetLocalScale({1, 1, 1});
    FillParent(*rect);
}

static void SetValues(SoftShadow& shadow, Vector2 offset, float blur, float spread, Color shadowColor) {
    shadow.SetOffset(offset);
    shadow.SetBlur(blur);
    shadow.SetSpread(spread);
    shadow.SetColor(shadowColor);
    shadow.SetFillCenter(true);
}

void MaterialShadowCoordinator::SetBoxShadowValues(const Ref<BoxShadow>& shadow, Vector2 offset, float blur,
                                                   float spread, Color shadowColor) {
    if (!shadow) return;
    SetValues(*shadow, offset, blur, spread, shadowColor);
    shadow->SetCornerRounding(1);
}

void MaterialShadowCoordinator::SetCircleShadowValues(const Ref<CircleShadow>& shadow, Vector2 offset, float blur,
                                                      float spread, Color shadowColor) {
    if (!shadow) return;
    SetValues(*shadow, offset, blur, spread, shadowColor);
    shadow->SetSegments(50);
}

Ref<Tween> MaterialShadowCoordinator::TweenElevationTo(float endValue, float duration) {
    return Tweens::To(Ref(this), &MaterialShadowCoordinator::Elevation, &MaterialShadowCoordinator::SetElevation,
                      endValue, duration);
}

Ref<Tween> MaterialShadowCoordinator::StartTween(float elevationTarget, float duration) {
    if (elevationTarget < 0) throw ArgumentOutOfRangeException("elevationTarget");
    if (duration < 0) throw ArgumentOutOfRangeException("duration");
    // Already within 0.0001 of the target no tween is made, and the callers then skip the easing.
    // A target above 24 is allowed: the setter holds each value to 24 on the way.
    return std::abs(elevation - elevationTarget) < closeEnough ? nullptr : TweenElevationTo(elevationTarget, duration);
}

void MaterialShadowCoordinator::TweenElevation(float elevationTarget, float duration, Easing easing) {
    if (auto tween = StartTween(elevationTarget, duration)) tween->SetEase(TweenEnumConverter::AsTweenEase(easing));
}

void MaterialShadowCoordinator::TweenElevation(float elevationTarget, float duration, MaterialEasing easing) {
    if (auto tween = StartTween(elevationTarget, duration)) tween->SetEase(TweenEnumConverter::AsEaseFunction(easing));
}

}
