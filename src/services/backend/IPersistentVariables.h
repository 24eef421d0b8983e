#pragma once

#include "engine/promises/Promise.h"
#include "engine/records/JsonConverter.h"

namespace merivo {

/// One table of variables: progress marks and counters that follow the learner from device to device. It is read and
/// written in memory; the backend gets it shortly after the last change.
class IPersistentData {
    INTERFACE(IPersistentData)

    virtual bool HasKey(const std::string& key) const = 0;
    // These throw a FormatException when the value is of another kind.
    virtual std::string GetString(const std::string& key, std::string fallback = {}) const = 0;
    virtual void SetString(const std::string& key, std::string value) = 0;
    virtual float GetFloat(const std::string& key, float fallback = 0) const = 0;
    virtual void SetFloat(const std::string& key, float value) = 0;
    virtual bool GetBool(const std::string& key, bool fallback = false) const = 0;
    virtual void SetBool(const std::string& key, bool value) = 0;
    virtual int GetInt(const std::string& key, int fallback = 0) const = 0;
    virtual void SetInt(const std::string& key, int value) = 0;
    template <class T>
    T Get(const std::string& key, T fallback = {}) const {
        if (!HasKey(key)) return fallback;
        if constexpr (std::is_same_v<T, std::string>) return GetString(key);
        auto value = JsonConverter::Deserialize<T>(GetString(key));
        return value ? T(*value) : T();
    }
    template <class T>
    void Set(const std::string& key, const T& value) {
        if constexpr (std::is_same_v<T, std::string>) SetString(key, value);
        else SetString(key, JsonConverter::Serialize(value));
    }
    /// For seconds and the like: what other devices of the learner have counted meanwhile is added.
    virtual void CountTo(const std::string& key, int value) = 0;

    /// The next refresh empties the table, here and at the backend.
    virtual void Purge() = 0;
    /// Asks the backend for the table. Resolves also when that fails.
    /// Rejected while there are changes that have yet to be saved, and, but for the table of a schedule, while the
    /// backend can't be asked.
    virtual Promise<> Refresh() = 0;
    /// Resolves also without the backend for the table of a schedule: it lies on the device until then.
    virtual Promise<> Save() = 0;
};

/// The tables of variables that belong together: `User::Variables()->Schedule()->GetInt("PlayTimeInSeconds")`
class IPersistentVariables {
    INTERFACE(IPersistentVariables)

    virtual Ref<IPersistentData> Global() const = 0;
    /// That of the current schedule. The product has none.
    virtual Ref<IPersistentData> Schedule() const = 0;
    virtual Ref<IPersistentData> BySchedule(int scheduleId) = 0;
    /// Rejected as soon as one is.
    virtual Promise<> RefreshAll() = 0;
};

}
