#pragma once

#include "model/records/ResourceElement.h"
#include "model/scenarios/MapAnimations.h"
#include "model/scenarios/UnlockRequirements.h"

namespace merivo {

/// A picture on the map of a category. It can change when the learner has come far enough.
class ScenarioMapSticker : public ResourceElement {
    TYPE(ScenarioMapSticker, ResourceElement)
    static void Describe(TypeBuilder<ScenarioMapSticker>& type);

public:
    bool IsUnlocked() const { return isUnlocked; }
    /// True for the one call that unlocks it.
    bool CheckUnlocked();

    std::string image, linkTargetResourceId;
    float x = 0, y = 0, width = 0, height = 0, pivotX = 0, pivotY = 0, rotation = 0, showDelay = 0;
    std::vector<Ref<AnimationBase>> animations, unlockAnimations;
    std::vector<Ref<UnlockRequirementContainer>> unlockRequirements; ///< all must be met
    bool isActive = false, isInTopLayer = false, flipHorizontally = false, flipVertically = false;
    bool hideAfterUnlockAnimation = false, showUntilUnlock = false;

private:
    bool isUnlocked = false;
};

}
