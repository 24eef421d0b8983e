#pragma once

#include "engine/math/Color.h"
#include "engine/types/TypeBuilder.h"

namespace merivo {

class ScoringDefinition;

// Texts by which records refer to other content. They are resolved anew each time, since records are read before what
// they refer to, and the content can be loaded again.

/// A colour with its alpha first: "#80FF0000".
class ColorReference {
public:
    static void Describe(TypeBuilder<ColorReference>& type);
    explicit ColorReference(std::string resourceId = {}) : resourceId(std::move(resourceId)) {}

    const std::string& ResourceId() const { return resourceId; }
    /// Opaque black when the text is no colour.
    Color Resolve() const { return ResolveResource(resourceId); }
    static Color ResolveResource(const std::string& argbString);
    /// "#RRGGBBAA", as most others write it.
    static std::string ConvertARGBtoRGBA(const std::string& argbColor);
    std::string ToText() const { return merivo::ToText(Resolve()); }

private:
    std::string resourceId;
};

/// The resource id or the id of a scoring definition.
class ScoringDefinitionReference {
public:
    static void Describe(TypeBuilder<ScoringDefinitionReference>& type);
    ScoringDefinitionReference(std::string resourceId = {}) : resourceId(std::move(resourceId)) {}

    const std::string& ResourceId() const { return resourceId; }
    /// None when there is no such definition. Throws before they were loaded.
    Ref<ScoringDefinition> Resolve() const;
    std::string ToText() const;

private:
    std::string resourceId;
};

}
