#pragma once

#include "engine/ui/Canvas.h"

namespace merivo {

/// Lets the canvas above it show all of its reference size: on phones, which are wider than that when they are held
/// sideways, its height decides. On upright screens the canvas has another one.
class WholeOnScreen final : public Component {
    TYPE(WholeOnScreen, Component)
    static void Describe(TypeBuilder<WholeOnScreen>& type) { type.Field("upright", &WholeOnScreen::upright); }

protected:
    void Enabled() override { Fit(); }
    void Update() override { Fit(); }

private:
    void Fit();

    Vector2 upright{720, 1280};
    std::optional<Vector2> wide;
};

}
