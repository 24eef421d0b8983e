#include "model/records/ResourceReferences.h"

#include "model/scoring/ScoringDefinition.h"

namespace merivo {

void ColorReference::Describe(TypeBuilder<ColorReference>& type) {
    type.Field("resource_id", &ColorReference::resourceId).Transparent();
}

std::string ColorReference::ConvertARGBtoRGBA(const std::string& argbColor) {
    const size_t start = argbColor.starts_with('#') ? 1 : 0;
    if (argbColor.size() < start + 2) return argbColor;
    return "#" + argbColor.substr(start + 2) + argbColor.substr(start, 2);
}

Color ColorReference::ResolveResource(const std::string& argbString) {
    return Color::Parse(ConvertARGBtoRGBA(argbString)).value_or(Color::Black());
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
