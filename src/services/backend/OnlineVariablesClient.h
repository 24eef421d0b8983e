/*
 * Declares the clients for the variable tables of a learner and of the product, and the class that
 * hands them out together. The concrete clients differ in their requests, their backup keys and in
 * whether they count as working without the backend. OnlineVariablesClient serves both owners: for
 * a learner it has a current schedule and a factory for others, for the product just the global
 * table.
 */
#pragma once

#include <functional>

#include "services/backend/PersistentDataClient.h"
#include "services/backend/User.h"

namespace merivo {

/// Base of the tables that belong to no schedule.
class PeristentGlobalDataClient : public PersistentDataClient {
    TYPE(PeristentGlobalDataClient, PersistentDataClient)
protected:
    // Doesn't turn the backup off: it is written and read all the same. It makes Refresh() and
    // Save() reject, not resolve, while the backend can't be reached.
    bool UseOfflineBackups() const override { return false; }
};

class User::UserGlobalVariablesClient final : public PeristentGlobalDataClient {
    TYPE(UserGlobalVariablesClient, PeristentGlobalDataClient)
public:
    class GetUserVariablesRequest;
    class PostUserVariablesRequest;

protected:
    bool IsEndpointReachable() const override;
    Promise<std::optional<SerializableTagSet>> RequestOnlineData() override;
    Promise<> PostOnlineData(const SerializableTagSet& table) override;
    std::string BackupKey() const override;
};

class User::UserScheduleVariablesClient final : public PersistentDataClient {
    TYPE(UserScheduleVariablesClient, PersistentDataClient)
public:
    class GetUserScheduleVariablesRequest;
    class SetUserScheduleVariablesRequest;
    static Ref<UserScheduleVariablesClient> Create(int scheduleId);

protected:
    bool IsEndpointReachable() const override;
    Promise<std::optional<SerializableTagSet>> RequestOnlineData() override;
    Promise<> PostOnlineData(const SerializableTagSet& table) override;
    // Lets Save() resolve once the backup is written, and Refresh() resolve with what is in
    // memory, while the backend can't be reached.
    bool UseOfflineBackups() const override { return true; }
    std::string BackupKey() const override;
};

/// The tables of a learner, or of the product.
class OnlineVariablesClient : public Shared, public IPersistentVariables {
    TYPE(OnlineVariablesClient, Shared)
public:
    using Factory = std::function<Ref<PersistentDataClient>(int scheduleId)>;
    // Accepts null for the schedule and the factory. It doesn't enter the schedule in the map;
    // ForLearner() does that.
    OnlineVariablesClient(Ref<PersistentDataClient> global, Ref<PersistentDataClient> schedule, Factory create)
        : global(std::move(global)), schedule(std::move(schedule)), create(std::move(create)) {}
    /// Of who has just signed in.
    static Ref<OnlineVariablesClient> ForLearner(int currentScheduleId);

    Ref<IPersistentData> Global() const override { return Expected(global); }
    Ref<IPersistentData> Schedule() const override { return Expected(schedule); }
    Ref<IPersistentData> BySchedule(int scheduleId) override;
    Promise<> RefreshAll() override;
    /// Ends all of them; what is not saved yet waits on the device.
    void TearDown();

private:
    static Ref<PersistentDataClient> Expected(const Ref<PersistentDataClient>& client);
    std::vector<Ref<PersistentDataClient>> All() const;

    Ref<PersistentDataClient> global, schedule;
    // Empty for the product and after TearDown().
    Factory create;
    // Holds the current schedule's client too, the same object as in the field above, so that
    // BySchedule() finds it and makes no second one.
    std::map<int, Ref<PersistentDataClient>> bySchedule;
};

/// What all who use the product share.
class Data {
public:
    class Product {
    public:
        class ProductGlobalVariablesClient;
        static const Ref<OnlineVariablesClient>& Variables();
    };
};

}
