#pragma once

#include "engine/ui/Image.h"

namespace merivo {

/// Cuts the pictures of the image beside it to the proportions of its rectangle, so that they fill that without being
/// stretched.
class AspectRatioPreserver final : public Component {
    TYPE(AspectRatioPreserver, Component)
    static void Describe(TypeBuilder<AspectRatioPreserver>& type);

protected:
    void Update() override;
    void RectChanged() override {
        isStale = true;
        Update();
    }

private:
    void Cut(Image& image);
    Ref<Sprite> whole, part;
    bool isStale = false;
};

}
