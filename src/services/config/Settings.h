#pragma once

#include "engine/core/Object.h"
#include "foundation/QuorlanException.h"

namespace merivo {

/// Base of the settings records, one class for each concern. Each is packaged as "Config/" and its class name.
class SettingsAsset : public Object {
    TYPE(SettingsAsset, Object)
};

class SettingNotFoundException : public QuorlanException {
public:
    using QuorlanException::QuorlanException;
};

/// Hands out one copy of each packaged settings record. What is changed on it lasts until the end of the run, or until
/// `Reset`, and never reaches the packaged record unless `Persist` takes it there.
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
        return As<T>(TryGet(TypeOf<T>()));
    }
    static Ref<SettingsAsset> TryGet(const Type& type);
    /// The copy, as far as there is one already.
    static Ref<SettingsAsset> GetRuntimeCopy(const Type& type);
    /// The packaged record itself.
    static Ref<SettingsAsset> GetAsset(const Type& type);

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
};

}
