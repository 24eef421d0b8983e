#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

/// Makes an element react to the pointer, and to being chosen or locked. Buttons and list items tell all reactions
/// beside them.
class PointerReaction : public Component, public IPointerEnter, public IPointerExit, public IPointerUp {
    TYPE(PointerReaction, Component)
    static void Describe(TypeBuilder<PointerReaction>& type);

public:
    virtual void Select() = 0;
    virtual void Deselect() = 0;
    virtual void Enable() = 0;
    virtual void Disable() = 0;

    static void TellSelected(const SceneObject& element, bool isSelected);
    static void TellInteractable(const SceneObject& element, bool isInteractable);

    // Which of these it follows.
    virtual bool OnHover() const { return onHover; }
    virtual void SetOnHover(bool value) { onHover = value; }
    virtual bool OnPress() const { return onPress; }
    virtual void SetOnPress(bool value) { onPress = value; }
    virtual bool OnSelect() const { return onSelect; }
    virtual void SetOnSelect(bool value) { onSelect = value; }
    virtual bool OnDisable() const { return onDisable; }
    virtual void SetOnDisable(bool value) { onDisable = value; }

private:
    bool onHover = false, onPress = false, onSelect = false, onDisable = false;
};

}
