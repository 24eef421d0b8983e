/*
 * Connects three kinds of variable tables with the backend: the learner's own, the learner's for
 * one schedule, and the product's. Each client supplies the requests that fetch and post its table
 * and the key of its backup, while PersistentDataClient decides when to fetch, merge and save.
 * OnlineVariablesClient gathers the clients that belong together, makes those of further schedules
 * on demand, and refreshes or destroys them as a group.
 */
#include "services/backend/OnlineVariablesClient.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "services/backend/Api.h"

namespace merivo {

// Learner 42 gets "OnlinePrefsBackup42", schedule 7 of that learner "OnlinePrefsBackup42.7", and
// the product "OnlinePrefsBackupProduct". With another prefix, the backups already on a device
// would no longer be found.
static const std::string BackupKeys = "OnlinePrefsBackup";

namespace {

class GetTableRequest : public ApiRequest<SerializableTagSet> {
    TYPE(GetTableRequest, ApiRequest<SerializableTagSet>)
public:
    explicit GetTableRequest(const std::string& path)
        : ApiRequest({path, HttpMethod::Get, TokenRequirement::AccessAndApi}) {}
};

// Carries the whole table, not just the changes, which is why Save() fetches and merges before it
// posts. The table becomes JSON text in the constructor, so what is changed while the request is
// under way isn't in it.
class SetTableRequest : public ApiRequest<ResponseHelper::Default> {
    TYPE(SetTableRequest, ApiRequest<ResponseHelper::Default>)
    static void Describe(TypeBuilder<SetTableRequest>& type) { type.Field("data", &SetTableRequest::data); }

public:
    SetTableRequest(const std::string& path, const SerializableTagSet& table)
        : ApiRequest({path, HttpMethod::Post, TokenRequirement::AccessAndApi}), data(JsonConverter::Serialize(table)) {}

private:
    std::string data;
};

// An answer without a table goes on as none, which Fetch() accepts; a failed request goes on as a
// failure, and Fetch() tells a 404 of the backend from the rest.
Promise<std::optional<SerializableTagSet>> Ask(const Ref<GetTableRequest>& request) {
    return API::Request(request).Then([](const auto& answer) { return answer.response; });
}

// The answer is only logged. A failure skips the log and reaches Post(), whose changes then stay
// marked as unsaved for the next try.
Promise<> Send(const Ref<SetTableRequest>& request, Ref<Component> client) {
    return API::Request(request).Then([client](const auto& answer) {
        Console::Log(answer.request->Body() + " " + answer.response.value_or(ResponseHelper::Default()).message,
                     client);
    });
}

}

class User::UserGlobalVariablesClient::GetUserVariablesRequest final : public GetTableRequest {
    TYPE(GetUserVariablesRequest, GetTableRequest)
public:
    GetUserVariablesRequest() : GetTableRequest("/users/me/prefs") {}
};

class User::UserGlobalVariablesClient::PostUserVariablesRequest final : public SetTableRequest {
    TYPE(PostUserVariablesRequest, SetTableRequest)
public:
    explicit PostUserVariablesRequest(const SerializableTagSet& table) : SetTableRequest("/users/me/prefs", table) {}
};

// The path says "me" and not which learner. Once somebody else has signed in, this client must
// stay silent, or it would mix its table with that of the other learner.
bool User::UserGlobalVariablesClient::IsEndpointReachable() const {
    return PersistentDataClient::IsEndpointReachable() && Id() == Learner();
}
Promise<std::optional<SerializableTagSet>> User::UserGlobalVariablesClient::RequestOnlineData() {
    return Ask(New<GetUserVariablesRequest>());
}
Promise<> User::UserGlobalVariablesClient::PostOnlineData(const SerializableTagSet& table) {
    return Send(New<PostUserVariablesRequest>(table), this);
}
std::string User::UserGlobalVariablesClient::BackupKey() const { return BackupKeys + std::to_string(Learner()); }

class User::UserScheduleVariablesClient::GetUserScheduleVariablesRequest final : public GetTableRequest {
    TYPE(GetUserScheduleVariablesRequest, GetTableRequest)
public:
    explicit GetUserScheduleVariablesRequest(int scheduleId)
        : GetTableRequest("/users/me/prefs/" + std::to_string(scheduleId)) {}
};

class User::UserScheduleVariablesClient::SetUserScheduleVariablesRequest final : public SetTableRequest {
    TYPE(SetUserScheduleVariablesRequest, SetTableRequest)
public:
    SetUserScheduleVariablesRequest(int scheduleId, const SerializableTagSet& table)
        : SetTableRequest("/users/me/prefs/" + std::to_string(scheduleId), table) {}
};

Ref<User::UserScheduleVariablesClient> User::UserScheduleVariablesClient::Create(int scheduleId) {
    // Ids start at 1, so ForLearner() throws too when there is no current schedule.
    if (scheduleId <= 0)
        throw ArgumentOutOfRangeException("scheduleId", "Invalid schedule id", std::to_string(scheduleId));
    return PersistentDataClient::Create<UserScheduleVariablesClient>(scheduleId);
}
bool User::UserScheduleVariablesClient::IsEndpointReachable() const {
    return PersistentDataClient::IsEndpointReachable() && Id() == Learner();
}
Promise<std::optional<SerializableTagSet>> User::UserScheduleVariablesClient::RequestOnlineData() {
    return Ask(New<GetUserScheduleVariablesRequest>(ScheduleId()));
}
Promise<> User::UserScheduleVariablesClient::PostOnlineData(const SerializableTagSet& table) {
    return Send(New<SetUserScheduleVariablesRequest>(ScheduleId(), table), this);
}
// The dot keeps the keys apart: without it, learner 4 with schedule 27 and learner 42 with
// schedule 7 would both end in "427".
std::string User::UserScheduleVariablesClient::BackupKey() const {
    return BackupKeys + std::to_string(Learner()) + "." + std::to_string(ScheduleId());
}

// Needs no check of the learner as the other clients do, since its path names the product; the
// base class still asks for a login.
class Data::Product::ProductGlobalVariablesClient final : public PeristentGlobalDataClient {
    TYPE(ProductGlobalVariablesClient, PeristentGlobalDataClient)
public:
    class GetProductVariablesRequest final : public GetTableRequest {
        TYPE(GetProductVariablesRequest, GetTableRequest)
    public:
        GetProductVariablesRequest() : GetTableRequest("/products/current/prefs") {}
    };
    class SetProductVariablesRequest final : public SetTableRequest {
        TYPE(SetProductVariablesRequest, SetTableRequest)
    public:
        explicit SetProductVariablesRequest(const SerializableTagSet& table)
            : SetTableRequest("/products/current/prefs", table) {}
    };

protected:
    Promise<std::optional<SerializableTagSet>> RequestOnlineData() override {
        return Ask(New<GetProductVariablesRequest>());
    }
    Promise<> PostOnlineData(const SerializableTagSet& table) override {
        return Send(New<SetProductVariablesRequest>(table), this);
    }
    // Holds no learner's id, so all who sign in on this device share one backup.
    std::string BackupKey() const override { return BackupKeys + "Product"; }
};

Ref<OnlineVariablesClient> OnlineVariablesClient::ForLearner(int currentScheduleId) {
    auto variables = New<OnlineVariablesClient>(PersistentDataClient::Create<User::UserGlobalVariablesClient>(),
                                                User::UserScheduleVariablesClient::Create(currentScheduleId),
                                                &User::UserScheduleVariablesClient::Create);
    // Two clients of one table would overwrite each other's changes.
    variables->bySchedule[currentScheduleId] = variables->schedule;
    return variables;
}

// Logs a missing table but still hands on the null, so callers have to check for it. Schedule() of
// the product is such a case.
Ref<PersistentDataClient> OnlineVariablesClient::Expected(const Ref<PersistentDataClient>& client) {
    if (!client) Console::Error("Not implemented yet!");
    return client;
}

Ref<IPersistentData> OnlineVariablesClient::BySchedule(int scheduleId) {
    auto known = bySchedule.find(scheduleId);
    if (known != bySchedule.end()) return known->second;
    if (!create) return {};
    // The right side is evaluated first: when the factory throws for a bad id, no empty entry
    // stays in the map to be taken for a known client.
    return bySchedule[scheduleId] = create(scheduleId);
}

// Lists each client once. With 7 as the current schedule and 9 opened later, the map holds 7 and
// 9, but 7 is also in the schedule field and is skipped in the map. Otherwise it would be
// refreshed and destroyed twice.
std::vector<Ref<PersistentDataClient>> OnlineVariablesClient::All() const {
    std::vector<Ref<PersistentDataClient>> all;
    for (auto& client : {global, schedule})
        if (client) all.push_back(client);
    for (auto& [id, client] : bySchedule)
        if (client != schedule) all.push_back(client);
    return all;
}

Promise<> OnlineVariablesClient::RefreshAll() {
    std::vector<Promise<>> refreshed;
    // Every refresh is started before any is waited for, so one that is rejected, say for unsaved
    // changes, doesn't keep the others from being asked.
    for (auto& client : All()) refreshed.push_back(client->Refresh());
    return Promises::All(refreshed);
}

// The clients are destroyed while the fields still name them, as All() reads those; Destroyed()
// writes their backups. Without a factory, BySchedule() then gives null and starts no new client.
void OnlineVariablesClient::TearDown() {
    for (auto& client : All()) DestroyNow(Ref<SceneObject>(&client->Host()));
    global = schedule = nullptr;
    bySchedule.clear();
    create = nullptr;
}

// Made at the first call. The product has neither a schedule nor a factory, so BySchedule() gives
// null for any id.
const Ref<OnlineVariablesClient>& Data::Product::Variables() {
    static PerRun<Ref<OnlineVariablesClient>> variables;
    if (!*variables)
        *variables =
            New<OnlineVariablesClient>(PersistentDataClient::Create<ProductGlobalVariablesClient>(), nullptr, nullptr);
    return *variables;
}

}
