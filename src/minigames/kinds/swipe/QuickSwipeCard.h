#pragma once

#include "engine/time/Tween.h"
#include "minigames/kinds/swipe/IQuickSwipeButton.h"
#include "minigames/portrait/answers/QuizButton.h"

namespace merivo {

class CanvasGroup;

namespace portrait {

/// What cards with a text and with a picture have in common: all but their way.
class QuickSwipeCard : public QuizButton, public IQuickSwipeButton, public IPointerDown, public IPointerUp {
    TYPE(QuickSwipeCard, QuizButton)
    static void Describe(TypeBuilder<QuickSwipeCard>& type);

public:
    const Ref<QuestionAnswer>& Answer() const override { return QuizButton::Answer(); }
    void SetQuestionAnswer(const Ref<QuestionAnswer>& questionAnswer) override;
    bool DestinationReached() const override { return destinationReached; }
    bool IsFollowingInput() const override { return isFollowingInput; }
    /// The one that holds it, or did so last: each can have its own.
    const Ref<PointerData>& Finger() const { return finger; }
    const Ref<SceneObject>& Overlay() const override { return overlay; }
    bool IsResolved() const { return isResolved; }

    void Resolve() override;
    void SetOwner(const Ref<QuickSwipeElementControl>& value) override { owner = value; }
    void SetPosition(Vector2 pos) override;
    /// On its way, until it may go on.
    void SetWaiting(bool value);

    void OnPointerDown(PointerData& data) override;
    void OnPointerUp(PointerData& data) override;

protected:
    /// How it gets from one place to the next.
    struct Leg {
        Ease ease;
        float pause = 0; ///< before it leaves
    };
    void Travel(Vector2 start, Vector2 destination, Leg enter, Leg travel);
    void LateUpdate() override;

private:
    // Places are kept as shares of what the card lies in, since screens are turned.
    Vector2 ToShare(Vector2 place) const;
    Vector2 FromShare(Vector2 share) const;
    const Ref<Tween>& Go(Vector2 toShare, float seconds, Leg leg);
    void OnDestinationReached();
    void ScaleOverlay(float scale);

    Ref<CanvasGroup> ghostCanvasGroup; ///< of what stays with the card when its face is elsewhere
    Ref<SceneObject> overlay;
    Vector2 lastOverlayPosition; ///< where it falls, while the card goes on

    Ref<QuickSwipeElementControl> owner;
    Ref<PointerData> finger;
    Ref<Tween> way;
    bool isFollowingInput = false, isResolved = false, destinationReached = true;
};

}

}
