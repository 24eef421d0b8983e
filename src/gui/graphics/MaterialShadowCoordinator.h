#pragma once

#include "gui/graphics/BoxShadow.h"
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

protected:
    void Enabled() override { UpdateShadows(); }

private:
    void UpdateShadows();
    /// Those that came with the scene are used, too.
    Ref<SoftShadow> FindLayer(size_t index);
    Ref<Tween> StartTween(float elevationTarget, float duration);

    std::vector<Ref<SoftShadow>> shadows = std::vector<Ref<SoftShadow>>(3);
    float elevation = 2, alphaMultiplier = 1;
    bool isCircleShadow = false;
    float cornerRadius = 0; ///< of what throws it
};

}
