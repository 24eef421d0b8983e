/*
 * Lists the fields of a map sticker by name and decides when the sticker unlocks. Unlocking goes
 * one way: CheckUnlocked sets isUnlocked once, and nothing here sets it back.
 */
#include "model/scenarios/ScenarioMapSticker.h"

namespace merivo {

// The strings are the outside names of the fields, apart from the C++ names. isUnlocked is not
// among them, so a new sticker starts locked whatever its data says.
void ScenarioMapSticker::Describe(TypeBuilder<ScenarioMapSticker>& type) {
    type.Field("IsActive", &ScenarioMapSticker::isActive)
        .Field("Image", &ScenarioMapSticker::image)
        .Field("X", &ScenarioMapSticker::x)
        .Field("Y", &ScenarioMapSticker::y)
        .Field("Width", &ScenarioMapSticker::width)
        .Field("Height", &ScenarioMapSticker::height)
        .Field("PivotX", &ScenarioMapSticker::pivotX)
        .Field("PivotY", &ScenarioMapSticker::pivotY)
        .Field("Rotation", &ScenarioMapSticker::rotation)
        .Field("ShowDelay", &ScenarioMapSticker::showDelay)
        .Field("LinkTargetResourceId", &ScenarioMapSticker::linkTargetResourceId)
        .Field("Animations", &ScenarioMapSticker::animations)
        .Field("UnlockAnimations", &ScenarioMapSticker::unlockAnimations)
        .Field("HideAfterUnlockAnimation", &ScenarioMapSticker::hideAfterUnlockAnimation)
        .Field("ShowUntilUnlock", &ScenarioMapSticker::showUntilUnlock)
        .Field("FlipHorizontally", &ScenarioMapSticker::flipHorizontally)
        .Field("FlipVertically", &ScenarioMapSticker::flipVertically)
        .Field("IsInTopLayer", &ScenarioMapSticker::isInTopLayer)
        .Field("UnlockRequirements", &ScenarioMapSticker::unlockRequirements);
}

// Once unlocked, the requirements aren't asked again, so the sticker stays unlocked even if they
// would fail later. Without requirements the first call unlocks it. A requirement that is invalid
// counts as not met and keeps it locked.
bool ScenarioMapSticker::CheckUnlocked() {
    if (isUnlocked) return false;
    return isUnlocked = std::ranges::all_of(unlockRequirements, [](auto& each) { return each->RequirementsAreMet(); });
}

}
