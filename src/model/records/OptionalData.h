#pragma once

#include <optional>

#include "engine/types/Value.h"
#include "foundation/extensions/LazySequence.h"
#include "model/records/ResourceData.h"

namespace merivo {

class ScoringDefinition;
struct LocalizedString;

/// A named value that an author has added to a record: a text, truth value, number, colour, localized text or scoring
/// definition. `OptionalData<>` is what those of all types have in common.
template <class T = void>
class OptionalData;

template <>
class OptionalData<void> : public ResourceData {
    TYPE(OptionalData<void>, ResourceData)
    static void Describe(TypeBuilder<OptionalData>& type);

public:
    const std::string& Name() const { return name; }
    /// Whatever the case.
    bool IsKey(std::string_view key) const;

    virtual const Type& ContainedType() const = 0;
    /// As it was read.
    virtual merivo::Value GetValueRaw() const = 0;
    /// In place of a reference, what it refers to now.
    virtual merivo::Value GetValue() const = 0;
    merivo::Value Value() const { return GetValue(); }
    template <class T>
    std::optional<T> TryGetAs() const {
        for (auto get : {&OptionalData::GetValueRaw, &OptionalData::GetValue})
            if (merivo::Value value = (this->*get)(); !value.IsNone() && value.Is<T>()) return value.Get<T>();
        return {};
    }
    /// "IsStorybook : True"
    std::string ToText() const override;

private:
    std::string name;
};

template <class T>
class OptionalData final : public OptionalData<> {
    TYPE(OptionalData, OptionalData<>)
    static void Describe(TypeBuilder<OptionalData>& type);

public:
    const T& Value() const { return value; }
    operator const T&() const { return value; }
    const Type& ContainedType() const override { return TypeOf<T>(); }
    merivo::Value GetValueRaw() const override { return value; }
    merivo::Value GetValue() const override;

private:
    T value{};
};

/// Makes the kinds of optional values known to documents.
void AddOptionalData();

/// The optional values of a record. Looking one up fails when two have its name.
class OptionalDataList {
public:
    static void Describe(TypeBuilder<OptionalDataList>& type);
    const std::vector<Ref<OptionalData<>>>& Entries() const { return entries; }

    bool HasKey(std::string_view key) const;
    /// None as well when it is of another type.
    template <class T>
    std::optional<T> TryGet(std::string_view key) const {
        auto* entry = Find(key);
        return entry ? entry->TryGetAs<T>() : std::nullopt;
    }
    /// Throws when there is none, or it is of another type.
    template <class T>
    T GetData(std::string_view key) const {
        auto value = TryGet<T>(key);
        if (!value) ThrowNoData(key, TypeOf<T>());
        return *std::move(value);
    }
    /// Throws when there is neither a value of that type nor a fallback.
    template <class T>
    T Get(std::string_view name, std::optional<T> fallback = {}) const {
        auto value = TryGet<T>(name);
        if (!value) value = std::move(fallback);
        if (!value) ThrowNoFallback(name, TypeOf<T>());
        return *std::move(value);
    }
    bool GetBool(std::string_view name, std::optional<bool> fallback = {}) const { return Get(name, fallback); }
    float GetFloat(std::string_view name, std::optional<float> fallback = {}) const { return Get(name, fallback); }
    std::string GetString(std::string_view name, std::optional<std::string> fallback = {}) const;
    LocalizedString GetLocalizedString(std::string_view name) const;
    LocalizedString GetLocalizedString(std::string_view name, const LocalizedString& fallback) const;
    Ref<ScoringDefinition> GetScoringDefinition(std::string_view name,
                                                const Ref<ScoringDefinition>& fallback = {}) const;

    /// All that are of this type, in the order of the document. Each is looked up when somebody comes to it.
    template <class T>
    LazySequence<T> GetValues() const {
        return LazySequence<T>([this]() -> LazySteps<T> {
            for (auto& entry : entries)
                if (auto value = entry->TryGetAs<T>()) co_yield *value;
        });
    }
    LazySequence<Ref<ScoringDefinition>> GetScoringDefinitions() const;

private:
    const OptionalData<>* Find(std::string_view key) const;
    [[noreturn]] void ThrowNoData(std::string_view key, const Type& wanted) const;
    [[noreturn]] static void ThrowNoFallback(std::string_view name, const Type& wanted);

    std::vector<Ref<OptionalData<>>> entries;
};

/// Whatever has optional values.
class IOptionalData {
    INTERFACE(IOptionalData)
    virtual const OptionalDataList& OptionalDatas() const = 0;

    template <class T>
    std::optional<T> TryGetData(std::string_view key) const {
        return OptionalDatas().TryGet<T>(key);
    }
    /// Throws when there is none of that name, or it is of another type.
    template <class T>
    T GetData(std::string_view key) const {
        return OptionalDatas().GetData<T>(key);
    }
    virtual bool HasKey(std::string_view key) const { return OptionalDatas().HasKey(key); }
    LazySequence<Ref<ScoringDefinition>> GetScoringDefinitions() const;
};

}
