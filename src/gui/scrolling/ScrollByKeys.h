#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Lets the scroll view beside it be read to its end by keyboard: with the page keys, and with arrows while no control
/// but a field above has them. Lists of controls don't need it, they follow the focus.
class ScrollByKeys final : public Component {
    TYPE(ScrollByKeys, Component)
    static void Describe(TypeBuilder<ScrollByKeys>& type);

protected:
    void Update() override;
};

}
