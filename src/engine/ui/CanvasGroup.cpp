/*
 * Lets an object fade or switch off the interface below it. At walks from an object towards the
 * root and combines what the enabled groups on the way say. Nothing of that is stored, so a change
 * just has to be announced: DisplayList::Touch for what is drawn, InputChanged for the controls
 * below.
 */
#include "engine/ui/CanvasGroup.h"

#include "engine/ui/DisplayList.h"
#include "engine/ui/Selectable.h"

namespace merivo {

void CanvasGroup::Describe(TypeBuilder<CanvasGroup>& type) {
    type.AtMostOnePerObject()
        .Needs<UiRect>()
        .Field("alpha", &CanvasGroup::alpha)
        .Field("interactable", &CanvasGroup::isInteractable)
        .Field("blocksRays", &CanvasGroup::blocksRays)
        .Field("ignoreParents", &CanvasGroup::ignoresParents)
        .Property("alpha", &CanvasGroup::Alpha, &CanvasGroup::SetAlpha)
        .Property("interactable", &CanvasGroup::IsInteractable, &CanvasGroup::SetInteractable)
        .Property("blocksRays", &CanvasGroup::BlocksRays, &CanvasGroup::SetBlocksRays);
}

void CanvasGroup::SetAlpha(float value) {
    value = Clamp01(value);
    if (std::exchange(alpha, value) != value) DisplayList::Touch();
}

void CanvasGroup::SetInteractable(bool value) {
    if (std::exchange(isInteractable, value) != value) TellControls();
}

void CanvasGroup::SetIgnoresParents(bool value) {
    if (std::exchange(ignoresParents, value) == value) return;
    DisplayList::Touch();
    TellControls();
}

void CanvasGroup::TellControls() {
    for (auto& control : Host().FindAllBelow<Selectable>()) control->InputChanged();
}

void CanvasGroup::Enabled() {
    Host().Rect()->parts.group = this;
    DisplayList::Touch();
    // A group that is interactable and heeds its parents makes no difference to whether the
    // controls can be used, so the search below it is spared.
    if (!isInteractable || ignoresParents) TellControls();
}

void CanvasGroup::Disabled() {
    Host().Rect()->parts.group = nullptr;
    DisplayList::Touch();
    if (!isInteractable || ignoresParents) TellControls();
}

GroupEffect CanvasGroup::At(const SceneObject& object) {
    GroupEffect effect;
    for (auto* place = &object; place; place = place->Parent()) {
        auto group = place->GetComponent<CanvasGroup>();
        if (!group || !group->IsEnabled()) continue;
        effect.alpha *= group->alpha;
        effect.isInteractable &= group->isInteractable;
        effect.blocksRays &= group->blocksRays;
        effect.takesPresses &= group->takesPresses;
        // Its own values are in by now. With an alpha of 0.5 here and 0.5 above, the object gets
        // 0.25, or 0.5 if this group ignores its parents.
        if (group->ignoresParents) break;
    }
    return effect;
}

}
