/*
 * Applies the steps of a dialogue to a character's object. `GameActionContainer` gives each action
 * its target as the owner and runs it, and takes the owner away again in `Revert`; the actions
 * find their receiver through `Owner()`.
 */
#include "dialogue/model/GameActions.h"

#include "engine/log/Console.h"
#include "engine/scene/Messages.h"
#include "foundation/extensions/Convert.h"
#include "npc/ICharacterProperties.h"
#include "services/texts/Texts.h"

namespace merivo {

void GameActionSetProperty::Describe(TypeBuilder<GameActionSetProperty>& type) {
    type.Field("PropertyName", &GameActionSetProperty::propertyName).Field("Value", &GameActionSetProperty::value);
}

void GameActionSetProperty::Run() {
    auto behaviour = Owner() ? Owner()->GetComponent<ICharacterProperties>() : nullptr;
    if (!behaviour) return;
    // Declared outside the `try`, so that only the conversion is caught and an error of
    // `ModifyProperty` gets through. "5" goes on as a number, "happy" as text.
    std::optional<float> number;
    try {
        number = Convert::ToFloat(value);
    } catch (const std::exception&) {
        // No number, or none that fits: a text, then.
    }
    if (number) behaviour->Properties().ModifyProperty(propertyName, *number);
    else behaviour->Properties().ModifyProperty(propertyName, value);
}

void GameActionSetCharacterPortraitText::Describe(TypeBuilder<GameActionSetCharacterPortraitText>& type) {
    type.Field("Text", &GameActionSetCharacterPortraitText::text);
}

void GameActionSetCharacterPortraitText::Run() {
    if (!Messages::Send(Owner(), "SetPortraitText", Texts::Get(text)))
        Console::Error("SetPortraitText has no receiver!", Owner());
}

void GameActionContainer::Describe(TypeBuilder<GameActionContainer>& type) {
    type.Named("GameActions").Field("actions", &GameActionContainer::actions).Transparent();
}

void GameActionContainer::Run(const Ref<SceneObject>& target) const {
    for (auto& action : actions) {
        // Has to come first, as the actions read their owner in `Run`.
        action->SetOwner(target);
        action->Run();
    }
}

void GameActionContainer::Revert() const {
    for (auto& action : actions) {
        // The owner goes last, as an action may need it to revert. The order is that of `Run`, not
        // the opposite.
        action->Revert();
        action->SetOwner({});
    }
}

}
