#pragma once

#include "engine/input/PointerHandlers.h"
#include "minigames/portrait/answers/QuestionAnswer.h"

namespace merivo::portrait {

class QuickSwipeElementControl;

/// A card to sort, for its page. It travels on its own; its face follows the finger that holds it, and springs back
/// when it is let go. The page decides what becomes of it.
class IQuickSwipeButton {
    INTERFACE(IQuickSwipeButton)
    virtual const Ref<QuestionAnswer>& Answer() const = 0;
    /// Not while it is on its way.
    virtual bool DestinationReached() const = 0;
    virtual bool IsFollowingInput() const = 0;
    /// The face.
    virtual const Ref<SceneObject>& Overlay() const = 0;

    /// It has been decided, and falls away.
    virtual void Resolve() = 0;
    virtual void SetOwner(const Ref<QuickSwipeElementControl>& owner) = 0;
    /// Comes in, and then goes on to the destination, which takes its time.
    virtual void SetDestination(Vector2 start, Vector2 destination) = 0;
    virtual void SetPosition(Vector2 pos) = 0;
    virtual void SetQuestionAnswer(const Ref<QuestionAnswer>& questionAnswer) = 0;
};

}
