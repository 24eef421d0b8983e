#include "app/scenario/hud/KeysHint.h"

#include "engine/input/Focus.h"
#include "engine/time/Tween.h"
#include "engine/ui/CanvasGroup.h"

namespace merivo {

void KeysHint::Describe(TypeBuilder<KeysHint>& type) { type.Needs<CanvasGroup>(); }

void KeysHint::Update() {
    const bool areAway = Focus::AreArrowsWanted() && !Focus::AreArrowsKept();
    if (std::exchange(isShown, areAway) == areAway) return;
    Tweens::To(GetComponent<CanvasGroup>(), &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, areAway ? 1 : 0, 0.2f);
}

}
