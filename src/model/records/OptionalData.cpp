/*
 * Describes and looks up the named extra values that a resource can carry, each of one of six
 * types. The type of a value decides the name of its element, and the list finds entries by name
 * whatever the case. The typed getters lead to a common Get or GetValues, while the Throw
 * functions turn a failed lookup into a message that says what was wanted. A new type needs an
 * element name, an instantiation and a place in AddOptionalData, all three in this order below.
 */
#include "model/records/OptionalData.h"

#include "foundation/extensions/Sequences.h"
#include "foundation/extensions/Strings.h"
#include "model/records/ResourceElement.h"
#include "model/records/ResourceReferences.h"
#include "model/scoring/ScoringDefinition.h"
#include "services/texts/LocalizedString.h"

namespace merivo {

namespace {

/// The element that holds a value of this type.
template <class T>
constexpr const char* elementName = nullptr;
// These must stand before Describe is instantiated for their types, or the language would not
// allow them. A type without one has a null name.
template <>
constexpr const char* elementName<std::string> = "OptionalDataString";
template <>
constexpr const char* elementName<bool> = "OptionalDataBool";
template <>
constexpr const char* elementName<float> = "OptionalDataFloat";
template <>
constexpr const char* elementName<ColorReference> = "OptionalDataColor";
template <>
constexpr const char* elementName<LocalizedString> = "OptionalDataLocalizedString";
template <>
constexpr const char* elementName<ScoringDefinitionReference> = "OptionalDataScoreDefinition";

}

template <class T>
void OptionalData<T>::Describe(TypeBuilder<OptionalData>& type) {
    type.Field("Value", &OptionalData::value).Named(elementName<T>);
}

template <class T>
merivo::Value OptionalData<T>::GetValue() const {
    // A reference is resolved at the time of the call, so callers get what it refers to and not
    // the reference. Decided at compile time, as the two branches return different types.
    if constexpr (std::is_base_of_v<ResourceReference<>, T>) return ResourceReference<>::Resolve(value);
    else return value;
}

// The members are defined in this file, so other files can link to them just for the types listed
// here.
template class OptionalData<std::string>;
template class OptionalData<bool>;
template class OptionalData<float>;
template class OptionalData<ColorReference>;
template class OptionalData<LocalizedString>;
template class OptionalData<ScoringDefinitionReference>;

void AddOptionalData() {
    Types::Add<OptionalData<std::string>, OptionalData<bool>, OptionalData<float>, OptionalData<ColorReference>,
               OptionalData<LocalizedString>, OptionalData<ScoringDefinitionReference>>();
}

void ResourceData::Describe(TypeBuilder<ResourceData>& type) { type.Field("ResourceId", &ResourceData::resourceId); }

void ResourceElement::Describe(TypeBuilder<ResourceElement>& type) {
    type.Field("OptionalData", &ResourceElement::optionalDatas);
}

void OptionalData<>::Describe(TypeBuilder<OptionalData>& type) {
    // With a blank, so that no element can have this name: entries are named by their kinds.
    type.Named("optional value").Field("Name", &OptionalData::name);
}

bool OptionalData<>::IsKey(std::string_view key) const { return EqualsIgnoringCase(name, key); }

std::string OptionalData<>::ToText() const {
    // A localized text is asked for first and gives its own text; other values go through the
    // general Value.
    auto text = TryGetAs<LocalizedString>();
    return name + " : " + (text ? text->ToText() : GetValue().ToText());
}

void OptionalDataList::Describe(TypeBuilder<OptionalDataList>& type) {
    type.Field("entries", &OptionalDataList::entries).Transparent();
}

bool OptionalDataList::HasKey(std::string_view key) const {
    return std::ranges::any_of(entries, [key](auto& entry) { return entry->IsKey(key); });
}

// Goes on after the first match to make sure that there is no second. Names that differ only in
// case count as the same, so "Color" and "color" together throw. None gives null; the pointer
// belongs to the list. HasKey stops at the first match and does not notice duplicates.
const OptionalData<>* OptionalDataList::Find(std::string_view key) const {
    const OptionalData<>* found = nullptr;
    for (auto& entry : entries) {
        if (!entry->IsKey(key)) continue;
        if (found) throw InvalidOperationException("Two optional values are named '" + std::string(key) + "'.");
        found = entry.Get();
    }
    return found;
}

void OptionalDataList::ThrowNoData(std::string_view key, const Type& wanted) const {
    // Tells the two reasons for a failure apart: no entry of that name, or an entry whose value is
    // of another type. Find can throw here too, when the name is there twice.
    auto* entry = Find(key);
    if (!entry) throw KeyNotFoundException(std::string(key));
    throw InvalidCastException("Cannot convert " + ReflectionUtility::GetReadableName(entry->ContainedType()) + " to " +
                               ReflectionUtility::GetReadableName(wanted));
}

void OptionalDataList::ThrowNoFallback(std::string_view name, const Type& wanted) {
    // Changes just the wording: truth values, floats and colours are said to lack a "fallback",
    // other types a "default-value".
    bool isPlain = IsAnyOf(wanted.GetKind(), Kind::Bool, Kind::Float, Kind::Color);
    throw ArgumentNullException(
        "fallbackValue", "Value '" + std::string(name) + "' (" + ReflectionUtility::GetReadableName(wanted) +
                             ") was not found and no " + (isPlain ? "fallback" : "default-value") + " was supplied");
}

std::string OptionalDataList::GetString(std::string_view name, std::optional<std::string> fallback) const {
    return Get(name, std::move(fallback));
}

LocalizedString OptionalDataList::GetLocalizedString(std::string_view name) const { return Get<LocalizedString>(name); }

LocalizedString OptionalDataList::GetLocalizedString(std::string_view name, const LocalizedString& fallback) const {
    return Get(name, std::optional(fallback));
}

Ref<ScoringDefinition> OptionalDataList::GetScoringDefinition(std::string_view name,
                                                              const Ref<ScoringDefinition>& fallback) const {
    // A null definition counts as no fallback at all, not as a fallback that happens to be null.
    return Get(name, fallback ? std::optional(fallback) : std::nullopt);
}

LazySequence<Ref<ScoringDefinition>> OptionalDataList::GetScoringDefinitions() const {
    return GetValues<Ref<ScoringDefinition>>();
}

LazySequence<Ref<ScoringDefinition>> IOptionalData::GetScoringDefinitions() const {
    return OptionalDatas().GetScoringDefinitions();
}

}
