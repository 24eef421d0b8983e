#include "model/records/ResourceReferences.h"

#include "model/scoring/ScoringDefinition.h"

namespace merivo {

void ColorReference::Describe(TypeBuilder<ColorReference>& type) {
    type.Field("resource_id", &ColorReference::resourceId).Transparent();
}

Color ColorReference::Resolve() const {
    std::string_view argb = resourceId;
    if (argb.starts_with('#')) argb.remove_prefix(1);
    if (argb.size() < 2) return Color::Black();
    std::string rgba = "#" + std::string(argb.substr(2)) + std::string(argb.substr(0, 2));
    return Color::Parse(rgba).value_or(Color::Black());
}

void ScoringDefinitionReference::Describe(TypeBuilder<ScoringDefinitionReference>& type) {
    type.Field("resource_id", &ScoringDefinitionReference::resourceId).Transparent();
}

Ref<ScoringDefinition> ScoringDefinitionReference::Resolve() const {
    auto definition = ScoringDefinition::TryGetByResourceId(resourceId);
    return definition ? definition : ScoringDefinition::TryGet(resourceId);
}

std::string ScoringDefinitionReference::ToText() const {
    auto definition = Resolve();
    return definition ? definition->ToText() : "";
}

}
