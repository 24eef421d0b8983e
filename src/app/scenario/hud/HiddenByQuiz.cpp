/*
 * Fades its canvas group out and makes it unresponsive while a minigame is active, or with
 * alsoByTalk during a dialogue too, and brings it back afterwards.
 */
#include "app/scenario/hud/HiddenByQuiz.h"

#include "dialogue/DialogManager.h"
#include "engine/time/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "minigames/framework/Minigamer.h"

namespace merivo {

void HiddenByQuiz::Describe(TypeBuilder<HiddenByQuiz>& type) {
    type.Needs<CanvasGroup>().Field("alsoByTalk", &HiddenByQuiz::alsoByTalk);
}

void HiddenByQuiz::Update() {
    const bool isPlayed = Minigamer::HasActiveGame() || (alsoByTalk && DialogManager::Instance()->IsInDialog());
    // Only a change goes on from here, or a new fade would start in every frame.
    if (std::exchange(isHidden, isPlayed) == isPlayed) return;
    auto group = GetComponent<CanvasGroup>();
    group->SetInteractable(!isPlayed);
    Tweens::To(group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, isPlayed ? 0 : 1, 0.2f);
}

}
