/*
 * Checks in each frame whether the panel is shown, builds the swinging sequence the first time it
 * is, and from then on only restarts or rewinds it.
 */
#include "minigames/portrait/effects/SwipeTutorialIcon.h"

namespace merivo::portrait {

void SwipeTutorialIcon::Describe(TypeBuilder<SwipeTutorialIcon>& type) {
    type.Field("panel", &SwipeTutorialIcon::panel).Refers(&SwipeTutorialIcon::tween);
}

void SwipeTutorialIcon::Update() {
    const bool isShown = panel && panel->State() == TransitionState::Shown;
    if (!tween) {
        if (isShown) SetUp();
    } else if (isShown && !tween->IsPlaying()) {
        tween->Restart();
    } else if (!isShown && tween->IsPlaying()) {
        // Rewinding leads back to the left end, where the sequence begins, so the icon is then put
        // in its own place.
        tween->Rewind();
        Host().SetLocalPosition(startPosition);
    }
}

void SwipeTutorialIcon::SetUp() {
    constexpr float seconds = 0.72f, pause = 0.05f;
    const Vector3 reach{50, 0, 0};
    startPosition = Host().LocalPosition();
    // Starts where the second leg ends, 50 to the left, so that the loop closes without a jump.
    Host().SetLocalPosition(startPosition - reach);
    auto move = [this](Vector3 goal) {
        return Tweens::To(Host(), &SceneObject::LocalPosition, &SceneObject::SetLocalPosition, goal, seconds)
            ->SetEase(Ease::InOutQuad);
    };
    tween = Tweens::Sequence(this)
                ->Append(move(startPosition + reach))
                ->AppendInterval(pause)
                ->Append(move(startPosition - reach))
                ->AppendInterval(pause);
    tween->SetLoops(-1)->SetAutoKill(false);
    // Update finds it paused in a later frame and starts it.
    tween->Pause();
}

}
