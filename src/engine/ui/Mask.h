#pragma once

#include "engine/ui/UiRect.h"

namespace merivo {

/// Cuts what is below the object to the shape of its graphic. Where the picture of the graphic is clear, nothing shows;
/// its colour makes no difference.
class Mask final : public Component {
    TYPE(Mask, Component)
    static void Describe(TypeBuilder<Mask>& type);

protected:
    void Enabled() override;
    void Disabled() override;
};

}
