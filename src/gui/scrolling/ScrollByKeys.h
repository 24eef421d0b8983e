#pragma once

#include "engine/scene/Component.h"
#include "engine/time/Tween.h"

namespace merivo {

/// Lets the scroll view beside it be read to its end by keyboard: with the page keys, and with arrows while no control
/// but a field above has them. Lists of controls don't need it, they follow the focus.
class ScrollByKeys final : public Component {
    TYPE(ScrollByKeys, Component)
    static void Describe(TypeBuilder<ScrollByKeys>& type);

public:
    /// Glides on to what comes below.
    void ReadOn();

protected:
    void Update() override;

private:
    float PageHeight() const;
    float HiddenHeight() const;

    Ref<Tween> gliding;
};

}
