#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/physics2d/ContactHandler2D.h"
#include "minigames/portrait/answers/QuizButton.h"

namespace merivo {

class AudioClip;
class AudioSource;
class Graphic;
class PunchTweenBehaviour;

namespace portrait {

class BubblesMinigameElementControl;
class UiWobble;

/// An answer that floats about. It follows the finger that presses it, and bursts when that lets go.
class QuizBubblesButton : public QuizButton,
                          public IPointerDown,
                          public IPointerUp,
                          public IPointerClick,
                          public IContact2D {
    TYPE(QuizBubblesButton, QuizButton)
    static void Describe(TypeBuilder<QuizBubblesButton>& type);

public:
    void SetOwner(const Ref<BubblesMinigameElementControl>& value) { owner = value; }
    float Diameter() const;
    /// Begins to float, at this place of its pool, and as large as that allows.
    void Appear(Vector2 place, float scale, float delay);
    void Pop();
    /// What it would have been.
    void ShowCorrectHint() override;

    void OnPointerDown(PointerData& data) override;
    /// The system can take a finger away, too: only a click makes it burst.
    void OnPointerUp(PointerData& data) override;
    void OnPointerClick(PointerData& data) override;
    void OnContact(const Contact2D& contact) override;

protected:
    void Created() override;
    virtual void ShowBurst() {}
    const Ref<BubblesMinigameElementControl>& Owner() const { return owner; }

    void Update() override;

private:
    void SetFloating(bool value);
    void PlaySound(const Ref<AudioClip>& clip, float pitch);

    Ref<Graphic> ground;
    float angleThreshold = 150; ///< between its way and the blow; only head-on ones are felt
    float collisionInterval = 0.5f;
    float shrinkScale = 0.85f, shrinkSpeed = 20;
    float minPitch = 1, maxPitch = 1, wobbleForce = 1;
    Ref<AudioSource> audioSource;
    Ref<AudioClip> impactClip, positiveBurstAudioClip, negativeBurstAudioClip;
    Ref<PunchTweenBehaviour> punchTweenBehaviour;
    Ref<UiWobble> uiWobble;

    Ref<BubblesMinigameElementControl> owner;
    Ref<PointerData> finger; ///< that holds it
    bool canPop = false;
    float restScale = 1, lastCollision = 0;
};

}

}
