/*
 * Turns the texts that references hold into colours and scoring definitions; a reference keeps
 * only its text, and the `ResolveResource` overrides look it up whenever the value is asked for.
 */
#include "model/records/ResourceReferences.h"

namespace merivo {

void ResourceReference<>::Describe(TypeBuilder<ResourceReference>& type) {
    type.Field("resource_id", &ResourceReference::resourceId);
}

void ResourceReference<>::SetResourceId(std::string value) {
    if (resourceId) throw InvalidOperationException("This property can only be set once.");
    resourceId = std::move(value);
}

void ColorReference::Describe(TypeBuilder<ColorReference>& type) { type.Extends<ResourceReference<>>().Transparent(); }

// Moves the alpha pair to the end: "#80FF0000" becomes "#FF000080". A text too short to have such
// a pair goes back unchanged.
std::string ColorReference::ConvertARGBtoRGBA(const std::string& argbColor) {
    const size_t start = argbColor.starts_with('#') ? 1 : 0;
    if (argbColor.size() < start + 2) return argbColor;
    return "#" + argbColor.substr(start + 2) + argbColor.substr(start, 2);
}

Color ColorReference::ResolveResource(const std::string& argbString) const {
    return Color::Parse(ConvertARGBtoRGBA(argbString)).value_or(Color::Black());
}

void ScoringDefinitionReference::Describe(TypeBuilder<ScoringDefinitionReference>& type) {
    type.Extends<ResourceReference<>>().Transparent();
}

// The resource id takes precedence; the plain id is tried only when no definition has that
// resource id.
Ref<ScoringDefinition> ScoringDefinitionReference::ResolveResource(const std::string& id) const {
    auto definition = ScoringDefinition::TryGetByResourceId(id);
    return definition ? definition : ScoringDefinition::TryGet(id);
}

}
