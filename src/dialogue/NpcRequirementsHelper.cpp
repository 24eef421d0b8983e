#include "dialogue/NpcRequirementsHelper.h"

#include "foundation/extensions/Strings.h"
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
    if (!mindsets) return false;
    for (auto& member : TypeOf<Mindset::Degree>().Members())
        if (Equals(member.name, degree, StringComparison::OrdinalIgnoreCase))
            return mindsets->HasMindsetWithDegree("mood", static_cast<Mindset::Degree>(member.value));
    return false;
}

}
