#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/time/Tween.h"
#include "minigames/portrait/answers/QuizButton.h"

namespace merivo {

class CanvasGroup;

namespace portrait {

class QuickSwipeElementControl;

/// A card to sort, with a text or a picture. It travels on its own; its face follows the finger that holds it, and
/// springs back when it is let go. The page decides what becomes of it.
class QuickSwipeButton final : public QuizButton, public IPointerDown, public IPointerUp {
    TYPE(QuickSwipeButton, QuizButton)
    static void Describe(TypeBuilder<QuickSwipeButton>& type);

public:
    void SetOwner(const Ref<QuickSwipeElementControl>& value) { owner = value; }
    /// Comes in, and then goes on to the destination, which takes its time. The places may move meanwhile.
    void Travel(const Ref<SceneObject>& spawnPoint, const Ref<SceneObject>& inPlayPoint,
                const Ref<SceneObject>& destination, float seconds);
    /// On its way, until it may go on.
    void SetWaiting(bool value);
    bool DestinationReached() const { return destinationReached; }
    /// The finger that holds it.
    const Ref<PointerData>& Finger() const { return finger; }
    bool IsFollowingInput() const { return finger.Get(); }
    const Ref<SceneObject>& Overlay() const { return overlay; }

    /// It has been decided, and falls away.
    void Resolve();
    bool IsResolved() const { return isResolved; }

    void OnPointerDown(PointerData& data) override;
    void OnPointerUp(PointerData& data) override;

protected:
    void OnQuestionAnswerSet() override;
    void LateUpdate() override;

private:
    const Ref<Tween>& Go(const Ref<SceneObject>& from, const Ref<SceneObject>& to, float seconds, Ease ease);
    void ScaleOverlay(float scale);

    Ref<CanvasGroup> ghostCanvasGroup; ///< of what stays with the card when its face is elsewhere
    Ref<SceneObject> overlay;
    Ease enterEase = Ease::OutBack, travelEase = Ease::InQuad;
    float pause = 0; ///< between the two

    Ref<QuickSwipeElementControl> owner;
    SpriteObservable image;
    BoolObservable hasImage;
    Ref<PointerData> finger;
    Ref<Tween> way;
    bool isResolved = false, destinationReached = true;
};

}

}
