#pragma once

#include "engine/ui/Image.h"

namespace merivo {

/// Cuts the pictures of the image beside it to the proportions of its rectangle, so that they fill that without being
/// stretched.
class AspectRatioPreserver final : public Component {
    TYPE(AspectRatioPreserver, Component)
    static void Describe(TypeBuilder<AspectRatioPreserver>& type);

public:
    void UpdateAspectRatio();
    /// A texture of its own; none when the region doesn't lie inside.
    static Ref<Texture> CropTexture(const Texture& texture, const IntRect& source);

protected:
    void Started() override;
    void Update() override;
    void RectChanged() override;

private:
    Ref<Sprite> Crop(const Rect& area) const;

    Ref<UiRect> rectTransform;
    Ref<Image> image;
    Ref<Sprite> previousSprite; ///< the one that was made, or needed no change
    Ref<Sprite> whole;          ///< what that was made from, for when the rectangle changes
};

}
