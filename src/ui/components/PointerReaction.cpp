/*
 * Passes a change of an element's selected or interactable state on to the PointerReaction
 * components on it, by calling one of two opposite virtual methods on each. An element that has
 * none is simply left as it is.
 */
#include "ui/components/PointerReaction.h"

namespace merivo {

void PointerReaction::Describe(TypeBuilder<PointerReaction>& type) {
    type.Field("onHover", &PointerReaction::onHover)
        .Field("onPress", &PointerReaction::onPress)
        .Field("onSelect", &PointerReaction::onSelect)
        .Field("onDisable", &PointerReaction::onDisable);
}

void PointerReaction::TellSelected(const SceneObject& element, bool isSelected) {
    for (auto& reaction : element.GetComponents<PointerReaction>())
        isSelected ? reaction->Select() : reaction->Deselect();
}

void PointerReaction::TellInteractable(const SceneObject& element, bool isInteractable) {
    for (auto& reaction : element.GetComponents<PointerReaction>())
        isInteractable ? reaction->Enable() : reaction->Disable();
}

}
