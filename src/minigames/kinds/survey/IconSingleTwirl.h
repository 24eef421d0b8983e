#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo::portrait {

/// Turns an icon once about its upright axis, a moment after it has come.
class IconSingleTwirl final : public Component {
    TYPE(IconSingleTwirl, Component)
    static void Describe(TypeBuilder<IconSingleTwirl>& type);

protected:
    void Started() override;

private:
    void Twirl();

    float twirlDelay = 0.3f, duration = 0.8f;
    float angle = 0;
};

}
