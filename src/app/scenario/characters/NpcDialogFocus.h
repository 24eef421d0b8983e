#pragma once

#include "dialogue/DialogEvents.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

class EyesAndHead;
class NPCNavigator;

/// Lets an NPC look at whoever matters in a dialogue that it takes part in.
class NpcDialogFocus final : public Component {
    TYPE(NpcDialogFocus, Component)
    static void Describe(TypeBuilder<NpcDialogFocus>& type);

protected:
    void Created() override;

private:
    bool TakesPartIn(const DialogEvent& message) const;
    void HandleStart(const DialogEvent::Start& message);
    void HandleTalk(const DialogEvent::NpcBeganTalking& message);
    void HandleSelected(const DialogEvent::NodeSelected& message);
    void HandleEnd(const DialogEvent::End& message);
    /// The head of whom this NPC talks to, or of who talks.
    Ref<SceneObject> FindTarget(const DialogEvent::NpcBeganTalking& message) const;
    /// The body turns too when eyes and head can't reach it.
    void LookAt(const Ref<SceneObject>& target);

    Ref<NPCNavigator> navigator;
    Ref<EyesAndHead> eyes;
    Ref<Character> character;
};

/// Clothes that an NPC puts on when it is asked to.
class NpcClothingEnabler final : public Component {
    TYPE(NpcClothingEnabler, Component)
    static void Describe(TypeBuilder<NpcClothingEnabler>& type);

public:
    void Show() { SetActive(true); }
    void Hide() { SetActive(false); }

protected:
    void Created() override { Hide(); }

private:
    void SetActive(bool isOn);
    std::vector<Ref<SceneObject>> sceneObjects;
};

}
