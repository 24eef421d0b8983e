#include "services/backend/PersistentDataClient.h"

#include <ctime>

#include "engine/files/Preferences.h"
#include "engine/records/Scalars.h"
#include "engine/scene/Scene.h"
#include "engine/time/Clock.h"
#include "foundation/extensions/Strings.h"
#include "services/backend/Api.h"
#include "services/backend/Crypto.h"
#include "services/backend/User.h"
#include "services/config/App.h"

namespace merivo {

namespace {

/// A burst of changes is saved a second after the last one.
constexpr double SaveDelay = 1, RetryDelay = 5;

struct Backup : SerializableTagSet {
    static void Describe(TypeBuilder<Backup>& type) {
        type.Extends<SerializableTagSet>().Field("Changes", &Backup::changes).Field("Purged", &Backup::isPurged);
    }
    /// None in those of earlier versions: all of it may be unsaved.
    std::optional<std::vector<PersistentDataClient::Change>> changes;
    bool isPurged = false; ///< the backend still has what was in it before
};

/// Ends the key of a backup that was made while the preferences, and with them the true one, couldn't be read.
const std::string Later = ".Later";

Backup MakeBackup(const SerializableTagSet& table, const std::map<std::string, PersistentDataClient::Change>& unsaved) {
    Backup backup{table, std::vector<PersistentDataClient::Change>()};
    for (auto& [name, change] : unsaved) backup.changes->push_back(change);
    return backup;
}

/// None when there is none, or none that can be read.
std::optional<Backup> ReadBackup(const std::string& key) {
    try {
        auto backup = JsonConverter::Deserialize<Backup>(Preferences::Text(key));
        if (!backup || backup->names.size() != backup->values.size()) return {};
        if (!backup->changes) {
            backup->changes.emplace();
            for (auto& name : backup->names)
                backup->changes->push_back({name, backup->timeStamp, backup->utc, {}, {}, {}});
        }
        return *backup;
    } catch (const JsonException& exception) {
        Console::Error("The backup " + key + " can't be read: " + exception.Message());
        return {};
    }
}

using Milliseconds = std::chrono::milliseconds;

/// Counts local time as if it were UTC; zero for what is no stamp.
Milliseconds ReadStamp(const std::string& stamp) {
    int day, month, year, hour, minute, second, millisecond;
    if (std::sscanf(stamp.c_str(), "%2d/%2d/%4d %2d:%2d:%2d.%3d", &day, &month, &year, &hour, &minute, &second,
                    &millisecond) != 7)
        return {};
    std::tm time{};
    time.tm_mday = day, time.tm_mon = month - 1, time.tm_year = year - 1900;
    time.tm_hour = hour, time.tm_min = minute, time.tm_sec = second;
    return std::chrono::seconds(timegm(&time)) + Milliseconds(millisecond);
}

std::string WriteStamp(Milliseconds time) {
    std::time_t seconds = std::chrono::floor<std::chrono::seconds>(time).count();
    std::tm parts{};
    gmtime_r(&seconds, &parts);
    char text[64];
    std::snprintf(text, sizeof text, "%02d/%02d/%04d %02d:%02d:%02d.%03d", parts.tm_mday, parts.tm_mon + 1,
                  parts.tm_year + 1900, parts.tm_hour, parts.tm_min, parts.tm_sec,
                  static_cast<int>(time.count() % 1000));
    return text;
}

Milliseconds UtcNow() { return std::chrono::duration_cast<Milliseconds>(Clock::Now().time_since_epoch()); }

Milliseconds LocalNow() {
    std::time_t seconds = UtcNow().count() / 1000;
    std::tm local{};
    localtime_r(&seconds, &local);
    return UtcNow() + std::chrono::seconds(local.tm_gmtoff);
}

/// None for one from the future: the clock that made it went wrong, and it proves nothing. Places on the earth lie up
/// to a day apart.
Milliseconds ReadPossibleStamp(const std::string& stamp) {
    auto time = ReadStamp(stamp);
    return time <= LocalNow() + std::chrono::days(2) ? time : Milliseconds();
}

/// Of a table or a change.
bool IsLater(const auto& one, const auto& other) {
    auto utc = ReadPossibleStamp(one.utc), otherUtc = ReadPossibleStamp(other.utc);
    if (utc.count() && otherUtc.count()) return utc > otherUtc;
    return ReadPossibleStamp(one.timeStamp) > ReadPossibleStamp(other.timeStamp);
}

void KeepLater(std::string& stamp, const std::string& other) {
    if (stamp.empty() || ReadPossibleStamp(stamp) < ReadPossibleStamp(other)) stamp = other;
}

/// What both have counted together. None when it isn't a count.
std::optional<std::string> Together(const PersistentDataClient::Change& change, const std::string& ours,
                                    const std::string& theirs) {
    int64_t counted = 0, before = 0, others = 0;
    auto read = [](const std::string& text, int64_t& number) { return ReadScalar(text, TypeOf<int64_t>(), &number); };
    if (!change.isCount || !read(ours, counted) || !read(theirs, others)) return {};
    if (change.replaced) read(*change.replaced, before);
    return std::to_string(others + counted - before);
}

}

void SerializableTagSet::Describe(TypeBuilder<SerializableTagSet>& type) {
    type.Field("TimeStamp", &SerializableTagSet::timeStamp)
        .Field("Names", &SerializableTagSet::names)
        .Field("Values", &SerializableTagSet::values)
        .Field("Utc", &SerializableTagSet::utc)
        .Field("Saves", &SerializableTagSet::saves);
}

void PersistentDataClient::Change::Describe(TypeBuilder<Change>& type) {
    type.Field("Name", &Change::name)
        .Field("Time", &Change::timeStamp)
        .Field("Utc", &Change::utc)
        .Field("Replaced", &Change::replaced)
        .Field("Sent", &Change::sent)
        .Field("Save", &Change::save)
        .Field("Blind", &Change::isBlind)
        .Field("Count", &Change::isCount);
}

const std::string* SerializableTagSet::Find(const std::string& name) const {
    auto found = std::ranges::find(names, name);
    return found != names.end() ? &values[found - names.begin()] : nullptr;
}

void SerializableTagSet::Set(const std::string& name, std::string value) {
    const size_t place = std::ranges::find(names, name) - names.begin();
    if (place == names.size()) {
        names.push_back(name);
        values.emplace_back();
    }
    values[place] = std::move(value);
}

Ref<SceneObject> PersistentDataClient::CreateObject(const std::string& name) {
    auto object = SceneObject::Create("[" + name + "]");
    Scenes::KeepAcrossScenes(*object);
    return object;
}

void PersistentDataClient::Begin(int schedule) {
    learner = User::Id();
    scheduleId = schedule;
    Load();
}

std::string PersistentDataClient::GetString(const std::string& key, std::string fallback) const {
    const std::string* text = table.Find(key);
    return text ? *text : fallback;
}

void PersistentDataClient::ReadPlain(const std::string& text, const Type& type, void* value) {
    const bool isTrue = EqualsIgnoringCase(text, "True");
    const bool isBool = type.GetKind() == Kind::Bool;
    if (isBool && (isTrue || EqualsIgnoringCase(text, "False"))) *static_cast<bool*>(value) = isTrue;
    else if (isBool || !ReadScalar(text, type, value)) throw FormatException("The variable is no " + type.Name() + ".");
}

void PersistentDataClient::SetInt(const std::string& key, int value) { SetString(key, std::to_string(value)); }
void PersistentDataClient::CountTo(const std::string& key, int value) {
    SetInt(key, value);
    unsaved[key].isCount = true;
}
void PersistentDataClient::SetFloat(const std::string& key, float value) {
    SetString(key, WriteScalar(TypeOf<float>(), &value));
}

void PersistentDataClient::SetString(const std::string& key, std::string value) {
    const std::string* known = table.Find(key);
    auto [place, isFirst] = unsaved.try_emplace(key);
    Change& change = place->second;
    if (isFirst) {
        change.name = key;
        if (known) change.replaced = *known;
    }
    table.Set(key, std::move(value));
    Stamp();
    change.timeStamp = table.timeStamp;
    change.utc = table.utc;
    change.number = ++changes;
    change.isBlind = !isKnown;
    isBackupStale = true;
    nextSave = Clock::Time() + SaveDelay;
}

/// Later than what the table was made from, even when the clock was set back.
void PersistentDataClient::Stamp() {
    for (auto [stamp, now] : {std::pair(&table.timeStamp, LocalNow()), {&table.utc, UtcNow()}})
        *stamp = WriteStamp(std::max(now, ReadPossibleStamp(*stamp) + Milliseconds(1)));
}

bool PersistentDataClient::IsEndpointReachable() const { return !App::State::IsOffline() && User::IsLoggedIn(); }

void PersistentDataClient::Lay(Change change, std::string value) {
    if (const std::string* known = table.Find(change.name)) {
        auto both = Together(change, value, *known);
        if (change.isBlind && !both) return;
        if (both) {
            auto earlier = unsaved.find(change.name);
            change.replaced = earlier != unsaved.end() ? earlier->second.replaced : *known;
            change.isBlind = false;
            value = *both;
        }
    }
    table.Set(change.name, std::move(value));
    unsaved[change.name] = std::move(change);
}

/// Also once the preferences can be read again: what was changed meanwhile is laid over the backup.
void PersistentDataClient::Load() {
    const Backup here = MakeBackup(table, unsaved);
    table = {};
    unsaved.clear();
    isBackupRead = Preferences::AreRead();
    const auto backup = ReadBackup(BackupKey());
    isKnown = backup.has_value();
    isFetched = false;
    if (backup) {
        table = *backup;
        wasPurged = backup->isPurged;
        for (auto& change : *backup->changes)
            if (table.Find(change.name)) unsaved[change.name] = change;
    }
    for (auto& later : {ReadBackup(BackupKey() + Later).value_or(Backup()), here}) {
        for (auto& change : later.changes.value_or(std::vector<Change>()))
            if (auto* value = later.Find(change.name)) Lay(change, *value);
        KeepLater(table.timeStamp, later.timeStamp);
        KeepLater(table.utc, later.utc);
    }
    if (!isBackupRead || !Preferences::Has(BackupKey() + Later)) return;
    Preferences::Delete(BackupKey() + Later);
    isBackupStale = true;
}

void PersistentDataClient::WriteBackup() {
    if (!std::exchange(isBackupStale, false)) return;
    const bool isPurged = purge || wasPurged;
    if (isBackupRead && table.names.empty() && !isPurged) return Preferences::Delete(BackupKey());
    Backup backup = MakeBackup(table, unsaved);
    backup.isPurged = isPurged;
    Preferences::SetText(BackupKey() + (isBackupRead ? "" : Later), JsonConverter::Serialize(backup));
}

void PersistentDataClient::Update() {
    if (!isBackupRead && !fetch && !save && Preferences::AreRead()) Load();
    if (!IsEndpointReachable()) return;
    if (!isFetched && !fetch && !save && Clock::UnscaledTime() >= nextFetch) {
        LogStep("Load");
        Reload().MarkHandled();
    }
    // By the app's own time: while it is put aside, the copy on the device is enough.
    if (IsDirty() && isFetched && !fetch && !save && Clock::Time() > nextSave) Save().MarkHandled();
}

// The preferences are saved at the end of the frame.
void PersistentDataClient::LateUpdate() { WriteBackup(); }

void PersistentDataClient::ApplicationPaused(bool isPaused) {
    if (!isPaused) return;
    WriteBackup();
    Preferences::Save();
}

void PersistentDataClient::Destroyed() { WriteBackup(); }

void PersistentDataClient::LogStep(const char* name) {
    if (App::GetDebugLevel() >= DebugLevel::Verbose) Console::Log(Log::Method(this, name), this);
}

Promise<> PersistentDataClient::Refresh() {
    LogStep("Load");
    if (std::exchange(isToBePurged, false)) {
        table = {};
        Stamp();
        unsaved.clear();
        purge = ++changes;
        wasPurged = false;
        isFetched = isKnown = isBackupStale = true;
        Save().MarkHandled();
        return Promise<>::Resolved();
    }
    // Those of an earlier run wait for the table, and are laid over it.
    if (purge || std::ranges::any_of(unsaved, [](auto& change) { return change.second.number > 0; }))
        return Promise<>::Rejected(Exception("Unsaved local changes, save before loading."));
    if (IsEndpointReachable()) return Reload();
    if (UseOfflineBackups()) return Promise<>::Resolved(); // with the backup
    return Promise<>::Rejected(Exception("Endpoint not reachable"));
}

Promise<> PersistentDataClient::Reload() {
    if (fetch) return fetch;
    // An answer from before the save would undo it.
    if (save) return save.Catch([] {}).Then(this, [this] { return Reload(); });

    Promise<> asked = fetch = Promise<>("PersistentDataClient.Refresh");
    asked.OwedBy(this);
    Fetch()
        .Then(
            this, [] {},
            [this](const std::exception_ptr& failure) {
                nextFetch = Clock::UnscaledTime() + RetryDelay;
                // Once for all tries in a row.
                if (Allow(App::GetDebugLevel(), DebugLevel::Error) && !std::exchange(hasComplained, true))
                    Console::Error(Log::Method(this, "Load").Error(MessageOf(failure).substr(0, 100)), this);
            })
        .Then(this, [this] { std::exchange(fetch, nullptr).Resolve(); })
        .MarkHandled();
    return asked;
}

Promise<> PersistentDataClient::Fetch() {
    return RequestOnlineData()
        .Catch<ApiRequestException>([](const ApiRequestException& failure) -> std::optional<SerializableTagSet> {
            if (failure.StatusCode() != 404 || !failure.IsFromBackend()) throw;
            return {}; // the first save makes the table
        })
        .Then(this, [this](const std::optional<SerializableTagSet>& fetched) {
            LogStep("OnDataFetched");
            // What an earlier run has emptied stays so, unless another device has saved since.
            if (std::exchange(wasPurged, false) && fetched && IsLater(table, *fetched)) purge = ++changes;
            if (fetched && !purge && !IsOutdated(*fetched)) Take(*fetched);
            isFetched = isKnown = true;
            hasComplained = false;
        });
}

/// A busy backend may ask a copy of itself that lags behind, or carry out a save for which the app has long stopped
/// waiting. It then has no table yet, or its last save is one before the last of this device, whose table has all of
/// it, and is saved with the next change.
bool PersistentDataClient::IsOutdated(const SerializableTagSet& fetched) const {
    if (fetched.timeStamp.empty() && fetched.names.empty()) return true;
    if (table.saves.empty() || fetched.saves.empty()) return false;
    return std::find(table.saves.begin(), table.saves.end() - 1, fetched.saves.back()) != table.saves.end() - 1;
}

// Two devices of one learner last heard of 3 "stars" and a red "hat". Both are without a network:
//
//              the phone, at 10:00    the tablet, at 11:00, which saves first    what both have in the end
//     stars    counts to 5            counts to 4                                6: the tablet's 4, and 2 of the phone
//     hat      blue                   green                                      green: it was chosen last
//
// The phone then fetches what the tablet has saved, and each of its changes is asked whether it gives way.

bool PersistentDataClient::GivesWay(const Change& change, const SerializableTagSet& fetched) const {
    const std::string* theirs = fetched.Find(change.name);
    const bool hasAnotherChangedIt = theirs && change.replaced != *theirs;
    if (!hasAnotherChangedIt || Together(change, *table.Find(change.name), *theirs)) return false;
    return change.isBlind || !IsLater(change, fetched);
}

void PersistentDataClient::LayOver(SerializableTagSet& fetched, Change& change) const {
    std::string ours = *table.Find(change.name);
    if (const std::string* theirs = fetched.Find(change.name)) {
        ours = Together(change, ours, *theirs).value_or(ours);
        change.replaced = *theirs;
        change.isBlind = false;
    }
    fetched.Set(change.name, std::move(ours));
}

/// This device's own save, of which it never heard that it was good, is no change of another one.
static void NoteArrival(PersistentDataClient::Change& change, const SerializableTagSet& fetched) {
    const std::string* theirs = fetched.Find(change.name);
    if (!theirs) return;
    const bool hasArrived = change.sent == *theirs || std::ranges::count(fetched.saves, change.save) > 0;
    if (hasArrived) change.replaced = change.sent;
    change.sent.reset();
    change.save.clear();
}

void PersistentDataClient::Take(SerializableTagSet fetched) {
    if (fetched.names.size() != fetched.values.size()) throw FormatException("Not each variable has a value.");
    for (auto& [name, change] : unsaved) NoteArrival(change, fetched);
    std::erase_if(unsaved, [&](auto& change) { return GivesWay(change.second, fetched); });
    for (auto& name : table.names) // in the order in which they were first written
        if (auto change = unsaved.find(name); change != unsaved.end()) LayOver(fetched, change->second);
    // Without any stamp the table would count as never made, and not be saved.
    KeepLater(fetched.timeStamp, table.timeStamp);
    KeepLater(fetched.utc, table.utc);
    table = std::move(fetched);
    isBackupStale = true;
}

Promise<> PersistentDataClient::Save() {
    if (save) return save;
    if (fetch) return fetch.Then(this, [this] { return Save(); });
    if (table.timeStamp.empty() && table.names.empty()) return Promise<>::Rejected(Exception("No data yet"));
    if (!IsEndpointReachable()) {
        WriteBackup();
        if (UseOfflineBackups()) return Promise<>::Resolved();
        return Promise<>::Rejected(Exception("Endpoint not reachable"));
    }

    Promise<> saved = save = Promise<>("PersistentDataClient.Save");
    saved.OwedBy(this);
    Fetch()
        .Then(this,
              [this, hadChanges = IsDirty()] {
                  const bool haveGivenWay = hadChanges && !IsDirty();
                  return haveGivenWay ? Promise<>::Resolved() : Post();
              })
        .Then(
            this, [this] { std::exchange(save, nullptr).Resolve(); },
            [this](const std::exception_ptr& failure) {
                nextSave = Clock::Time() + RetryDelay;
                Console::Error("Saving PlayerPrefs failed with error: " + MessageOf(failure), this);
                Console::Exception(failure, this);
                std::exchange(save, nullptr).Reject(failure);
            })
        .MarkHandled();
    return saved;
}

Promise<> PersistentDataClient::Post() {
    Stamp();
    constexpr size_t rememberedSaves = 16, length = 8;
    table.saves.push_back(ToHex(Crypto::NewKey()).substr(0, length));
    if (table.saves.size() > rememberedSaves) table.saves.erase(table.saves.begin());
    for (auto& [name, change] : unsaved) {
        change.sent = *table.Find(name);
        change.save = table.saves.back();
    }
    isBackupStale = true;
    return PostOnlineData(table).Then(this, [this, sent = changes, posted = table] {
        std::erase_if(unsaved, [&](auto& change) { return change.second.number <= sent; });
        for (auto& [name, change] : unsaved) {
            const std::string* value = posted.Find(name);
            change.replaced = value ? std::optional(*value) : std::nullopt;
        }
        if (purge <= sent) purge = 0;
        isBackupStale = true;
        hasComplained = false;
    });
}

}
