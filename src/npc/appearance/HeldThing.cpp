/*
 * Closes a character's hands around a carried object for as long as the component is enabled.
 * Enabling looks upward in the scene for the animator and, if wanted, the hands controller, then
 * switches both on; disabling uses those same references to switch them off.
 */
#include "npc/appearance/HeldThing.h"

#include "engine/animation/Animator.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Tween.h"
#include "npc/appearance/CharacterMeshSetup.h"

namespace merivo {

void HeldThing::Describe(TypeBuilder<HeldThing>& type) {
    type.Field("left", &HeldThing::left)
        .Field("right", &HeldThing::right)
        .Field("hasTargets", &HeldThing::hasTargets)
        .Refers(&HeldThing::hands)
        .Refers(&HeldThing::animator);
}

void HeldThing::Enabled() {
    animator = Host().FindAbove<Animator>();
    if (hasTargets) hands = Host().FindAbove<CharacterHandsControllerIK>();
    Hold(true);
    constexpr float Small = 0.2f, GrowTime = 0.3f;
    // Starts at a fifth of full size, so that the tween has something to grow.
    Host().SetLocalScale({Small, Small, Small});
    Tweens::To(Host(), &SceneObject::LocalScale, &SceneObject::SetLocalScale, {1, 1, 1}, GrowTime)
        ->SetEase(Ease::OutBack);
}

void HeldThing::Disabled() { Hold(false); }

void HeldThing::Hold(bool isHeld) {
    if (hands) hands->SetEnabled(isHeld);
    if (!animator) return;
    // A hand without a grip is left alone, so its parameter keeps its value.
    if (left != Grip::None) animator->SetFloat("LeftHolds", isHeld ? static_cast<float>(left) : 0);
    if (right != Grip::None) animator->SetFloat("RightHolds", isHeld ? static_cast<float>(right) : 0);
}

}
