#pragma once

#include "engine/drawing/Sprite.h"
#include "engine/physics2d/ContactHandler2D.h"
#include "minigames/portrait/answers/QuizButton.h"

namespace merivo {

class Animator;
class AudioClip;
class AudioSource;
class Graphic;
class Image;
class PointerData;
class PointerInteractable;
class PunchTweenBehaviour;

namespace portrait {

class QuestionPanel;
class UiWobble;

/// An answer that floats about. It follows the finger that presses it, and bursts when that lets go.
class QuizBubblesButton : public QuizButton, public IContact2D {
    TYPE(QuizBubblesButton, QuizButton)
    static void Describe(TypeBuilder<QuizBubblesButton>& type);

public:
    enum class Modes { None, Follow, Shrink, Expand };
    enum class Animations { Positive, Negative };

    /// The page.
    const Ref<QuestionPanel>& Owner() const { return owner; }
    void SetOwner(const Ref<QuestionPanel>& value) { owner = value; }
    float Diameter() const;
    /// In a small pool they are smaller.
    void SetRestScale(float value);
    void Appear(float delay);

    /// It is held from now on.
    void Shrink();
    void Pop();
    void PlayAnimation(Animations animation);
    /// What the animation calls at its end: the bubble is gone then.
    void AnimationDone();

    void PlayImpactAudio();
    void PlayBurstAudio(bool isPositive);

    const Ref<PointerInteractable>& GetInteractable() const { return pointerInteractable; }
    virtual void PointerUp() {}
    virtual void PointerDown() {}
    void OnContact(const Contact2D& contact) override;

protected:
    void Created() override;
    void Started() override;
    /// Shows what it would have been, once nobody can pop it any more.
    void UpdateInteraction() override;
    bool CanBePopped() const { return !IsDisabled() && !IsSelected(); }

    void Update() override;

private:
    void Press(const Ref<PointerData>& pointer);
    void Release(const Ref<PointerData>& pointer);
    /// The system has taken the finger away: nobody has answered.
    void LetGo();
    void SetFloating(bool value);
    void Tint(Color color);

    Ref<Graphic> ground;
    Ref<Animator> animator; ///< with the triggers "Positive" and "Negative"
    Ref<Image> image;       ///< a face for what it would have been; or none
    Ref<Sprite> positiveSprite, negativeSprite;
    Ref<PointerInteractable> pointerInteractable;
    float angleThreshold = 150; ///< between its way and the blow; only head-on ones are felt
    float collisionInterval = 0.5f;
    Vector3 shrinkScale{0.85f, 0.85f, 1};
    float shrinkSpeed = 20, expandSpeed = 20;
    float minPitch = 1, maxPitch = 1, wobbleForce = 1;
    Ref<AudioSource> audioSource;
    Ref<AudioClip> impactClip, positiveBurstAudioClip, negativeBurstAudioClip;
    Ref<PunchTweenBehaviour> punchTweenBehaviour;
    Ref<UiWobble> uiWobble;

    Ref<QuestionPanel> owner;
    Ref<PointerData> finger; ///< that is on it
    Modes mode = Modes::None;
    float restScale = 1, lastCollision = 0;
};

}

}
