#pragma once

#include "engine/ui/Canvas.h"

namespace merivo {

/// Lets the canvas above it show all of its reference size: on phones, which are wider than that when they are held
/// sideways, its height decides.
class WholeOnScreen final : public Component {
    TYPE(WholeOnScreen, Component)
protected:
    void Enabled() override { Fit(); }
    void Update() override { Fit(); }

private:
    void Fit();
};

}
