#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Decides where Tab leads from some of the controls. From all others it follows the order of the scene.
class TabOrder : public Component {
    TYPE(TabOrder, Component)
public:
    /// False when the selected control is none of its own.
    virtual bool Follow(bool backwards) = 0;

    /// Whether it presses a control of its own for this Enter, in place of the selected one.
    virtual bool TakesEnter() const { return false; }

    // Ask those of the scene.
    static bool FollowAny(bool backwards);
    static bool IsEnterTaken();

protected:
    // Overrides call these.
    void Enabled() override;
    void Disabled() override;
};

}
