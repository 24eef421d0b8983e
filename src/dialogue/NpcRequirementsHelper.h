#pragma once

#include "dialogue/IDialogParticipant.h"
#include "model/requirements/IRequirementFunctionProvider.h"

namespace merivo {

/// What requirements can ask of the character that they are about: "tag", "tagneq" and "mood".
class NpcRequirementsHelper final : public Shared, public IRequirementFunctionProvider {
public:
    explicit NpcRequirementsHelper(Ref<IDialogParticipant> participant) : participant(std::move(participant)) {}
    RequirementFunction GetFunction(const std::string& name) const override;

private:
    bool NpcHasTag(const std::string& tag) { return participant->Tags().Contains(tag); }
    bool NotNpcHasTag(const std::string& tag) { return !NpcHasTag(tag); }
    bool MeetsMood(const std::string& degree);

    Ref<IDialogParticipant> participant;
};

}
