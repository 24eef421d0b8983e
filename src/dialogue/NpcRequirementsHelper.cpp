/*
 * Turns a function name from a requirement into a method bound to this helper and its participant;
 * an unknown name gives an empty function.
 */
#include "dialogue/NpcRequirementsHelper.h"

#include "engine/records/Scalars.h"
#include "npc/characters/Mindset.h"

namespace merivo {

RequirementFunction NpcRequirementsHelper::GetFunction(const std::string& name) const {
    auto* self = const_cast<NpcRequirementsHelper*>(this);
    if (name == "tag") return Bind<&NpcRequirementsHelper::NpcHasTag>(self);
    if (name == "tagneq") return Bind<&NpcRequirementsHelper::NotNpcHasTag>(self);
    if (name == "mood") return Bind<&NpcRequirementsHelper::MeetsMood>(self);
    return {};
}

bool NpcRequirementsHelper::MeetsMood(const std::string& degree) {
    auto mindsets = participant->GetMindsets();
    Mindset::Degree wanted; // by name or number
    // The order matters: `wanted` has no value until ReadScalar succeeds. Missing mindsets or an
    // unreadable degree give false.
    return mindsets && ReadScalar(degree, TypeOf<Mindset::Degree>(), &wanted) &&
           mindsets->HasMindsetWithDegree("mood", wanted);
}

}
