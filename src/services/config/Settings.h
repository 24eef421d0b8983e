#pragma once

#include <optional>

#include "engine/core/Object.h"
#include "engine/types/Value.h"
#include "foundation/QuorlanException.h"

namespace merivo {

template <class T>
class Promise;

/// Base of the settings records, one class for each concern. Each is packaged as "Config/" and its class name.
class SettingsAsset : public Object {
    TYPE(SettingsAsset, Object)
};

class SettingNotFoundException : public QuorlanException {
public:
    using QuorlanException::QuorlanException;
};

/// The settings of the package are records, of which all get one copy. What is changed on it lasts until the end of the
/// run, or until `Reset`, and never reaches the packaged record unless `Persist` takes it there.
///
/// Others come with the content, some of them by language: "QuickDecisionTime", "DoResourceCache".
class Settings {
public:
    /// Throws a SettingNotFoundException when there is none.
    template <class T>
    static T& Get() {
        auto settings = TryGet<T>();
        if (!settings) throw SettingNotFoundException(TypeOf<T>().Name() + " was not found.");
        return *settings; // kept by the registry
    }
    template <class T>
    static Ref<T> TryGet() {
        return As<T>(Get(TypeOf<T>()));
    }
    /// None when there is none.
    static Ref<SettingsAsset> Get(const Type& type) { return GetRuntimeCopy(type, true); }
    static bool TryGet(const Type& type, Ref<SettingsAsset>& record) { return IsAlive(record = Get(type)); }
    /// Without `create` only as far as somebody has asked for it.
    static Ref<SettingsAsset> GetRuntimeCopy(const Type& type, bool create);
    /// The packaged record itself.
    static Ref<SettingsAsset> GetAsset(const Type& type);
    static bool TryGetAsset(const Type& type, Ref<SettingsAsset>& record) { return IsAlive(record = GetAsset(type)); }
    static Ref<SettingsAsset> LoadSettingsAssetFromType(const Type& type);

    /// Gives the copy the values of the packaged record. False when nobody has asked for a copy yet.
    template <class T>
    static bool Reset() {
        return Reset(TypeOf<T>());
    }
    static bool Reset(const Type& type);

    /// Gives the packaged record the values of the copy, for the rest of the run.
    template <class T>
    static void Persist() {
        Persist(TypeOf<T>());
    }
    static void Persist(const Type& type);

    // Of the content: `model/settings/` reads them.

    static constexpr std::string_view ConsumerId = "F56A5684-D55D-426D-A04E-4E949FEA4AB9";
    /// Takes the downloaded document in place of the one before. Throws when it is no such document.
    static Promise<void> OnSettingsDownloaded(const std::string& settingsXml);

    /// Names match in any case. Without an override the language is the learner's.
    template <class T>
    static std::optional<T> TryGetValue(std::string_view name, const std::string& overrideLanguage = {}) {
        auto isWanted = [](const Value& value) { return !value.IsNone() && value.Is<T>(); };
        Value value = FindValue(name, overrideLanguage, TypeOf<T>(), isWanted);
        return value.IsNone() ? std::nullopt : std::optional(value.Get<T>());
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
    static Value FindValue(std::string_view name, const std::string& overrideLanguage, const Type& wanted,
                           bool (*isWanted)(const Value& value));
};

}
