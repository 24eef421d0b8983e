/*
 * Fades a hint in or out when the answer of IsNeeded changes, which is asked in every frame. With
 * answers set, it depends on the last input and a waiting choice, otherwise on the focus.
 */
#include "app/scenario/hud/KeysHint.h"

#include "engine/input/Focus.h"
#include "engine/input/Input.h"
#include "engine/input/KeysOnDemand.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Tween.h"
#include "engine/ui/CanvasGroup.h"

namespace merivo {

void KeysHint::Describe(TypeBuilder<KeysHint>& type) { type.Needs<CanvasGroup>().Field("answers", &KeysHint::answers); }

bool KeysHint::IsNeeded() {
    if (answers) {
        // Remembered across frames. A click in the same frame as a key wins, as it is asked last.
        if (Input::Down("Submit") || Input::Down(Key::Space)) usesKeys = true;
        if (Input::Down(MouseButton::Left)) usesKeys = false;
        return usesKeys && answers->IsWaiting() && !Focus::Selected();
    }
    // From a question or a notice, Escape leads elsewhere first.
    return Focus::AreArrowsWanted() && !Focus::AreArrowsKept() &&
           Focus::Selected()->FindAbove<KeysOnDemand>() != nullptr;
}

void KeysHint::Update() {
    const bool isNeeded = IsNeeded();
    if (std::exchange(isShown, isNeeded) == isNeeded) return;
    Tweens::To(GetComponent<CanvasGroup>(), &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, isNeeded ? 1 : 0, 0.2f);
}

}
