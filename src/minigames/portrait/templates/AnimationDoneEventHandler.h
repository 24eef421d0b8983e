#pragma once

#include "engine/events/Event.h"
#include "engine/scene/Component.h"

namespace merivo::portrait {

/// Tells listeners of a template that a clip has come to its end: the clip calls it.
class AnimationDoneEventHandler final : public Component {
    TYPE(AnimationDoneEventHandler, Component)
    static void Describe(TypeBuilder<AnimationDoneEventHandler>& type);

public:
    void AnimationDone() { onAnimationDone.Invoke(); }
    IEngineEvent<>& OnAnimationDone() { return onAnimationDone; }

private:
    Event<> onAnimationDone;
};

}
