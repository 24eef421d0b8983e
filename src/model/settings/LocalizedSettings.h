#pragma once

#include "engine/promises/Promise.h"
#include "model/records/OptionalData.h"

namespace merivo {

/// Settings that come with the content, some of them by language: "QuickDecisionTime", "DoResourceCache". Those of the
/// package are records, which `Settings` has.
class LocalizedSettings {
public:
    static constexpr std::string_view ConsumerId = "F56A5684-D55D-426D-A04E-4E949FEA4AB9";

    /// Takes the downloaded document in place of the one before. Throws when it is no such document.
    static Promise<> OnSettingsDownloaded(const std::string& settingsXml);

    /// Names match in any case. Without an override the language is the learner's.
    template <class T>
    static std::optional<T> TryGetValue(std::string_view name, const std::string& overrideLanguage = {}) {
        auto data = Find(name, overrideLanguage);
        if (!data) return {};
        auto value = data->TryGetAs<T>();
        if (!value) ReportWrongType(*data, TypeOf<T>());
        return value;
    }
    template <class T>
    static T GetValue(std::string_view key, const std::string& overrideLanguage = {}) {
        auto value = TryGetValue<T>(key, overrideLanguage);
        if (!value) throw KeyNotFoundException("Key not found");
        return *std::move(value);
    }
    template <class T>
    static T GetValueOr(std::string_view key, T fallback, const std::string& overrideLanguage = {}) {
        return TryGetValue<T>(key, overrideLanguage).value_or(std::move(fallback));
    }

private:
    static Ref<OptionalData> Find(std::string_view name, const std::string& overrideLanguage);
    static void ReportWrongType(const OptionalData& data, const Type& wanted);
};

}
