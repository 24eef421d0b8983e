#pragma once

#include "binding/scene/TagContainer.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

class Dialog;
class DialogContext;
class Mindsets;

/// What a dialogue sees of a character that takes part in it.
class IDialogParticipant {
    INTERFACE(IDialogParticipant)
    /// By which the nodes of dialogues name their speaker, to the letter.
    virtual const std::string& Archetype() const = 0;
    virtual Ref<Dialog> DefaultDialog() const = 0;
    /// Only stores it; `Character::SetDefaultDialog` prepares the character as well.
    virtual void AssignDefaultDialog(Ref<Dialog> value) = 0;
    virtual TagContainer& Tags() = 0;
    virtual Ref<Mindsets> GetMindsets() const = 0;
    /// The dialogue that it takes part in now.
    virtual Ref<DialogContext> GetDialogContext() const = 0;
    virtual void SetDialogContext(Ref<DialogContext> value) = 0;
    virtual Ref<SceneObject> GetSceneObject() const = 0;
};

}
