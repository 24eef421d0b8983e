/*
 * Registers the event and the method that raises it, so that both can be reached by name.
 */
#include "minigames/portrait/templates/AnimationDoneEventHandler.h"

namespace merivo::portrait {

void AnimationDoneEventHandler::Describe(TypeBuilder<AnimationDoneEventHandler>& type) {
    type.Field("OnAnimationDone", &AnimationDoneEventHandler::onAnimationDone)
        .Method("AnimationDone", &AnimationDoneEventHandler::AnimationDone);
}

}
