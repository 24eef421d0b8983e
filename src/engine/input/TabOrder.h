#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Decides where Tab leads from some of the controls. From all others it follows the order of the scene.
class TabOrder : public Component {
    TYPE(TabOrder, Component)
public:
    /// False when the selected control is none of its own.
    virtual bool Follow(bool backwards) = 0;

    /// Asks those of the scene.
    static bool FollowAny(bool backwards);

protected:
    // Overrides call these.
    void Enabled() override;
    void Disabled() override;
};

}
