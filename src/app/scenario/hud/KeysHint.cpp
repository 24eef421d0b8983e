#include "app/scenario/hud/KeysHint.h"

#include "engine/input/Focus.h"
#include "engine/input/KeysOnDemand.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Tween.h"
#include "engine/ui/CanvasGroup.h"

namespace merivo {

void KeysHint::Describe(TypeBuilder<KeysHint>& type) { type.Needs<CanvasGroup>(); }

void KeysHint::Update() {
    // From a question or a notice, Escape leads elsewhere first.
    const bool areAway =
        Focus::AreArrowsWanted() && !Focus::AreArrowsKept() && Focus::Selected()->FindAbove<KeysOnDemand>() != nullptr;
    if (std::exchange(isShown, areAway) == areAway) return;
    Tweens::To(GetComponent<CanvasGroup>(), &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, areAway ? 1 : 0, 0.2f);
}

}
