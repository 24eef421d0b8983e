#pragma once

#include "engine/scene/Component.h"
#include "services/backend/IPersistentVariables.h"

namespace merivo {

/// Keys and their values, as the backend keeps them.
struct SerializableTagSet {
    static void Describe(TypeBuilder<SerializableTagSet>& type);
    std::string timeStamp; ///< "24/12/2026 17:05:00.000", local time
    /// The same moment, which decides where both of two tables have it: local time goes back in autumn, and differs
    /// from place to place.
    std::string utc;
    /// What the last saves called themselves, of all devices: who never heard what became of one finds it here.
    std::vector<std::string> saves;
    std::vector<std::string> names, values;

    const std::string* Find(const std::string& name) const;
    void Set(const std::string& name, std::string value);
};

/// Keeps a table of variables, and a copy of it in the preferences, with a note of what the backend hasn't confirmed
/// yet. So nothing is lost when the app ends, and without a network the table is as it was last seen. What other
/// devices of the learner have saved meanwhile is merged into it before each save.
class PersistentDataClient : public Component, public IPersistentData {
    TYPE(PersistentDataClient, Component)
public:
    using SerializableTagSet = merivo::SerializableTagSet;

    /// On an object of its own, which stays when scenes change.
    template <class T>
    static Ref<T> Create(int scheduleId = 0) {
        const Ref<SceneObject> object = CreateObject(TypeOf<T>().Name());
        auto client = object->AddComponent<T>();
        client->Begin(scheduleId);
        return client;
    }

    bool HasKey(const std::string& key) const override { return table.Find(key); }
    std::string GetString(const std::string& key, std::string fallback = {}) const override;
    void SetString(const std::string& key, std::string value) override;
    float GetFloat(const std::string& key, float fallback = 0) const override { return Plain(key, fallback); }
    void SetFloat(const std::string& key, float value) override;
    bool GetBool(const std::string& key, bool fallback = false) const override { return Plain(key, fallback); }
    void SetBool(const std::string& key, bool value) override { SetString(key, value ? "True" : "False"); }
    int GetInt(const std::string& key, int fallback = 0) const override { return Plain(key, fallback); }
    void SetInt(const std::string& key, int value) override;
    void CountTo(const std::string& key, int value) override;

    void Purge() override { isToBePurged = true; }
    Promise<> Refresh() override;
    Promise<> Save() override;

    /// One that the backend hasn't confirmed.
    struct Change {
        static void Describe(TypeBuilder<Change>& type);
        std::string name, timeStamp, utc;    ///< the latter two like those of the table
        std::optional<std::string> replaced; ///< what the backend had, as far as that is known
        std::optional<std::string> sent;     ///< the backend may have it: its answer can have been lost
        std::string save;                    ///< with which it was sent
        bool isBlind = false;                ///< made before anything was known of the table
        bool isCount = false;
        int number = 0; ///< 0 for those of an earlier run
    };

protected:
    virtual bool IsEndpointReachable() const;
    virtual Promise<std::optional<SerializableTagSet>> RequestOnlineData() = 0;
    virtual Promise<> PostOnlineData(const SerializableTagSet& table) = 0;
    /// Whether a table that only lies on this device counts as read and saved.
    virtual bool UseOfflineBackups() const = 0;
    /// In the preferences.
    virtual std::string BackupKey() const = 0;

    int Learner() const { return learner; }
    int ScheduleId() const { return scheduleId; }

private:
    static Ref<SceneObject> CreateObject(const std::string& name);
    void Begin(int scheduleId);
    void Update() override;
    void LateUpdate() override;
    void ApplicationPaused(bool isPaused) override;
    void Destroyed() override;

    template <class T>
    T Plain(const std::string& key, T value) const {
        if (const std::string* text = table.Find(key)) ReadPlain(*text, TypeOf<T>(), &value);
        return value;
    }
    static void ReadPlain(const std::string& text, const Type& type, void* value);

    void Load();
    void WriteBackup();
    /// Lays a change of another run over the table.
    void Lay(Change change, std::string value);
    void LogStep(const char* name);
    Promise<> Reload();
    Promise<> Fetch();
    Promise<> Post();
    bool IsOutdated(const SerializableTagSet& fetched) const;
    void Take(SerializableTagSet fetched);
    /// To what another device has saved.
    bool GivesWay(const Change& change, const SerializableTagSet& fetched) const;
    void LayOver(SerializableTagSet& fetched, Change& change) const;
    bool IsDirty() const { return !unsaved.empty() || purge; }
    void Stamp();

    int learner = 0; ///< who was signed in when it was made
    int scheduleId = 0;
    SerializableTagSet table;
    std::map<std::string, Change> unsaved;
    int changes = 0;
    int purge = 0;          ///< the number of one that the backend hasn't confirmed
    bool wasPurged = false; ///< by an earlier run, without the backend
    bool isBackupStale = false, isToBePurged = false;
    bool isBackupRead = false; ///< before that no other one may take its place
    bool isKnown = false;      ///< from the backup or from the backend
    bool isFetched = false;    ///< before that nothing is saved by itself
    Promise<> fetch{nullptr}, save{nullptr};
    double nextFetch = 0, nextSave = 0;
    bool hasComplained = false;
};

}
