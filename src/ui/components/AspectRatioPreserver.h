#pragma once

#include "engine/ui/Image.h"

namespace merivo {

/// Cuts each new picture of the image beside it to the proportions of its rectangle, so that it fills that without
/// being stretched.
class AspectRatioPreserver final : public Component {
    TYPE(AspectRatioPreserver, Component)
    static void Describe(TypeBuilder<AspectRatioPreserver>& type);

protected:
    void Update() override;

private:
    void UpdateAspectRatio(Image& image);
    Ref<Sprite> previousSprite;
};

}
