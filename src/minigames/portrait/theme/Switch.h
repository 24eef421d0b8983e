#pragma once

#include "engine/time/Tween.h"
#include "engine/ui/CornerImage.h"

namespace merivo {

class Toggle;

namespace portrait {

/// A toggle with a knob that slides along its track, in the colours of the theme.
class Switch final : public Component {
    TYPE(Switch, Component)
    static void Describe(TypeBuilder<Switch>& type);

public:
    Color GetColor() const;

protected:
    void Created() override;

private:
    void OnThemeChanged();
    void OnToggleChanged(bool isOn);
    Vector3 PlaceOfPin(bool isOn) const;

    Ref<CornerImage> pin, background;
    float sidePadding = 8;
    Ref<Tween> currentTween;
    Ref<Toggle> toggle;
};

}

}
