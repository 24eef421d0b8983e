#pragma once

#include "gui/graphics/CircleShadow.h"
#include "gui/motion/TweenEnumConverter.h"

namespace merivo {

/// The shadow of something that floats, by how high it does. It is made of three layers, which are children of its
/// object: so the object stands behind what throws the shadow.
class MaterialShadowCoordinator final : public Component {
    TYPE(MaterialShadowCoordinator, Component)
    static void Describe(TypeBuilder<MaterialShadowCoordinator>& type);

public:
    /// From 0, without a shadow, to 24.
    float Elevation() const { return elevation; }
    void SetElevation(float value);
    /// For round things.
    bool IsCircleShadow() const { return isCircleShadow; }
    void SetIsCircleShadow(bool value);
    /// How dark it is, from 0 to 10.
    float AlphaMultiplier() const { return alphaMultiplier; }
    void SetAlphaMultiplier(float value);

    void TweenElevation(float elevationTarget, float duration, Easing easing);
    void TweenElevation(float elevationTarget, float duration, MaterialEasing easing);
    /// The same without a look at where it is.
    Ref<Tween> TweenElevationTo(float endValue, float duration);

    struct Layer {
        float offsetY, blur, spread, alpha;
        Color GetColor() const { return Color::Black().WithAlpha(alpha); }
    };
    /// What the ambient light and the two key lights make of it.
    std::array<Layer, 3> Layers() const;
    // One by one:
    float AmbientOffsetY() const { return Layers()[0].offsetY; }
    float AmbientBlur() const { return Layers()[0].blur; }
    float AmbientSpread() const { return Layers()[0].spread; }
    Color AmbientColor() const { return Layers()[0].GetColor(); }
    float Key1OffsetY() const { return Layers()[1].offsetY; }
    float Key1Blur() const { return Layers()[1].blur; }
    float Key1Spread() const { return Layers()[1].spread; }
    Color Key1Color() const { return Layers()[1].GetColor(); }
    float Key2OffsetY() const { return Layers()[2].offsetY; }
    float Key2Blur() const { return Layers()[2].blur; }
    float Key2Spread() const { return Layers()[2].spread; }
    Color Key2Color() const { return Layers()[2].GetColor(); }

    /// Gives the layers what `Layers` says; with `forceRespawn` they are made anew.
    void UpdateShadows(bool forceRespawn);
    void DestroyShadows();
    /// Those of the present kind.
    void SetShadowsActive(bool active);

    // Its layers are children with names of their own. Those that came with the scene are used, too.

    void PopulateBoxShadowList();
    void PopulateCircleShadowList();
    Ref<BoxShadow> GetBoxShadow(const std::string& childName);
    Ref<CircleShadow> GetCircleShadow(const std::string& childName);
    Ref<BoxShadow> CreateBoxShadow(const std::string& childName);
    Ref<CircleShadow> CreateCircleShadow(const std::string& childName);
    void SetParentAndAlign(SceneObject& child);
    static void SetBoxShadowValues(const Ref<BoxShadow>& shadow, Vector2 offset, float blur, float spread,
                                   Color shadowColor);
    static void SetCircleShadowValues(const Ref<CircleShadow>& shadow, Vector2 offset, float blur, float spread,
                                      Color shadowColor);

protected:
    void Enabled() override;

private:
    template <class T>
    void Populate(std::vector<Ref<T>>& shadows);
    template <class T>
    Ref<T> GetShadow(const std::string& childName);
    template <class T>
    Ref<T> CreateShadow(const std::string& childName);
    Ref<Tween> StartTween(float elevationTarget, float duration);

    std::vector<Ref<BoxShadow>> boxShadows = std::vector<Ref<BoxShadow>>(3);
    std::vector<Ref<CircleShadow>> circleShadows = std::vector<Ref<CircleShadow>>(3);
    float elevation = 2, alphaMultiplier = 1;
    bool isCircleShadow = false;
};

}
