#pragma once

#include "engine/math/Color.h"
#include "engine/types/TypeBuilder.h"
#include "model/scoring/ScoringDefinition.h"

namespace merivo {

/// A text by which a record refers to other content. It is resolved anew each time, since records are read before what
/// they refer to, and the content can be loaded again. `ResourceReference<>` is what references of all types have in
/// common.
template <class T = void>
class ResourceReference;

template <>
class ResourceReference<void> {
public:
    static void Describe(TypeBuilder<ResourceReference>& type);
    virtual ~ResourceReference() = default;

    std::string ResourceId() const { return resourceId.value_or(""); }
    /// Throws when it has one, also an empty one.
    void SetResourceId(std::string value);

    virtual Value GetValue() const = 0;
    static Value Resolve(const ResourceReference& reference) { return reference.GetValue(); }

protected:
    ResourceReference() = default;
    ResourceReference(const ResourceReference&) = default;
    ResourceReference& operator=(const ResourceReference&) = default;

private:
    std::optional<std::string> resourceId;
};

template <class T>
class ResourceReference : public ResourceReference<void> {
public:
    T Value() const { return ResolveResource(ResourceId()); }
    operator T() const { return Value(); }
    merivo::Value GetValue() const override { return Value(); }
    virtual std::string ToText() const { return GetValue().ToText(); }
    virtual T ResolveResource(const std::string& resourceId) const = 0;
};

/// A colour with its alpha first: "#80FF0000".
class ColorReference final : public ResourceReference<Color> {
public:
    static void Describe(TypeBuilder<ColorReference>& type);

    /// Opaque black when the text is no colour.
    Color ResolveResource(const std::string& argbString) const override;
    /// "#RRGGBBAA", as most others write it.
    static std::string ConvertARGBtoRGBA(const std::string& argbColor);
};

/// The resource id or the id of a scoring definition.
class ScoringDefinitionReference final : public ResourceReference<Ref<ScoringDefinition>> {
public:
    static void Describe(TypeBuilder<ScoringDefinitionReference>& type);
    ScoringDefinitionReference() = default;
    ScoringDefinitionReference(std::string resourceId) { SetResourceId(std::move(resourceId)); }

    /// None when there is no such definition. Throws before they were loaded.
    Ref<ScoringDefinition> ResolveResource(const std::string& id) const override;
};

}
