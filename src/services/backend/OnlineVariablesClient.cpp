#include "services/backend/OnlineVariablesClient.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

static const std::string BackupKey = "OnlinePrefsBackup";

static Ref<PersistentDataClient> ForSchedule(int learner, int scheduleId) {
    if (scheduleId <= 0)
        throw ArgumentOutOfRangeException("scheduleId", "Invalid schedule id: " + std::to_string(scheduleId));
    std::string schedule = std::to_string(scheduleId);
    return PersistentDataClient::Create(
        "UserScheduleVariablesClient",
        {"/users/me/prefs/" + schedule, BackupKey + std::to_string(learner) + "." + schedule, learner, true});
}

Ref<OnlineVariablesClient> OnlineVariablesClient::ForLearner(int learner, int currentScheduleId) {
    auto variables = New<OnlineVariablesClient>(
        PersistentDataClient::Create("UserGlobalVariablesClient",
                                     {"/users/me/prefs", BackupKey + std::to_string(learner), learner}),
        ForSchedule(learner, currentScheduleId),
        [learner](int scheduleId) { return ForSchedule(learner, scheduleId); });
    // Two clients of one table would overwrite each other's changes.
    variables->bySchedule[currentScheduleId] = variables->schedule;
    return variables;
}

Ref<PersistentDataClient> OnlineVariablesClient::Expected(const Ref<PersistentDataClient>& client) {
    if (!client) Console::Error("Not implemented yet!");
    return client;
}

Ref<PersistentDataClient> OnlineVariablesClient::BySchedule(int scheduleId) {
    auto known = bySchedule.find(scheduleId);
    if (known != bySchedule.end()) return known->second;
    if (!create) return {};
    return bySchedule[scheduleId] = create(scheduleId);
}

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
    for (auto& client : All()) refreshed.push_back(client->Refresh());
    return Promises::All(refreshed);
}

void OnlineVariablesClient::TearDown() {
    for (auto& client : All()) DestroyNow(Ref<SceneObject>(&client->Host()));
    global = schedule = nullptr;
    bySchedule.clear();
    create = nullptr;
}

const Ref<OnlineVariablesClient>& Data::Product::Variables() {
    static PerRun<Ref<OnlineVariablesClient>> variables;
    if (!*variables)
        *variables =
            New<OnlineVariablesClient>(PersistentDataClient::Create("ProductGlobalVariablesClient",
                                                                    {"/products/current/prefs", BackupKey + "Product"}),
                                       nullptr, nullptr);
    return *variables;
}

}
