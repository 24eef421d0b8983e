#pragma once

#include "dialogue/model/DialogNode.h"
#include "model/records/ResourceData.h"
#include "services/texts/LocalizedString.h"

namespace merivo {

/// A role that an actor can play; a character that does takes the role's name as its archetype.
class CharacterRole : public ResourceData {
    TYPE(CharacterRole, ResourceData)
    static void Describe(TypeBuilder<CharacterRole>& type);

public:
    std::string ToText() const override;

    std::string name;
    LocalizedString displayName;
    std::string description, profileImage;
    Gender gender = Gender::Male;
    std::string actorName; ///< the bundle that has the actor
    std::string actorResourceId;
};

}
