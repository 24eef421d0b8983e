#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Goes to the edges of the screen, although its parent keeps clear of notches and bars.
class ScreenFiller final : public Component {
    TYPE(ScreenFiller, Component)
    static void Describe(TypeBuilder<ScreenFiller>& type);

protected:
    void Created() override { Apply(); }
    void Update() override { Apply(); }

private:
    void Apply();
};

}
