#pragma once

#include "engine/scene/Component.h"

namespace merivo {

class Animator;
class CharacterHandsControllerIK;

/// Something that somebody carries. While it is there, the hands that it names close around it, and the rest of the
/// body goes on with what it does.
class HeldThing final : public Component {
    TYPE(HeldThing, Component)
    static void Describe(TypeBuilder<HeldThing>& type);

public:
    /// What the animator's parameters "LeftHolds" and "RightHolds" get.
    enum class Grip { None = 0, Cup = 1, Handle = 2, Tray = 3 };

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void Hold(bool isHeld);

    Grip left = Grip::None, right = Grip::None;
    bool hasTargets = false; ///< for both hands: the controller of whoever carries it is on while the thing is there
    Ref<CharacterHandsControllerIK> hands;
    Ref<Animator> animator;
};

}
